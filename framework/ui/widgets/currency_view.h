// An amount of coins or credits on the screen.
#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "framework/texts/currency_utils.h"
#include "stage/screen/text.h"

namespace Foundation {

class RichTextCurrencyView final : public BaseEngineBehaviour {
public:
    void SetText(std::int64_t value);

private:
    stage::Ref<stage::Text> _text;
    // As everywhere in the game: in full below 10000. Otherwise the rest of the fields decides.
    bool _defaultFormat = true;
    CurrencyUtils::Format _format;
    std::int64_t _limitToFormat = 10000;
    double _multiplier = 0.001;

    STAGE_DESCRIBE(
        RichTextCurrencyView, (BaseEngineBehaviour), _text, _defaultFormat, _format, _limitToFormat, _multiplier)
};

}  // namespace Foundation
