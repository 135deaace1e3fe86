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
    // Uses the format that is usual in the game: amounts below 10000 are shown in full. If false, the fields below
    // apply.
    bool _defaultFormat = true;
    CurrencyUtils::Format _format;
    std::int64_t _limitToFormat = 10000;
    double _multiplier = 0.001;

    STAGE_DESCRIBE(
        RichTextCurrencyView, (BaseEngineBehaviour), _text, _defaultFormat, _format, _limitToFormat, _multiplier)
};

}  // namespace Foundation
