/*
 * Creates and destroys the stage and its subsystems, and tracks which stage is current. Stages
 * nest: a new one becomes current before its clock and loop are made, and its destructor restores
 * the previous one.
 */
#include "stage/core/stage.h"

#include <stdexcept>

#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/core/main_thread.h"

namespace stage {

namespace {
Stage* current = nullptr;
}

std::filesystem::path DrawnAssets() {
    // A failed read gives an empty path, so the result is just "assets"; /game/bin/play gives
    // /game/assets.
    std::error_code none;
    return std::filesystem::read_symlink("/proc/self/exe", none).parent_path().parent_path() / "assets";
}

Stage::Stage(StageOptions options) : _options(std::move(options)), _previous(current) {
    current = this;
    Get<Clock>();
    Get<Loop>();
}

Stage::~Stage() {
    OnEnding.Raise();
    // Destroy in reverse order: later subsystems use earlier ones. Each can still be found while it is being destroyed.
    while (!_inOrder.empty()) {
        auto [index, ending] = std::move(_inOrder.back());
        // Removed before it is destroyed, so a subsystem created by its destructor lands at the
        // end and is destroyed next.
        _inOrder.pop_back();
        ending.reset();
        _subsystems[index] = nullptr;
    }
    current = _previous;
}

Stage& Stage::Current() {
    ExpectMainThread("Stage::Current");
    if (!current) throw std::logic_error("no stage::Stage exists: create one first");
    return *current;
}

bool Stage::Exists() { return current != nullptr; }

std::size_t Stage::NextIndex() {
    static std::size_t next = 0;
    return next++;
}

void Stage::Put(std::size_t index, std::shared_ptr<void> subsystem) {
    if (index >= _subsystems.size()) _subsystems.resize(index + 1);
    _subsystems[index] = subsystem.get();
    _inOrder.emplace_back(index, std::move(subsystem));
}

}  // namespace stage
