// Finds another controller of the same room. All of them are created before the first one starts.
//
//     if (const auto board = FindInRoom<BoardController>(*this)) …
#pragma once

#include "framework/states/fsm_state.h"

namespace Engine {

template <class T>
std::shared_ptr<T> FindInRoom(const ControllerBase& controller) {
    return controller.ParentState()->Container().template GetChildInHierarchy<T>();
}

}  // namespace Engine
