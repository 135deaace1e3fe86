// The panel where the player waits with their cards. It starts the round when the server does.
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
    void UnloadUnusedAssets();
    // Shows the slot machine as soon as its data has arrived. Does nothing in the tutorial.
    void ShowSlotMachine();
    // Shows the round's shop or, if it has none, tips to read.
    void ShowPanel();
    bool ShowShop(PregameShopType type);
    void TryBeginRound(const RoomData& room);

    stage::Ref<SlotMachineTabs> _slotMachineTabs;
};

}  // namespace Engine
