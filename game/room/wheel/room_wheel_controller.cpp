/*
 * Runs one spin at a time through a chain of callbacks: the spin button leads to a payment check
 * and a request, then the wheel turns, the prize appears, and the player collects it. Each way out
 * of the chain tells the view that the spin is complete. The reward is passed along the chain by
 * shared pointer, so it lives as long as a step still needs it. Alongside this, _wheelType holds
 * the chosen wheel, and toggles, icon loads and inventory changes redraw the price for it.
 */
#include "game/room/wheel/room_wheel_controller.h"

#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "game/inventory/currency_features.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_by_id.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/room/wheel/room_wheel_view.h"
#include "game/wheel/room_wheel_feature.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

REGISTER_SCREEN(RoomWheelView, RoomWheelController);

namespace {

using WheelType = RoomWheelView::WheelType;

}  // namespace

void RoomWheelController::OnViewLoaded() {
    View()->Init();
    // Subscribe before Choose below, so that a toggle it causes reaches OnToggleWheel, the only
    // place that sets _wheelType.
    Keep(View()->OnToggleWheel.Subscribe([this](WheelType type) { OnToggleWheel(type == WheelType::High); }));
    Keep(View()->OnSpin.Subscribe([this] { OnSpinBtnClick(); }));
    FillSlices();
    LoadIcons();
    Choose(false);
    Keep(GetService<InventoryBingoService>()->Subscribe(
        ItemType::Wheel, [this](const IItemAmountFeature&) { UpdateWheelPrice(); }));
    // Registers the wheel as a target for flying spins only while it is shown. The old
    // registration is dropped first, so there is at most one.
    const auto followSpins = [this](bool isShown) {
        _spinTarget = {};
        if (!isShown) return;
        _spinTarget = GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(ItemType::Wheel,
            {.TargetTransform = View()->TransformPositionForCurrencyAnimation(), .ViewTransform = View()->GetRect()});
    };
    Keep(View()->OnShown.Subscribe(followSpins));
    // The view may already be visible by now, so handle the present state once by hand.
    followSpins(View()->GetObject().IsActiveInHierarchy());
}

void RoomWheelController::FillSlices() {
    const auto wheels = GetFeature<RoomWheelFeature>();
    const auto inventory = GetService<InventoryBingoService>();
    const auto fill = [&](const std::string& type, WheelType wheel) {
        const auto packages = wheels->GetPackages(type);
        const auto& views = View()->PackageViews(wheel);
        // The map's key is the slice's index among the views. With 8 views, slices 0 to 7 are
        // filled and a package for slice 8 is skipped. A view without a package is left as it is.
        for (const auto& [slice, package] : packages)
            if (slice >= 0 && slice < static_cast<int>(views.size()))
                inventory->Display(package->items(), *views[static_cast<std::size_t>(slice)]);
    };
    fill(wheels->WheelTypeLow(), WheelType::Low);
    fill(wheels->WheelTypeHigh(), WheelType::High);
}

void RoomWheelController::LoadIcons() {
    const auto wheels = GetFeature<RoomWheelFeature>();
    for (const std::string& type : {wheels->WheelTypeLow(), wheels->WheelTypeHigh()}) {
        pellavo::Item spin;
        spin.set_id(type);
        // The callback holds its own copy of the type, because the list in this loop is gone when
        // a late icon arrives.
        GetFeature<WheelFeature>()->LoadItemSprite(
            spin, Style::NewStyle, WhileAlive([this, type](const Result<stage::Sprite>& icon) {
                // A failed load leaves no entry, so the price falls back to the default icon.
                if (icon.Success()) _currencyIcons[type] = icon.SharedData();
                UpdateWheelPrice();
            }));
    }
    GetFeature<BingoCreditFeature>()->LoadItemSprite(
        {}, Style::NewStyle, WhileAlive([this](const Result<stage::Sprite>& icon) {
            _defaultCurrencyIcon = icon.SharedData();
            UpdateWheelPrice();
        }));
}

void RoomWheelController::Choose(bool isHigh) {
    if (View()) View()->ForceSetToggleState(isHigh ? WheelType::High : WheelType::Low);
}

void RoomWheelController::OnToggleWheel(bool isHigh) {
    const auto wheels = GetFeature<RoomWheelFeature>();
    _wheelType = isHigh ? wheels->WheelTypeHigh() : wheels->WheelTypeLow();
    UpdateWheelPrice();
}

