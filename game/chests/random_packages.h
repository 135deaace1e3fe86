// Packages with random contents: closed ones, and those that the server has opened.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

// A closed package. Players never hold one, because the server opens it and grants the contents.
class RandomPackageFeature final : public BaseItemFeature<pellavo::Item> {
public:
    RandomPackageFeature() : BaseItemFeature(ItemType::RandomPackage) {}

    std::int64_t GetAmount() const override { return 0; }
    std::string TextFormat(const ItemLayoutConfig& layout, std::int64_t amount) const override;
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    using BaseItemFeature::CanWithdraw;
    bool CanWithdraw(const pellavo::Item&) const override { return false; }
};

// An opened package. Depositing it deposits its contents.
class UnlockedPackageFeature : public BaseItemFeature<pellavo::Package> {
public:
    using BaseItemFeature::BaseItemFeature;

    std::int64_t GetAmount() const override { return 0; }
    using BaseItemFeature::Deposit;
    void Deposit(const pellavo::Package& package) override;

private:
    using BaseItemFeature::CanWithdraw;
    bool CanWithdraw(const pellavo::Package&) const override { return false; }
    bool ShowsRows() const override { return false; }
};

class UnlockedRandomPackageFeature final : public UnlockedPackageFeature {
public:
    UnlockedRandomPackageFeature() : UnlockedPackageFeature(ItemType::UnlockedRandomPackage) {}

    // Returns `items` without closed packages, and with each opened package replaced by its contents. Opened mystery
    // chests stay as they are.
    pellavo::Items AggregateUnlockedRandomPackagesItems(const pellavo::Items& items) const;

    // Opens a mystery chest in a popup. Deposits the contents of any other package.
    using UnlockedPackageFeature::Deposit;
    void Deposit(const pellavo::Package& package) override;

private:
    bool IsMysteryChest(const pellavo::Package& package) const;
};

}  // namespace Engine
