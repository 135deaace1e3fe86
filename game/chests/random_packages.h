// Rewards whose content the server draws: before, and after.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

class RandomPackageFeature final : public BaseItemMapFeature {
public:
    RandomPackageFeature() : BaseItemMapFeature(ItemType::RandomPackage) {}
};

// Whoever gets one gets what was in it.
class UnlockedRandomPackageFeature final : public BaseItemFeature<pellavo::Package> {
public:
    UnlockedRandomPackageFeature() : BaseItemFeature(ItemType::UnlockedRandomPackage) {}

    std::int64_t GetAmount() const override { return 0; }
    using BaseItemFeature::Deposit;
    void Deposit(const pellavo::Package& package) override;

private:
    using BaseItemFeature::CanWithdraw;
    bool CanWithdraw(const pellavo::Package&) const override { return false; }
    bool ShowsRows() const override { return false; }
};

}  // namespace Engine
