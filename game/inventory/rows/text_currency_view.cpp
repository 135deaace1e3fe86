/*
 * Writes the player's balance behind the prefix once, when the view has loaded.
 */
#include "game/inventory/rows/text_currency_view.h"

#include "framework/texts/currency_utils.h"
#include "game/inventory/inventory_bingo_service.h"

namespace Engine {

REGISTER_SCREEN(TextCurrencyView, TextCurrencyViewController);

void TextCurrencyView::SetValue(std::int64_t amount) {
    if (!_textField) return;
    _textField->SetText(
        _prefix + (_trimValues ? CurrencyUtils::FormatCurrencyDefault(amount, 10000) : std::to_string(amount)));
}

void TextCurrencyViewController::OnViewLoaded() {
    // If the inventory has no amount for this kind, the text keeps what the template contains.
    if (const auto* const held = GetService<InventoryBingoService>()->GetAmount(View()->ItemType()))
        View()->SetValue(held->AmountToRead());
}

}  // namespace Engine
