// What the server currently sells to this player: a ShopModel for each tab of the shop and each category of the car
// shop.
#pragma once

#include <functional>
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
struct GameContentChest;

struct PackModel {
    static constexpr std::string_view RibbonTypePopular = "popular", RibbonTypeBestValue = "bestValue";

    // Chests that the buyer gets in addition to Items.
    struct Chests {
        // The kind of these chests. Null if there are none.
        const GameContentChest* Chest = nullptr;
        int Amount = 0;
        // The factor by which a sale raises the number of chests: the buyer gets Amount times Multiplier.
        float Multiplier = 1;
    };

    explicit PackModel(const GameContentShopPack& pack) : ShopPack(&pack) {}

    std::string ShopId;
    const GameContentShopPack* ShopPack;
    // The offer as the server describes it: signature, loyalty points, sales, and the name, image and ribbon to show.
    std::shared_ptr<const pellavo::ShopGetResponse_Shop_Segment_SegmentItem> SegmentedShopPackMetaData;
    // What the buyer gets, including the larger amounts of a sale, but without the chests and the sale's bonus items.
    std::shared_ptr<const pellavo::Items> Items;
    Chests ChestsInfo;

    // Returns the bonus items of a sale, or null.
    const pellavo::Items* TryGetBonusPackage() const;
};

struct ShopModel {
    using Sale = pellavo::ShopGetResponse_Shop_Sale;

    std::string Id, Hri, Name, Signature, SegmentId;
    // The packs, in the order in which the shop shows them.
    std::vector<std::shared_ptr<const PackModel>> Packs;
    // The sales of all packs, without duplicates.
    std::vector<std::shared_ptr<const Sale>> Sales;
};

// Returns only the coins, credits and gems of a bundle.
pellavo::Items CurrenciesOf(const pellavo::Items& items);

// Turns the server's shops into models. Leaves out packs that the catalogue doesn't have.
class ShopReader {
public:
    // Called with each offer before it is read, and may change it.
    using Revise =
        std::function<void(pellavo::ShopGetResponse_Shop_Segment_SegmentItem& offer, const GameContentShopPack& pack)>;

    ShopReader(const GameContentFeature& content, Revise revise) : _content(content), _revise(std::move(revise)) {}

    std::shared_ptr<const ShopModel> Read(const pellavo::ShopGetResponse_Shop& shop) const;

private:
    std::shared_ptr<const PackModel> ReadPack(const std::string& shopId,
        const pellavo::ShopGetResponse_Shop_Segment_SegmentItem& item, const GameContentShopPack& pack) const;

    const GameContentFeature& _content;
    const Revise _revise;
};

}  // namespace Engine
