// Shows a collected bonus flying off its square.
#pragma once

#include "game/room/effects/room_game_animation.h"
#include "game/round/card_data.h"

namespace stage {
class RectTransform;
}

namespace Engine {

class BonusDisappearController final : public RoomGameAnimationController {
public:
    // `count` is shown beside the bonus unless it is 0: how many of its kind the round has brought so far. `look` is
    // the template of a bonus that has one of its own.
    void Animate(
        int card, const stage::RectTransform& from, int count, std::shared_ptr<const stage::Template> look = {});
};

// Shows what a daub has brought as a number that rises from the square: "+2", "+50".
class TextAnimationController final : public RoomGameAnimationController {
public:
    TextAnimationController() { SetDefaultAssetName("TextAnimation"); }

    void AnimateExp(int card, const stage::RectTransform& from, int amount);
    void AnimateBonus(int card, const stage::RectTransform& from, int amount, BonusEffectType type);
};

}  // namespace Engine
