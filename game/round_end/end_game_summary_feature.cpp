/*
 * Closes the player's round with the server: it sends the marks held in the daub cache for the
 * bought game, keeps the answer, grants its final items and moves the state machine on to card
 * purchasing. If the answer failed, the previous summary stays in place and the player leaves the
 * room instead.
 */
#include "game/round_end/end_game_summary_feature.h"

#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/round/board_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/room_feature.h"
#include "game/shell/state_ids.h"
#include "protocol/cmdDataGameSummary.pb.h"

namespace Engine {

void EndGameSummaryFeature::GetGameSummary() {
    pellavo::GameSummaryRequest request;
    request.set_gameid(GetFeature<RoomFeature>()->Data()->BoughtGameId);
    const auto daubs = GetFeature<DaubFeature>();
    const auto unsent = daubs->DaubsCache();
    for (const auto& [position, card] : GetFeature<BoardFeature>()->Data()->Cards()) {
        // Indexing the map creates the entry, so a card without cached marks is still sent, with
        // an empty list.
        auto& marked = (*request.mutable_cards())[std::to_string(position)];
        if (const auto* numbers = unsent.Find(position))
            marked.mutable_marked_numbers()->Add(numbers->begin(), numbers->end());
    }
    daubs->ClearDaubsCache();
    GetSocketService()->Emit<pellavo::GameSummaryResponse>(
        request, [this, self = shared_from_this()](const ApiResponse<pellavo::GameSummaryResponse>& answer) {
            OnGetGameSummary(answer);
        });
}

void EndGameSummaryFeature::OnGetGameSummary(const ApiResponse<pellavo::GameSummaryResponse>& answer) {
    if (answer.Failed()) {
        Debugger::LogError("[Feature][EGS] OnGetGameSummary: response failed");
        return GetFeature<RoomFeature>()->LeaveRoom();
    }
    // Stored before the event is raised, so that listeners calling Data() get this round's
    // summary.
    _data = answer.SharedData();
    GetService<InventoryBingoService>()->Grant(_data->finalitems());
    OnRideFinished.Raise();
    GetService<ClientFSM>()->PerformTransition(StateTransitionId::ToCardsPurchasing);
}

}  // namespace Engine
