// A saga's track changes its game from time to time, and each game has its own room. A strip above the buttons for
// cards shows the current and the next game, and a popup explains the current one.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/sagas/saga_track_room_rotation_controller.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

class RoomRotationPopupView;

class RoomRotationView final : public SubView<> {
public:
    void Show(const SagaTrackRoomRotationController& rotation);

private:
    std::vector<stage::Ref<stage::Object>> _gameplayIcons;
    stage::Ref<stage::Text> _gameplayNameText, _nextGameplayNameText;
    stage::Ref<TimerText> _nextGameTimer;

    STAGE_DESCRIBE(
        RoomRotationView, (SubView<>), _gameplayIcons, _gameplayNameText, _nextGameplayNameText, _nextGameTimer)
};

class RoomRotationController final : public BaseViewController<RoomRotationView> {
    void OnViewLoaded() override;
    void Refresh();

    std::shared_ptr<SagaTrackRoomRotationController> _rotation;
};

class RoomRotationPopupController final : public BasePopupController<RoomRotationPopupView> {
    std::string DefaultAssetName() const override { return "RoomRotationGameplayPopup"; }
    void OnViewLoaded() override;
};

}  // namespace Engine
