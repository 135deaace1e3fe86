/*
 * Declares the parts that a shop card fills in for one PackModel, such as its icon, texts, ribbons
 * and purchase button. BaseShopPackView has the parts common to all cards, and the classes derived
 * from it add what one kind of pack contains. Each class reads the model in its own override of
 * OnDataInjected.
 */
#pragma once

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/inventory/rows/package_view.h"
#include "game/payments/shop_model.h"
#include "game/shop/view/purchase_button.h"

namespace Engine {

// The view of a pack in the shop. Its logic is in shop_pack.h.
class BaseShopPackView : public SubView<const PackModel> {
public:
    stage::Ref<stage::Image> Icon;
    // Returns the view's own reference, not a copy: the caller can use the button but can't make
    // the view point to another. Don't keep it longer than the view.
    const stage::Ref<PurchaseButtonView>& PurchaseButton() const { return _purchaseButtonView; }

protected:
    void OnDataInjected() override;

private:
    stage::Ref<stage::Text> _title;
    stage::Ref<stage::Object> _ribbonPopular, _ribbonBestValue;
    // The amount without the sale, crossed out.
    stage::Ref<stage::Object> _oldValue;
    stage::Ref<stage::Text> _oldValueText;
    stage::Ref<PurchaseButtonView> _purchaseButtonView;

    // A subclass names its direct base here and lists only the fields it adds. Every field of
    // these classes is listed, so list a new one too.
    STAGE_DESCRIBE(BaseShopPackView, (SubView<const PackModel>), Icon, _title, _ribbonPopular, _ribbonBestValue,
        _oldValue, _oldValueText, _purchaseButtonView)
};

class CurrencyShopPackView : public BaseShopPackView {
protected:
    void OnDataInjected() override;

private:
    void ShowChests(const PackModel::Chests& chests);

    stage::Ref<Engine::PackageView> PackageView;
    // Hidden until the chest's image has been loaded.
    stage::Ref<stage::Object> _chestsGroup;
    stage::Ref<stage::Image> _chestIcon;
    stage::Ref<stage::Text> _chestsAmountText;
    stage::Ref<stage::Object> _oldChestValue;
    stage::Ref<stage::Text> _oldChestValueText;

    STAGE_DESCRIBE(CurrencyShopPackView, (BaseShopPackView), PackageView, _chestsGroup, _chestIcon, _chestsAmountText,
        _oldChestValue, _oldChestValueText)
};

class CurrencyBonusShopPackView final : public CurrencyShopPackView {
public:
    enum class SeparatorState { Chest, NoChest };

private:
    void OnDataInjected() override;

    // The type needs its namespace: inside this class, plain PackageView would find the inherited
    // field of that name, even though that field is private.
    stage::Ref<Engine::PackageView> _bonusItems;

    STAGE_DESCRIBE(CurrencyBonusShopPackView, (CurrencyShopPackView), _bonusItems)
};

// MakePack returns the controllers of all cards as CurrencyShopPackController, but this view
// derives straight from BaseShopPackView, so it has no PackageView and no chest parts.
class BoosterShopPackView final : public BaseShopPackView {
    void OnDataInjected() override;

    stage::Ref<stage::Text> _value, _valueTypeHoursMinutes;
    std::string _minutes = "minutes", _hour = "hour", _hours = "hours", _day = "day", _days = "days";

    STAGE_DESCRIBE(
        BoosterShopPackView, (BaseShopPackView), _value, _valueTypeHoursMinutes, _minutes, _hour, _hours, _day, _days)
};

class PowerupShopPackView final : public BaseShopPackView {
public:
    // Power-ups that were bought fly off from here.
    stage::Ref<Engine::PackageView> PackageView;
    // Seconds between one power-up and the next.
    float PurchaseAnimationInterval = 0.1f;

private:
    void OnDataInjected() override;

    // Each rarity has a group here and an amount on the next line, in the same order.
    stage::Ref<stage::Object> _basicRarityGroup, _advancedRarityGroup, _uniqueRarityGroup;
    stage::Ref<stage::Text> _basicAmount, _advancedAmount, _uniqueAmount;
    std::string _countPrefix = "x";

    STAGE_DESCRIBE(PowerupShopPackView, (BaseShopPackView), PackageView, PurchaseAnimationInterval, _basicRarityGroup,
        _advancedRarityGroup, _uniqueRarityGroup, _basicAmount, _advancedAmount, _uniqueAmount, _countPrefix)
};

class ChestShopPackView final : public BaseShopPackView {
public:
    stage::Ref<Engine::PackageView> PackageView;

private:
    void OnDataInjected() override;

    STAGE_DESCRIBE(ChestShopPackView, (BaseShopPackView), PackageView)
};

}  // namespace Engine
