// Where delivered assets come from.
#pragma once

#include <memory>
#include <string>

#include "framework/assets/bundle_manifest.h"
#include "framework/core/base_config.h"
#include "stage/assets/text_asset.h"

namespace Foundation {

class AssetBundlesConfig final : public BaseCommonServiceConfig {
public:
    std::string AssetBundlesVersion = "1.0.0";
    // One more than this run at once.
    int MaxParallelBundleRequests = 3;
    // Without any progress.
    int BundleRequestTimeoutSeconds = 120;
    // After the install the game starts with what it brought along, without asking for newer assets.
    bool ForceEmbeddedForNewUsers = true;
    BundlesManifestVersion EmbeddedManifestVersion;
    std::shared_ptr<const stage::TextAsset> EmbeddedManifest;

    // On this run's server, with a final slash.
    std::string CloudStorageBaseUrl() const;
    // Each build and environment has a file that names its manifest.
    std::string GetManifestVersionFileName(const std::string& uniqueID, const std::string& environment) const;

private:
    std::string _cloudStorageBaseUrl;
    std::string _manifestVersionNameFormat = "ManifestVersion-{0}-{1}.json";

    STAGE_DESCRIBE(AssetBundlesConfig, (BaseCommonServiceConfig), AssetBundlesVersion, MaxParallelBundleRequests,
        BundleRequestTimeoutSeconds, ForceEmbeddedForNewUsers, EmbeddedManifestVersion, EmbeddedManifest,
        _cloudStorageBaseUrl, _manifestVersionNameFormat)
};

}  // namespace Foundation
