// How screens, sounds and other content reach the game: by name, and always in a later frame.
//
//     assets->LoadAsset<stage::Sprite>("emoji_1", WhileAlive([this](const auto& emoji) { … }));
#pragma once

#include <concepts>
#include <string>

#include "framework/core/result.h"
#include "stage/core/event.h"
#include "stage/scene/object.h"

namespace Foundation {

struct AssetLoadOptions {
    // Tried when the first name does not exist.
    std::string FallbackAsset;
    // What an unmanaged request loaded stays until the request is released.
    bool Managed = true;
    // A copy in the scene, or the template itself.
    bool Instantiate = true;
    stage::Object* Parent = nullptr;
    // For a view that is asked for by one of its base classes: its own, so that it shows before anybody authored it.
    const stage::TypeInfo* ViewType = nullptr;
};

// A component comes as a copy in the scene, everything else as what all share.
template <class T>
using LoadedAs = std::conditional_t<std::derived_from<T, stage::Component>, stage::Ref<T>, T>;

class IAssetBundlesService {
public:
    enum class InitializationStates { Pending, Success, Failed };

    virtual ~IAssetBundlesService() = default;

    // Once, successful or not. Requests made earlier wait for it.
    stage::Event<> OnServiceInitialized;
    virtual InitializationStates InitializationState() const = 0;

    // The callback runs exactly once, unless the client ends before. All loads return a request id, from 1.
    template <class T>
        requires(std::derived_from<T, stage::Component> || std::derived_from<T, stage::Asset>)
    int LoadAsset(std::string asset, ResultCallbackOf<LoadedAs<T>> onComplete, AssetLoadOptions options = {}) {
        return Load(stage::TypeInfo::Of<T>(), std::move(asset), std::move(options),
            [onComplete = std::move(onComplete)](const Result<>& outcome, const Loaded& loaded) {
                if constexpr (std::derived_from<T, stage::Component>)
                    onComplete({outcome, stage::Ref<T>(dynamic_cast<T*>(loaded.Component))});
                else onComplete({outcome, std::dynamic_pointer_cast<const T>(loaded.Asset)});
            });
    }
    // The same for a component class that is known at run time only. After a failure there is no component.
    int LoadAsset(const stage::TypeInfo& type, std::string asset,
        std::function<void(const Result<>&, stage::Component*)> onComplete, AssetLoadOptions options = {}) {
        return Load(type, std::move(asset), std::move(options),
            [onComplete = std::move(onComplete)](
                const Result<>& outcome, const Loaded& loaded) { onComplete(outcome, loaded.Component); });
    }
    // Makes sure that the asset is on this device.
    virtual int DownloadAssetBundle(std::string asset, ResultCallback onComplete) = 0;
    virtual void DownloadBundle(std::string cleanBundleName, ResultCallback onComplete) = 0;

    virtual void ReleaseUnManagedAsset(int requestID) = 0;
    virtual bool AssetExists(const std::string& asset, const std::string& fallbackAsset = {}) = 0;

protected:
    // One of the two, or neither after a failure.
    struct Loaded {
        stage::Component* Component = nullptr;
        std::shared_ptr<const stage::Asset> Asset;
    };
    using LoadedCallback = std::function<void(const Result<>& outcome, const Loaded& loaded)>;

    virtual int Load(
        const stage::TypeInfo& type, std::string asset, AssetLoadOptions options, LoadedCallback onComplete) = 0;
};

}  // namespace Foundation
