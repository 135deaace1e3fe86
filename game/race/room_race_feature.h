// The race in the room that the player has joined: how many lanterns a bingo card can win there, and how the lanterns
// look.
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
    // Raised when the race may have changed while the player is choosing cards.
    stage::Event<> OnRaceChanged;

    // The race for which the player's bingo cards win lanterns. Before the player buys cards, this is the current race.
    // Null if there is no race in this room.
    const std::shared_ptr<const CardMinigameGameConfigModel>& CardMinigameConfig() const { return _race->Config; }
    // Null until the images are loaded. Without them, cards don't show the race, but still win lanterns.
    const std::shared_ptr<const Engine::CardMinigameGameAssets>& CardMinigameGameAssets() const {
        return _race->Assets;
    }

    // Returns how many lanterns each card can win in the current race if the player buys this many cards. Null if cards
    // in this room win none.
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

    // Replaced when the player joins a room, and when the race may have changed while they are choosing cards. Never
    // null.
    std::shared_ptr<Race> _race = std::make_shared<Race>();
};

}  // namespace Engine
