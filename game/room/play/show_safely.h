// Keeps a screen's errors from stopping a round: an exception is logged, and the round goes on.
//
//     ShowSafely([&] { card->SetBingo(rank); });
#pragma once

#include "framework/engine.h"
#include "framework/logs/debugger.h"

namespace Engine {

template <class Show>
void ShowSafely(Show&& show) {
    try {
        show();
    } catch (...) {
        Debugger::LogException("[Controller][Round] an effect can't be shown; the round goes on without it");
    }
}

}  // namespace Engine
