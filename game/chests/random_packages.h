// Rewards whose content the server draws: before, and after.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

// Nobody keeps one: the server opens it, and grants what was in it.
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

// What was opened. Whoever gets one gets what was in it.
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

    // With the contents of its opened packages in place of them, to show and to grant. Mystery chests stay closed.
    pellavo::Items AggregateUnlockedRandomPackagesItems(const pellavo::Items& items) const;

    // A mystery chest opens before the player's eyes.
    using UnlockedPackageFeature::Deposit;
    void Deposit(const pellavo::Package& package) override;

private:
    bool IsMysteryChest(const pellavo::Package& package) const;
};

}  // namespace Engine
