// Slots in the screens of bulletins and letters: items, prices, countdowns, and buttons that buy or claim. The server
// says what belongs in each slot, and these classes show it.
#pragma once

#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/view_context.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/inventory/rows/package_view.h"
#include "game/inventory/rows/package_view_v3.h"
#include "game/shop/view/purchase_button.h"

namespace Engine {

// Lets the player buy a pack: with a PurchaseButtonView, or with a plain button if the artwork names the price.
class PurchaseButtonContextField final : public ContextField {
public:
    void SetContext(ViewBase& callerView, const ContextFieldData& data) override;

private:
    void Buy(const IShopPack& pack);
    void OnPurchased(const PurchaseResult& result);

    // If unset, the PurchaseButtonView on the same object is used.
    stage::Ref<PurchaseButtonView> _purchaseButtonView;
    // The plain button and its voucher icon. Ignored if there is a PurchaseButtonView.
    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Object> _voucherIcon;
    std::string _messageId;
    stage::Subscription _purchases;

    STAGE_DESCRIBE(PurchaseButtonContextField, (ContextField), _purchaseButtonView, _button, _voucherIcon)
};

// A price in real money, such as "$4.99".
class PriceContextField final : public ContextField {
public:
    bool SupportText() const override { return static_cast<bool>(_text); }
    void SetContext(ViewBase& callerView, const ContextFieldData& data) override;

private:
    stage::Ref<stage::Text> _text;
    STAGE_DESCRIBE(PriceContextField, (ContextField), _text)
};

// A price in the game's own currencies.
class PricePackageContextField final : public ContextField {
public:
    void SetContext(ViewBase& callerView, const ContextFieldData& data) override;

private:
    stage::Ref<PackageView> _packageView;
    STAGE_DESCRIBE(PricePackageContextField, (ContextField), _packageView)
};

// The items that a pack or a letter contains.
class PackageBaseContextField : public ContextField {
public:
    void SetContext(ViewBase& callerView, const ContextFieldData& data) override;

    virtual PackageViewBase& PackageView() const = 0;
    // Null until SetContext has found the items.
    const std::shared_ptr<const pellavo::Items>& Items() const { return _items; }

private:
    // Looks for the items in the letter, then in `data.SubValue`, then in the catalogue. Returns null if none of them
    // has any.
    std::shared_ptr<const pellavo::Items> FindItems(const ContextFieldData& data, ContextAction action) const;

    std::shared_ptr<const pellavo::Items> _items;

    STAGE_DESCRIBE(PackageBaseContextField, (ContextField))
};

class PackageContextField final : public PackageBaseContextField {
public:
    PackageViewBase& PackageView() const override { return *_packageView; }

private:
    stage::Ref<Engine::PackageView> _packageView;
    STAGE_DESCRIBE(PackageContextField, (PackageBaseContextField), _packageView)
};

class PackageV3ContextField final : public PackageBaseContextField {
public:
    PackageViewBase& PackageView() const override { return *_packageView; }

private:
    stage::Ref<PackageViewV3> _packageView;
    STAGE_DESCRIBE(PackageV3ContextField, (PackageBaseContextField), _packageView)
};

// A button that claims what the letter contains.
class ClaimContextField final : public ActionButtonContextField {
public:
    void SetContext(ViewBase& callerView, const ContextFieldData& data) override;
    STAGE_DESCRIBE(ClaimContextField, (ActionButtonContextField))
};

// Counts down to `data.Value`, a Unix time in milliseconds.
class TimerContextField final : public ContextField {
public:
    void SetContext(ViewBase& callerView, const ContextFieldData& data) override;

private:
    stage::Ref<TimerText> _timer;
    STAGE_DESCRIBE(TimerContextField, (ContextField), _timer)
};

}  // namespace Engine
