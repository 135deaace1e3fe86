// Collects the texts that appear on the screen during play, so that they can be reviewed or translated.
#pragma once

#include <compare>
#include <set>
#include <string>
#include <string_view>

#include "framework/core/base_service.h"

namespace stage {
class Text;
}

namespace Engine {

class TextCollectServiceConfig final : public BaseServiceConfig {
    STAGE_DESCRIBE(TextCollectServiceConfig, (BaseServiceConfig))
};

struct TextCollectInfo {
    // The screen that contains the text, and the class of its controller.
    std::string TopParentName, ControllerName;
    std::string FieldName;
    // The text, with {0}, {1} and so on in place of its numbers.
    std::string Text;
    auto operator<=>(const TextCollectInfo&) const = default;
};

class TextCollectService final : public BaseService<TextCollectServiceConfig> {
public:
    std::string ToCSV() const;
    std::string ToJson() const;

    // Whether a text is worth collecting: longer than one character, and not just a number, time, percentage or amount.
    static bool IsSavableString(std::string_view text);
    static std::string ReplaceTextNumbers(std::string_view text);

private:
    void Initialize() override;
    void OnTextChanged(const stage::Text& text);

    std::set<TextCollectInfo> _texts;
};

}  // namespace Engine
