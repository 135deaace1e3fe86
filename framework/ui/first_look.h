// For what comes to a place where a finger may still be tapping, such as a button that sells.
#pragma once

#include "stage/motion/tween.h"
#include "stage/scene/object.h"
#include "stage/screen/canvas.h"

namespace Foundation {

// It takes no press until he can have seen it.
inline void LetHimLook(stage::Object& part) {
    constexpr float FirstLook = 0.8f;
    auto& group = part.FindOrAdd<stage::CanvasGroup>();
    group.SetCatchesPointer(false);
    stage::Tween::Sequence().Wait(FirstLook).Call([&group] { group.SetCatchesPointer(true); }).SetTarget(&group);
}

}  // namespace Foundation
