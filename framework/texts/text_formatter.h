// A text with numbered placeholders: "{0} of {1}".
#pragma once

#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

#include "framework/engine.h"
#include "stage/core/describe.h"
#include "stage/system/format.h"

namespace Foundation {

class TextFormatter {
public:
    TextFormatter() = default;
    explicit TextFormatter(std::string formattedText) : FormattedText(std::move(formattedText)) {}

    std::string FormattedText;

    // Replaces the placeholders with values. A placeholder without a value stays as it is.
    std::string GetFormattedString(std::span<const stage::FormatValue> values) const;
    std::string GetFormattedString(std::initializer_list<stage::FormatValue> values) const {
        return GetFormattedString(std::span(values.begin(), values.size()));
    }
    // For a text that is a web address: returns the same path on another server.
    TextFormatter WithBaseUrl(std::string_view baseUrl) const;

    const std::string& ToString() const { return FormattedText; }

private:
    STAGE_DESCRIBE(TextFormatter, (), FormattedText)
};

}  // namespace Foundation

namespace stage {
STAGE_COMPILED_ONCE(Foundation::TextFormatter);
}
