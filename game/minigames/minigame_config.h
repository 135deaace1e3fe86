// How a minigame looks: its popups and tokens. The file has the name of the minigame's "bundle" in the catalogue. If
// several rooms share the minigame, one can have its own file, whose name ends with "_" and the room's id.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "stage/assets/asset.h"
#include "stage/assets/template.h"
#include "stage/core/describe.h"
#include "stage/screen/texture.h"

namespace Engine {

// Which of the two memory games is played. None is the one in which the player looks for pairs.
enum class MinigameSubtype { None, MemoryPrime };
BOOST_DESCRIBE_ENUM(MinigameSubtype, None, MemoryPrime)

// Where the pieces of a token meet: halfway between their squares, or in the middle of the board with all bingo cards.
enum class TokenJoinStrategy { Simple, CommonAnimation };
BOOST_DESCRIBE_ENUM(TokenJoinStrategy, Simple, CommonAnimation)

class MinigameConfig : public stage::Asset {
public:
    struct TokenData {
        // The name of the token's texture in the catalogue.
        std::string Key;
        // The image for tokens in flight and on the medal, and the pale one for the squares of bingo cards.
        std::shared_ptr<const stage::Sprite> SpriteNormal, SpriteAlpha;
        STAGE_DESCRIBE(TokenData, (), Key, SpriteNormal, SpriteAlpha)
    };

    // The first token with this key. Null, with an error in the log, if there is none.
    const TokenData* FindToken(const std::string& key) const;

    const std::string& MinigamePopupAssetName() const { return _minigamePopupAssetName; }
    const std::string& RewardPopupAssetName() const { return _rewardPopupAssetName; }
    const std::string& LosePopupAssetName() const { return _losePopupAssetName; }
    const std::string& MegarewardPopupAssetName() const { return _megarewardPopupAssetName; }
    const std::string& InfoPopupAssetName() const { return _infoPopupAssetName; }
    // Empty if the game needs no tutorial.
    const std::string& TutorialPopupAssetName() const { return _tutorialPopupAssetName; }
    Engine::TokenJoinStrategy TokenJoinStrategy() const { return _tokenJoinStrategy; }
    // The templates of the medal, and of the bar at the end of a round. Each contains a MinigameTokenProgress. If one
    // is null, the other is used in both places. If both are null, the usual templates are used.
    const std::shared_ptr<const stage::Template>& TokenIconSkinPrefab() const { return _tokenIconSkinPrefab; }
    const std::shared_ptr<const stage::Template>& TokenProgressBarSkinPrefab() const {
        return _tokenProgressBarSkinPrefab;
    }
    MinigameSubtype MinigameSubType() const { return _minigameSubtype; }
    // Whether players who have won nothing see the popup for losing.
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

// The configuration of a minigame in which the player decides when to stop.
class MinigameRiskConfig final : public MinigameConfig {
public:
    static constexpr int InvalidSubtype = -1;

    // Returns the number of the image that the game shows for a token with this texture. InvalidSubtype if there is
    // none.
    int GetSubtypeByTextureName(const std::string& textureName) const;

    // The popup that asks whether the player really wants to stop, and the one that follows if they do.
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
