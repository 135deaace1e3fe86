/*
 * Runs the screen of a saga, with one road for each track that the player has looked at.
 * OnInitialize loads the view, the background and the first road, and Build then creates the
 * helpers that the roads share and shows that road. From then on OnTrackChanged is in charge: it
 * loads a road unless _storyControllers already has it, and hands over to ShowRoad, which swaps
 * _selectedStory. Since loading takes time, the selected track and the visible road can differ for
 * a while, and both ShowRoad and OpenStory check for that.
 */
#include "game/sagas/road/saga_main_screen.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/player/user_level_feature.h"
#include "game/sagas/road/chest_animation.h"
#include "game/sagas/road/story_road.h"
#include "game/sagas/road/track_lanes.h"
#include "game/sagas/saga_feature.h"
#include "game/sagas/story/story_popup.h"

namespace Engine {

class SagaMainScreenView final : public BaseView<> {
public:
    stage::Ref<CarouselView> _carouselView;
    stage::Ref<stage::Button> _storyBtn;
    stage::Ref<stage::RectTransform> _storyContainer;
    // The background of the saga. Hidden if the road has its own sky, because the background would show through while
    // the road fades in.
    stage::Ref<stage::Object> _background;
    stage::Ref<TimerText> _timerText;
    // The image on the story button, the book that it shows in the weekend saga, and the book for all other sagas.
    stage::Ref<stage::Image> _bookImage;
    std::shared_ptr<const stage::Sprite> _sagaBookSprite, _bookSprite;
    stage::Ref<SagaChestAnimatorView> _sagaChestAnimatorView;
    // Catches all presses while a stop is celebrated.
    stage::Ref<stage::Object> _celebration;
    // Covers the road of a track that is still locked.
    stage::Ref<stage::Object> _locker;
    stage::Ref<stage::Text> _unlockLabel;
    // Seconds.
    float _delayBeforeMovePlayerToNextEpisodeAnim = 0.5f;

    // Adds an object to the area of the road, and makes it fill that area. `isBehind` puts it behind everything else
    // there.
    void Place(stage::Object& object, bool isBehind) const {
        object.SetParent(&_storyContainer->GetObject(), stage::Reparent::KeepLocal);
        object.Find<stage::RectTransform>()->Stretch();
        if (isBehind) object.SetAsFirstSibling();
    }

    // _background is missing from this list because LoadBackground sets it at run time.
    STAGE_DESCRIBE(SagaMainScreenView, (BaseView<>), _carouselView, _storyBtn, _storyContainer, _timerText, _bookImage,
        _sagaBookSprite, _bookSprite, _sagaChestAnimatorView, _celebration, _locker, _unlockLabel,
        _delayBeforeMovePlayerToNextEpisodeAnim)
};

REGISTER_SCREEN(SagaMainScreenView, SagaMainScreenController);

void SagaMainScreenController::OnInitialize(ResultCallback operationComplete) {
    const GameContentSagaTrack* const track = GetFeature<SagaFeature>()->CurrentTrack();
    if (!track) return operationComplete(Result<>::Failure("the saga screen can't open: no track was chosen"));
    // The view comes first, because the later steps put their objects into it. The screen can do
    // without the other two: ShowRoad copes with a missing background and with a road that hasn't
    // loaded.
    CreateOperationQueue()
        .Then([this](ResultCallback done) { BaseViewController::OnInitialize(std::move(done)); })
        .ThenOptional([this](const ResultCallback& done) { LoadBackground(done); })
        .AndOptional([this, track](ResultCallback done) { LoadRoad(*track, std::move(done)); })
        .Finally([this, operationComplete = std::move(operationComplete)](const Result<>& result) {
            // Build runs before the callback, so whoever waits for the screen finds it with its
            // road already selected.
            if (result.Success()) Build();
            operationComplete(result);
        })
        .Run("Initialize SagaMainScreenController");
}

void SagaMainScreenController::OnViewLoaded() {
    const auto sagas = GetFeature<SagaFeature>();
    Keep(View()->_storyBtn->OnClick.Subscribe([this] { OpenStory(); }));
    const RecurrenceStatus status = sagas->GetStatus(*sagas->CurrentSaga());
    const bool isWeekend = sagas->CurrentSaga()->Hri == "weekendsaga";
    View()->_bookImage->SetSprite(isWeekend ? View()->_sagaBookSprite : View()->_bookSprite);
    const bool endsSoon = sagas->GetSagaState(sagas->CurrentSaga()) == SagaState::EndSoon;
    View()->_timerText->GetObject().SetActive(endsSoon);
    // The time is set only in the state EndSoon, since the timer is hidden otherwise.
    if (endsSoon) View()->_timerText->SetTime(status.Time);
}

void SagaMainScreenController::LoadBackground(const ResultCallback& onComplete) {
    const std::string& name = GetFeature<SagaFeature>()->CurrentSaga()->AssetName;
    GetAssetBundlesService()->LoadAsset<stage::RectTransform>(
        name, WhileAlive([this, name, onComplete](const Result<stage::Ref<stage::RectTransform>>& loaded) {
            if (loaded.Success() && loaded.Data() && View()) {
                View()->_background = &loaded.Data()->GetObject();
                View()->Place(*View()->_background, true);
            } else Debugger::LogError("[Controller][Saga] Failed to load Saga background", name);
            // Report back after a failure too, because the queue in OnInitialize waits for this
            // step.
            onComplete(loaded);
        }));
}

void SagaMainScreenController::Build() {
    const auto sagas = GetFeature<SagaFeature>();
    _chestAnimator = Create<SagaChestAnimatorController>();
    _chestAnimator->Initialize(*View()->_sagaChestAnimatorView);
    _laneController = Create<LaneController>();
    _laneController->Initialize(*View()->_carouselView);
    _laneController->Init(*sagas->CurrentSaga());
    Keep(sagas->OnTrackChanged.Subscribe([this] { OnTrackChanged(); }));
    Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this](int) { ShowLock(); }));
    // The track was chosen before the subscription above, so the first road has to be shown by
    // hand. The chest animator and the lane controller must exist by now: ShowRoad passes the one
    // to the road, and its handlers use the other.
    OnTrackChanged();
    // Forget which stop was played last: the road has already opened there.
    sagas->SetLastPlayedEpisode({});
}

