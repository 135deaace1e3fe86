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
    // `count` is how many bonuses of this kind the player has collected in the round. It is shown beside the bonus
    // unless it is 0. `look` is the template of a bonus that has one of its own.
    void Animate(
        int card, const stage::RectTransform& from, int count, std::shared_ptr<const stage::Template> look = {});
};

// Shows the XP or the bonus for a daub: a number such as "+2" or "+50" rises from the square.
class TextAnimationController final : public RoomGameAnimationController {
public:
    TextAnimationController() { SetDefaultAssetName("TextAnimation"); }

    void AnimateExp(int card, const stage::RectTransform& from, int amount);
    void AnimateBonus(int card, const stage::RectTransform& from, int amount, BonusEffectType type);
};

}  // namespace Engine
