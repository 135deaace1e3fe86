// How a race looks outside its own screens.
//
// A race with an `assetName` of its own may have templates of its own: Mine_GameAssets says whether it is a road or a
// bar, and Mine_Tier2 is the road of its second round. What it lacks it shares with the lantern race.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "stage/assets/asset.h"
#include "stage/core/describe.h"
#include "stage/core/enum.h"
#include "stage/screen/texture.h"

namespace Engine {

// A road with a car on it, or a bar.
enum class CardMinigameGameType { RaceTrack, ProgressBar };
BOOST_DESCRIBE_ENUM(CardMinigameGameType, RaceTrack, ProgressBar)

class CardMinigameGameAssets final : public stage::Asset {
public:
    using Picture = std::shared_ptr<const stage::Sprite>;

    CardMinigameGameType GameType() const { return _gameType; }
    // Of one lantern, in the bar and in bundles.
    const Picture& Token() const { return _token; }
    // At a stake, from 1. The last one is for all above.
    Picture GetFullTokenSprite(int tier) const { return OfTier(_tokens, tier); }
    Picture GetEmptyTokenSprite(int tier) const { return OfTier(_emptyTokens, tier); }
    // In place of the usual signs, while a bar is filled. May be missing.
    const Picture& BingoButton() const { return _bingoButton; }
    const Picture& BingoCollectibleButton() const { return _bingoCollectibleButton; }

private:
    Picture OfTier(const std::vector<Picture>& pictures, int tier) const;

    CardMinigameGameType _gameType = CardMinigameGameType::RaceTrack;
    std::vector<Picture> _tokens, _emptyTokens;
    Picture _token, _bingoButton, _bingoCollectibleButton;

    STAGE_DESCRIBE(
        CardMinigameGameAssets, (), _gameType, _tokens, _emptyTokens, _token, _bingoButton, _bingoCollectibleButton)
};

}  // namespace Engine
