// Short rows and cards that are copies of one in the template. Of those with controllers Populate makes many at once.
//
//     view->_cell->GetObject().Hide();
//     const auto cell = ShowCopy(*view->_cell);
#pragma once

#include <vector>

#include "stage/scene/object.h"

namespace Foundation {

// Beside the original, or in `parent`.
template <class T>
stage::Ref<T> ShowCopy(const T& original, stage::Object* parent = nullptr) {
    stage::Object& copy = original.GetObject().Clone(parent ? parent : original.GetObject().Parent());
    copy.Show();
    return copy.Find<T>();
}

// Brings a list of copies to this length. The original stays hidden.
template <class T>
void ShowCopies(const stage::Ref<T>& original, std::vector<stage::Ref<T>>& copies, std::size_t count) {
    original->GetObject().Hide();
    for (; copies.size() > count; copies.pop_back()) {
        // Its place in a layout is free at once.
        copies.back()->GetObject().Hide();
        copies.back()->GetObject().Destroy();
    }
    while (copies.size() < count) copies.push_back(ShowCopy(*original));
}

}  // namespace Foundation
