// The player has his cards and waits for their round. This decides when it begins for him.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_data.h"

namespace Engine {

class PreGamePanelView;
class SlotMachineTabs;

class PreGameController final : public BaseViewController<PreGamePanelView> {
private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void MakeRoomInMemory();
    // Not at the rehearsal.
    void ShowSlotMachine();
    // The round's shop, or something to read.
    void ShowPanel();
    bool ShowShop(PregameShopType type);
    void TryBeginRound(const RoomData& room);

    stage::Ref<SlotMachineTabs> _slotMachineTabs;
};

}  // namespace Engine
