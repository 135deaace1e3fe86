// What bulletins and letters sell and give. The server names a slot of their screen and the goods; these fill it.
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

// Buys a pack: with a purchase button, or with a plain one where the screen itself names the price.
class PurchaseButtonContextField final : public ContextField {
public:
    void SetContext(ViewBase& callerView, const ContextFieldData& data) override;

private:
    void Buy(const IShopPack& pack);
    void OnPurchased(const PurchaseResult& result);

    // Otherwise the one on the same object.
    stage::Ref<PurchaseButtonView> _purchaseButtonView;
    // Only used where there is no purchase button.
    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Object> _voucherIcon;
    std::string _messageId;
    stage::Subscription _purchases;

    STAGE_DESCRIBE(PurchaseButtonContextField, (ContextField), _purchaseButtonView, _button, _voucherIcon)
};

// "$4.99"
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

// What is in it.
class PackageBaseContextField : public ContextField {
public:
    void SetContext(ViewBase& callerView, const ContextFieldData& data) override;

    virtual PackageViewBase& PackageView() const = 0;
    // Nothing before it was filled.
    const std::shared_ptr<const pellavo::Items>& Items() const { return _items; }

private:
    // As the letter, the server or the catalogue say, in this order. Nothing when none of them knows.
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

// Gives what the letter brings.
class ClaimContextField final : public ActionButtonContextField {
public:
    void SetContext(ViewBase& callerView, const ContextFieldData& data) override;
    STAGE_DESCRIBE(ClaimContextField, (ActionButtonContextField))
};

// Until then, in milliseconds since 1970.
class TimerContextField final : public ContextField {
public:
    void SetContext(ViewBase& callerView, const ContextFieldData& data) override;

private:
    stage::Ref<TimerText> _timer;
    STAGE_DESCRIBE(TimerContextField, (ContextField), _timer)
};

}  // namespace Engine
