// The race in the room that the player has joined: how many lanterns its bingo cards can win, and how they look.
#pragma once

#include <memory>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace Engine {

class CardMinigameGameAssets;
class CardMinigameGameConfigModel;

class RoomRaceFeature final : public BaseFeature {
public:
    // Raised when a race has started in the room, or the last one has ended, while the player is choosing cards.
    stage::Event<> OnRaceChanged;

    // The race of the player's bingo cards or, before the purchase, of the cards that they can buy. Null if there is
    // none in this room.
    const std::shared_ptr<const CardMinigameGameConfigModel>& CardMinigameConfig() const { return _race->Config; }
    // Null as long as the images aren't loaded. Without them, cards don't show the race, but still win lanterns.
    const std::shared_ptr<const Engine::CardMinigameGameAssets>& CardMinigameGameAssets() const {
        return _race->Assets;
    }

    // The lanterns that each card can win in the current race, if the player buys this many cards. Null if there is no
    // race.
    std::shared_ptr<const CardMinigameGameConfigModel> TryGetCardMinigameGameConfig(int cardsNumber) const;
    // Reports success even if nothing could be loaded.
    void TryLoadCardMinigameGameAssets(ResultCallback onComplete);

private:
    struct Race {
        std::shared_ptr<const CardMinigameGameConfigModel> Config;
        std::shared_ptr<const Engine::CardMinigameGameAssets> Assets;
    };

    void Initialize() override;
    void FollowRace();
    void UpdateLanternsPerCard(int cardsNumber);

    // Replaced whenever the player joins a room. Never null.
    std::shared_ptr<Race> _race = std::make_shared<Race>();
};

}  // namespace Engine
