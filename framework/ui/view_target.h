// Anything that tutorials and flying rewards can point at.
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
