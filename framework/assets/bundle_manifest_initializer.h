// Selects the manifest for this session: the one that the server names or, if that can't be loaded, the one on this
// device.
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
        // The folder on this device for downloaded bundles and manifests.
        std::filesystem::path cache;
        // The addresses on the server, with a final slash: for this version of the client, and for the bundles, which
        // several versions share.
        std::string clientUrl, bundlesUrl;
    };

    BundleManifestInitializer(
        std::shared_ptr<ServiceResolver> services, std::shared_ptr<ConfigResolver> configs, Places places);

    // Selects the manifest. Fails only if the game comes without a manifest. After any other problem, an older manifest
    // is used.
    void Initialize(ResultCallbackOf<ManifestPtr> onManifestReady);

    const BundlesManifestVersion& ManifestVersion() const { return _manifestVersion; }
    // A record of all steps, for the error report if an asset can't be found.
    const std::string& Report() const { return _report; }

    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _services; }

private:
    void LoadCachedManifestVersion();
    Result<> LoadCachedBundleManifest();
    void DownloadManifestVersion(ResultCallback done);
    void UpdateManifest(ResultCallback done);
    void UseDownloadedManifest(const Result<std::string>& answer);
    void CacheBundleManifest();

    // Whether to use the manifest that comes with the game, so that the first start doesn't have to wait for the
    // network.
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
