// Copies a part of a template, such as a row of a list. For copies that need controllers, use
// BaseViewController::Populate.
//
//     view->_cell->GetObject().Hide();
//     const auto cell = ShowCopy(*view->_cell);
#pragma once

#include <vector>

#include "stage/scene/object.h"

namespace Foundation {

// Copies an object and shows the copy, next to the original or in `parent`.
template <class T>
stage::Ref<T> ShowCopy(const T& original, stage::Object* parent = nullptr) {
    stage::Object& copy = original.GetObject().Clone(parent ? parent : original.GetObject().Parent());
    copy.Show();
    return copy.Find<T>();
}

// Adds or removes copies until there are `count` of them. Hides the original.
template <class T>
void ShowCopies(const stage::Ref<T>& original, std::vector<stage::Ref<T>>& copies, std::size_t count) {
    original->GetObject().Hide();
    for (; copies.size() > count; copies.pop_back()) {
        // Hide the copy first, so that its place in a layout becomes free immediately.
        copies.back()->GetObject().Hide();
        copies.back()->GetObject().Destroy();
    }
    while (copies.size() < count) copies.push_back(ShowCopy(*original));
}

}  // namespace Foundation
