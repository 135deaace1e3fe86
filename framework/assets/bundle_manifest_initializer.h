// Decides which manifest this run works with: the newest that the server names, or else what the device has.
#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "framework/assets/asset_bundles_config.h"
#include "framework/core/result.h"
#include "framework/core/service_access.h"

namespace Foundation {

class BundleManifestInitializer : public std::enable_shared_from_this<BundleManifestInitializer>,
                                  public ServiceAccess<BundleManifestInitializer> {
public:
    using ManifestPtr = std::shared_ptr<BundleManifest>;

    struct Places {
        // On this device.
        std::filesystem::path cache;
        // On the server, with a final slash: of this version of the client, and of all that share their bundles.
        std::string clientUrl, bundlesUrl;
    };

    BundleManifestInitializer(
        std::shared_ptr<ServiceResolver> services, std::shared_ptr<ConfigResolver> configs, Places places);

    // Once. It fails only when the game came without a manifest; whatever goes wrong later, there is one to go on with.
    void Initialize(ResultCallbackOf<ManifestPtr> onManifestReady);

    const BundlesManifestVersion& ManifestVersion() const { return _manifestVersion; }
    // All that happened, for the error report of an asset that cannot be found.
    const std::string& Report() const { return _report; }

    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _services; }

private:
    void LoadCachedManifestVersion();
    Result<> LoadCachedBundleManifest();
    void DownloadManifestVersion(ResultCallback done);
    void UpdateManifest(ResultCallback done);
    void UseDownloadedManifest(const Result<std::string>& answer);
    void CacheBundleManifest();

    // A fresh install starts without waiting for the network.
    bool ForceEmbedded() const;
    Result<ManifestPtr> Read(std::string_view bytes) const;
    std::filesystem::path ManifestFile(const std::string& hash) const;
    void LogReport(const std::string& message);

    const std::shared_ptr<ServiceResolver> _services;
    const std::shared_ptr<ConfigResolver> _configs;
    const std::shared_ptr<const AssetBundlesConfig> _config;
    const Places _places;

    BundlesManifestVersion _cachedManifestVersion, _manifestVersion;
    ManifestPtr _bundleManifest;
    bool _probablyNew = false;
    std::string _report;
};

}  // namespace Foundation
