// Gathers the texts that players read while somebody plays, for whoever reviews or translates them.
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
    // The screen, and the class behind it.
    std::string TopParentName, ControllerName;
    std::string FieldName;
    // With {0}, {1} and so on in place of numbers.
    std::string Text;
    auto operator<=>(const TextCollectInfo&) const = default;
};

class TextCollectService final : public BaseService<TextCollectServiceConfig> {
public:
    std::string ToCSV() const;
    std::string ToJson() const;

    // Neither a single letter nor only a number, a time, a share or an amount.
    static bool IsSavableString(std::string_view text);
    static std::string ReplaceTextNumbers(std::string_view text);

private:
    void Initialize() override;
    void OnTextChanged(const stage::Text& text);

    std::set<TextCollectInfo> _texts;
};

}  // namespace Engine
