#include "stage/core/loop.h"

#include <chrono>
#include <future>

#include "stage/core/clock.h"
#include "stage/core/log.h"
#include "stage/core/main_thread.h"
#include "stage/core/stage.h"

namespace stage {

namespace {

constexpr std::size_t MaxWorkers = 3;
constexpr auto LongestWait = std::chrono::milliseconds(3000);
// Seconds. Limits a frame's length, so that game time doesn't jump by minutes after a breakpoint or on a busy machine.
constexpr double LongestFrame = 0.5;
// Frames per second.
constexpr int HurriedFrameRate = 250;

// With StageOptions::drivenClocks, background work runs immediately on the main thread. Only a build with the thread
// sanitizer uses other threads, because the sanitizer finds faults only between real threads. The next frame then waits
// until all of the work is done.
#ifdef __SANITIZE_THREAD__
constexpr bool WorksInPlace = false;
#else
constexpr bool WorksInPlace = true;
#endif

// Lets the worker threads finish all work, then ends them. Repeats this, because the last work may start new workers.
void FinishWork(std::vector<std::jthread>& workers, std::mutex& mutex) {
    while (true) {
        std::vector<std::jthread> ending;
        {
            std::lock_guard lock(mutex);
            ending.swap(workers);
        }
        if (ending.empty()) return;
        for (auto& worker : ending) worker.request_stop();
    }
}

}  // namespace

Loop::Loop(Stage& stage) : _stage(stage) {}

Loop::~Loop() {
    FinishWork(_workers, _mutex);
    // Repeat: destroying these objects may dispose others, which are then kept here too.
    while (!_kept.empty()) std::exchange(_kept, {}).clear();
}

void Loop::Step(double seconds) {
    RunBetweenFrames();
    _isInFrame = true;
    _stage.Get<Clock>().BeginFrame(seconds);
    RunArrivals();
    for (const Phase phase : {Phase::Input, Phase::Update, Phase::Routines, Phase::Tweens, Phase::Animation,
             Phase::LateUpdate, Phase::Layout, Phase::EndOfFrame, Phase::Layout, Phase::Draw, Phase::Destroy})
        Raise(phase);
    // Empty the list first: destroying these objects may dispose others, which are then kept until the end of the next
    // frame.
    std::exchange(_kept, {}).clear();
    _isInFrame = false;
}

void Loop::Run() {
    using SteadyClock = std::chrono::steady_clock;
    auto last = SteadyClock::now();
    bool isFirst = true;
    while (!_isQuitting) {
        const auto start = SteadyClock::now();
        const double seconds = std::chrono::duration<double>(start - last).count();
        last = start;
        Step(std::min(seconds, LongestFrame));
        // Don't count the time of the first frame as game time. That frame is long, because everything is drawn for the
        // first time, and the player hasn't seen anything yet.
        if (std::exchange(isFirst, false)) last = SteadyClock::now();
        if (const int rate = _isHurried ? HurriedFrameRate : _targetFrameRate; rate > 0)
            std::this_thread::sleep_until(
                start + std::chrono::duration_cast<SteadyClock::duration>(std::chrono::duration<double>(1.0 / rate)));
        while (_isHidden && !_isQuitting) {
            // Keep reading the window's messages: one of them says when the game is visible again.
            Raise(Phase::Input);
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            last = SteadyClock::now();
        }
    }
    RunBetweenFrames();
}

void Loop::Post(LateCallback<> work) {
    std::lock_guard lock(_mutex);
    _posted.push_back(std::move(work));
}

void Loop::BetweenFrames(LateCallback<> work) { _betweenFrames.push_back(std::move(work)); }

void Loop::InBackground(LateCallback<> work, LateCallback<> done) {
    if (!WorksInPlace && _stage.Options().drivenClocks) {
        // Use a new thread for each piece of work, so that the sanitizer notices all races with the main thread. A
        // thread that does several pieces would lock the mutex before each of them. The sanitizer would then assume
        // that everything the main thread did before that is synchronized.
        std::lock_guard lock(_mutex);
        _workers.emplace_back([work = work.Take()] {
            NameThread("worker");
            Guarded("background work", work);
        });
        if (auto report = done.Take()) _posted.push_back(std::move(report));
        return;
    }
    auto job = [this, work = work.Take(), done = done.Take()]() mutable {
        Guarded("background work", work);
        if (done) Post(std::move(done));
    };
    if (_stage.Options().drivenClocks) return WorkInPlace(job);
    std::lock_guard lock(_mutex);
    _jobs.push_back(std::move(job));
    if (_workers.size() < MaxWorkers)
        _workers.emplace_back([this, name = "worker " + std::to_string(_workers.size() + 1)](std::stop_token stop) {
            NameThread(name.c_str());
            Work(stop);
        });
    _jobWaiting.notify_one();
}

bool Loop::WaitForWorker(LateCallback<> work) {
    if (WorksInPlace && _stage.Options().drivenClocks) {
        WorkInPlace([&] { Guarded("awaited work", work.Take()); });
        return true;
    }
    auto finished = std::make_shared<std::promise<void>>();
    auto future = finished->get_future();
    InBackground(InAnyCase([work = work.Take(), finished] {
        Guarded("awaited work", work);
        finished->set_value();
    }));
    return future.wait_for(LongestWait) == std::future_status::ready;
}

void Loop::Work(std::stop_token stop) {
    while (true) {
        std::function<void()> job;
        {
            std::unique_lock lock(_mutex);
            if (!_jobWaiting.wait(lock, stop, [this] { return !_jobs.empty(); })) return;
            job = std::move(_jobs.front());
            _jobs.erase(_jobs.begin());
        }
        job();
    }
}

void Loop::Quit() {
    if (_isQuitting.exchange(true)) return;
    if (_isInFrame) BetweenFrames(InAnyCase([this] { OnQuit.Raise(); }));
    else OnQuit.Raise();
}

void Loop::SetHidden(bool hidden) {
    if (_isHidden == hidden) return;
    _isHidden = hidden;
    if (hidden) {
        OnFocus.Raise(false);
        OnPause.Raise(true);
    } else {
        OnPause.Raise(false);
        OnFocus.Raise(true);
    }
}

void Loop::RunArrivals() {
    if (!WorksInPlace && _stage.Options().drivenClocks) FinishWork(_workers, _mutex);
    DeliverThreadedLogs();
    std::vector<std::function<void()>> arrived;
    {
        std::lock_guard lock(_mutex);
        arrived.swap(_posted);
    }
    for (const auto& work : arrived) Guarded("posted work", work);
    Raise(Phase::Arrivals);
}

void Loop::RunBetweenFrames() {
    for (const auto& work : std::exchange(_betweenFrames, {})) Guarded("between frames", work);
}

void Loop::Guarded(const char* where, const std::function<void()>& work) {
    try {
        work();
    } catch (...) {
        LogCurrentException(where);
    }
}

}  // namespace stage
