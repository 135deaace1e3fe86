// Delivers all assets: those that come with the game, and those that the server has added or changed. A manifest says
// which bundle contains an asset. A bundle that isn't on this device is downloaded when one of its assets is requested.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "framework/assets/asset_folder_service.h"
#include "framework/assets/bundle_load_request.h"
#include "framework/assets/bundle_manifest_initializer.h"

namespace Foundation {

class AssetBundlesService final : public AssetFolderService {
public:
    // Called once, when all services have started. Requests wait until the manifest is loaded.
    void InitializeManifest();

    int DownloadAssetBundle(std::string asset, stage::LateCallback<const Result<>&> onComplete) override;
    void DownloadBundle(std::string cleanBundleName, stage::LateCallback<const Result<>&> onComplete) override;
    bool AssetExists(const std::string& asset, const std::string& fallbackAsset) override;

    std::string BundleManifestHash() const;
    int BundleManifestBuildId() const;

    // Set by the developer tools: the share of bundles that fail on purpose, from 0 to 1.
    float DebugAssetBundleFailRate = 0;

private:
    struct AssetRequest {
        const stage::TypeInfo* Type = nullptr;
        std::string AssetName;
        AssetLoadOptions Options;
        stage::Ref<stage::Object> Parent;
        LoadedCallback OnComplete;
        bool DownloadOnly = false;
        // The full names of the bundles that this asset needs and that haven't been loaded yet.
        std::set<std::string> MissingBundles;
    };
    using AssetRequestPtr = std::shared_ptr<AssetRequest>;
    using BundleRequestPtr = std::shared_ptr<BundleLoadRequest>;

    // A requested asset: its name in the manifest and, for a request like "sheet:star", the part ":star".
    struct FoundAsset {
        std::string Name, Part;
        bool IsEmpty() const { return Name.empty(); }
    };

    // Does nothing: the service needs a manifest first, so InitializeManifest starts it.
    void Initialize() override {}
    void DisposeOwned() override;
    int Load(
        const stage::TypeInfo& type, std::string asset, AssetLoadOptions options, LoadedCallback onComplete) override;

    void OnFinishedInitialization(const Result<BundleManifestInitializer::ManifestPtr>& manifest);
    void AddAssetRequest(AssetRequestPtr request);
    void InitializeAssetRequest(const AssetRequestPtr& request);
    void OnAllBundlesReady(const AssetRequestPtr& request);
    void Fail(const AssetRequestPtr& request, const std::string& reason = {});
    // Ends the requests of a scene that is being replaced if they are still waiting for bundles, with a failure for
    // each.
    void ReleaseManagedAssetRequests();

    FoundAsset TryGetAssetNameVariant(const std::string& asset, const std::string& fallbackAsset) const;
    std::string FindVariant(const std::string& asset) const;

    // Requests a bundle, unless there is already a request for it.
    void QueueBundle(const std::string& fullName, bool downloadOnly);
    void StartNextBundleRequest();
    void OnBundleLoaded(const BundleLoadRequest& request);

    std::shared_ptr<const AssetBundlesConfig> _config;
    BundleLoadRequest::Places _places;
    BundleLoadRequest::Options _bundleOptions;
    std::shared_ptr<BundleManifestInitializer> _manifestInitializer;
    BundleManifestInitializer::ManifestPtr _bundleManifest;

    std::vector<AssetRequestPtr> _queuedAssetRequests, _pendingAssetRequests;
    struct QueuedBundle {
        BundleRequestPtr Request;
        bool DownloadOnly;
    };
    std::deque<QueuedBundle> _queuedBundleRequests;
    std::map<std::string, BundleRequestPtr> _pendingBundleRequests;
    std::map<std::string, std::shared_ptr<const stage::Bundle>> _loadedBundles;
    // The callbacks of DownloadBundle, by the bundle's full name.
    std::multimap<std::string, ResultCallback> _bundleCallbacks;
};

}  // namespace Foundation
