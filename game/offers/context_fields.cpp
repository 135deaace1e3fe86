/*
 * Fills the slots of a message's screen with what their data names: a pack to buy, a price, a set
 * of items, a claim button or a countdown. SetContext looks the data up in a feature or service
 * and hands the result to a widget. An item or timer slot whose data leads to nothing keeps what
 * it already displays. A purchase ends in OnPurchased, which closes the surrounding sale popup and
 * reports the sale to the inbox under the message ID that SetContext stored.
 */
#include "game/offers/context_fields.h"

#include <google/protobuf/util/json_util.h>

#include "framework/core/feature_resolver.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/widgets/action_button.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/shop_pack.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/mail/inbox_feature.h"
#include "game/offers/sale_popup_view.h"
#include "game/payments/payments_service.h"
#include "game/session/server_time_service.h"
#include "game/shop/shop_feature.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/system/numbers.h"

namespace Engine {

STAGE_REGISTER(PurchaseButtonContextField);
STAGE_REGISTER(PriceContextField);
STAGE_REGISTER(PricePackageContextField);
STAGE_REGISTER(PackageContextField);
STAGE_REGISTER(PackageV3ContextField);
STAGE_REGISTER(ClaimContextField);
STAGE_REGISTER(TimerContextField);

void PurchaseButtonContextField::SetContext(ViewBase&, const ContextFieldData& data) {
    const auto* const pack = GetFeature<GameContentFeature>()->TryGetShopPackByHri(data.Value);
    if (!pack) {
        // Each parent's name is put in front, so the log reads from the root down: a button "Buy"
        // in "Panel" in "Root" gives "Root / Panel / Buy".
        std::string path;
        for (const stage::Object* object = &GetObject(); object; object = object->Parent())
            path = object->Name() + (path.empty() ? "" : " / ") + path;
        return Debugger::LogError("[View][Context][Purchase] ShopPackId not found",
            "asset " + path + ", Value " + data.Value + ", ID " + data.ID);
    }
    if (!_purchaseButtonView) _purchaseButtonView = GetObject().Find<PurchaseButtonView>();
    _messageId = data.ID;
    // The PurchaseButtonView runs the purchase itself, so only its result is followed here. The
    // plain button below has to start the purchase through Buy.
    if (_purchaseButtonView) {
        _purchaseButtonView->InjectShopPack(*pack, nullptr, data.ID);
        _purchases = _purchaseButtonView->OnPurchaseCompleted.Subscribe(
            [this](const PurchaseResult& result) { OnPurchased(result); });
        return;
    }
    SetShown(_voucherIcon, GetFeature<ShopFeature>()->CanVouchersPay(*pack));
    // The callback keeps the bare pointer to the pack, so the pack must stay in the catalogue as
    // long as the button can be pressed.
    if (_button) _purchases = _button->OnClick.Subscribe([this, pack] { Buy(*pack); });
}

void PurchaseButtonContextField::Buy(const IShopPack& pack) {
    // The purchase can end after this slot has gone. The inbox and the message ID are therefore
    // captured on their own, so that a successful purchase is still reported without the slot.
    const auto onPurchase = [self = stage::Ref<PurchaseButtonContextField>(this), inbox = GetFeature<InboxFeature>(),
                                messageId = _messageId](const PurchaseResult& result) {
        if (self) self->OnPurchased(result);
        else if (result.Success()) inbox->PurchaseSale(messageId);
    };
    GetFeature<ShopFeature>()->Buy(pack, this, onPurchase, {.MessageId = _messageId});
}

void PurchaseButtonContextField::OnPurchased(const PurchaseResult& result) {
    Debugger::Log("[View][Context][Purchase] OnShopPackPurchased", _messageId);
    // After a failure the popup stays open and the inbox isn't told, so the offer remains.
    if (result.Failed()) return;
    // A slot that isn't inside a sale popup skips the closing and only reports to the inbox.
    if (const auto* const sale = GetObject().FindInParents<SalePopupView>())
        GetService<IPopupService>()->Close(sale->PopupId);
    GetFeature<InboxFeature>()->PurchaseSale(_messageId);
}

void PriceContextField::SetContext(ViewBase&, const ContextFieldData& data) {
    if (_text) _text->SetText(GetFeature<ShopFeature>()->GetPrice(data.Value));
}

void PricePackageContextField::SetContext(ViewBase&, const ContextFieldData& data) {
    if (const auto* const price = GetFeature<ShopFeature>()->GetShopPackPriceItems(data.Value))
        GetService<InventoryBingoService>()->Display(*price, *_packageView);
}

std::shared_ptr<const pellavo::Items> PackageBaseContextField::FindItems(
    const ContextFieldData& data, ContextAction action) const {
    // The letter comes first because its record can list its own contents for a pack. A letter
    // without a record, or one that doesn't list this pack, falls through to the next source.
    if (const auto letter = GetFeature<InboxFeature>()->TryGetOffer(data.ID); letter && letter->Record) {
        const auto& packs = letter->Record->shoppackitems();
        if (const auto found = packs.find(data.Value); found != packs.end())
            return std::make_shared<const pellavo::Items>(found->second);
    }
    // Here the items come as JSON in the slot's data. If it can't be parsed, the error is logged
    // and the catalogue is tried.
    if (!data.SubValue.empty()) {
        const auto read = std::make_shared<pellavo::Items>();
        const auto status = google::protobuf::util::JsonStringToMessage(data.SubValue, read.get());
        if (status.ok()) return read;
        Debugger::LogError(
            "[View][PackageBaseContextField] Failed parsing dynamic package, " + status.ToString(), data.SubValue);
    }
    // The items are copied, so `_items` doesn't depend on how long the catalogue keeps its own.
    const auto* const known = GetFeature<GameContentFeature>()->TryGetItemsByContextAction(data.Value, action);
    return known ? std::make_shared<const pellavo::Items>(*known) : nullptr;
}

void PackageBaseContextField::SetContext(ViewBase&, const ContextFieldData& data) {
    const auto action = stage::ParseEnum<ContextAction>(data.Type);
    // An unknown type leaves the earlier items in place, whereas a failed search below sets
    // `_items` to null.
    if (!action) return;
    _items = FindItems(data, *action);
    if (_items) GetService<InventoryBingoService>()->Display(*_items, PackageView());
}

void ClaimContextField::SetContext(ViewBase& callerView, const ContextFieldData& data) {
    ActionButtonContextField::SetContext(callerView, data);
    // Only an ActionButtonBase can take the argument. Another kind of button gets just the setup
    // of the base class.
    if (const auto button = _button.As<ActionButtonBase>())
        button->InjectActionArgument(ClaimData{.packageId = data.Value, .messageId = data.ID, .action = Key()});
}

void TimerContextField::SetContext(ViewBase&, const ContextFieldData& data) {
    const auto endsAt = stage::ReadNumber<std::int64_t>(data.Value);
    if (!endsAt) return;
    // Measured by the server's time: an end of 1700000060000 at server time 1700000000000 leaves
    // 60 seconds. If the end has passed or isn't a number, the timer isn't touched.
    const stage::Ticks left = GetService<ServerTimeService>()->TimeLeft(*endsAt);
    if (left > stage::Ticks::zero()) _timer->SetTime(left);
}

}  // namespace Engine
