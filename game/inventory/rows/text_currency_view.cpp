#include "game/inventory/rows/text_currency_view.h"

#include "framework/texts/currency_utils.h"
#include "game/daily/daily_claim_feature.h"
#include "game/inventory/inventory_bingo_service.h"

namespace Engine {

REGISTER_SCREEN(TextCurrencyView, TextCurrencyViewController);

void TextCurrencyView::SetValue(std::int64_t amount) {
    if (!_textField) return;
    _textField->SetText(
        _prefix + (_trimValues ? CurrencyUtils::FormatCurrencyDefault(amount, 10000) : std::to_string(amount)));
}

void TextCurrencyViewController::OnViewLoaded() {
    const Engine::ItemType type = View()->ItemType();
    // Of these it shows what the next claim gives.
    if (type == ItemType::DailyCoin)
        return View()->SetValue(GetFeature<DailyClaimFeature>()->GetDailyClaimVcData().FinalCoins);
    if (type == ItemType::DailyBingoCredit)
        return View()->SetValue(GetFeature<DailyClaimFeature>()->GetDailyClaimVcData().FinalCredits);
    if (const auto* const held = GetService<InventoryBingoService>()->GetAmount(type))
        View()->SetValue(held->GetAmount());
}

}  // namespace Engine
