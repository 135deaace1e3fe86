// Items that have several variants, each counted under its own id.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

// Power-ups, by number: "1" to "11".
class PowerUpItemFeature final : public BaseItemMapFeature {
public:
    PowerUpItemFeature() : BaseItemMapFeature(ItemType::PowerUp) {}

    // Takes a power-up from the stock. It may not have been deposited yet: a round can use a power-up as soon as it is
    // won, before the player has seen the prize.
    void Use(const std::string& id);
    void GiveBack(const std::string& id) { Add(1, id); }

    void Reset() override;
    void Deposit(const pellavo::Item& item) override;

private:
    void Add(int amount, const std::string& id);

    // How many power-ups of each id were used before their prize was deposited. The next deposits of that id are
    // reduced by this number.
    std::map<std::string, std::int64_t> _usedBeforeDeposit;
};

class PowerUpRankFeature final : public BaseItemMapFeature {
public:
    PowerUpRankFeature() : BaseItemMapFeature(ItemType::PowerUpRank) {}
};

// Spins of a room's two wheels, "low" and "high".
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
