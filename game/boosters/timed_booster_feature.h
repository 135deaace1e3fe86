// The player's boosters, which last for a while. They are grouped by what they apply to: the whole game, the prices in
// a room, an achievement, or the daub alert.
#pragma once

#include "game/boosters/booster_origins.h"
#include "game/boosters/happy_hour_config.h"
#include "game/inventory/item_feature.h"

namespace Engine {

class TimedBoosterConfig final : public ItemConfig {
public:
    std::string DaubAlertHriPrefix;
    std::string DoubleXpHriPrefix;
    std::string DoubleChestHriPrefix;
    STAGE_DESCRIBE(TimedBoosterConfig, (ItemConfig), DaubAlertHriPrefix, DoubleXpHriPrefix, DoubleChestHriPrefix)
};

class TimedBoosterFeature final : public BaseItemFeature<pellavo::ItemTimedBooster> {
public:
    TimedBoosterFeature() : BaseItemFeature(ItemType::TimeBoost) {}

    TBGame& GameSummery() { return _game; }
    TBDoubleAchievement& DoubleAchievements() { return _doubleAchievements; }
    TBDaubAlert& DaubAlert() { return _daubAlert; }
    TBRoomDiscount& RoomDiscounts() { return _roomDiscounts; }
    // Returns the booster of a saga's room, which lasts until the room closes. `names` are the boosters that the saga
    // lists for the room: the first one that the catalogue contains is used. Null if it contains none.
    BoosterPtr TryGetSagaBooster(const std::vector<std::string>& names, std::int64_t closesAt) const;

    // Loads the icons and texts of boosters. Calls back with null if that fails.
    void LoadHHConfig(std::function<void(const std::shared_ptr<const HappyHourConfig>&)> callback) {
        _hhConfig.Load(*GetAssetBundlesService(), std::move(callback));
    }

    // Whether there is an icon for the booster. Without one it still works, but isn't shown. True until the icons are
    // loaded.
    bool HasIcon(const TimedBoosterUser& booster) const {
        return !_hhConfig.Get() || _hhConfig.Get()->TryGetConfigByName(booster.DefaultAsset());
    }
    // Loads the icon of a booster. `look` is its DefaultAsset().
    void LoadIcon(const std::string& look, SpriteCallback onLoaded);

    std::int64_t GetAmount() const override { return 0; }
    // Updates the boosters that `items` contains, and keeps the player's other boosters.
    void SetData(const pellavo::Items& items) override;
    using BaseItemFeature::Deposit;
    void Deposit(const pellavo::ItemTimedBooster& item) override;
    void LoadItemSprite(const pellavo::ItemTimedBooster& item, Style style, SpriteCallback onLoaded) override;
    // The amount is in minutes.
    std::string TextFormat(const ItemLayoutConfig& layout, std::int64_t amount) const override;

private:
    void Initialize() override;
    using BaseItemFeature::CanWithdraw;
    bool CanWithdraw(const pellavo::ItemTimedBooster&) const override { return true; }
    std::vector<pellavo::ItemTimedBooster> GetItems(const pellavo::Items& items) const override;
    std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(const pellavo::ItemTimedBooster& item) override;

    void DepositByOrigin(const pellavo::ItemTimedBooster& item, bool isDeposited);
    // Calls visit(origin, key, booster) with a booster made from `item`. Returns false, with an error in the log, if
    // the booster, its origin or its discount is unknown.
    template <class TSelf, class TVisitor>
    static bool Visit(TSelf& self, const pellavo::ItemTimedBooster& item, const TVisitor& visit);
    std::int64_t MinutesGained(const pellavo::ItemTimedBooster& item) const;

    TBGame _game;
    TBDoubleAchievement _doubleAchievements;
    TBDaubAlert _daubAlert{*this};
    TBRoomDiscount _roomDiscounts;
    SharedAsset<HappyHourConfig> _hhConfig{"HappyHourConfig"};
};

}  // namespace Engine
