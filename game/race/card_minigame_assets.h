// How a race looks outside of its own screens.
//
// Templates are found by the `assetName` of the race. If this is "Mine", Mine_GameAssets says whether the race is a
// road or a bar, and Mine_Tier2 is the road of its second tier. Some missing templates are replaced by those of the
// lantern race, cup or pier.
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
    // One lantern, as progress bars and rewards show it.
    const Picture& Token() const { return _token; }
    // The lantern in the middle of a card. `tier` is the stake, from 1 on. The last picture serves all higher stakes.
    Picture GetFullTokenSprite(int tier) const { return OfTier(_tokens, tier); }
    Picture GetEmptyTokenSprite(int tier) const { return OfTier(_emptyTokens, tier); }
    // Images that replace those of the bingo button on a card, for as long as a bingo on this card still wins lanterns.
    // May be null.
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
