// A view or button that guides can point at, and rewards can fly to.
#pragma once

#include "framework/engine.h"
#include "stage/scene/transform.h"

namespace Foundation {

class IViewTarget {
public:
    virtual ~IViewTarget() = default;
    virtual stage::Ref<stage::RectTransform> ViewTarget() const = 0;
};

}  // namespace Foundation
