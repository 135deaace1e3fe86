/*
 * Loads vocabularies on demand and looks up texts in the current one. SetLanguage records the
 * selection, then uses a vocabulary that is already in memory or requests its asset.
 * OnVocabularyDataLoaded parses the file, and ChangeLanguageAndNotify makes it current. Callbacks
 * wait in one list until the selected language has loaded or failed. Vocabularies stay in memory
 * after a change of language, so switching back needs no second load.
 */
#include "framework/texts/localization_service.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/logs/debugger.h"
#include "stage/assets/text_asset.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"
#include "stage/system/text.h"

namespace Foundation {

STAGE_REGISTER(LocalizationConfig);

std::string ILocalizationService::Translate(std::string_view key, std::initializer_list<std::string> values) const {
    std::vector<Variable> variables;
    // The size before the insertion serves as the name, so the first value gets "0" and the second
    // "1".
    for (const std::string& value : values) variables.push_back({std::to_string(variables.size()), value});
    return Translate(key, std::span<const Variable>(variables));
}

Vocabulary::Vocabulary(std::string language, std::string_view file) : _language(std::move(language)) {
    const stage::Json document = stage::Json::parse(file);
    const auto text = [](const stage::Json& entry, const char* name) {
        // An entry that isn't an object gets the same end iterator as a missing name, so one check
        // covers both cases.
        const auto found = entry.is_object() ? entry.find(name) : entry.end();
        return found != entry.end() && found->is_string() ? std::optional(found->get<std::string>()) : std::nullopt;
    };
    // `at` throws if the list is missing. OnVocabularyDataLoaded catches this and marks the
    // language as failed, whereas a single bad entry is only skipped.
    for (const stage::Json& entry : document.at("LocalizedStrings")) {
        const auto key = text(entry, "Key"), value = text(entry, "Value");
        if (key && value) _vocabulary.insert_or_assign(*key, *value);
        else
            Debugger::LogError("[Service][Localization] a text is left out, because it has no Key or no Value",
                _language + ": " + entry.dump());
    }
}

std::string Vocabulary::Translate(std::string_view key, std::span<const Variable> variables) const {
    const auto found = _vocabulary.find(std::string(key));
    if (found != _vocabulary.end() && !key.empty()) return Format(found->second, variables);
    Debugger::LogError("no word in vocabulary", "key: " + std::string(key) + " language: " + _language);
    // The key goes through Format too, so variables in braces are replaced even when the key
    // itself serves as the text.
    return Format(std::string(key), variables);
}

std::string Vocabulary::Format(const std::string& format, std::span<const Variable> variables) const {
    auto parsed = _cache.find(format);
    if (parsed == _cache.end()) {
        auto blocks = Parse(format);
        // A text with mismatched braces becomes empty. It isn't cached, so the error is logged
        // again at each use.
        if (!blocks) return {};
        parsed = _cache.emplace(format, std::move(*blocks)).first;
    }
    std::string text;
    for (const Block& block : parsed->second) {
        const auto variable =
            std::find_if(variables.begin(), variables.end(), [&](const Variable& v) { return v.Key == block.Value; });
        // A variable without a value shows its bare name: "Hi {name}" becomes "Hi name".
        if (!block.IsVariable || variable == variables.end()) text += block.Value;
        else text += variable->Value;
        if (block.IsVariable && variable == variables.end())
            Debugger::LogError("can't SubstituteVariable", "Variable Name: \"" + block.Value + "\"");
    }
    return text;
}

// Literal text and variables alternate: "Hi {0}!" becomes the text "Hi ", the variable "0" and the
// text "!". A brace must always switch between the two states, so nested braces and a closing
// brace without an opening one are refused.
std::optional<Vocabulary::BlockList> Vocabulary::Parse(const std::string& format) {
    const auto refuse = [&](const char* problem) {
        Debugger::LogError(problem, format);
        return std::nullopt;
    };
    BlockList blocks;
    const auto add = [&](std::string_view piece, bool isVariable) {
        if (!piece.empty()) blocks.push_back({isVariable ? stage::Trim(piece) : std::string(piece), isVariable});
    };

    std::size_t start = 0;
    bool isOpen = false;
    for (std::size_t i = 0; i < format.size(); ++i) {
        if (format[i] != '{' && format[i] != '}') continue;
        const bool opens = format[i] == '{';
        if (!opens && isOpen && i == start) return refuse("incorrect brackets order, empty variable");
        if (opens == isOpen) return refuse("incorrect brackets order");
        add(std::string_view(format).substr(start, i - start), isOpen);
        isOpen = opens;
        start = i + 1;
    }
    if (isOpen) return refuse("incorrect brackets count");
    add(std::string_view(format).substr(start), false);
    return blocks;
}

void LocalizationService::LoadSelectedOrDefaultLanguage(ResultCallback onCompleted) {
    // Queue the callback before SetLanguage, which may answer at once if the language is already
    // loaded or has failed.
    if (onCompleted) _onLoadLanguageCompleted.push_back(std::move(onCompleted));
    const std::string stored =
        stage::Get<stage::Preferences>().GetString(GetConfig().LastSelectedLanguagePlayerPrefKey);
    SetLanguage(stored.empty() ? GetConfig().DefaultLanguage : stored);
}

void LocalizationService::SetLanguage(const std::string& language) {
    // Set this before any load starts. A load that finishes late compares its language with it,
    // and so can't replace a newer selection.
    _selectedLanguage = language;
    if (const auto loaded = _vocabularies.find(language); loaded != _vocabularies.end())
        return ChangeLanguageAndNotify(*loaded->second);

    const auto& infos = GetConfig().VocabularyInfos;
    const auto info =
        std::find_if(infos.begin(), infos.end(), [&](const VocabularyInfo& i) { return i.Language == language; });
    if (info == infos.end()) {
        Debugger::LogError("no such language in config", "lang: " + language);
        // Falls back at most once: if the default language is unknown too, the callers get a
        // failure.
        if (language != GetConfig().DefaultLanguage) return SetLanguage(GetConfig().DefaultLanguage);
        return Answer(Result<>::Failure("no such language in config: " + language));
    }
    if (!_languagesRequestedToLoad.insert(language).second) {
        // If this language couldn't be loaded earlier, don't try again. Call back now: otherwise, the callers would
        // wait forever.
        if (_failedLanguages.contains(language))
            Answer(Result<>::Failure("the texts of the language " + language + " could not be loaded"));
        // The first request is still running. Its completion answers the callbacks that were
        // queued in the meantime, provided that the language is still selected.
        return;
    }
    const auto assets = GetAssetBundlesService();
    if (!assets)
        return OnVocabularyDataLoaded(
            Result<stage::TextAsset>::Failure("the asset bundle service is missing"), language);
    assets->LoadAsset<stage::TextAsset>(info->Asset,
        WhileAlive(
            [this, language](const Result<stage::TextAsset>& asset) { OnVocabularyDataLoaded(asset, language); }));
}

void LocalizationService::OnVocabularyDataLoaded(const Result<stage::TextAsset>& asset, const std::string& language) {
    if (IsDisposed()) return;
    try {
        // Throw here so that a failed load and an unreadable file are handled in the same place.
        if (asset.Failed() || !asset.HasData()) throw std::runtime_error(asset.ToString());
        _vocabularies.emplace(language, std::make_unique<const Vocabulary>(language, asset.Data().Text()));
    } catch (...) {
        Debugger::LogError("exception when loading VocabularyData", "lang: " + language);
        Debugger::LogException();
        // The current vocabulary and the stored preference stay as they were, so texts continue to
        // appear in the previous language, if there was one.
        _failedLanguages.insert(language);
        if (language == _selectedLanguage)
            Answer(Result<>::Failure("the texts of the language " + language + " could not be loaded"));
        return;
    }
    if (language == _selectedLanguage) ChangeLanguageAndNotify(*_vocabularies.at(language));
}

void LocalizationService::ChangeLanguageAndNotify(const Vocabulary& vocabulary) {
    // Switch first, so that callbacks and subscribers already get the new texts. The pointer stays
    // valid because vocabularies are never removed from the map.
    _currentVocabulary = &vocabulary;
    // Stores the language that was really loaded. After a fallback, this is the default language,
    // which replaces the unknown one.
    stage::Get<stage::Preferences>().SetString(GetConfig().LastSelectedLanguagePlayerPrefKey, vocabulary.Language());
    Answer({});
    OnChangedLanguage.Raise();
}

void LocalizationService::Answer(const Result<>& result) {
    // Empty the list before calling back: a callback may request a language again, which would
    // change the list during the loop.
    for (const ResultCallback& callback : std::exchange(_onLoadLanguageCompleted, {})) callback(result);
}

std::string LocalizationService::Translate(std::string_view key, std::span<const Variable> variables) const {
    // Until a vocabulary has loaded, the key is returned as it is, without replacing variables.
    return _currentVocabulary ? _currentVocabulary->Translate(key, variables) : std::string(key);
}

}  // namespace Foundation