void SagaMainScreenController::LoadRoad(const GameContentSagaTrack& track, ResultCallback onComplete) {
    const auto road = Create<StoryController>(StoryData(track, GetFeature<SagaFeature>()->GetLastPlayedStory(track)));
    // The road is stored before it has loaded. An entry in this map can therefore still be
    // loading, or have failed, which is why ShowRoad asks ViewLoaded().
    _storyControllers[&track] = road;
    road->SetDefaultAssetName(track.AssetName);
    // The callback gets a plain pointer, so that the road doesn't keep itself alive through it.
    // The map holds the owner.
    road->Initialize([road = road.get(), onComplete = std::move(onComplete)](const Result<>& result) {
        // A road that failed to load, or has no sky, is reported at once. Otherwise the report
        // waits until the sky is shown.
        if (!road->ViewLoaded() || !road->View() || !road->View()->Sky()) return onComplete(result);
        road->View()->Sky()->WhenShown([onComplete, result] { onComplete(result); });
    });
}

void SagaMainScreenController::ShowLock() {
    const int level = GetFeature<SagaFeature>()->CurrentTrack()->UnlockLevel;
    // With an UnlockLevel of 10, the cover is there up to level 9 and goes away at 10.
    View()->_locker->SetActive(GetFeature<UserLevelFeature>()->Userlevel() < level);
    View()->_unlockLabel->SetText("Level " + std::to_string(level));
}

void SagaMainScreenController::OnTrackChanged() {
    const GameContentSagaTrack& track = *GetFeature<SagaFeature>()->CurrentTrack();
    ShowLock();
    if (_storyControllers.contains(&track)) return ShowRoad(track);
    // The result can be ignored, because ShowRoad finds out for itself whether the road has
    // loaded.
    LoadRoad(track, WhileAlive([this, &track](const Result<>&) { ShowRoad(track); }));
}

void SagaMainScreenController::ShowRoad(const GameContentSagaTrack& track) {
    // Do nothing if the player has selected another track in the meantime.
    if (GetFeature<SagaFeature>()->CurrentTrack() != &track) return;
    const auto& road = _storyControllers[&track];
    // If the road couldn't be loaded, nothing is selected from here on: the former road is hidden,
    // the background is shown, and the method ends.
    const auto former = std::exchange(_selectedStory, road->ViewLoaded() ? road : nullptr);
    // The same road may be selected again, and must not be hidden then.
    if (former && former != _selectedStory) former->Hide();
    if (View()->_background) View()->_background->SetActive(!_selectedStory || !_selectedStory->View()->HasSky());
    if (!_selectedStory) return;
    // The parent tells whether the road is shown for the first time. Without this check, each
    // return to a track would add the handlers again and repeat Init. The handlers come before
    // Init, so that they catch any event it raises.
    if (road->View()->GetObject().Parent() != &View()->_storyContainer->GetObject()) {
        View()->Place(road->View()->GetObject(), false);
        Keep(road->OnStoryUpdated.Subscribe([this, &track, road = road.get()] {
            _laneController->UpdateTrackStoryIndex(track, road->Data()->StoryIndex);
        }));
        Keep(road->OnCelebration.Subscribe([this](bool isGoingOn) { View()->_celebration->SetActive(isGoingOn); }));
        road->Init(_chestAnimator, View()->_delayBeforeMovePlayerToNextEpisodeAnim);
    }
    road->Show();
}

// Whether the road of this track is shown. While it is loading, the previous road is still there.
bool SagaMainScreenController::IsShowing(const GameContentSagaTrack& track) const {
    return _selectedStory && _selectedStory->Data()->SagaTrack == &track;
}

void SagaMainScreenController::OpenStory() {
    const auto sagas = GetFeature<SagaFeature>();
    const GameContentSagaTrack& track = *sagas->CurrentTrack();
    const SagaEpisode* const current = sagas->TryGetCurrentEpisode(track);
    if (!IsShowing(track) || !current) return;
    // This is the story that the road shows, which needn't be the one with the player's current
    // stop.
    const SagaTrackStory& story = track.Stories[static_cast<std::size_t>(_selectedStory->Data()->StoryIndex)];
    const bool isThere = sagas->TryGetEpisodeStory(track, *current) == &story;
    // The popup opens at the current stop if that belongs to this story, and at the first one
    // otherwise. If `current` points to Levels[3], the subtraction gives 3. It is valid only
    // within the same Levels, hence the check of isThere.
    GetPopupService()->Show(GetControllerFactory()->Create<StoryPopupController>(
        StoryPopupData(track, story, isThere ? static_cast<int>(current - story.Levels.data()) : 0)));
}

}  // namespace Engine
