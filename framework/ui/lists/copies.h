// Short rows and cards that are copies of one in the template. Of those with controllers Populate makes many at once.
//
//     view->_cell->GetObject().Hide();
//     const auto cell = ShowCopy(*view->_cell);
#pragma once

#include "stage/scene/object.h"

namespace Foundation {

// Beside the original, or in `parent`.
template <class T>
stage::Ref<T> ShowCopy(const T& original, stage::Object* parent = nullptr) {
    stage::Object& copy = original.GetObject().Clone(parent ? parent : original.GetObject().Parent());
    copy.Show();
    return copy.Find<T>();
}

}  // namespace Foundation
