// What a daub has collected flies off its square.
#pragma once

#include "game/room/effects/room_game_animation.h"
#include "game/round/card_data.h"

namespace stage {
class RectTransform;
}

namespace Engine {

class BonusDisappearController final : public RoomGameAnimationController {
public:
    // `count`: written beside it, how many of them the round has brought so far; 0 for nothing. `look`: the template of
    // a bonus that has one of its own.
    void Animate(
        int card, const stage::RectTransform& from, int count, std::shared_ptr<const stage::Template> look = {});
};

// What a daub brought rises from its square: "+2", "+50".
class TextAnimationController final : public RoomGameAnimationController {
public:
    TextAnimationController() { SetDefaultAssetName("TextAnimation"); }

    void AnimateExp(int card, const stage::RectTransform& from, int amount);
    void AnimateBonus(int card, const stage::RectTransform& from, int amount, BonusEffectType type);
};

}  // namespace Engine
