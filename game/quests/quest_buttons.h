// The ways to the board: in the lobby's bar, and in that of a room.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class QuestsButtonView;
class QuestsRoomButtonView;

// Whoever is not far enough sees a padlock, and when it opens.
class QuestsButtonController final : public BaseViewController<QuestsButtonView> {
    void OnViewLoaded() override;
    void Refresh();
};

class QuestsRoomButtonController final : public BaseViewController<QuestsRoomButtonView> {
    void OnViewLoaded() override;
    void Refresh();
};

}  // namespace Engine
