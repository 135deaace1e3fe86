/*
 * Shows one stop of a saga with its jigsaw and prize, lets the player page to other stops, and
 * enters the room to play. `_selectedEpisodeIndex` says which stop is shown, and texts, prize and
 * buttons are derived from it again after each change. The jigsaw in `_set` is created when a stop
 * is first shown and reused afterwards. Once it is complete, at rest and in front, `_completed`
 * takes over: navigation disappears, the reward is celebrated, and claiming it closes the popup.
 */
#include "game/sagas/episode_popup.h"

#include "framework/states/fsm.h"
#include "framework/ui/into_image.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/room.h"
#include "game/collections/collection_type_controller.h"
#include "game/collections/set_prize.h"
#include "game/friends/share_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/sagas/stops.h"
#include "game/session/login_feature.h"
#include "game/session/state_ids.h"
#include "stage/core/stage.h"
#include "stage/screen/text.h"
#include "stage/widgets/double_tap.h"
#include "stage/widgets/toggle.h"

namespace Engine {

class EpisodePopupView final : public BasePopupView<EpisodeData> {
public:
    stage::Ref<stage::Text> _titleText;
    stage::Ref<stage::Image> _collectionIcon;
    // The area in which the jigsaw is shown, and the slightly larger area in which a completed jigsaw is celebrated.
    stage::Ref<stage::RectTransform> _place, _celebrationPlace;

    stage::Ref<stage::Object> packageViewGO;
    stage::Ref<PackageView> _packageView;
    stage::Ref<TimerText> _doubleAchievement;
    // The text below the prize, and the text that replaces both the prize and its text when the stop is done.
    stage::Ref<stage::Object> descriptionText, completedText;

    // Play and done exclude each other, depending on whether the stop is completed. Claim belongs
    // to the celebration, when the other buttons are hidden.
    stage::Ref<ExtendedButton> _playBtn, _doneBtn, _claimBtn, _lArrowBtn, _rArrowBtn;
    stage::Ref<stage::Button> _closeBtn;
    stage::Ref<stage::Toggle> _shareTgl;

