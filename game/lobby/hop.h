#pragma once

#include "framework/engine.h"
#include "stage/motion/tween.h"
#include "stage/scene/transform.h"

namespace Engine {

// Draws the player's attention with a hop, and a squash on landing. `y` is the height at which `body` stands.
inline stage::TweenSequence Hop(const stage::Ref<stage::RectTransform>& body, float y = 0) {
    constexpr float Height = 26, Up = 0.16f, Down = 0.13f, Squash = 0.22f;
    return stage::Tween::Sequence()
        .Append(stage::Tween::MoveAnchoredY(body, y + Height, Up).SetEase(stage::Ease::OutQuad))
        .Append(stage::Tween::MoveAnchoredY(body, y, Down).SetEase(stage::Ease::InQuad))
        .Append(stage::Tween::PunchScale(body, {0.06f, -0.09f, 0}, Squash, 5, 0.4f));
}

}  // namespace Engine
