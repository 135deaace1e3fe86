// How a minigame looks: its popups and tokens. The file is called like the minigame's bundle in the catalogue; a room
// that shares the game may have one of its own, with "_" and its number behind that.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "stage/assets/asset.h"
#include "stage/assets/template.h"
#include "stage/core/describe.h"
#include "stage/screen/texture.h"

namespace Engine {

// What the memory game shows.
enum class MinigameSubtype { None, MemoryPrime };
BOOST_DESCRIBE_ENUM(MinigameSubtype, None, MemoryPrime)

// Where the pieces of a token meet: halfway between them, or in the middle of the board.
enum class TokenJoinStrategy { Simple, CommonAnimation };
BOOST_DESCRIBE_ENUM(TokenJoinStrategy, Simple, CommonAnimation)

class MinigameConfig : public stage::Asset {
public:
    struct TokenData {
        // As the catalogue's tokens name their texture.
        std::string Key;
        // In flight and on the medal; and faded, on its square.
        std::shared_ptr<const stage::Sprite> SpriteNormal, SpriteAlpha;
        STAGE_DESCRIBE(TokenData, (), Key, SpriteNormal, SpriteAlpha)
    };

    // The first of this key. Nothing, and an error in the log, when there is none.
    const TokenData* FindToken(const std::string& key) const;

    const std::string& MinigamePopupAssetName() const { return _minigamePopupAssetName; }
    const std::string& RewardPopupAssetName() const { return _rewardPopupAssetName; }
    const std::string& LosePopupAssetName() const { return _losePopupAssetName; }
    const std::string& MegarewardPopupAssetName() const { return _megarewardPopupAssetName; }
    const std::string& InfoPopupAssetName() const { return _infoPopupAssetName; }
    // Empty where the game needs no explanation.
    const std::string& TutorialPopupAssetName() const { return _tutorialPopupAssetName; }
    Engine::TokenJoinStrategy TokenJoinStrategy() const { return _tokenJoinStrategy; }
    // Its medal, and its bar on the ride home: each a MinigameTokenProgress, or nothing for the usual look.
    const std::shared_ptr<const stage::Template>& TokenIconSkinPrefab() const { return _tokenIconSkinPrefab; }
    const std::shared_ptr<const stage::Template>& TokenProgressBarSkinPrefab() const {
        return _tokenProgressBarSkinPrefab;
    }
    MinigameSubtype MinigameSubType() const { return _minigameSubtype; }
    // Who has won nothing sees the popup of those who lose.
    bool NoRewardsAsFailed() const { return _noRewardsAsFailed; }

private:
    std::string _minigamePopupAssetName, _rewardPopupAssetName, _losePopupAssetName, _megarewardPopupAssetName,
        _infoPopupAssetName, _tutorialPopupAssetName;
    std::vector<TokenData> _tokens;
    Engine::TokenJoinStrategy _tokenJoinStrategy = Engine::TokenJoinStrategy::Simple;
    std::shared_ptr<const stage::Template> _tokenIconSkinPrefab, _tokenProgressBarSkinPrefab;
    MinigameSubtype _minigameSubtype = MinigameSubtype::None;
    bool _noRewardsAsFailed = false;

    STAGE_DESCRIBE(MinigameConfig, (stage::Asset), _minigamePopupAssetName, _rewardPopupAssetName, _losePopupAssetName,
        _megarewardPopupAssetName, _infoPopupAssetName, _tutorialPopupAssetName, _tokens, _tokenJoinStrategy,
        _tokenIconSkinPrefab, _tokenProgressBarSkinPrefab, _minigameSubtype, _noRewardsAsFailed)
};

// Of a game in which the player decides when to stop.
class MinigameRiskConfig final : public MinigameConfig {
public:
    static constexpr int InvalidSubtype = -1;

    // Which picture a token has in the game, by its texture. InvalidSubtype for one that has none.
    int GetSubtypeByTextureName(const std::string& textureName) const;

    // Asks whether he means it, and what follows when he does.
    const std::string& PreBailPopupAssetName() const { return _preBailPopupAssetName; }
    const std::string& BailPopupAssetName() const { return _bailPopupAssetName; }

private:
    struct SubtypeData {
        int Subtype = InvalidSubtype;
        std::string TextureName;
        STAGE_DESCRIBE(SubtypeData, (), Subtype, TextureName)
    };

    std::string _preBailPopupAssetName, _bailPopupAssetName;
    std::vector<SubtypeData> _subtypeData;

    STAGE_DESCRIBE(MinigameRiskConfig, (MinigameConfig), _preBailPopupAssetName, _bailPopupAssetName, _subtypeData)
};

}  // namespace Engine
