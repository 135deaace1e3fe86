#include "game/room/purchase/pregame.h"

#include <algorithm>

#include "game/room/purchase/pregame_tips.h"
#include "game/room/purchase/pregame_view.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"

namespace Engine {

STAGE_REGISTER(PreGamePanelView);

void PreGameController::OnViewLoaded() {
    ShowPanel();
    const auto room = GetFeature<RoomFeature>();
    Keep(room->OnChangeStateCompleted.Subscribe([this](RoomData& data) { TryBeginRound(data); }));
    Keep(room->OnInterMissionTimerEnded.Subscribe([this](RoomData& data) { TryBeginRound(data); }));
    if (room->IsCurrentUserPresentInGameIds()) TryBeginRound(*room->Data());
}

void PreGameController::ShowPanel() {
    const auto& tips = View()->GetPregameTipView();
    if (tips) tips->GetObject().SetActive(!GetFeature<PregameShopFeature>()->IsShop());
    if (tips && tips->GetObject().IsActive()) Create<PregameTipController>()->Initialize(*tips);
}

void PreGameController::TryBeginRound(const RoomData& room) {
    if (room.ServerRoomState == ServerRoomState::Game && room.CurrentGameId == room.BoughtGameId)
        GetFeature<RoomFeature>()->ChangeRoomState(RoomSubState::Game);
}

}  // namespace Engine
