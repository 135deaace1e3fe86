/*
 * Draws one stop of the road and keeps it in step with the player's progress. Refresh is the
 * centre: it asks SagaFeature how far the player has come, turns the answer into a Look for the
 * view, and sets _isCurrent, which ShowInfo then uses to decide whether the panel appears. New
 * data and changes to the stop's own track lead to Refresh, a new player level just to ShowInfo,
 * and a new room cycle to the room icon and the panel. Whether there is a chest isn't stored:
 * Reward looks it up in the catalogue whenever it is needed.
 */
#include "game/sagas/road/episode_station.h"

#include "framework/core/timer_service.h"
#include "framework/ui/into_image.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/shown.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/chests/chest_feature.h"
#include "game/collections/achievement_feature.h"
#include "game/player/user_level_feature.h"
#include "game/sagas/episode_popup.h"
#include "game/sagas/saga_feature.h"
#include "game/sagas/saga_track_room_rotation_controller.h"
#include "game/session/login_feature.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

STAGE_REGISTER(SagaEpisodeInfoView);
STAGE_REGISTER(TaggedEpisodeView);
REGISTER_SCREEN(EpisodeView, EpisodeController);

// The panel

void SagaEpisodeInfoView::SetGamePlay(const SagaTrackRoomRotationController::CycleData& cycle) {
    _gamePlayName->SetText(cycle.GameplayName);
    ShowGame(_gameplayIcons, cycle);
}

void SagaEpisodeInfoView::ReplaceGamePlay(const SagaTrackRoomRotationController::CycleData& cycle) {
    // The panel narrows to nothing, changes its content while it is edge-on, and widens again: 0.3
    // seconds in all. `cycle` is captured by value because the callback runs after this method has
    // returned. SetTarget(this) lets the KillAll in OnBaseMonoDestroy stop the sequence, so that
    // the callback doesn't run on a destroyed panel.
    constexpr float HalfTurn = 0.15f;
    stage::Tween::Sequence()
        .Append(stage::Tween::Scale(this, {0, 1, 1}, HalfTurn).SetEase(stage::Ease::InSine))
        .Call([this, cycle] { SetGamePlay(cycle); })
        .Append(stage::Tween::Scale(this, 1, HalfTurn).SetEase(stage::Ease::OutBack))
        .SetTarget(this);
}

void SagaEpisodeInfoView::SetChest(bool hasChest) {
    _chestRow->SetActive(hasChest);
    GetRect()->SetHeight(hasChest ? _heightWithChest : _height);
}

// The stop

void EpisodeView::Show(const SagaEpisode& episode, const Look& look) {
    GetObject().SetName(episode.Name);
    _episodeBtn->SetButtonText(episode.Name);
    _episodeBtn->SetInteractable(look.IsOpen);
    _levelText->SetText(std::to_string(episode.RollingGroup));
    _lockGo->SetActive(look.IsLocked);
    _completeGo->SetActive(look.IsCompleted);
    _highlightGo->SetActive(!look.IsLocked && !look.IsCompleted);
    _comingSoonSign->SetActive(episode.ComingSoon);
    // Refresh gives a finished stop the state Complete, even if its prize has a chest, so the
    // chest disappears from the platform once it is won.
    const bool hasChest = look.State == EpisodeState::Chest || look.State == EpisodeState::FinalChest;
    _chestIcon->GetObject().SetActive(hasChest);
    // FinalChest must be tested first, because hasChest is true for it as well.
    _episodeBtn->GetButtonText()->SetColor(look.State == EpisodeState::FinalChest ? _finalChestColor
                                           : hasChest                             ? _chestColor
                                                                                  : _basicColor);
    ShowRoom(episode.Room());
}

void TaggedEpisodeView::ShowRoom(const GameContentRoom* room) {
    // A room that isn't known yet counts as a standard one. Types without an icon of their own
    // also end up with the standard icon, so exactly one of the four conditions below is true.
    const RoomType type = room ? room->RoomType : RoomType::Standard;
    const bool isKnown = type == RoomType::Blackout || type == RoomType::Chimney || type == RoomType::WinterIce;
    SetShown(_blackout, type == RoomType::Blackout);
    SetShown(_brick, type == RoomType::Chimney);
    SetShown(_snow, type == RoomType::WinterIce);
    SetShown(_standardIcon, !isKnown);
}

void EpisodeController::InjectData(std::shared_ptr<EpisodeData> data) {
    BaseViewController::InjectData(std::move(data));
    if (!ViewLoaded()) return;
    SagaTrackRoomRotationController& rotation = *Data()->Track->RoomRotationController();
    Keep(rotation.OnCycleUpdated.Subscribe([this, &rotation] {
        View()->ShowRoom(Data()->Episode->Room());
        // A hidden panel needs no animation: ShowInfo reads CurrentCycle afresh when it shows the
        // panel again.
        if (_isCurrent && View()->Info()->GetObject().IsActiveInHierarchy())
            View()->Info()->ReplaceGamePlay(rotation.CurrentCycle);
    }));
    if (HasChest()) LoadChestIcon(IntoImage(View()->ChestIcon()));
    Refresh();
}