    STAGE_DESCRIBE(EpisodePopupView, (BasePopupView<EpisodeData>), _titleText, _collectionIcon, _place,
        _celebrationPlace, packageViewGO, _packageView, _doubleAchievement, descriptionText, completedText, _playBtn,
        _doneBtn, _claimBtn, _lArrowBtn, _rArrowBtn, _closeBtn, _shareTgl)
};

REGISTER_SCREEN(EpisodePopupView, EpisodePopupController);

// The index isn't checked here. It stays in range because the arrows are shown only where there is
// a stop to go to.
const SagaEpisode& EpisodePopupController::Episode() const {
    return Data()->Story->Levels[static_cast<std::size_t>(_selectedEpisodeIndex)];
}

bool EpisodePopupController::IsOnRoad() const { return GetService<ClientFSM>()->CurrentState()->Is(StateId::Saga); }

void EpisodePopupController::OnPreLoadAssets(ResultCallback onComplete) {
    // Subtracting pointers gives the index: an episode that points to the third level gives 2.
    // This works only if `Episode` points into `Levels` of this very story, not to a copy.
    _selectedEpisodeIndex = static_cast<int>(Data()->Episode - Data()->Story->Levels.data());
    // The collection is checked before the popup opens, because `Celebrate` uses its id without
    // asking again.
    onComplete(Data()->Track->Collection ? Result<>()
                                         : Result<>::Failure("the popup can't open: this track has no collection"));
}

void EpisodePopupController::OnViewLoaded() {
    const auto view = View();
    _heldPrizes = GetFeature<CollectionFeature>()->DontShowCompleteCollectionPopup();
    GetFeature<SagaFeature>()->LoadTrackIcon(*Data()->Track, IntoImage(view->_collectionIcon));
    const bool isSystemUser = GetFeature<LoginFeature>()->IsSystemUser();
    Keep(view->_playBtn->OnClick.Subscribe([this] { Play(); }));
    // A system user can play a completed stop again. For other players, this button just closes
    // the popup.
    Keep(view->_doneBtn->OnClick.Subscribe([this, isSystemUser] { isSystemUser ? Play() : View()->Close(); }));
    Keep(view->_claimBtn->OnClick.Subscribe([this] { Claim(); }));
    Keep(view->_lArrowBtn->OnClick.Subscribe([this] { Go(-1); }));
    Keep(view->_rArrowBtn->OnClick.Subscribe([this] { Go(1); }));
    // A celebration can become possible when a set is completed or when another popup closes.
    // `Celebrate` checks all its conditions itself, so it may be called too often, but not too
    // rarely.
    Keep(GetFeature<CollectionFeature>()->OnSetCompleted.Subscribe([this](const CompletedSet&) { Celebrate(); }));
    Keep(GetPopupService()->OnPopupClosed.Subscribe([this](const PopupControllerBase&) { Celebrate(); }));
    // When the player has completed the jigsaw in the popup of the collection, and claimed its prize there, close this
    // popup. The road can then move on to the next stop.
    Keep(GetFeature<CollectionFeature>()->OnCollectionFromSagaTradeUpBtnClosed.Subscribe([this] { View()->Close(); }));
}

// Showing a stop

void EpisodePopupController::Go(int stops) {
    // Needs the jigsaw, so `ShowEpisode` must have run before. While pieces move, a press is
    // ignored, so the jigsaw doesn't switch to another stop halfway.
    if (_set->IsMoving()) return;
    _selectedEpisodeIndex += stops;
    // Ignore the second press of a double tap: the arrows lead to other stops now.
    stage::Get<stage::DoubleTap>().NoteNewFront();
    ShowEpisode();
}

// The first call creates the jigsaw and hands `onReady` on to it. Later calls only switch the
// existing jigsaw to the stop's tier and report success at once.
void EpisodePopupController::ShowEpisode(ResultCallback onReady) {
    View()->_titleText->SetText(Episode().Name);
    ShowPrize();
    ShowButtons();
    if (_set) {
        _set->Data()->Tier = Episode().RollingGroup;
        _set->UpdateView();
        if (onReady) onReady({});
        return;
    }
    _set =
        ShowSet(*this, *View()->_place, JigsawOf(Episode(), *GetFeatureResolver()), std::move(onReady), "JigsawAlone");
    // Subscribed once, together with the creation of the jigsaw. The arrows hide while it moves
    // and return when it stops, and a celebration that had to wait for the movement can begin.
    Keep(_set->OnMoving.Subscribe([this] { ShowButtons(); }));
    Keep(_set->OnStopped.Subscribe([this] {
        ShowButtons();
        Celebrate();
    }));
}

// Also runs again as the callback given to `_time`, so that the prize is worked out anew, for
// example without doubling.
void EpisodePopupController::ShowPrize() {
    const auto view = View();
    const auto prize = PrizeOf(*JigsawOf(Episode(), *GetFeatureResolver()), *GetFeatureResolver());
    view->_doubleAchievement->GetObject().SetActive(prize && prize->Doubles);
    // Without a prize, the timer must not go on for the stop shown before.
    if (!prize) return _time.Stop();
    _time.Show(prize->Doubles, view->_doubleAchievement, WhileAlive([this] { ShowPrize(); }));
    GetService<InventoryBingoService>()->Display(prize->Items, *view->_packageView, {}, prize->Multiplier);
}

void EpisodePopupController::ShowButtons() {
    const auto view = View();
    // `ShowEpisode` calls this before the jigsaw exists, so a missing one counts as not moving.
    const bool isMoving = _set && _set->IsMoving(), isOnRoad = IsOnRoad();
    const bool isCompleted = GetFeature<SagaFeature>()->IsEpisodeCompleted(Episode());
    const int last = LastOpenStop(*Data()->Track, *Data()->Story, *GetFeature<SagaFeature>());
    // Once `_completed` is set, this hides whatever it is given, including the close button, so
    // that claiming is the way out.
    const auto show = [&](const auto& part, bool isShown) { part->GetObject().SetActive(isShown && !_completed); };
    show(view->_playBtn, isOnRoad && !isCompleted);
    show(view->_doneBtn, isOnRoad && isCompleted);
    show(view->_lArrowBtn, isOnRoad && !isMoving && _selectedEpisodeIndex > 0);
    // If the last open stop has the index 3, the arrow shows at 0 to 2 and is hidden at 3.
    show(view->_rArrowBtn, isOnRoad && !isMoving && _selectedEpisodeIndex < last);
    show(view->_closeBtn, true);
    // A completed stop normally shows no prize. During the celebration it does, because the reward
    // is still to be claimed.
    view->packageViewGO->SetActive(!isCompleted || _completed);
    view->descriptionText->SetActive(!isCompleted);
    view->completedText->SetActive(isCompleted && !_completed);
    // Hidden on every call. The end of the animation in `Celebrate` shows them, so this function
    // has to run before that, not after.
    view->_claimBtn->GetObject().Hide();
    view->_shareTgl->GetObject().Hide();
}

// Entering the room

void EpisodePopupController::Play() {
    const GameContentRoom* const room = Data()->Track->Room;
    if (!room) return;
    // Remember the stop that this popup shows, so that the road opens there when the player comes back.
    EpisodeData played = *Data();
    // Points to the story's own level, not to a copy, because the comparison for `IsFinal` is one
    // of addresses. With 5 levels, it is true just for the index 4.
    played.Episode = &Episode();
    played.EpisodeControllerIndex = _selectedEpisodeIndex;
    played.IsFinal = played.Episode == &Data()->Story->Levels.back();
    // Prevents a second attempt to join while the first is under way. Only a failure enables the
    // button again.
    View()->_playBtn->SetInteractable(false);
    ShowLoadingScreen(false);
    GetFeature<LobbyRoomFeature>()->SetContinentBackground(room->ContinentId);
    const ResultCallback onJoined = WhileAlive([this](const Result<>& joined) {
        HideLoadingScreen();
        if (joined.Failed()) View()->_playBtn->SetInteractable(true);
    });
    // Captures the feature and a copy of `played` instead of the popup, so the stop can be
    // remembered even if the popup is gone by then. A failed attempt leaves the remembered stop as
    // it was.
    GetFeature<RoomFeature>()->JoinRoom(
        room->Id, [sagas = GetFeature<SagaFeature>(), played, onJoined](const Result<>& joined) {
            if (joined.Success()) {
                sagas->SetSelectedEpisode(*played.Episode);
                sagas->SetLastPlayedEpisode(played);
            }
            onJoined(joined);
        });
}

// The celebration

void EpisodePopupController::Celebrate() {
    const auto view = View();
    // Celebrate the jigsaw only while this popup is in front. Another popup in front may celebrate it. If that popup
    // closes without doing so, this function is called again.
    const bool isInFront = GetPopupService()->GetTopActivePopupId() == Id() && Intention() != PopupIntention::Close;
    // `_completed` makes the celebration happen once. A moving jigsaw is left to finish first, and
    // `OnStopped` then calls again.
    if (_completed || !_set || _set->IsMoving() || !isInFront) return;
    // Must come after the checks above: it takes the stored completion, so a call made too early
    // would use it up. The result is null if nothing is stored for this tier.
    _completed = GetFeature<CollectionFeature>()->TakeStoredCollectionComplete(
        Data()->Track->Collection->Id, Episode().RollingGroup);
    // Has to follow the assignment, since the buttons depend on `_completed`.
    ShowButtons();
    if (!_completed) return;
    GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
    // Replaces the prize that `ShowPrize` put into the same view with the reward that was actually
    // won.
    _completed->Reward->ShowIn(*view->_packageView);
    // The claim button appears when the animation ends, so the reward can't be claimed during it.
    _set->ShowCollectionCompleteAnimation(*view->_celebrationPlace, WhileAlive([this] {
        const auto* const achievement =
            GetFeature<GameContentFeature>()->GetGameContentModel().Achievements.Find(_completed->AchievementId);
        const auto share = GetFeature<ShareFeature>();
        View()->_claimBtn->GetObject().Show();
        // An achievement that isn't in the game content, or doesn't allow sharing, leaves the
        // toggle hidden.
        View()->_shareTgl->GetObject().SetActive(
            achievement && achievement->FbStoryShareEnabled && share->OffersStories());
        View()->_shareTgl->SetOn(share->IsFacebookShareToggleOn);
    }));
}

// Relies on `_completed`, which is set whenever the claim button is visible. The button is
// disabled first, so that a second press can't collect the reward again.
void EpisodePopupController::Claim() {
    const auto& box = View()->_shareTgl;
    const auto share = GetFeature<ShareFeature>();
    View()->_claimBtn->SetInteractable(false);
    // The choice is remembered for the next celebration only if the player could see the box. A
    // hidden box changes nothing.
    if (box->GetObject().IsActive()) {
        share->IsFacebookShareToggleOn = box->IsOn();
        if (box->IsOn()) share->ShareFacebook("achievement", "share", std::to_string(_completed->AchievementId));
    }
    // The popup closes from the callback of `Collect`, not right after the call, so it is still
    // there while the reward is collected.
    _completed->Reward->Collect(*this, [this] { View()->Close(); });
}

}  // namespace Engine
