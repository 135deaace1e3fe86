// Shows what is happening in the room while the player buys cards, as a title and a value: "BINGOS LEFT: 12".
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/boosters/booster_countdown.h"
#include "game/round/room_data.h"

namespace Engine {

class RoomHeadLineView;

class RoomHeadLineController final : public BaseViewController<RoomHeadLineView> {
private:
    void OnViewLoaded() override;
    void SubscribeToChanges();
    void ShowState(const RoomData& room);
    void ShowIntermissionTimer(const RoomData& room);
    void ShowBingoTitle();
    void ShowCollection();

    BoosterCountdown _doubleAchievement;
};

}  // namespace Engine
