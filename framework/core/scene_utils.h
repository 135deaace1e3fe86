// Shorthand for the names of objects, the edges of rectangles and touches on the screen.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "framework/engine.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/widgets/input.h"

namespace Foundation {

// Returns the object's path, such as "Screen/Panel/Title/".
inline std::string BuildHierarchyName(const stage::Object& object, std::string_view separator) {
    return object.Path(separator) + std::string(separator);
}

// Returns the topmost parent. Null if the object has no parent.
inline stage::Object* GetTopParent(stage::Object& object) { return object.Parent() ? &object.Root() : nullptr; }

// Sets the distance of one edge from its anchor, measured inwards.
inline void SetLeft(stage::RectTransform& rect, float left) { rect.SetOffsetMin({left, rect.OffsetMin().y}); }
inline void SetRight(stage::RectTransform& rect, float right) { rect.SetOffsetMax({-right, rect.OffsetMax().y}); }
inline void SetTop(stage::RectTransform& rect, float top) { rect.SetOffsetMax({rect.OffsetMax().x, -top}); }
inline void SetBottom(stage::RectTransform& rect, float bottom) { rect.SetOffsetMin({rect.OffsetMin().x, bottom}); }

inline bool HasAnyInputBegan() {
    const auto& touches = stage::Get<stage::Input>().Touches();
    return std::any_of(touches.begin(), touches.end(),
        [](const stage::Touch& touch) { return touch.phase == stage::TouchPhase::Began; });
}

}  // namespace Foundation
