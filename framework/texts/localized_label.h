// Labels that say what their key means in the player's language, also after he changes it.
#pragma once

#include <string>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "framework/texts/localization_service.h"
#include "stage/screen/text.h"

namespace Foundation {

// A key with its values, and the service that knows it.
class Translation {
public:
    std::string Key;

    void Set(std::string key, std::vector<Variable> variables = {});
    // Calls `show` now and after every change of language, as long as it is not ended.
    void Begin(std::function<void(const std::string&)> show);
    void End() { _languageChanges.End(); }
    void Refresh() const;

private:
    std::vector<Variable> _variables;
    std::function<void(const std::string&)> _show;
    stage::Subscription _languageChanges;
};

class ExtendedRichTextLabel final : public stage::Text {
public:
    void Translate(std::string localizationKey) { Translate(std::move(localizationKey), std::vector<Variable>()); }
    // The first value stands for {0}.
    void Translate(std::string localizationKey, const std::vector<std::string>& values);
    void Translate(std::string localizationKey, std::vector<Variable> variables);

    void OnEnable() override;
    void OnDisable() override;

private:
    std::string _localizationKey;
    // Keeps whatever code writes, until somebody asks for a translation.
    bool _disableLocalization = false;
    Translation _translation;

    STAGE_DESCRIBE(ExtendedRichTextLabel, (stage::Text), _localizationKey, _disableLocalization)
};

// The same for a label that stands already.
class RichTextLocalizationProxy final : public BaseEngineBehaviour {
public:
    void Translate(std::string localizationKey, std::vector<Variable> variables = {});

    void OnEnable() override;
    void OnDisable() override { _translation.End(); }

private:
    std::string _localizationKey;
    // The one on the same object, unless another one is named.
    stage::Ref<stage::Text> _target;
    Translation _translation;

    STAGE_DESCRIBE(RichTextLocalizationProxy, (BaseEngineBehaviour), _localizationKey, _target)
};

}  // namespace Foundation
