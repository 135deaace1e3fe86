/*
 * Runs trades one after another, and answers whether the player can pay a price. Send starts a
 * trade immediately if none is under way, or else puts it at the end of _waiting. Emit,
 * RunLongTrade and WhenIdle all go through it. Each trade that starts must lead to one call of
 * SendNext, because _isTrading stays set until then and everything behind it waits.
 */
#include "game/inventory/trade_feature.h"

#include "framework/core/action_service.h"
#include "game/catalogue/sellable.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "game/session/bingo_actions.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

namespace {

// The shop's tab for each kind of item. If the player is short of several kinds, the first one in this list decides.
constexpr std::pair<ItemType, ShopType> Tabs[] = {
    {ItemType::Gems, ShopType::Gems},
    {ItemType::Coins, ShopType::Coins},
    {ItemType::BingoCredits, ShopType::BingoCredits},
    {ItemType::PowerUp, ShopType::Powerups},
    {ItemType::Chest, ShopType::Chests},
    {ItemType::TimeBoost, ShopType::Boosters},
};

pellavo::Items Price(ItemType type, std::int64_t amount) {
    pellavo::Items price;
    AddEntry(price, type, amount);
    return price;
}

}  // namespace

// Drop the waiting trades: they can't be sent any more, and their callbacks would keep this feature in memory.
void TradeFeature::OnDispose() { std::exchange(_waiting, {}); }

bool TradeFeature::CanPay(ItemType type, std::int64_t amount) const {
    return GetService<InventoryBingoService>()->CanWithdraw(Price(type, amount));
}

bool TradeFeature::CanPayOrShop(const pellavo::Items& price) const {
    const auto inventory = GetService<InventoryBingoService>();
    if (inventory->CanWithdraw(price)) return true;
    const auto missing = std::ranges::find_if(
        Tabs, [&](const auto& tab) { return !inventory->GetItemFeature(tab.first)->CanWithdraw(price); });
    // If the player is short only of kinds without a tab, the shop still opens, with
    // ShopType::None.
    const ShopType shop = missing == std::end(Tabs) ? ShopType::None : missing->second;
    GetService<IActionService>()->RunAction(BingoActions::ShowDefaultStore, {.Data = static_cast<int>(shop)});
    return false;
}

bool TradeFeature::CanPayOrShop(ItemType type, std::int64_t amount) const { return CanPayOrShop(Price(type, amount)); }

void TradeFeature::Take(const pellavo::Items& price) const { GetService<InventoryBingoService>()->Deposit(price); }

std::shared_ptr<PendingReward> TradeFeature::Grant(const pellavo::Items& items) const {
    return GetService<InventoryBingoService>()->Grant(items);
}

std::shared_ptr<PendingReward> TradeFeature::GrantNothing() const { return Grant(pellavo::Items()); }

void TradeFeature::RunLongTrade(stage::LateCallback<std::shared_ptr<void>> trade) {
    Send([this, trade = trade.Take()] {
        ++_sent;
        // The pointer owns nothing: its deleter calls SendNext instead of deleting. The deleter
        // holds `self`, so the feature still exists when the last copy is released, however late
        // that is.
        trade(std::shared_ptr<void>(this, [self = shared_from_this(), this](void*) { SendNext(); }));
    });
}

void TradeFeature::WhenIdle(stage::LateCallback<int> act) {
    // `act` takes a turn in the queue like a trade, but doesn't raise _sent. A trade that `act`
    // starts has to wait until it returns.
    Send([this, act = act.Take()] {
        act(_sent);
        SendNext();
    });
}

void TradeFeature::Send(std::function<void()> trade) {
    if (_isTrading) return _waiting.push_back(std::move(trade));
    _isTrading = true;
    trade();
}

void TradeFeature::SendNext() {
    _isTrading = false;
    if (_waiting.empty()) return;
    // Remove the trade from the queue before it runs: one from WhenIdle calls SendNext again
    // before Send returns, and would otherwise find itself at the front.
    const auto next = std::move(_waiting.front());
    _waiting.pop_front();
    Send(next);
}

}  // namespace Engine
