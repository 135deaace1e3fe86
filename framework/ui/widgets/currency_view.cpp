/*
 * Writes an amount into the text, in the game's usual format or in the view's own. Without a text,
 * it does nothing.
 */
#include "framework/ui/widgets/currency_view.h"

namespace Foundation {

STAGE_REGISTER(RichTextCurrencyView);

void RichTextCurrencyView::SetText(std::int64_t value) {
    if (!_text) return;
    _text->SetText(_defaultFormat ? CurrencyUtils::FormatCurrencyDefault(value, 10000)
                                  : CurrencyUtils::FormatCurrency(value, _limitToFormat, _multiplier, _format));
}

}  // namespace Foundation
