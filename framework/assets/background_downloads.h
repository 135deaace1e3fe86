// Fetches what later screens will need, while the player is in the lobby.
#pragma once

#include <queue>
#include <string>
#include <vector>

#include "framework/core/base_service.h"

namespace Foundation {

// An asset's bundles are only downloaded; a bundle is loaded as well.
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
    // In this order.
    std::vector<BackgroundBundle> Bundles;
    STAGE_DESCRIBE(BackgroundDownloadBundles, (BaseCommonServiceConfig), MaxParallelDownloads, Bundles)
};

class BackgroundDownloadAssetBundlesService final : public BaseService<BackgroundDownloadBundles> {
public:
    // Once in a run; each entry once, whatever comes of it.
    void StartBackgroundDownload();

private:
    void StartNextDownloads();
    void OnDownloaded(const std::string& name, bool success);

    bool _bundlesLoaded = false;
    std::queue<BackgroundBundle> _queuedBackgroundDownloads;
    int _pendingBackgroundDownloads = 0;
};

}  // namespace Foundation
