// Shows or hides a part of a screen. Does nothing if the screen's template doesn't have this part.
#pragma once

#include <concepts>

#include "stage/scene/component.h"
#include "stage/scene/object.h"

namespace Foundation {

inline void SetShown(const stage::Ref<stage::Object>& part, bool isShown) {
    if (part) part->SetActive(isShown);
}

template <std::derived_from<stage::Component> T>
void SetShown(const stage::Ref<T>& part, bool isShown) {
    if (part) part->GetObject().SetActive(isShown);
}

}  // namespace Foundation
