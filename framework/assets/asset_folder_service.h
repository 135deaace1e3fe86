// Delivers assets that are already in the assets folder.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/base_service.h"

namespace stage {
class Template;
}

namespace Foundation {

class AssetFolderService : public BaseService<>, public IAssetBundlesService {
public:
    InitializationStates InitializationState() const override { return _state; }
    int DownloadAssetBundle(std::string asset, stage::LateCallback<const Result<>&> onComplete) override;
    void DownloadBundle(std::string cleanBundleName, stage::LateCallback<const Result<>&> onComplete) override;
    void ReleaseUnManagedAsset(int requestID) override;
    bool AssetExists(const std::string& asset, const std::string& fallbackAsset) override;

    // Set by tests. Returns how many seconds an asset takes to load, or nullopt to make the request fail.
    std::function<std::optional<double>(const std::string& path)> DebugDelivery;

protected:
    void Initialize() override;
    int Load(
        const stage::TypeInfo& type, std::string asset, AssetLoadOptions options, LoadedCallback onComplete) override;

    void SetInitialized(InitializationStates state);
    int AddRequest(const AssetLoadOptions& options);
    // Loads the asset with this path, and calls back in a later frame. If the path is empty, a caller that has
    // requested a view gets a plain screen, and any other caller gets a failure.
    void Deliver(const stage::TypeInfo& type, std::string path, AssetLoadOptions options, LoadedCallback onComplete);
    // Returns the path of `asset` or, if that doesn't exist, of `fallbackAsset`. Empty if neither exists.
    std::string FindPath(const std::string& asset, const std::string& fallbackAsset) const;

private:
    stage::Component* LoadComponent(
        const stage::TypeInfo& type, const std::string& path, const AssetLoadOptions& options);
    // Makes a plain screen for a view whose template is missing or damaged.
    std::shared_ptr<const stage::Template> PlainScreen(const stage::TypeInfo& viewType);

    InitializationStates _state = InitializationStates::Pending;
    std::map<const stage::TypeInfo*, std::shared_ptr<const stage::Template>> _plainScreens;
    // Templates that callers use directly, not as a copy. They are kept in memory here, because callers hold only a
    // component of them.
    std::set<std::shared_ptr<const stage::Template>> _uncopied;
    std::set<int> _unmanaged;
    int _nextRequestID = 0;
};

}  // namespace Foundation
