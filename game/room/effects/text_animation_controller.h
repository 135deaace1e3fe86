#pragma once

#include "game/room/empty_controller.h"
#include "game/round/card_data.h"

namespace stage {
class RectTransform;
}

namespace Engine {

// What a daub brought rises from its square: "+2 XP", "+50".
class TextAnimationController final : public EmptyController {
public:
    void AnimateExp(int /*card*/, const stage::RectTransform& /*from*/, int /*amount*/) {}
    void AnimateBonus(int /*card*/, const stage::RectTransform& /*from*/, int /*amount*/, BonusEffectType) {}
};

}  // namespace Engine
