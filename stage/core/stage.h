// The running engine: owns its subsystems, makes each on first use and ends them in reverse order.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "stage/core/event.h"
#include "stage/core/main_thread.h"

namespace stage {

// Returns the folder for assets that the build creates, such as images made from SVG files. It is beside the folder of
// the program.
std::filesystem::path DrawnAssets();

struct StageOptions {
    // Whether to run without a window and a sound device. The game then behaves as on a phone with an on-screen
    // keyboard, unless a test calls Device::Pretend.
    bool headless = true;
    // Whether clocks advance only when a test advances them. The main thread then also does background work,
    // immediately. Only in a build with the thread sanitizer does background work still run on other threads.
    bool drivenClocks = false;
    std::uint64_t seed = 1;
    int width = 1280;
    int height = 720;
    std::filesystem::path assets = "assets";
    // The folder for assets that the build creates, such as images made from the SVG files in `assets`. Each image is
    // loaded by the name of its SVG file.
    std::filesystem::path drawnAssets = DrawnAssets();
    // The folder for preferences, caches and logs. If empty, it is the user's data folder or, with driven clocks, a
    // temporary one.
    std::filesystem::path data;
    // The link that started the game, such as an invitation.
    std::string openedLink;
};

class Stage {
public:
    explicit Stage(StageOptions options = {});
    ~Stage();
    Stage(const Stage&) = delete;
    Stage& operator=(const Stage&) = delete;

    // Returns the most recently created stage that still exists. Only the main thread may call this.
    static Stage& Current();
    static bool Exists();

    const StageOptions& Options() const { return _options; }

    // Raised when the stage ends, while every subsystem still exists. The scene then destroys its objects, so that
    // components can still use all subsystems.
    Event<> OnEnding;

    // Returns a subsystem, and creates it on first use. Any class with a constructor that takes a Stage& can be one.
    template <class T>
    T& Get() {
        ExpectMainThread("Stage::Get");
        const std::size_t index = IndexOf<T>();
        if (index >= _subsystems.size() || !_subsystems[index]) Put(index, std::make_shared<T>(*this));
        return *static_cast<T*>(_subsystems[index]);
    }

    template <class T>
    bool Has() const {
        const std::size_t index = IndexOf<T>();
        return index < _subsystems.size() && _subsystems[index];
    }

private:
    static std::size_t NextIndex();
    template <class T>
    static std::size_t IndexOf() {
        static const std::size_t index = NextIndex();
        return index;
    }
    void Put(std::size_t index, std::shared_ptr<void> subsystem);

    StageOptions _options;
    std::vector<void*> _subsystems;
    std::vector<std::pair<std::size_t, std::shared_ptr<void>>> _inOrder;
    Stage* _previous = nullptr;
};

// Returns a subsystem of the current stage: stage::Get<Clock>().DeltaTime().
template <class T>
T& Get() {
    return Stage::Current().Get<T>();
}

}  // namespace stage
