// The room's dashboard: the number of players, the bingos that are left, the winning patterns, and the button for auto
// daub.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/round/room_data.h"

namespace Engine {

class DashboardView;

class DashboardController final : public BaseViewController<DashboardView> {
private:
    void OnViewLoaded() override;

    void OnStateInitialized(RoomSubState state);
    void OnChangeStateCompleted(const RoomData& room);
    void OnChangeBingoCompleted(const RoomData& room);
    void ShowBingosLeft(const RoomData& room);

    void OnAutoDaubed();
    void ShowAutoDaub();

    bool _hasCards = false;
};

}  // namespace Engine
