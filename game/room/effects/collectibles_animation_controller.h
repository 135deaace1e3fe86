// Shows the collectibles of the cards: each appears on the board, flies to its card, and stays there as a badge.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "game/room/effects/room_game_animation.h"

namespace stage {
class Sprite;
}

namespace Engine {

class CardData;

class CollectiblesAnimationController final : public RoomGameAnimationController {
public:
    CollectiblesAnimationController() { SetDefaultAssetName("CardCollectibleAnimation"); }

    // Shows the collectibles one after another. Delays are in seconds.
    void Animate(float firstDelay, float delayPerCollectible, float durationFactor);

private:
    void OnInitialize(ResultCallback operationComplete) override;
    // Returns the ids of the card's collectibles. Those in a prize package appear as often as the package contains
    // them, but at most 10 times.
    std::vector<int> CollectiblesOf(const CardData& card) const;
    // The collectible's place in its set, from 1.
    int OrdinalOf(int collectibleId) const;
    void LoadPicture(int collectibleId);
    void Fly(int cardPosition, int collectibleId, float durationFactor);

    // The template of the badge that stays on the card.
    std::shared_ptr<const stage::Template> _badge;
    // The collectibles' images, by collectible id. Null until the image has loaded. A badge that appears before that
    // keeps its own image.
    std::map<int, std::shared_ptr<const stage::Sprite>> _pictures;
};

}  // namespace Engine
