// How many players there are, how many bingos are left, what wins, and the button that daubs by itself.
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
