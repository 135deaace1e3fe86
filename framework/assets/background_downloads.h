// Downloads the assets of later screens in the background, beginning when the player first sees the lobby.
#pragma once

#include <queue>
#include <string>
#include <vector>

#include "framework/core/base_service.h"

namespace Foundation {

// `Asset` downloads all bundles that an asset needs. `Bundle` downloads a single bundle, and also loads it.
enum class DataType { Asset, Bundle };
BOOST_DESCRIBE_ENUM(DataType, Asset, Bundle)

struct BackgroundBundle {
    std::string Name;
    Foundation::DataType DataType = Foundation::DataType::Asset;
    STAGE_DESCRIBE(BackgroundBundle, (), Name, DataType)
};

class BackgroundDownloadBundles final : public BaseCommonServiceConfig {
public:
    int MaxParallelDownloads = 2;
    // The assets and bundles to download, in this order.
    std::vector<BackgroundBundle> Bundles;
    STAGE_DESCRIBE(BackgroundDownloadBundles, (BaseCommonServiceConfig), MaxParallelDownloads, Bundles)
};

class BackgroundDownloadAssetBundlesService final : public BaseService<BackgroundDownloadBundles> {
public:
    // Starts the downloads. Further calls do nothing. A failed download isn't repeated.
    void StartBackgroundDownload();

private:
    void StartNextDownloads();
    void OnDownloaded(const std::string& name, bool success);

    bool _bundlesLoaded = false;
    std::queue<BackgroundBundle> _queuedBackgroundDownloads;
    int _pendingBackgroundDownloads = 0;
};

}  // namespace Foundation