void EpisodeController::OnViewLoaded() {
    Keep(View()->Button()->OnClick.Subscribe([this] { OpenPopup(); }));
    const auto sagas = GetFeature<SagaFeature>();
    Keep(sagas->OnTrackChanged.Subscribe([this] {
        if (GetFeature<SagaFeature>()->CurrentTrack() == Data()->Track) Refresh();
    }));
    // The level matters to ShowInfo, which compares it with the track's UnlockLevel. _isCurrent
    // stays as the last Refresh left it.
    Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this](int) { ShowInfo(); }));
}

bool EpisodeController::IsCompleted() const {
    const auto sagas = GetFeature<SagaFeature>();
    // A finished stop looks unfinished until its celebration has been shown.
    return sagas->IsEpisodeCompleted(*Data()->Episode) && !sagas->IsCelebrationDue(*Data()->Episode);
}

void EpisodeController::Refresh() {
    const EpisodeData& data = *Data();
    const SagaEpisode& episode = *data.Episode;
    const SagaEpisode* const reached = GetFeature<SagaFeature>()->TryGetReachedEpisode(*data.Track);
    EpisodeView::Look look;
    look.IsCompleted = IsCompleted();
    // If the player has reached group 3, the stop of group 5 is ahead (3 < 5), but that of group 3
    // is not. If no stop has been reached, all of them are ahead.
    const bool isAhead = !reached || reached->RollingGroup < episode.RollingGroup;
    // Completion wins: a finished stop isn't locked, even if it is marked ComingSoon.
    look.IsLocked = !look.IsCompleted && (episode.ComingSoon || isAhead);
    // System users can press the button of a locked stop too, although it still looks locked.
    look.IsOpen = !look.IsLocked || GetFeature<LoginFeature>()->IsSystemUser();
    look.State = look.IsCompleted ? EpisodeState::Complete
                 : !HasChest()    ? EpisodeState::Basic
                 : data.IsFinal   ? EpisodeState::FinalChest
                                  : EpisodeState::Chest;
    View()->Show(episode, look);
    // Must be set before ShowInfo, which reads it. The condition is the same as for the highlight
    // in EpisodeView::Show.
    _isCurrent = !look.IsLocked && !look.IsCompleted;
    ShowInfo();
}

void EpisodeController::ShowInfo() {
    const auto& info = View()->Info();
    const GameContentSagaTrack& track = *Data()->Track;
    const bool isShown = _isCurrent && GetFeature<UserLevelFeature>()->Userlevel() >= track.UnlockLevel;
    info->GetObject().SetActive(isShown);
    if (!isShown) return;
    info->SetGamePlay(track.RoomRotationController()->CurrentCycle);
    info->SetChest(HasChest());
    if (HasChest()) LoadChestIcon(IntoImage(info->ChestIcon()));
}

void EpisodeController::CompleteEpisode(std::function<void()> onSeen) {
    constexpr double Seconds = 0.6;
    // This draws the stop as done only if SagaFeature no longer reports its celebration as due, so
    // the caller must have settled that before.
    Refresh();
    GetTimerService()->StartTimer(Seconds, WhileAlive(std::move(onSeen)));
}

void EpisodeController::OpenEpisode() {
    Refresh();
    OpenPopup();
}

void EpisodeController::OpenPopup() {
    // A stop that isn't available yet can be opened only by system users, even if the player has already reached it.
    if (Data()->Episode->ComingSoon && !GetFeature<LoginFeature>()->IsSystemUser()) return;
    GetPopupService()->Show(GetControllerFactory()->Create<EpisodePopupController>(*Data()));
}

// The prize

const pellavo::Package* EpisodeController::Reward() const {
    // The way to the prize: the number of the rolling group, written as text (12 becomes "12"), is
    // the key to an achievement id in the track's collection, and that id leads to the package. A
    // track without a collection, or a group without an achievement, gives null.
    const GameContentCollection* const collection = Data()->Track->Collection;
    const std::string* const achievement = collection ? collection->RollingGroupsCompletionAchievementIds.Find(
                                                            std::to_string(Data()->Episode->RollingGroup))
                                                      : nullptr;
    return achievement ? GetFeature<AchievementFeature>()->TryGetPackageByAchievementId(std::atoi(achievement->c_str()))
                       : nullptr;
}

bool EpisodeController::HasChest() const {
    const pellavo::Package* const reward = Reward();
    // A prize may consist of other things only. Then Reward isn't null, but there is still no
    // chest to show.
    return reward && !reward->items().container().artifacts().chests().data().empty();
}

void EpisodeController::LoadChestIcon(SpriteCallback onLoaded) const {
    // Call this only if HasChest() is true: neither the reward nor the presence of a first chest
    // is checked here. If the prize has several chests, the icon is that of the first.
    const pellavo::Package* const reward = Reward();
    const auto& chests = reward->items().container().artifacts().chests().data();
    const auto* const chest = GetFeature<GameContentFeature>()->TryGetChestByHri(chests[0].id());
    if (!chest) return onLoaded(Result<stage::Sprite>::Failure("the catalogue has no chest " + chests[0].id()));
    GetFeature<ChestFeature>()->LoadChestIcon(*chest, std::move(onLoaded));
}

}  // namespace Engine
