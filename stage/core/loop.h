// The frame loop. It decides in which order things happen in a frame, and runs work that other threads pass to the main
// thread.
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
#include "stage/core/late_callback.h"

namespace stage {

class Stage;

// The phases of a frame, in order. LateUpdate comes after Animation, so that components notice animations that have
// just finished.
enum class Phase {
    Arrivals,  // finished loads, web answers, socket messages, work posted by other threads
    Input,
    Update,  // first OnStart of new components, then OnUpdate
    Routines,
    Tweens,
    Animation,
    LateUpdate,
    Layout,  // runs again after EndOfFrame, for changes made there
    EndOfFrame,
    Draw,
    Destroy,
};
constexpr std::size_t PhaseCount = static_cast<std::size_t>(Phase::Destroy) + 1;

class Loop {
public:
    explicit Loop(Stage& stage);
    ~Loop();

    // When the window is hidden, OnFocus is raised with false and OnPause with true. When it is visible again, both are
    // raised with the opposite value. OnQuit is raised once, before the stage is destroyed.
    Event<bool> OnFocus;
    Event<bool> OnPause;
    Event<> OnQuit;

    // Returns the event that is raised in this phase of every frame.
    Event<>& At(Phase phase) { return _phases[static_cast<std::size_t>(phase)]; }

    // Runs one frame, which lasts `seconds`. With StageOptions::drivenClocks, real time and calendar time advance by
    // `seconds` too.
    void Step(double seconds = 1.0 / 60.0);
    // Runs frames at the target frame rate until Quit is called.
    void Run();

    // Runs `work` at the start of the next frame. May be called from any thread.
    void Post(LateCallback<> work);
    // Runs `work` between this frame and the next one, when no other game code is running.
    void BetweenFrames(LateCallback<> work);

    // Runs `work` on another thread, and `done` at the start of a later frame. With StageOptions::drivenClocks, `work`
    // runs immediately on the main thread, except in a build with the thread sanitizer. Don't wrap `work` in
    // WhileAlive: services, views and other disposable objects belong to the main thread.
    void InBackground(LateCallback<> work, LateCallback<> done = {});
    // Runs `work` on another thread and waits up to three seconds for it. False if it takes longer.
    bool WaitForWorker(LateCallback<> work);

    // Stops the loop. If this is called within a frame, OnQuit is raised when the frame has ended.
    void Quit();
    // Whether the game is ending. May be called from any thread, so that background work can stop early.
    bool IsQuitting() const { return _isQuitting; }

    // Called by the window. While the window is hidden, there are no frames, and game time stands still.
    void SetHidden(bool hidden);
    bool IsHidden() const { return _isHidden; }

    int TargetFrameRate() const { return _targetFrameRate; }
    void SetTargetFrameRate(int framesPerSecond) { _targetFrameRate = framesPerSecond; }

    // Whether the loop runs many more frames than the display can show. It does this while the game loads, to handle
    // answers as soon as they arrive.
    bool IsHurried() const { return _isHurried; }
    void SetHurried(bool isHurried) { _isHurried = isHurried; }

    // Keeps a shared object in memory until the end of the frame.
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
