// The frame: what happens in which order, and how work from elsewhere comes in.
#pragma once

#include <array>
#include <atomic>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "stage/core/event.h"

namespace stage {

class Stage;

// One frame, top to bottom. A finished animation is noticed in LateUpdate, so that comes after Animation.
enum class Phase {
    Arrivals,  // finished loads, web answers, socket messages, work posted by other threads
    Input,
    Update,  // first starts, then updates
    Routines,
    Tweens,
    Animation,
    LateUpdate,
    Layout,  // runs again after EndOfFrame, where that changed something
    EndOfFrame,
    Draw,
    Destroy,
};
constexpr std::size_t PhaseCount = static_cast<std::size_t>(Phase::Destroy) + 1;

class Loop {
public:
    explicit Loop(Stage& stage);
    ~Loop();

    // The program's own callbacks. Quit comes once, before anything is destroyed.
    Event<bool> OnFocus;
    Event<bool> OnPause;
    Event<> OnQuit;

    // Subsystems and services join the frame here.
    Event<>& At(Phase phase) { return _phases[static_cast<std::size_t>(phase)]; }

    // Runs one frame of the given length. Driven clocks move with it.
    void Step(double seconds = 1.0 / 60.0);
    // Runs frames until somebody quits, at the target frame rate.
    void Run();

    // Runs at the start of the next frame. Post may be called from any thread.
    void Post(std::function<void()> work);
    // Carried out between frames, when no code of the game is on the stack.
    void BetweenFrames(std::function<void()> work);

    // Does `work` off the main thread and `done` at the start of a later frame. Driven clocks: `work` is done at once.
    void InBackground(std::function<void()> work, std::function<void()> done = {});
    // The same, but waits up to three seconds for it. False when it took longer.
    bool WaitForWorker(std::function<void()> work);

    // Within a frame it waits for the end of it.
    void Quit();
    // Any thread may ask: what nobody will see any more need not be made.
    bool IsQuitting() const { return _isQuitting; }

    // Reported by the window. A hidden game gets no frames and its game time skips the gap.
    void SetHidden(bool hidden);
    bool IsHidden() const { return _isHidden; }

    int TargetFrameRate() const { return _targetFrameRate; }
    void SetTargetFrameRate(int framesPerSecond) { _targetFrameRate = framesPerSecond; }

    // While all wait for answers, frames come as fast as those, not as the display shows them.
    bool IsHurried() const { return _isHurried; }
    void SetHurried(bool isHurried) { _isHurried = isHurried; }

    // Holds a shared object until the end of the frame.
    void Keep(std::shared_ptr<const void> object) { _kept.push_back(std::move(object)); }

private:
    void Raise(Phase phase) { At(phase).Raise(); }
    void RunArrivals();
    void RunBetweenFrames();
    void Work(std::stop_token stop);
    static void Guarded(const char* where, const std::function<void()>& work);

    Stage& _stage;
    std::array<Event<>, PhaseCount> _phases;
    std::vector<std::function<void()>> _betweenFrames;
    std::vector<std::shared_ptr<const void>> _kept;
    bool _isInFrame = false;
    std::atomic<bool> _isQuitting = false;
    bool _isHidden = false;
    int _targetFrameRate = 60;
    bool _isHurried = false;

    std::mutex _mutex;
    std::vector<std::function<void()>> _posted;
    std::condition_variable_any _jobWaiting;
    std::vector<std::function<void()>> _jobs;
    std::vector<std::jthread> _workers;
};

}  // namespace stage
