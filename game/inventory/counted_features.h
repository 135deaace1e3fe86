// What is held in several kinds, each with an id of its own, and what the global collection keeps.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

// By the number of the power-up: "1" to "11".
class PowerUpItemFeature final : public BaseItemMapFeature {
public:
    PowerUpItemFeature() : BaseItemMapFeature(ItemType::PowerUp) {}
};

class PowerUpRankFeature final : public BaseItemMapFeature {
public:
    PowerUpRankFeature() : BaseItemMapFeature(ItemType::PowerUpRank) {}
};

// Spins on the two wheels: "low" and "high".
class WheelFeature final : public BaseItemMapFeature {
public:
    WheelFeature() : BaseItemMapFeature(ItemType::Wheel) {}

    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(const pellavo::Item& item) override;
};

class WildcardFeature final : public BaseItemMapFeature {
public:
    WildcardFeature() : BaseItemMapFeature(ItemType::Wildcard) {}
};

class AvatarPictureFeature final : public BaseItemMapFeature {
public:
    AvatarPictureFeature() : BaseItemMapFeature(ItemType::ProfilePicture) {}

    bool IsPicturePresent(const std::string& pictureId) const { return Inventory().contains(pictureId); }

private:
    bool ShowsRows() const override { return false; }
};

class MinigameTokenFeature final : public BaseItemMapFeature {
public:
    MinigameTokenFeature() : BaseItemMapFeature(ItemType::MinigameToken) {}
};

class MinigameMegaRewardProgressFeature final : public BaseItemMapFeature {
public:
    MinigameMegaRewardProgressFeature() : BaseItemMapFeature(ItemType::MinigameMegaRewardProgressToken) {}

private:
    bool ShowsRows() const override { return false; }
};

class HighwayPassTokenFeature final : public BaseItemMapFeature {
public:
    HighwayPassTokenFeature() : BaseItemMapFeature(ItemType::HighwayPassToken) {}
};

class HighwayPassDiamondFeature final : public BaseItemMapFeature {
public:
    HighwayPassDiamondFeature() : BaseItemMapFeature(ItemType::HighwayPassDiamondToken) {}
};

class GlobalCollectibleFeature final : public BaseItemMapFeature {
public:
    GlobalCollectibleFeature() : BaseItemMapFeature(ItemType::GlobalCollectible) {}
};

class UnlockedGlobalCollectibleFeature final : public BaseItemFeature<pellavo::Package> {
public:
    UnlockedGlobalCollectibleFeature() : BaseItemFeature(ItemType::UnlockedGlobalCollectible) {}

    std::int64_t GetAmount() const override { return 0; }

private:
    using BaseItemFeature::CanWithdraw;
    bool CanWithdraw(const pellavo::Package&) const override { return false; }
    bool ShowsRows() const override { return false; }
};

class ActivatedWildcardFeature final : public BaseItemFeature<pellavo::ItemActivatedWildcard> {
public:
    ActivatedWildcardFeature() : BaseItemFeature(ItemType::ActivatedWildcard) {}

    std::int64_t GetAmount() const override { return 0; }

private:
    using BaseItemFeature::CanWithdraw;
    bool CanWithdraw(const pellavo::ItemActivatedWildcard&) const override { return false; }
    bool ShowsRows() const override { return false; }
};

}  // namespace Engine
