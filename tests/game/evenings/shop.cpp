// The player buys things in the shop, and sometimes closes the game before they have arrived.
#include <algorithm>
#include <map>

#include "framework/core/engine_serializer.h"
#include "framework/platform/store/payload_storage.h"
#include "game/payments/purchaser.h"
#include "game/session/login_feature.h"
#include "stage/core/json.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"
#include "stage/widgets/input.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

constexpr std::pair<const char*, const char*> Goods[] = {
    {"CreditsTab", "strip_of_credits"},
    {"CreditsTab", "card_of_credits"},
    {"CoinsTab", "pocket_of_coins"},
    {"CoinsTab", "purse_of_coins"},
    {"PowerUpsTab", "power_ups_five"},
    {"PowerUpsTab", "power_ups_fifteen"},
    {"GemsTab", "handful_of_gems"},
    {"GemsTab", "teacup_of_gems"},
    {"BoostersTab", "hour_of_double_xp"},
    {"BoostersTab", "evening_of_daub_alerts"},
    {"ChestsTab", "oak_chest"},
    {"ChestsTab", "golden_chest"},
};

// Whether the store has an open order of this player. The orders of other players stay open until these players sign in
// again.
bool HasOpenOrder() {
    const std::string orders = stage::Get<stage::Preferences>().GetString("practice_store_orders");
    if (orders.empty()) return false;
    const auto isOwn = [](const auto& order) {
        PurchaseIntent intent;
        const auto payload = stage::Get<Foundation::PayloadStorage>().GetPayload(order.second);
        return payload && EngineSerializer::TryDecodeJson(*payload, intent) &&
               intent.UserId == Game::GetFeature<LoginFeature>()->UserId();
    };
    return std::ranges::any_of(stage::Json::parse(orders).get<std::map<std::string, std::string>>(), isOwn);
}

// Closes the game after the payment, before the parcel has arrived.
void LeaveWithoutParcel(Evening& evening) {
    constexpr double Frame = 1.0 / 30;
    for (int frames = 150; frames > 0 && !HasOpenOrder(); --frames) evening.game.Pass(Frame);
    if (!HasOpenOrder()) return;
    evening.game.Pass(Frame * evening.Between(0, 10));
    evening.Restart();
    if (evening.Sometimes(0.8)) evening.Compare();
}

void PayAndLeave(Evening& evening) {
    if (!evening.Press("Shop") || !evening.Press("CoinsTab") || !evening.Press("Buy purse_of_coins")) return;
    if (evening.game.Shows("VoucherPopup")) evening.Press("Pay");
    LeaveWithoutParcel(evening);
}

void Buy(Evening& evening) {
    if (!evening.Press("Shop")) return;
    for (int purchases = evening.Between(1, 3); purchases > 0; --purchases) {
        const auto& [tab, pack] = Goods[evening.Between(0, static_cast<int>(std::size(Goods)) - 1)];
        if (!evening.Press(tab) || !evening.Press(std::string("Buy ") + pack)) continue;
        // The player may be able to pay with vouchers, or change their mind.
        if (evening.game.Shows("VoucherPopup")) evening.Press(evening.Sometimes(0.4) ? "Use" : "Pay");
        if (evening.Sometimes(0.4)) return LeaveWithoutParcel(evening);
        evening.game.Pass(evening.Sometimes(0.5) ? 3 : 0.2);
        if (!evening.game.Shows("ShopPurchaseConfirmPopup")) continue;
        if (evening.Sometimes(0.3)) evening.game.PressKey(stage::Key::Escape);
        else evening.Press("Claim");
    }
    evening.Press("Close");
}

const Activities activities{
    {"goes shopping", 1, StateId::Lobby, Buy},
    {"closes the game right after paying", 0.7, StateId::Lobby, PayAndLeave},
};

// Everything that was paid for must have arrived. Purchases from an earlier session only arrive in the lobby.
const Comparisons comparisons{
    {"open orders",
        []() -> Amounts {
            if (!IsIn(StateId::Lobby)) return {};
            return HasOpenOrder() ? 1 : 0;
        },
        [](practice::Player&) { return 0; }},
};

}  // namespace
}  // namespace Engine
