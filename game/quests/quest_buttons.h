// The buttons that open the notice board: in the lobby's bar, and in a room's.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class QuestsButtonView;
class QuestsRoomButtonView;

// Until the player's level opens the quests, the button has a padlock and names that level.
class QuestsButtonController final : public BaseViewController<QuestsButtonView> {
    void OnViewLoaded() override;
    void Refresh();
};

class QuestsRoomButtonController final : public BaseViewController<QuestsRoomButtonView> {
    void OnViewLoaded() override;
    void Refresh();
};

}  // namespace Engine
