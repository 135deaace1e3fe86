// An asset that is loaded when it is first needed, once for all callers, and then kept.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/assets/asset_bundles_service.h"
#include "framework/engine.h"

namespace Engine {

template <class T>
class SharedAsset {
public:
    using Callback = std::function<void(const std::shared_ptr<const T>&)>;

    explicit SharedAsset(std::string name) : _state(std::make_shared<State>(State{.name = std::move(name)})) {}

    // Null until it has been loaded.
    const std::shared_ptr<const T>& Get() const { return _state->asset; }

    // Calls back immediately if the asset has already been loaded. After a failure it calls back with null, and the
    // next call tries again.
    void Load(IAssetBundlesService& assets, Callback onLoaded = {}) {
        if (_state->asset) {
            if (onLoaded) onLoaded(_state->asset);
            return;
        }
        if (const auto waiting = _state->waiting.lock()) return waiting->push_back(std::move(onLoaded));
        const auto waiting = std::make_shared<std::vector<Callback>>(1, std::move(onLoaded));
        _state->waiting = waiting;
        assets.LoadAsset<T>(_state->name, stage::InAnyCase([state = _state, waiting](const auto& result) {
            state->asset = result.Success() ? result.SharedData() : nullptr;
            state->waiting.reset();
            for (const Callback& callback : *waiting)
                if (callback) callback(state->asset);
        }));
    }

private:
    struct State {
        std::string name;
        std::shared_ptr<const T> asset;
        // A weak pointer: only the running load owns the callbacks. They may own an object that owns this asset, so a
        // shared pointer would create a cycle.
        std::weak_ptr<std::vector<Callback>> waiting;
    };
    std::shared_ptr<State> _state;
};

}  // namespace Engine
