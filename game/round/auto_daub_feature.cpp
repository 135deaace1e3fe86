/*
 * Sells auto daub for the current round and keeps its on/off state. BuyAutoDaub sends the request,
 * and a successful answer switches auto daub on through AutoDaub, which reports the change to
 * analytics and to subscribers. CreateData has to run for each new round: it clears the state and
 * raises _round, by which late answers are recognized.
 */
#include "game/round/auto_daub_feature.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/trade_feature.h"
#include "game/player/user_level_feature.h"
#include "game/round/board_feature.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_analytics.h"
#include "protocol/cmdDataPurchaseAutoDaub.pb.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

constexpr int DaubTooLate = 1;

}  // namespace

void AutoDaubFeature::CreateData() {
    _data = {};
    // A request from the last round may still be unanswered. It must not block a purchase in this
    // one.
    _isBuying = false;
    ++_round;
}

bool AutoDaubFeature::IsAutoDaubLockedByLevel() const {
    const auto& properties = GetFeature<GameContentFeature>()->GameContent().c_admin_properties();
    const auto found = std::ranges::find_if(
        properties, [](const auto& property) { return property.name() == "autodaub_unlock_level_id"; });
    // Without this property, or with a value that can't be read as a number, auto daub isn't
    // locked. With a value of 12, level 11 is locked and level 12 is not.
    if (found == properties.end()) return false;
    const auto level = stage::ReadNumber(found->value());
    return level && GetFeature<UserLevelFeature>()->Userlevel() < *level;
}

void AutoDaubFeature::BuyAutoDaub() {
    if (_isBuying) return;
    const auto board = GetFeature<BoardFeature>()->Data();
    if (!board || board->Cards().empty())
        return Debugger::LogError("[Feature][AutoDaub] BuyAutoDaub, boardFeature.Data.Cards == null");
    const auto room = GetFeature<RoomFeature>()->Data();
    pellavo::PurchaseAutoDaubRequest request;
    request.set_game_id(room->BoughtGameId);
    request.set_cards_count(static_cast<int>(board->Cards().size()));
    _isBuying = true;
    GetFeature<TradeFeature>()->Emit<pellavo::PurchaseAutoDaubResponse>(request, InAnyCase([this, room, round = _round](
                                                                                               const auto& answer) {
        // Update the balance before checking the round: the coins are spent even if the answer
        // comes too late to be used.
        if (answer.Success())
            GetService<InventoryBingoService>()->SetBalance(ItemType::Coins, answer.Data().usercoins());
        // Leave _isBuying alone here, as it now belongs to the later round, which may have its own
        // request under way.
        if (round != _round) return;
        _isBuying = false;
        if (answer.Success()) {
            GetSoundService()->LoadAndPlaySound("sfx_Generic_click_purchase");
            // Set this before AutoDaub, which passes _data to the subscribers.
            _data.IsAutoDaubBought = true;
            return AutoDaub(true);
        }
        OnPurchaseFailed.Raise();
        // With fewer than two bingoes left, this refusal is expected and isn't logged. The event
        // above is raised in either case.
        if (answer.ErrorCode() == DaubTooLate && room->BingoesLeft < 2) return;
        Debugger::LogError("[Feature][AutoDaub] OnAutoDaubPurchased: response failed",
            "Response = " + answer.ToString() + ", Success = False ErrorCode = " + std::to_string(answer.ErrorCode()));
    }));
}

void AutoDaubFeature::AutoDaub(bool isOn) {
    Emit(isOn);
    _data.IsAutoDaub = isOn;
    OnAutoDaubValueChanged.Raise(_data);
}

void AutoDaubFeature::Emit(bool isOn) const {
    GetService<BingoAnalyticsService>()->Emit(
        EventName::auto_daub, EventCategory::completed, {{"active", isOn ? "True" : "False"}});
}

}  // namespace Engine
