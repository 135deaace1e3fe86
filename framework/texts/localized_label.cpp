/*
 * Connects labels to the localization service through Translation, which remembers a key with its
 * variables and hands the finished text to a callback. Labels call Begin when they are enabled and
 * End when they are disabled. In between, a new key or a change of language produces the text
 * again. A key that is set outside this time is kept and shown at the next Begin.
 */
#include "framework/texts/localized_label.h"

namespace Foundation {

STAGE_REGISTER(ExtendedRichTextLabel);
STAGE_REGISTER(RichTextLocalizationProxy);

namespace {

std::shared_ptr<ILocalizationService> FindTexts() {
    const auto services = BaseEngineBehaviour::GetServiceResolver();
    return services ? services->Resolve<ILocalizationService>() : nullptr;
}

}  // namespace

void Translation::Set(std::string key, std::vector<Variable> variables) {
    Key = std::move(key);
    _variables = std::move(variables);
    Refresh();
}

void Translation::Begin(std::function<void(const std::string&)> show) {
    _show = std::move(show);
    // Subscribe before refreshing, because Refresh does nothing without an active subscription.
    if (const auto texts = FindTexts()) _languageChanges = texts->OnChangedLanguage.Subscribe([this] { Refresh(); });
    Refresh();
}

void Translation::Refresh() const {
    if (Key.empty() || !_languageChanges.IsActive()) return;
    const auto texts = FindTexts();
    if (texts && texts->IsWorking()) _show(texts->Translate(Key, _variables));
}

void ExtendedRichTextLabel::Translate(std::string localizationKey, const std::vector<std::string>& values) {
    std::vector<Variable> variables;
    for (const std::string& value : values) variables.push_back({std::to_string(variables.size()), value});
    Translate(std::move(localizationKey), std::move(variables));
}

void ExtendedRichTextLabel::Translate(std::string localizationKey, std::vector<Variable> variables) {
    // Clear this before Set, which may show the text at once through the callback that checks the
    // flag.
    _disableLocalization = false;
    _localizationKey = localizationKey;
    _translation.Set(std::move(localizationKey), std::move(variables));
}

void ExtendedRichTextLabel::OnEnable() {
    Text::OnEnable();
    // Use the key from the template only if Translate hasn't already supplied one.
    if (_translation.Key.empty()) _translation.Key = _localizationKey;
    _translation.Begin([this](const std::string& text) {
        if (!_disableLocalization) SetText(text);
    });
}

void ExtendedRichTextLabel::OnDisable() {
    _translation.End();
    Text::OnDisable();
}

void RichTextLocalizationProxy::Translate(std::string localizationKey, std::vector<Variable> variables) {
    _localizationKey = localizationKey;
    _translation.Set(std::move(localizationKey), std::move(variables));
}

void RichTextLocalizationProxy::OnEnable() {
    if (!_target) _target = Find<stage::Text>();
    if (_translation.Key.empty()) _translation.Key = _localizationKey;
    _translation.Begin([this](const std::string& text) {
        // The object may have no label to write to.
        if (_target) _target->SetText(text);
    });
}

}  // namespace Foundation
