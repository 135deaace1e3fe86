// What lasts for a while instead of being counted. Each booster belongs to one of four origins.
#pragma once

#include "game/boosters/booster_origins.h"
#include "game/boosters/happy_hour_config.h"
#include "game/inventory/item_feature.h"

namespace Engine {

struct GameContentSagaTrack;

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
    // What the track's present rooms cost less. Nothing when they don't.
    BoosterPtr TryGetSagaBooster(const GameContentSagaTrack& track) const;

    // How boosters look. Nothing when that cannot be loaded.
    void LoadHHConfig(std::function<void(const std::shared_ptr<const HappyHourConfig>&)> callback) {
        _hhConfig.Load(*GetAssetBundlesService(), std::move(callback));
    }

    // One that nobody has drawn counts, and has no sign.
    bool HasLook(const TimedBoosterUser& booster) const {
        return !_hhConfig.Get() || _hhConfig.Get()->TryGetConfigByName(booster.DefaultAsset());
    }
    // By its DefaultAsset().
    void LoadIcon(const std::string& look, SpriteCallback onLoaded);

    std::int64_t GetAmount() const override { return 0; }
    // Sets what it names. What runs already stays.
    void SetData(const pellavo::Items& items) override;
    using BaseItemFeature::Deposit;
    void Deposit(const pellavo::ItemTimedBooster& item) override;
    void LoadItemSprite(const pellavo::ItemTimedBooster& item, Style style, SpriteCallback onLoaded) override;
    // Minutes.
    std::string TextFormat(const ItemLayoutConfig& layout, std::int64_t amount) const override;

private:
    void Initialize() override;
    using BaseItemFeature::CanWithdraw;
    bool CanWithdraw(const pellavo::ItemTimedBooster&) const override { return true; }
    std::vector<pellavo::ItemTimedBooster> GetItems(const pellavo::Items& items) const override;
    std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(const pellavo::ItemTimedBooster& item) override;

    void DepositByOrigin(const pellavo::ItemTimedBooster& item, bool isDeposited);
    // Calls visit(origin, key, booster) with the record that the entry describes. False for what nobody knows.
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
