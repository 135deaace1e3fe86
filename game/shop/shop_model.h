// What the server sells to this player today: a model for each tab of the shop, and for each shelf of the garage.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/engine.h"
#include "game/catalogue/sellable.h"

namespace pellavo {
class Items;
class ShopGetResponse_Shop;
class ShopGetResponse_Shop_Sale;
class ShopGetResponse_Shop_Segment_SegmentItem;
}  // namespace pellavo

namespace Engine {

class GameContentFeature;
class GameContentShopPack;
class TreasureIslandFeature;
struct GameContentChest;

struct PackModel {
    static constexpr std::string_view RibbonTypePopular = "popular", RibbonTypeBestValue = "bestValue";

    // What lies beside the goods.
    struct Chests {
        // Nothing when there are none.
        const GameContentChest* Chest = nullptr;
        int Amount = 0;
        // Of a sale.
        float Multiplier = 1;
    };

    explicit PackModel(const GameContentShopPack& pack) : ShopPack(&pack) {}

    // Of its shop.
    std::string ShopId;
    const GameContentShopPack* ShopPack;
    // The server's own words: signature, points, name, picture and ribbon.
    std::shared_ptr<const pellavo::ShopGetResponse_Shop_Segment_SegmentItem> SegmentedShopPackMetaData;
    // What the buyer gets, sale and bonuses included.
    std::shared_ptr<const pellavo::Items> Items;
    Chests ChestsInfo;

    // What a sale lays on top, or nothing.
    const pellavo::Items* TryGetBonusPackage() const;
};

struct ShopModel {
    using Sale = pellavo::ShopGetResponse_Shop_Sale;

    std::string Id, Hri, Name, Signature, SegmentId;
    // In the shop's order.
    std::vector<std::shared_ptr<const PackModel>> Packs;
    // Of all packs, each once.
    std::vector<std::shared_ptr<const Sale>> Sales;
};

// Only the coins, credits and gems of a bundle.
pellavo::Items CurrenciesOf(const pellavo::Items& items);

// Knows the catalogue, and leaves out what that does not have.
class ShopReader {
public:
    ShopReader(const GameContentFeature& content, TreasureIslandFeature& island) : _content(content), _island(island) {}

    std::shared_ptr<const ShopModel> Read(const pellavo::ShopGetResponse_Shop& shop) const;

private:
    std::shared_ptr<const PackModel> ReadPack(const std::string& shopId,
        const pellavo::ShopGetResponse_Shop_Segment_SegmentItem& item, const GameContentShopPack& pack) const;

    const GameContentFeature& _content;
    TreasureIslandFeature& _island;
};

}  // namespace Engine
