// What is held in several kinds, each with an id of its own.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

// By the number of the power-up: "1" to "11".
class PowerUpItemFeature final : public BaseItemMapFeature {
public:
    PowerUpItemFeature() : BaseItemMapFeature(ItemType::PowerUp) {}

    // A round has it at hand as soon as it is won, which may be before the prize has been seen.
    void Use(const std::string& id);
    void GiveBack(const std::string& id) { Add(1, id); }

    void Reset() override;
    void Deposit(const pellavo::Item& item) override;

private:
    void Add(int amount, const std::string& id);

    // What was used so early. The next that come pay for it.
    std::map<std::string, std::int64_t> _owed;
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

class AvatarPictureFeature final : public BaseItemMapFeature {
public:
    AvatarPictureFeature() : BaseItemMapFeature(ItemType::ProfilePicture) {}

    bool IsPicturePresent(const std::string& pictureId) const { return Inventory().Contains(pictureId); }

private:
    bool ShowsRows() const override { return false; }
};

}  // namespace Engine
