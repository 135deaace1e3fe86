// Settings for the delivery of assets.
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
    // One less than the number of bundles that can be requested at the same time: 3 allows 4 requests.
    int MaxParallelBundleRequests = 3;
    // A download times out when it has made no progress for this long.
    int BundleRequestTimeoutSeconds = 120;
    // Whether the first start after the installation uses the manifest that comes with the game, without checking for a
    // newer one.
    bool ForceEmbeddedForNewUsers = true;
    BundlesManifestVersion EmbeddedManifestVersion;
    std::shared_ptr<const stage::TextAsset> EmbeddedManifest;

    // Returns the address of the assets, on the server of the current environment. Ends with a slash.
    std::string CloudStorageBaseUrl() const;
    // Returns the name of the file that says which manifest to use. Each branch and environment has its own file.
    std::string GetManifestVersionFileName(const std::string& uniqueID, const std::string& environment) const;

private:
    std::string _cloudStorageBaseUrl;
    std::string _manifestVersionNameFormat = "ManifestVersion-{0}-{1}.json";

    STAGE_DESCRIBE(AssetBundlesConfig, (BaseCommonServiceConfig), AssetBundlesVersion, MaxParallelBundleRequests,
        BundleRequestTimeoutSeconds, ForceEmbeddedForNewUsers, EmbeddedManifestVersion, EmbeddedManifest,
        _cloudStorageBaseUrl, _manifestVersionNameFormat)
};

}  // namespace Foundation