void RoomWheelController::UpdateWheelPrice() {
    // Icons and inventory changes can call this before a wheel has been chosen.
    if (!View() || _wheelType.empty()) return;
    const auto wheels = GetFeature<RoomWheelFeature>();
    const int freeSpins = wheels->FreeSpins(_wheelType);
    const auto icon = freeSpins > 0 ? _currencyIcons.find(_wheelType) : _currencyIcons.end();
    // With 2 free spins the view gets "2", true and the wheel's own icon. With none and a cost of
    // 50 it gets "50", false and the default icon.
    View()->UpdatePrice(std::to_string(freeSpins > 0 ? freeSpins : wheels->GetSpinCost(_wheelType)), freeSpins > 0,
        icon == _currencyIcons.end() ? _defaultCurrencyIcon : icon->second);
    // Mark the other wheel if it has free spins.
    const bool isHigh = _wheelType == wheels->WheelTypeHigh();
    View()->Toggle()->DisplayLowFreeSpinMark(isHigh && wheels->FreeSpins(wheels->WheelTypeLow()) > 0);
    View()->Toggle()->DisplayHighFreeSpinMark(!isHigh && wheels->FreeSpins(wheels->WheelTypeHigh()) > 0);
}

void RoomWheelController::OnSpinBtnClick() {
    const auto wheels = GetFeature<RoomWheelFeature>();
    // The check uses the same PriceOf as the spin itself, so a free spin counts as the price when
    // there is one.
    if (!GetFeature<TradeFeature>()->CanPayOrShop(wheels->PriceOf(_wheelType)))
        return View()->OnSpinComplete(Result<>::Failure("too few credits for a spin"));
    wheels->Spin(_wheelType, WhileAlive([this](const Result<RoomWheelFeature::Outcome>& outcome) {
        if (!View()) return;
        if (outcome.Failed()) return View()->OnSpinComplete(outcome);
        StopAt(outcome.Data().Slice, outcome.Data().Reward);
    }));
}

// Turns the wheel to the prize. The callbacks keep `reward` in memory until the player has collected it. If the screen
// closes before that, `reward` is destroyed, which adds the prize to the player's balance.
void RoomWheelController::StopAt(int slice, std::shared_ptr<PendingReward> reward) {
    // Valid slices run from 0 to SliceCount() - 1. On any other, no callback takes hold of the
    // reward, so the prize reaches the balance without a show, and the spin ends as a success.
    if (slice < 0 || slice >= View()->SliceCount()) {
        Debugger::LogError(
            "[Controller][RoomWheel] the wheel does not turn: the prize is on a slice that it does not have",
            "slice " + std::to_string(slice) + " of " + std::to_string(View()->SliceCount()));
        return View()->OnSpinComplete({});
    }
    View()->Spin(slice, WhileAlive([this, reward = std::move(reward)] { ShowPrize(reward); }));
}

void RoomWheelController::ShowPrize(const std::shared_ptr<PendingReward>& reward) {
    GetSoundService()->LoadAndPlaySound("sfx_wof_prize");
    PackageView& prize = View()->ShowPrize(WhileAlive([this, reward] { Collect(reward); }));
    // Fill the view before it can be collected: Collect reads the type of the prize from its
    // pairs.
    reward->ShowIn(prize);
    _prize = &prize;
}

void RoomWheelController::Collect(const std::shared_ptr<PendingReward>& reward) {
    // Both ways of collecting end here. The prize or the view may be gone by then, so each is
    // checked.
    const auto finish = [this] {
        if (_prize) _prize->GetObject().Destroy();
        if (View()) View()->OnSpinComplete({});
    };
    // The first item decides the effect for the whole package.
    const ItemType type = _prize->Pairs().empty() ? ItemType::Unrecognized : _prize->Pairs().front()->ItemType();
    const bool isCovered = GetPopupService()->IsActiveAnyPopup();
    // Let the prize fly only if no popup covers the way and its currency has a target on the
    // screen. Otherwise play an effect in the wheel, and deposit the reward when that is over.
    if (!isCovered && GetFeature<CurrencyAnimationEffectFeature>()->TryGetCurrencyTarget(type))
        return reward->Collect(*this, View()->PrizeFlight(), finish);
    View()->PlayEffect(type, WhileAlive([reward, finish] {
        reward->Deposit();
        finish();
    }));
}

}  // namespace Engine
