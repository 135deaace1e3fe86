#pragma once

#include <algorithm>
#include <limits>

#include <benchmark/benchmark.h>

#include "stage/assets/assets.h"
#include "stage/core/loop.h"
#include "stage/core/main_thread.h"
#include "stage/core/stage.h"
#include "stage/screen/painter.h"
#include "tests/game/game.h"

namespace Engine {

// Pass this function to the constructor of Game to unpack images when they are loaded, as a player's game does.
inline void WithPictures(Game&) { stage::Get<stage::Assets>().KeepPicturesPacked(false); }

// Runs frames for this long. Returns the main thread's time for the slowest one, in milliseconds.
inline double Watch(double seconds) {
    constexpr double FrameSeconds = 1.0 / 60;
    double worst = 0;
    for (double passed = 0; passed < seconds; passed += FrameSeconds) {
        const double start = stage::MainThreadCpuSeconds();
        stage::Get<stage::Loop>().Step(FrameSeconds);
        benchmark::DoNotOptimize(stage::Get<stage::Painter>().Paint());
        worst = std::max(worst, (stage::MainThreadCpuSeconds() - start) * 1000);
    }
    return worst;
}

// Measures the slowest frame while other code runs the frames.
class FrameWatch {
public:
    // Returns the main thread's time for the slowest frame since the last call, in milliseconds.
    double TakeSlowest() { return std::exchange(_slowest, 0); }

private:
    double _slowest = 0;
    double _start = std::numeric_limits<double>::max();
    stage::Loop& _loop = stage::Get<stage::Loop>();
    // Count work between two frames as a part of the second frame.
    const stage::Subscription _beginning = _loop.At(stage::Phase::Arrivals).Subscribe([this] {
        _loop.BetweenFrames(stage::InAnyCase([this] { _start = stage::MainThreadCpuSeconds(); }));
    });
    const stage::Subscription _drawing =
        _loop.At(stage::Phase::Draw).Subscribe([] { benchmark::DoNotOptimize(stage::Get<stage::Painter>().Paint()); });
    // The frame ends when the loop releases the objects that it keeps, so measure in a deleter.
    const stage::Subscription _end = _loop.At(stage::Phase::Destroy).Subscribe([this] {
        _loop.Keep(std::shared_ptr<void>(nullptr,
            [this](void*) { _slowest = std::max(_slowest, (stage::MainThreadCpuSeconds() - _start) * 1000); }));
    });
};

}  // namespace Engine
