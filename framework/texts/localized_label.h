// Labels that show the text for a key in the player's language. They are updated when the language changes.
#pragma once

#include <string>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "framework/texts/localization_service.h"
#include "stage/screen/text.h"

namespace Foundation {

// The text for a key, which is updated when the language changes.
class Translation {
public:
    std::string Key;

    void Set(std::string key, std::vector<Variable> variables = {});
    // Calls `show` with the text now and after every change of language, until End() is called. Never calls it if there
    // is no key, or if the game has no translations.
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
    // Shows the text for a key. The first value replaces {0}, the second {1}, and so on.
    void Translate(std::string localizationKey, const std::vector<std::string>& values);
    void Translate(std::string localizationKey, std::vector<Variable> variables);

    void OnEnable() override;
    void OnDisable() override;

private:
    std::string _localizationKey;
    // Whether the label keeps its current text and ignores its key. Reset when Translate is called.
    bool _disableLocalization = false;
    Translation _translation;

    STAGE_DESCRIBE(ExtendedRichTextLabel, (stage::Text), _localizationKey, _disableLocalization)
};

// Translates the text of a label that isn't an ExtendedRichTextLabel.
class RichTextLocalizationProxy final : public BaseEngineBehaviour {
public:
    void Translate(std::string localizationKey, std::vector<Variable> variables = {});

    void OnEnable() override;
    void OnDisable() override { _translation.End(); }

private:
    std::string _localizationKey;
    // The label on the same object, unless the template names another one.
    stage::Ref<stage::Text> _target;
    Translation _translation;

    STAGE_DESCRIBE(RichTextLocalizationProxy, (BaseEngineBehaviour), _localizationKey, _target)
};

}  // namespace Foundation
