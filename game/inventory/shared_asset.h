// An asset that several ask for: it is loaded when somebody needs it, once for all of them, and then kept.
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

    // Nothing before it has been loaded.
    const std::shared_ptr<const T>& Get() const { return _state->asset; }

    // At once when it is there already. Answers nothing after a failure, and whoever asks next tries again.
    void Load(IAssetBundlesService& assets, Callback onLoaded = {}) {
        if (_state->asset) {
            if (onLoaded) onLoaded(_state->asset);
            return;
        }
        _state->waiting.push_back(std::move(onLoaded));
        if (_state->waiting.size() > 1) return;
        assets.LoadAsset<T>(_state->name, [state = _state](const auto& result) {
            state->asset = result.Success() ? result.SharedData() : nullptr;
            for (const Callback& callback : std::exchange(state->waiting, {}))
                if (callback) callback(state->asset);
        });
    }

private:
    struct State {
        std::string name;
        std::shared_ptr<const T> asset;
        std::vector<Callback> waiting;
    };
    std::shared_ptr<State> _state;
};

}  // namespace Engine
