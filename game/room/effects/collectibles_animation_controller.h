// The collectibles that the cards carry show themselves, fly to their cards, and leave their picture there.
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

    // One after the other. Seconds.
    void Animate(float firstDelay, float delayPerCollectible, float speed);

private:
    void OnInitialize(ResultCallback operationComplete) override;
    // By their ids; those of a prize package come as often as it holds them.
    std::vector<int> CollectiblesOf(const CardData& card) const;
    // Its number within the set that it belongs to, from 1.
    int OrdinalOf(int collectibleId) const;
    void LoadPicture(int collectibleId);
    void Fly(int cardPosition, int collectibleId, float speed);

    // What stays on the card.
    std::shared_ptr<const stage::Template> _badge;
    // By their ids. Nothing for those that are still on their way: these look like any other.
    std::map<int, std::shared_ptr<const stage::Sprite>> _pictures;
};

}  // namespace Engine
