// Provides the game's texts in the player's language.
//
//     localization->Translate("lobby.welcome", {playerName});     "Welcome back, {0}!"
#pragma once

#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "framework/core/base_service.h"
#include "framework/core/result.h"

namespace stage {
class TextAsset;
}

namespace Foundation {

struct VocabularyInfo {
    std::string Language;
    std::string Asset;
    STAGE_DESCRIBE(VocabularyInfo, (), Language, Asset)
};

class LocalizationConfig final : public BaseCommonServiceConfig {
public:
    std::string DefaultLanguage;
    std::vector<VocabularyInfo> VocabularyInfos;
    std::string LastSelectedLanguagePlayerPrefKey = "LastSelectedLanguage";
    STAGE_DESCRIBE(LocalizationConfig, (BaseCommonServiceConfig), DefaultLanguage, VocabularyInfos,
        LastSelectedLanguagePlayerPrefKey)
};

// The value that replaces a name in braces.
struct Variable {
    std::string Key;
    std::string Value;
};

class ILocalizationService {
public:
    virtual ~ILocalizationService() = default;

    stage::Event<> OnChangedLanguage;

    // Whether there are any translations. If not, labels keep their own texts.
    virtual bool IsWorking() const = 0;
    // Loads the language that was selected last. If none was selected, or if the selected one is unknown, loads the
    // default language. Calls back once, with a failure if the texts can't be loaded.
    virtual void LoadSelectedOrDefaultLanguage(ResultCallback onCompleted) = 0;

    // Returns the text for a key, or the key itself if there is none.
    virtual std::string Translate(std::string_view key, std::span<const Variable> variables) const = 0;
    std::string Translate(std::string_view key) const { return Translate(key, std::span<const Variable>()); }
    // Returns the text for a key. The first value replaces {0}, the second {1}, and so on.
    std::string Translate(std::string_view key, std::initializer_list<std::string> values) const;
};

// All texts of one language.
class Vocabulary {
public:
    // Reads a vocabulary file, and throws if it isn't one. If a key occurs several times, the last text counts.
    Vocabulary(std::string language, std::string_view file);

    const std::string& Language() const { return _language; }
    std::string Translate(std::string_view key, std::span<const Variable> variables) const;

private:
    struct Block {
        std::string Value;
        bool IsVariable = false;
    };
    using BlockList = std::vector<Block>;

    std::string Format(const std::string& format, std::span<const Variable> variables) const;
    // Splits a text at its braces. Nullopt if they don't match.
    static std::optional<BlockList> Parse(const std::string& format);

    std::string _language;
    std::unordered_map<std::string, std::string> _vocabulary;
    // Texts that have already been parsed.
    mutable std::unordered_map<std::string, BlockList> _cache;
};

class LocalizationService final : public BaseService<LocalizationConfig>, public ILocalizationService {
public:
    bool IsWorking() const override { return IsEnabled() && !GetConfig().VocabularyInfos.empty(); }
    void LoadSelectedOrDefaultLanguage(ResultCallback onCompleted) override;
    using ILocalizationService::Translate;
    std::string Translate(std::string_view key, std::span<const Variable> variables) const override;

    // Changes the language. If it is unknown, the default language is used.
    void SetLanguage(const std::string& language);

private:
    void OnVocabularyDataLoaded(const Result<stage::TextAsset>& asset, const std::string& language);
    void ChangeLanguageAndNotify(const Vocabulary& vocabulary);
    void Answer(const Result<>& result);

    std::unordered_map<std::string, std::unique_ptr<const Vocabulary>> _vocabularies;
    // A language that could not be loaded is not tried again.
    std::unordered_set<std::string> _languagesRequestedToLoad, _failedLanguages;
    std::string _selectedLanguage;
    const Vocabulary* _currentVocabulary = nullptr;
    std::vector<ResultCallback> _onLoadLanguageCompleted;
};

}  // namespace Foundation
