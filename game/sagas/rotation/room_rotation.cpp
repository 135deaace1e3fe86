#include "game/sagas/rotation/room_rotation.h"

#include <algorithm>

#include "framework/ui/into_image.h"
#include "framework/ui/shown.h"
#include "game/room/hud/pattern_hint.h"
#include "game/room/hud/pattern_hint_view.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/session/server_time_service.h"

namespace Engine {

class RoomRotationPopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::Image> _trackIcon;
    stage::Ref<stage::Text> _gameplayName, _next;
    stage::Ref<stage::Button> _closeButton;
    stage::Ref<PatternHintView> _patternHintView;

    STAGE_DESCRIBE(RoomRotationPopupView, (BasePopupView<>), _trackIcon, _gameplayName, _next, _closeButton,
                   _patternHintView)
};

REGISTER_SCREEN(RoomRotationView, RoomRotationController);
REGISTER_SCREEN(RoomRotationPopupView, RoomRotationPopupController);

namespace {

// "Dice in 1 h 20 min"
std::string WhatComesNext(const SagaTrackRoomRotationController& rotation, stage::Ticks left) {
    const auto minutes = std::max(std::chrono::ceil<std::chrono::minutes>(left).count(), std::int64_t{1});
    const auto part = [](std::int64_t amount, const char* unit) {
        return amount == 0 ? "" : " " + std::to_string(amount) + unit;
    };
    return rotation.NextCycle.GameplayName + " in" + part(minutes / 60, " h") + part(minutes % 60, " min");
}

}  // namespace

void RoomRotationView::Show(const SagaTrackRoomRotationController& rotation) {
    const auto& icons = rotation.CurrentCycle.GameplayIcons;
    for (const auto& icon : _gameplayIcons) icon->SetActive(std::ranges::find(icons, icon->Name()) != icons.end());
    ShowTimeLeft(rotation);
}

void RoomRotationView::ShowTimeLeft(const SagaTrackRoomRotationController& rotation) {
    _gameplayNameText->SetText(
        "<color=gold-light><b>" + rotation.CurrentCycle.GameplayName + "</b></color><br>" +
        WhatComesNext(rotation, GetService<ServerTimeService>()->TimeLeft(rotation.NextCycleAt)));
}

// Ordinary rooms always play the same.
void RoomRotationController::OnViewLoaded() {
    const auto sagas = GetFeature<SagaFeature>();
    const auto& room = GetFeature<RoomFeature>()->Data();
    if (!room || !room->IsSaga || !sagas->CurrentTrack()) return View()->GetObject().Hide();
    _rotation = sagas->CurrentTrack()->RoomRotationController();
    Keep(_rotation->OnCycleUpdated.Subscribe([this] { Refresh(); }));
    constexpr double Seconds = 10;
    _clock = GetTimerService()->StartRecurringTimer(Seconds, WhileAlive([this] { View()->ShowTimeLeft(*_rotation); }),
                                                    false, {}, TimeMode::RealTime);
    Refresh();
}

void RoomRotationController::OnChildrenDisposed() {
    if (_clock) _clock->StopTimer();
}

void RoomRotationController::Refresh() {
    const bool isShown = !_rotation->IsSingleRotation();
    View()->GetObject().SetActive(isShown);
    if (isShown) View()->Show(*_rotation);
}

void RoomRotationPopupController::OnViewLoaded() {
    Keep(View()->_closeButton->OnClick.Subscribe([this] { View()->Close(); }));
    const auto sagas = GetFeature<SagaFeature>();
    const GameContentSagaTrack* const track = sagas->CurrentTrack();
    if (!track) return;
    const SagaTrackRoomRotationController& rotation = *track->RoomRotationController();
    sagas->LoadTrackIcon(*track, IntoImage(View()->_trackIcon));
    View()->_gameplayName->SetText(rotation.CurrentCycle.GameplayName);
    View()->_next->SetText(WhatComesNext(rotation, GetService<ServerTimeService>()->TimeLeft(rotation.NextCycleAt)));
    Create<PatternHintController>()->Initialize(*View()->_patternHintView);
}

}  // namespace Engine
