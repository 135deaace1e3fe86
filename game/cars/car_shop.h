// What the garage's shop sells: cars and their paints, on a shelf for each category.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "stage/core/enum.h"

namespace pellavo {
class Items;
class ShopGetResponse_Shop_Sale;
}  // namespace pellavo

namespace Engine {

struct GameContentCarAddon;
struct GameContentCarAvatar;
struct PackModel;
struct ShopModel;

// How much space a pack takes on its shelf.
enum class CarShopPackType { Small, Wide, Big, Tall };
BOOST_DESCRIBE_ENUM(CarShopPackType, Small, Wide, Big, Tall)

struct CarShopPackModel {
    CarShopPackModel(std::shared_ptr<const Engine::PackModel> pack, const GameContentCarAvatar& car,
        const GameContentCarAddon* addon = nullptr);

    const pellavo::Items& Price() const;
    // The price before the sale. 0 without a sale.
    int OriginalPrice() const;

    std::shared_ptr<const Engine::PackModel> PackModel;
    CarShopPackType Type;
    const GameContentCarAvatar* CarAvatar;
    // The part that the pack sells. Null if it sells the car itself.
    const GameContentCarAddon* Addon;
    // The sale that includes this pack. `PackModel` owns it. Null without a sale.
    const pellavo::ShopGetResponse_Shop_Sale* Sale;
};

// A shelf of the garage's shop.
struct CarShopCategoryData {
    std::string Name;
    std::shared_ptr<const ShopModel> Model;
    // In display order.
    std::vector<std::shared_ptr<const CarShopPackModel>> Packs = {};
};

}  // namespace Engine
