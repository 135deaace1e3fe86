#pragma once

#include <algorithm>
#include <chrono>

#include <benchmark/benchmark.h>

#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/core/work_in_place.h"
#include "stage/screen/painter.h"

namespace Engine {

// The slowest of these frames, in milliseconds of the main thread.
inline double Watch(double seconds) {
    constexpr double FrameSeconds = 1.0 / 60;
    double worst = 0;
    for (double passed = 0; passed < seconds; passed += FrameSeconds) {
        const auto start = std::chrono::steady_clock::now();
        const double inPlace = stage::SecondsInPlace();
        stage::Get<stage::Loop>().Step(FrameSeconds);
        benchmark::DoNotOptimize(stage::Get<stage::Painter>().Paint());
        const std::chrono::duration<double, std::milli> spent = std::chrono::steady_clock::now() - start;
        worst = std::max(worst, spent.count() - (stage::SecondsInPlace() - inPlace) * 1000);
    }
    return worst;
}

}  // namespace Engine
