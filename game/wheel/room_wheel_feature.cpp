/*
 * Looks up the prices and prizes of the two wheels and carries out spins. Names and costs come
 * from the config, free spins from the inventory, and prizes from the game content. Spin charges
 * what PriceOf returns, then either grants the items that the server sent or gives the same price
 * back.
 */
#include "game/wheel/room_wheel_feature.h"

#include "content/gcMain.pb.h"
#include "framework/core/socket_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/items_by_id.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataWheelSpin.pb.h"

namespace Engine {

STAGE_REGISTER(RoomWheelConfig);

void RoomWheelFeature::Initialize() { _config = GetConfig<RoomWheelConfig>(); }

// Any name but the high wheel's gets the low price, even an unknown one.
int RoomWheelFeature::GetSpinCost(const std::string& type) const {
    return type == WheelTypeHigh() ? _config->highWheelCost : _config->lowWheelCost;
}

int RoomWheelFeature::FreeSpins(const std::string& type) const {
    return static_cast<int>(GetFeature<WheelFeature>()->GetAmount(type));
}

std::map<int, const pellavo::Package*> RoomWheelFeature::GetPackages(const std::string& type) const {
    std::map<int, const pellavo::Package*> packages;
    // The map points into the game content instead of copying packages, so it must not outlive
    // that content. If two rows have the same slice, the later one wins.
    const auto add = [&](const auto& rows) {
        for (const auto& row : rows) packages[row.slice()] = &row.package();
    };
    const auto& content = GetFeature<GameContentFeature>()->GameContent();
    if (type == WheelTypeLow()) add(content.c_wheel_low_stakes());
    if (type == WheelTypeHigh()) add(content.c_wheel_high_stakes());
    return packages;
}

pellavo::Items RoomWheelFeature::PriceOf(const std::string& type) const {
    pellavo::Items price;
    // A free spin goes first: the price is then one wheel item of this type and no credits.
    if (FreeSpins(type) > 0) AddEntry(price, ItemType::Wheel, -1, type);
    else AddEntry(price, ItemType::BingoCredits, -GetSpinCost(type));
    return price;
}

void RoomWheelFeature::Spin(const std::string& type, ResultCallbackOf<Outcome> onComplete) {
    const auto inventory = GetService<InventoryBingoService>();
    // Both callbacks share this price. It is worked out when the request is sent, not when Spin is
    // called, and a refund negates exactly that amount. Calling PriceOf again could give another
    // price, because the number of free spins has changed.
    const auto price = std::make_shared<pellavo::Items>();
    pellavo::WheelSpinRequest request;
    request.set_wheeltype(type);
    GetFeature<TradeFeature>()->Emit<pellavo::WheelSpinResponse>(request,
        WhileAlive([inventory, price, onComplete = std::move(onComplete)](const auto& answer) {
            if (answer.Failed()) {
                inventory->Deposit(pellavo::AmountMultiply(*price, -1));
                return onComplete(Result<Outcome>(answer));
            }
            const auto& spin = answer.Data();
            onComplete(Outcome{.Slice = spin.slice(), .Reward = inventory->Grant(spin.receiveditems())});
        }),
        InAnyCase([this, inventory, type, price] {
            *price = PriceOf(type);
            inventory->Deposit(*price);
        }));
}

}  // namespace Engine
