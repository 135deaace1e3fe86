// The type of a race, and its images for other screens, such as the lanterns on bingo cards.
//
// The names of a race's assets begin with its `assetName`: LanternRace_GameAssets says whether the race is shown as a
// road or as a bar, and LanternRace_Tier1 is the road of the first tier. If a race lacks a template, it may use that of
// the lantern race, cup or pier.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "stage/assets/asset.h"
#include "stage/core/describe.h"
#include "stage/core/enum.h"
#include "stage/screen/texture.h"

namespace Engine {

// How a race is shown: as a road with a car on it, or as a progress bar.
enum class CardMinigameGameType { RaceTrack, ProgressBar };
BOOST_DESCRIBE_ENUM(CardMinigameGameType, RaceTrack, ProgressBar)

class CardMinigameGameAssets final : public stage::Asset {
public:
    using Picture = std::shared_ptr<const stage::Sprite>;

    CardMinigameGameType GameType() const { return _gameType; }
    // The image of a single lantern, for progress bars and rewards.
    const Picture& Token() const { return _token; }
    // The lantern in the middle of a bingo card. `tier` isn't a tier of the race, but the stake that the player has
    // chosen, from 1. The last image is used for all higher stakes.
    Picture GetFullTokenSprite(int tier) const { return OfTier(_tokens, tier); }
    Picture GetEmptyTokenSprite(int tier) const { return OfTier(_emptyTokens, tier); }
    // Images for a race with a progress bar. They replace those of the bingo button on a card, for as long as a bingo
    // on this card still wins lanterns. May be null.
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
