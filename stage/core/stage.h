// The running engine: owns its subsystems, makes each on first use and ends them in reverse order.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "stage/core/event.h"

namespace stage {

// Beside the running program, where the build puts them.
std::filesystem::path DrawnAssets();

struct StageOptions {
    // No window and no sound device: everything else behaves the same.
    bool headless = true;
    // Clocks move only when a test says so, and work for other threads is done at once.
    bool drivenClocks = false;
    std::uint64_t seed = 1;
    int width = 1280;
    int height = 720;
    std::filesystem::path assets = "assets";
    // Pictures that the build drew from shapes in there. They load by the same names.
    std::filesystem::path drawnAssets = DrawnAssets();
    // Preferences, caches and logs; empty for the user's own folder, or a fresh one when clocks are driven.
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

    // The one that was made last and still lives. Main thread only.
    static Stage& Current();
    static bool Exists();

    const StageOptions& Options() const { return _options; }

    // While every subsystem is still there. The scene empties itself now, so its components find what they use.
    Event<> OnEnding;

    // A subsystem is any class that is made from a Stage&.
    template <class T>
    T& Get() {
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

// The current stage's subsystem: stage::Get<Clock>().DeltaTime().
template <class T>
T& Get() {
    return Stage::Current().Get<T>();
}

}  // namespace stage
