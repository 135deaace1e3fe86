// Rewards whose content the server draws: before, and after.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

class RandomPackageFeature final : public BaseItemMapFeature {
public:
    RandomPackageFeature() : BaseItemMapFeature(ItemType::RandomPackage) {}
};

// With the contents of its opened packages in place of them. Mystery chests stay closed.
pellavo::Items MergePackages(const pellavo::Items& items);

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

    // A mystery chest opens before the player's eyes.
    using UnlockedPackageFeature::Deposit;
    void Deposit(const pellavo::Package& package) override;
};

}  // namespace Engine
