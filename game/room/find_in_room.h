// Finds another controller of the same room. Returns null if there is none, for example no board before the round. All
// controllers of a round are created before the first one starts.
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
