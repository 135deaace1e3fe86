// What the garage sells: cars and their paints, on shelves.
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

// How much of the shelf it takes.
enum class CarShopPackType { Small, Wide, Big, Tall };
BOOST_DESCRIBE_ENUM(CarShopPackType, Small, Wide, Big, Tall)

struct CarShopPackModel {
    CarShopPackModel(std::shared_ptr<const Engine::PackModel> pack, const GameContentCarAvatar& car,
        const GameContentCarAddon* addon = nullptr);

    // What it costs.
    const pellavo::Items& Price() const;
    // Before the sale; 0 without one.
    int OriginalPrice() const;

    std::shared_ptr<const Engine::PackModel> PackModel;
    CarShopPackType Type;
    const GameContentCarAvatar* CarAvatar;
    // Nothing when the car itself is sold.
    const GameContentCarAddon* Addon;
    // Belongs to the pack. Nothing without one.
    const pellavo::ShopGetResponse_Shop_Sale* Sale;
};

// One shelf.
struct CarShopCategoryData {
    std::string Name;
    std::shared_ptr<const ShopModel> Model;
    // In the order of the shelf.
    std::vector<std::shared_ptr<const CarShopPackModel>> Packs = {};
};

}  // namespace Engine
