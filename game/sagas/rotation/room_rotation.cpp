/*
 * Tells the player which game a saga's room plays now and which one follows, once in the room's
 * own view and once in a popup. Both controllers take the rotation from the current saga track,
 * write it into their view at once and then repeat that every ten seconds, because the text counts
 * down. The view in the room also listens for a new cycle, and hides itself where nothing rotates.
 * Both views share ShowGame for the icons and WhatComesNext for the countdown.
 */
#include "game/sagas/rotation/room_rotation.h"

#include <algorithm>

#include "framework/ui/into_image.h"
#include "framework/ui/shown.h"
#include "game/room/hud/pattern_hint.h"
#include "game/room/hud/pattern_hint_view.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/session/server_time_service.h"
#include "stage/system/format.h"

namespace Engine {

class RoomRotationPopupView final : public BasePopupView<> {
public:
    void Show(const SagaTrackRoomRotationController& rotation);

    stage::Ref<stage::Image> _trackIcon;
    stage::Ref<stage::Text> _gameplayName, _next;
    std::vector<stage::Ref<stage::Object>> _gameplayIcons;
    stage::Ref<stage::Button> _closeButton;
    stage::Ref<PatternHintView> _patternHintView;

    STAGE_DESCRIBE(RoomRotationPopupView, (BasePopupView<>), _trackIcon, _gameplayName, _next, _gameplayIcons,
        _closeButton, _patternHintView)
};

REGISTER_SCREEN(RoomRotationView, RoomRotationController);
REGISTER_SCREEN(RoomRotationPopupView, RoomRotationPopupController);

namespace {

// Seconds
constexpr double ClockInterval = 10;

// "Next: Dice, in 22 min"
std::string WhatComesNext(const SagaTrackRoomRotationController& rotation, ServerTimeService& clock) {
    const stage::Ticks left = clock.TimeLeft(rotation.NextCycleAt);
    // Rounds up, so 21 minutes and 10 seconds are shown as 22. The minimum of 1 covers a cycle
    // whose end has just passed while the next one isn't known yet.
    const auto minutes = std::max(std::chrono::ceil<std::chrono::minutes>(left).count(), std::int64_t{1});
    // "2 hours" is said from one and a half on.
    const std::int64_t hours = (minutes + 30) / 60;
    // 89 minutes give (89 + 30) / 60 = 1 and stay "89 min", while 90 give 2 and become "2 hours".
    // Both numbers are passed, and the chosen text picks its own by index.
    return stage::Format(hours > 1 ? "Next: {0}, in {1} hours" : "Next: {0}, in {2} min",
        rotation.NextCycle.GameplayName, hours, minutes);
}

}  // namespace

void ShowGame(
    const std::vector<stage::Ref<stage::Object>>& icons, const SagaTrackRoomRotationController::CycleData& cycle) {
    // An icon is matched by the name of its object, so that name must equal an entry of
    // GameplayIcons. Icons without a match are switched off, which also clears those of the former
    // cycle.
    for (const auto& icon : icons)
        icon->SetActive(std::ranges::find(cycle.GameplayIcons, icon->Name()) != cycle.GameplayIcons.end());
}

void RoomRotationView::Show(const SagaTrackRoomRotationController& rotation) {
    ShowGame(_gameplayIcons, rotation.CurrentCycle);
    ShowTimeLeft(rotation);
}

void RoomRotationView::ShowTimeLeft(const SagaTrackRoomRotationController& rotation) {
    _gameplayNameText->SetText("<color=gold-light><b>" + rotation.CurrentCycle.GameplayName + "</b></color><br>" +
                               WhatComesNext(rotation, *GetService<ServerTimeService>()));
}

// Ordinary rooms always play the same.
void RoomRotationController::OnViewLoaded() {
    const auto sagas = GetFeature<SagaFeature>();
    const auto& room = GetFeature<RoomFeature>()->Data();
    // Returns before the rotation and the timer are set, so Refresh never runs here and _clock
    // stays null.
    if (!room || !room->IsSaga || !sagas->CurrentTrack()) return View()->GetObject().Hide();
    _rotation = sagas->CurrentTrack()->RoomRotationController();
    Keep(_rotation->OnCycleUpdated.Subscribe([this] { Refresh(); }));
    // The tick rewrites only the text. The icons change with the cycle, and then Refresh draws
    // everything.
    _clock = GetTimerService()->StartRecurringTimer(
        ClockInterval, WhileAlive([this] { View()->ShowTimeLeft(*_rotation); }), false, {}, TimeMode::RealTime);
    Refresh();
}

void RoomRotationController::OnChildrenDisposed() {
    if (_clock) _clock->StopTimer();
}

void RoomRotationController::Refresh() {
    // Checked again at each cycle update, so the view can appear or vanish while the player is in
    // the room.
    const bool isShown = !_rotation->IsSingleRotation();
    View()->GetObject().SetActive(isShown);
    if (isShown) View()->Show(*_rotation);
}

void RoomRotationPopupView::Show(const SagaTrackRoomRotationController& rotation) {
    _gameplayName->SetText(rotation.CurrentCycle.GameplayName);
    ShowGame(_gameplayIcons, rotation.CurrentCycle);
    _next->SetText(WhatComesNext(rotation, *GetService<ServerTimeService>()));
}

void RoomRotationPopupController::OnViewLoaded() {
    // Comes before the early return below, so that the popup can be closed even without a track.
    Keep(View()->_closeButton->OnClick.Subscribe([this] { View()->Close(); }));
    const auto sagas = GetFeature<SagaFeature>();
    const GameContentSagaTrack* const track = sagas->CurrentTrack();
    if (!track) return;
    sagas->LoadTrackIcon(*track, IntoImage(View()->_trackIcon));
    // The lambda keeps its own shared pointer to the rotation, because the timer calls it long
    // after this method has returned.
    const auto show = [this, rotation = track->RoomRotationController()] { View()->Show(*rotation); };
    show();
    _clock = GetTimerService()->StartRecurringTimer(ClockInterval, WhileAlive(show), false, {}, TimeMode::RealTime);
    Create<PatternHintController>()->Initialize(*View()->_patternHintView);
}

void RoomRotationPopupController::OnChildrenDisposed() {
    if (_clock) _clock->StopTimer();
}

}  // namespace Engine
