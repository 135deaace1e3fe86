#pragma once

#include <algorithm>
#include <chrono>

#include <benchmark/benchmark.h>

#include "stage/assets/assets.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/core/work_in_place.h"
#include "stage/screen/painter.h"
#include "tests/game/game.h"

namespace Engine {

// A player looks at all pictures, so his game unpacks them while it loads them: Game game(WithPictures);
inline void WithPictures(Game&) { stage::Get<stage::Assets>().KeepPicturesPacked(false); }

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

// The same, of whatever frames somebody else lets run.
class FrameWatch {
public:
    // Since the last call.
    double TakeSlowest() { return std::exchange(_slowest, 0); }

private:
    using Clock = std::chrono::steady_clock;

    static Clock::time_point Now() {
        return Clock::now() -
               std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(stage::SecondsInPlace()));
    }

    double _slowest = 0;
    Clock::time_point _start = Clock::time_point::max();
    stage::Loop& _loop = stage::Get<stage::Loop>();
    // What happens between frames belongs to the next one.
    const stage::Subscription _beginning =
        _loop.At(stage::Phase::Arrivals).Subscribe([this] { _loop.BetweenFrames([this] { _start = Now(); }); });
    const stage::Subscription _drawing =
        _loop.At(stage::Phase::Draw).Subscribe([] { benchmark::DoNotOptimize(stage::Get<stage::Painter>().Paint()); });
    // Last of all, what has ended is taken apart.
    const stage::Subscription _end = _loop.At(stage::Phase::Destroy).Subscribe([this] {
        _loop.Keep(std::shared_ptr<void>(nullptr, [this](void*) {
            const std::chrono::duration<double, std::milli> spent = Now() - _start;
            _slowest = std::max(_slowest, spent.count());
        }));
    });
};

}  // namespace Engine
