// The buttons that open the notice board: in the lobby's bar, and in a room's.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class QuestsButtonView;
class QuestsRoomButtonView;

// The button in the lobby's bar. Until the player reaches the level that opens the quests, it shows a padlock and that
// level.
class QuestsButtonController final : public BaseViewController<QuestsButtonView> {
    void OnViewLoaded() override;
    void Refresh();
};

class QuestsRoomButtonController final : public BaseViewController<QuestsRoomButtonView> {
    void OnViewLoaded() override;
    void Refresh();
};

}  // namespace Engine
