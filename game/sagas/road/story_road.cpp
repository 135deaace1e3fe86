/*
 * Runs the road on which a track's stories lie side by side, one of them built at a time. PlaceAll
 * works out where the stories begin, and ShowStory builds the stops, signposts and scenery of one
 * and scrolls to it. A completed scroll or a jump ends in OnScrolled, which removes the old stops
 * and calls CheckIfEpisodeCompleted. That starts a celebration, which passes through Celebrate,
 * GoOn and RideTo to EndCelebration. While `_celebration` is set, the road isn't rearranged and no
 * second celebration starts.
 */
#include "game/sagas/road/story_road.h"

#include <algorithm>

#include "framework/core/system_random.h"
#include "framework/core/timer_service.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "game/inventory/pending_reward.h"
#include "game/sagas/road/chest_animation.h"
#include "game/sagas/saga_feature.h"
#include "game/session/login_feature.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"

namespace Engine {

REGISTER_SCREEN(StoryView, StoryController);
REGISTER_SCREEN(NavigationPoleView, NavigationPoleController);

namespace {

// When the road opens, it scrolls no more than this many tiles to the player's stop.
constexpr float TilesAtFirst = 3;
// The locomotive's ride to the next story takes this many times as long as the ride to the next stop.
constexpr float BetweenStories = 4;

}  // namespace

// The view

void NavigationPoleView::ShowStart(bool hasPrevious) {
    _backBtn->GetObject().SetActive(hasPrevious);
    _nextBtn->GetObject().Hide();
    _titleGo->SetActive(!hasPrevious);
    _titleTxt->SetText(_startText);
    _endLock->Hide();
}

void NavigationPoleView::ShowEnd(bool hasNext, bool isLocked) {
    _backBtn->GetObject().Hide();
    _nextBtn->GetObject().SetActive(hasNext);
    _nextBtn->SetInteractable(!isLocked);
    _titleGo->SetActive(!hasNext);
    _titleTxt->SetText(_endText);
    for (const auto& lock : {_lock, _endLock}) lock->SetActive(isLocked);
    _nextTxtGo->SetActive(!isLocked);
}

void StoryView::OnRectResized() {
    const bool isUpright = stage::Get<stage::Surface>().IsUpright();
    const float scale = isUpright ? _uprightScale : 1, height = isUpright ? _uprightHeight : _height;
    // The anchors shrink by the factor by which the scale grows, so the line still fills its
    // parent. A scale of 1.6 gives the anchors 0.1875 and 0.8125, a width of 0.625, and 0.625 *
    // 1.6 = 1.
    _line->SetAnchors({0.5f - 0.5f / scale, height}, {0.5f + 0.5f / scale, height});
    _line->SetLocalScale({scale, scale, 1});
    OnResized.Raise();
}

template <class T>
T& StoryView::Add(const T& prefab, const AssetConfiguration& place, float x) {
    stage::Object& object = prefab.GetObject().Clone(&_episodeContainer->GetObject());
    object.Show();
    T& added = *object.Find<T>();
    added.GetRect()->SetAnchoredPosition({x + place.Position.x, place.Position.y});
    added.GetRect()->SetLocalScale(place.Scale);
    return added;
}

EpisodeView& StoryView::AddStop(const AssetConfiguration& place, float x) { return Add(*_episodePrefab, place, x); }

NavigationPoleView& StoryView::AddPole(const AssetConfiguration& place, float x) {
    return Add(*_navigationPolePrefab, place, x);
}

PlayerView& StoryView::AddEngine() { return Add(*_playerPrefab, _trackConfiguration->Engine, 0); }

void StoryView::PlaceProps(int storyIndex, const StoryPlace& place) {
    for (const auto& prop : _props)
        if (prop) prop->Destroy();
    _props.clear();
    SystemRandom random(storyIndex);
    for (int tile = 0; tile <= place.LastTile; ++tile)
        for (const PropsConfiguration& slot : _trackConfiguration->Props) {
            // Pick before checking whether the prop can be placed. The story's index is the seed,
            // and a slot that is skipped below must use the generator like the others, or the
            // picks for all later slots would shift.
            const std::string* const name = slot.PickName(random);
            const auto prefab = std::ranges::find_if(
                _propPrefabs, [&](const auto& prop) { return name && prop && prop->Name() == *name; });
            const auto root = static_cast<std::size_t>(slot.RootId);
            // Leave the slot empty if there is no such prop or layer. A negative RootId has become
            // a huge number in the cast, so it is caught here too.
            if (prefab == _propPrefabs.end() || root >= _rootsForProps.size()) continue;
            stage::Object& prop = (*prefab)->Clone(&_rootsForProps[root]->GetObject());
            prop.Show();
            const float x = place.Start + _trackConfiguration->TileWidth * static_cast<float>(tile) + slot.Position.x;
            auto& rect = *prop.Find<stage::RectTransform>();
            rect.SetAnchoredPosition({x, slot.Position.y});
            rect.SetLocalScale(slot.Scale);
            _props.emplace_back(&prop);
        }
}

// A story

void StoryController::Init(std::shared_ptr<SagaChestAnimatorController> chestAnimator, float delay) {
    _chestAnimator = std::move(chestAnimator);
    _delayBeforeCelebration = delay;
    View()->GetObject().SetActive(IsShown());
    Keep(View()->OnResized.Subscribe([this] { RearrangeIfResized(); }));
    // CheckIfEpisodeCompleted gives up while a popup is open or the state is changing, so it has
    // to run again when either is over.
    Keep(GetPopupService()->OnNoMorePopupsToShow.Subscribe([this] { CheckIfEpisodeCompleted(); }));
    Keep(Fsm()->OnStateChange.Subscribe([this](const FSMState&) { CheckIfEpisodeCompleted(); }));
    PlaceAll();
}

// Goes by the current track, not by the visibility of the view, which stays on while Hide plays
// its animation.
bool StoryController::IsShown() const { return GetFeature<SagaFeature>()->CurrentTrack() == Data()->SagaTrack; }

const SagaTrackStory& StoryController::Story() const {
    return Data()->SagaTrack->Stories[static_cast<std::size_t>(Data()->StoryIndex)];
}

void StoryController::RearrangeIfResized() {
    // A change during a celebration isn't lost: `_screenWidth` keeps the old width, and
    // EndCelebration calls this again.
    if (View()->SeenWidth() != _screenWidth && !IsCelebrating()) PlaceAll();
}

void StoryController::PlaceAll() {
    if (Data()->SagaTrack->Stories.empty() || !View()->Track()) return;
    _screenWidth = View()->SeenWidth();
    std::vector<int> stops;
    for (const SagaTrackStory& story : Data()->SagaTrack->Stories)
        stops.push_back(static_cast<int>(story.Levels.size()));
    _places = PlaceStories(*View()->Track(), stops, _screenWidth);
    View()->Scroll().Content()->SetWidth(_places.back().End);
    // Forget where the locomotive stands, so that PlaceEngine puts it on its stop again: the stop
    // may have moved with the new width.
    _engineAt = nullptr;
    // Animate the scrolling only when the road opens. After a change of the screen's size, jump to the player's stop.
    ShowStory(Data()->StoryIndex, _firstRun ? 1 : 0);
}

// Needs `_places` from PlaceAll. `speed` multiplies the time of the scroll, so 4 is slower than 1,
// and 0 jumps. An index out of range is moved to the nearest story.
void StoryController::ShowStory(int storyIndex, float speed) {
    const int last = static_cast<int>(Data()->SagaTrack->Stories.size()) - 1;
    const bool isComingBack = storyIndex < Data()->StoryIndex;
    Data()->StoryIndex = std::clamp(storyIndex, 0, last);
    const StoryPlace& place = _places[static_cast<std::size_t>(Data()->StoryIndex)];
    // The old stops and signposts stay on the road until OnScrolled, so that they are still there
    // while it scrolls away. They are appended, because those of an earlier story may still be
    // waiting if its scroll was cut short.
    std::ranges::move(_controllers, std::back_inserter(_prevControllers));
    _controllers.clear();
    _episodeControllers.clear();
    CreateEpisodes(place);
    CreatePoles(place);
    PlaceEngine();
    View()->PlaceProps(Data()->StoryIndex, place);
    ParallaxScrollView& scroll = View()->Scroll();
    // An offset is the left edge of the visible part, so the last one lies a screen's width before
    // the end. A story from 0 to 4000 on a screen of 1920 scrolls from 0 to 2080.
    scroll.SetBoundary(place.Start, place.End - _screenWidth);
    const auto here =
        std::ranges::find(_episodeControllers, GetFeature<SagaFeature>()->TryGetReachedEpisode(*Data()->SagaTrack),
            [](const Episode& episode) { return episode->Data()->Episode; });
    // Go to the player's stop if it is in this story. Otherwise start at the end when coming back
    // from a later story, or else at the beginning.
    ScrollTo(here != _episodeControllers.end() ? OffsetOf(**here)
             : isComingBack                    ? scroll.MostOffset()
                                               : scroll.LeastOffset(),
        View()->Track()->TransitionTime * speed);
}

void StoryController::CreateEpisodes(const StoryPlace& place) {
    const TrackConfiguration& track = *View()->Track();
    const SagaEpisode* const reached = GetFeature<SagaFeature>()->TryGetReachedEpisode(*Data()->SagaTrack);
    const auto& levels = Story().Levels;
    for (std::size_t i = 0; i < levels.size(); ++i) {
        // Stops fill one tile before going on to the next. With 3 places per tile, the stop with
        // index 7 is on tile 7 / 3 = 2, at place 7 % 3 = 1.
        const float tile = place.Start + track.TileWidth * static_cast<float>(i / track.Episodes.size());
        EpisodeView& view = View()->AddStop(track.Episodes[i % track.Episodes.size()], tile);
        const auto episode = Create<EpisodeController>(EpisodeData(*Data()->SagaTrack, levels[i], reached->RollingGroup,
                                                           Story(), static_cast<int>(i), i + 1 == levels.size()),
            view);
        // `_episodeControllers` keeps the order of the levels, so that GoOn can find the next stop
        // by its index. `_controllers` is for the removal.
        _episodeControllers.push_back(episode);
        Add(episode);
    }
}

void StoryController::CreatePoles(const StoryPlace& place) {
    const TrackConfiguration& track = *View()->Track();
    // Must match the calculation in PlaceStories, which measures the end of the story from this
    // signpost. The story needs at least one level.
    const std::size_t lastSlot = (Story().Levels.size() - 1) % track.Episodes.size();
    const float lastTile = place.Start + track.TileWidth * static_cast<float>(place.LastTile);
    const int story = Data()->StoryIndex;

    const auto start = Create<NavigationPoleController>();
    start->Initialize(View()->AddPole(track.StartPole, place.Start));
    start->View()->ShowStart(story > 0);
    // The button keeps the index of its own story, because the signpost is still on the road when
    // `StoryIndex` has already changed to the next one.
    Keep(start->View()->BackButton()->OnClick.Subscribe([this, story] { ShowStory(story - 1); }));
    Add(start);
    _endPole = Create<NavigationPoleController>();
    _endPole->Initialize(View()->AddPole(track.EndPoles[lastSlot], lastTile));
    UpdateEndPole();
    Keep(_endPole->View()->NextButton()->OnClick.Subscribe([this, story] { ShowStory(story + 1); }));
    Add(_endPole);
}

void StoryController::UpdateEndPole() {
    const int last = static_cast<int>(Data()->SagaTrack->Stories.size()) - 1;
    _endPole->View()->ShowEnd(Data()->StoryIndex < last, !IsStoryFinished());
}

bool StoryController::IsStoryFinished() const {
    return GetFeature<SagaFeature>()->IsEpisodeCompleted(Story().Levels.back()) ||
           GetFeature<LoginFeature>()->IsSystemUser();
}

// Puts the locomotive at the stop that the player has reached. Doesn't move it if that stop is in another story.
void StoryController::PlaceEngine() {
    const SagaEpisode* const reached = GetFeature<SagaFeature>()->TryGetReachedEpisode(*Data()->SagaTrack);
    const auto stop = std::ranges::find(
        _episodeControllers, reached, [](const Episode& episode) { return episode->Data()->Episode; });
    // Leave the locomotive alone if it already stands there, and during a celebration, when RideTo
    // moves it.
    if (stop != _episodeControllers.end() && _engineAt != reached && !IsCelebrating()) {
        if (!_playerController) _playerController = Create<PlayerController>(*(*stop)->Data(), View()->AddEngine());
        else _playerController->InjectData((*stop)->SharedData());
        _playerController->View()->PlaceOnRails(*View()->Track(), WaitingPlace(**stop));
        _engineAt = reached;
    }
    // The stops and signposts of the new story were added after the locomotive, so bring it to the
    // front again.
    if (_playerController) _playerController->View()->GetObject().SetAsLastSibling();
}

float StoryController::WaitingPlace(const EpisodeController& episode) const {
    return episode.View()->GetRect()->AnchoredPosition().x + View()->Track()->Engine.Position.x;
}

// Scrolling

float StoryController::OffsetOf(const EpisodeController& episode) const {
    const ParallaxScrollView& scroll = View()->Scroll();
    // Puts the stop in the middle of the screen, as far as the limits allow. For a stop at 500 and
    // a screen of 1920 this is -460, which becomes 0 in a story that begins at 0.
    const float offset = episode.View()->GetRect()->AnchoredPosition().x - _screenWidth / 2;
    return std::clamp(offset, scroll.LeastOffset(), scroll.MostOffset());
}

void StoryController::ScrollTo(float offset, float seconds) {
    ParallaxScrollView& scroll = View()->Scroll();
    _scroll.Kill();
    scroll.StopMovement();
    const float longest = TilesAtFirst * View()->Track()->TileWidth;
    // Only the first scroll is shortened. With tiles of 1920, `longest` is 5760, so for an offset
    // of 10000 the road jumps to 4240 and scrolls from there.
    if (std::exchange(_firstRun, false) && offset > longest) scroll.SetOffset(offset - longest);
    // While the road scrolls by itself, ignore its limits, and don't let the player scroll.
    scroll.EnableBoundaries = false;
    scroll.SetEnabled(false);
    // A road that isn't shown jumps as well. OnScrolled must still run, to bring back the limits
    // and remove the old stops.
    if (!IsShown() || seconds <= 0) {
        scroll.SetOffset(offset);
        return OnScrolled();
    }
    _scroll = Tweens().Register(
        stage::Tween::Value(scroll.Offset(), offset, seconds, [&scroll](float offset) { scroll.SetOffset(offset); })
            .SetEase(stage::Ease::InOutSine)
            .SetTarget(&scroll)
            .OnComplete(WhileAlive([this] { OnScrolled(); })));
}

void StoryController::OnScrolled() {
    View()->Scroll().EnableBoundaries = true;
    View()->Scroll().SetEnabled(true);
    // Empty the list before disposing of the controllers, so that nothing called from here finds
    // them in it again.
    for (const auto& controller : std::exchange(_prevControllers, {})) controller->Dispose();
    OnStoryUpdated.Raise();
    CheckIfEpisodeCompleted();
}

void StoryController::Show() {
    View()->GetObject().Show();
    View()->GetObject().SetAsLastSibling();
    In();
    CheckIfEpisodeCompleted();
}

void StoryController::Hide() {
    // The track may be chosen again before the animation is over, and then the view must stay.
    Out(WhileAlive([this] {
        if (!IsShown()) View()->GetObject().Hide();
    }));
}

// Celebrating a finished stop

void StoryController::CheckIfEpisodeCompleted() {
    const auto popups = GetPopupService();
    // Giving up is only a delay: Show and the end of a celebration, a scroll, a state change or
    // the popups call this again.
    if (IsCelebrating() || Fsm()->IsInTransition() || !IsShown() || _scroll.IsActive() || popups->IsActiveAnyPopup() ||
        popups->IsLoadingAnyPopup())
        return;
    const auto sagas = GetFeature<SagaFeature>();
    const CompletedEpisodeData* const next = sagas->NextCelebration();
    if (!next) return;
    const SagaTrackStory* const story = sagas->TryGetEpisodeStory(*Data()->SagaTrack, *next->CompletedEpisode);
    // Go to the stop's story first. OnScrolled then calls this again. The subtraction gives the
    // index because `story` points into `Stories`.
    if (story != &Story()) return ShowStory(static_cast<int>(story - Data()->SagaTrack->Stories.data()));
    // From here on IsCelebrating is true, so calls during the delay don't start a second
    // celebration.
    _celebration = popups->MarkBusy();
    OnCelebration.Raise(true);
    GetTimerService()->StartTimer(
        _delayBeforeCelebration, WhileAlive([this, completed = next->CompletedEpisode] { Celebrate(*completed); }));
}

void StoryController::Celebrate(const SagaEpisode& completed) {
    const auto sagas = GetFeature<SagaFeature>();
    const auto station = std::ranges::find(
        _episodeControllers, &completed, [](const Episode& episode) { return episode->Data()->Episode; });
    const CompletedEpisodeData* const next = sagas->NextCelebration();
    // Don't celebrate if the player is on the way into a room.
    if (Fsm()->IsInTransition() || !IsShown() || station == _episodeControllers.end() || !next) return EndCelebration();
    const std::function<void()> goOn =
        WhileAlive([this, &completed, i = static_cast<std::size_t>(station - _episodeControllers.begin())] {
            GetFeature<SagaFeature>()->EndCelebration(completed);
            _episodeControllers[i]->CompleteEpisode(WhileAlive([this, i] { GoOn(i); }));
        });
    next->Chests && !next->Chests->IsDeposited() ? _chestAnimator->AnimateChest(**station, next->Chests, goOn) : goOn();
}

void StoryController::GoOn(std::size_t completed) {
    const float seconds = View()->Track()->TransitionTime;
    if (completed + 1 < _episodeControllers.size()) {
        EpisodeController& next = *_episodeControllers[completed + 1];
        ScrollTo(OffsetOf(next), seconds);
        return RideTo(next, seconds);
    }
    UpdateEndPole();
    const bool isLastStory = Data()->StoryIndex + 1 == static_cast<int>(Data()->SagaTrack->Stories.size());
    if (isLastStory) return EndCelebration();
    // The scroll and the ride below take equally long, 4 seconds if TransitionTime is 1. After
    // this call `_episodeControllers` holds the next story, while the locomotive is still at the
    // old stop.
    ShowStory(Data()->StoryIndex + 1, BetweenStories);
    RideTo(*_episodeControllers[0], seconds * BetweenStories);
}

void StoryController::RideTo(EpisodeController& next, float seconds) {
    const SagaEpisode& episode = *next.Data()->Episode;
    GetFeature<SagaFeature>()->SetSelectedEpisode(episode);
    // Set before the ride, so that PlaceEngine takes the locomotive as already there and doesn't
    // place it a second time.
    _engineAt = &episode;
    // `self` keeps the controller alive during the ride. It can still be disposed of when
    // EndCelebration rearranges the road after a resize, hence the check of IsDisposed.
    const std::function<void()> arrive =
        WhileAlive([this, self = std::static_pointer_cast<EpisodeController>(next.shared_from_this())] {
            if (_playerController) _playerController->InjectData(self->SharedData());
            EndCelebration();
            // Don't open this stop if EndCelebration has begun to celebrate another finished stop.
            if (!IsCelebrating() && !self->IsDisposed()) self->OpenEpisode();
        });
    if (!_playerController) return arrive();
    _playerController->View()->Ride(*View()->Track(), WaitingPlace(next), seconds, arrive);
}

void StoryController::EndCelebration() {
    // Must come first: the two calls at the end do nothing while IsCelebrating is true.
    _celebration.reset();
    OnCelebration.Raise(false);
    RearrangeIfResized();
    CheckIfEpisodeCompleted();
}

}  // namespace Engine
