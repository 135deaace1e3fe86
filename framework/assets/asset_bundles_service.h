// Loads screens, sounds and other assets by name. LoadAsset always calls back in a later frame.
//
//     assets->LoadAsset<stage::Sprite>("icons/coins", WhileAlive([this](const auto& icon) { … }));
#pragma once

#include <concepts>
#include <string>

#include "framework/core/result.h"
#include "stage/core/event.h"
#include "stage/core/late_callback.h"
#include "stage/scene/object.h"

namespace Foundation {

struct AssetLoadOptions {
    // The name of the asset to load if the requested one doesn't exist.
    std::string FallbackAsset;
    // If false, the request survives when another scene is loaded, and has to be released with ReleaseUnManagedAsset.
    bool Managed = true;
    // Whether a component is copied into the scene. If false, the template itself is passed.
    bool Instantiate = true;
    stage::Object* Parent = nullptr;
    // The class of the view, if the caller requests only a base class of it. If the template is missing, the caller
    // gets a plain screen of this class.
    const stage::TypeInfo* ViewType = nullptr;
};

// The type of what LoadAsset passes to its callback: a reference to a component in the scene, or the asset itself.
template <class T>
using LoadedAs = std::conditional_t<std::derived_from<T, stage::Component>, stage::Ref<T>, T>;

class IAssetBundlesService {
public:
    enum class InitializationStates { Pending, Success, Failed };

    virtual ~IAssetBundlesService() = default;

    // Raised once, when the service has started or has failed to start. Requests that were made earlier wait for this.
    stage::Event<> OnServiceInitialized;
    virtual InitializationStates InitializationState() const = 0;

    // Loads an asset. Calls back exactly once, unless the client ends before that. Returns the id of the request, which
    // is 1 or higher.
    template <class T>
        requires(std::derived_from<T, stage::Component> || std::derived_from<T, stage::Asset>)
    int LoadAsset(
        std::string asset, stage::LateCallback<const Result<LoadedAs<T>>&> onComplete, AssetLoadOptions options = {}) {
        return Load(stage::TypeInfo::Of<T>(), std::move(asset), std::move(options),
            [onComplete = onComplete.Take()](const Result<>& outcome, const Loaded& loaded) {
                if constexpr (std::derived_from<T, stage::Component>)
                    onComplete({outcome, stage::Ref<T>(dynamic_cast<T*>(loaded.Component))});
                else onComplete({outcome, std::dynamic_pointer_cast<const T>(loaded.Asset)});
            });
    }
    // Loads a component whose class is known only at run time. Passes null after a failure.
    int LoadAsset(const stage::TypeInfo& type, std::string asset,
        stage::LateCallback<const Result<>&, stage::Component*> onComplete, AssetLoadOptions options = {}) {
        return Load(type, std::move(asset), std::move(options),
            [onComplete = onComplete.Take()](
                const Result<>& outcome, const Loaded& loaded) { onComplete(outcome, loaded.Component); });
    }
    // Downloads an asset, unless it is already on this device.
    virtual int DownloadAssetBundle(std::string asset, stage::LateCallback<const Result<>&> onComplete) = 0;
    // Loads a whole bundle, by its name without the hash. May call back before it returns, for example if the bundle is
    // already loaded.
    virtual void DownloadBundle(std::string cleanBundleName, stage::LateCallback<const Result<>&> onComplete) = 0;

    virtual void ReleaseUnManagedAsset(int requestID) = 0;
    virtual bool AssetExists(const std::string& asset, const std::string& fallbackAsset = {}) = 0;

protected:
    // A component or an asset. Both are null after a failure.
    struct Loaded {
        stage::Component* Component = nullptr;
        std::shared_ptr<const stage::Asset> Asset;
    };
    using LoadedCallback = std::function<void(const Result<>& outcome, const Loaded& loaded)>;

    virtual int Load(
        const stage::TypeInfo& type, std::string asset, AssetLoadOptions options, LoadedCallback onComplete) = 0;
};

}  // namespace Foundation
