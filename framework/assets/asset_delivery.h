// Assets from everywhere: those that came with the game, and those that the server has added or changed since. A
// manifest tells which bundle holds what; bundles arrive when something in them is needed first.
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
    // Once, when all services have started. Requests wait for it.
    void InitializeManifest();

    int DownloadAssetBundle(std::string asset, ResultCallback onComplete) override;
    void DownloadBundle(std::string cleanBundleName, ResultCallback onComplete) override;
    bool AssetExists(const std::string& asset, const std::string& fallbackAsset) override;

    // Of the manifest in force.
    std::string BundleManifestHash() const;
    int BundleManifestBuildId() const;

    // For the developer tools: the share of bundles that fail, from 0 to 1.
    float DebugAssetBundleFailRate = 0;

private:
    struct AssetRequest {
        const stage::TypeInfo* Type = nullptr;
        std::string AssetName;
        AssetLoadOptions Options;
        stage::Ref<stage::Object> Parent;
        LoadedCallback OnComplete;
        bool DownloadOnly = false;
        // Full names of bundles that are still to come.
        std::set<std::string> MissingBundles;
    };
    using AssetRequestPtr = std::shared_ptr<AssetRequest>;
    using BundleRequestPtr = std::shared_ptr<BundleLoadRequest>;

    // Where an asset lies: its name in the manifest, and its part behind a ":".
    struct FoundAsset {
        std::string Name, Part;
        bool IsEmpty() const { return Name.empty(); }
    };

    // Ready only with the manifest.
    void Initialize() override {}
    void DisposeOwned() override;
    int Load(
        const stage::TypeInfo& type, std::string asset, AssetLoadOptions options, LoadedCallback onComplete) override;

    void OnFinishedInitialization(const Result<BundleManifestInitializer::ManifestPtr>& manifest);
    void AddAssetRequest(AssetRequestPtr request);
    void InitializeAssetRequest(const AssetRequestPtr& request);
    void OnAllBundlesReady(const AssetRequestPtr& request);
    void Fail(const AssetRequestPtr& request, const std::string& reason = {});
    // What was asked for by the scene that goes.
    void ReleaseManagedAssetRequests();

    FoundAsset TryGetAssetNameVariant(const std::string& asset, const std::string& fallbackAsset) const;
    std::string FindVariant(const std::string& asset) const;

    // Joins the request that is already on its way, if there is one.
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
    // Of those who wait for a bundle as such.
    std::multimap<std::string, ResultCallback> _bundleCallbacks;
};

}  // namespace Foundation
