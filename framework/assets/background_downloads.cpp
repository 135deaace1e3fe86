/*
 * Works through a configured list of downloads, keeping a limited number running: each one that
 * ends, successfully or not, frees its place for the next in the queue.
 */
#include "framework/assets/background_downloads.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/logs/debugger.h"

namespace Foundation {

STAGE_REGISTER(BackgroundDownloadBundles);

void BackgroundDownloadAssetBundlesService::StartBackgroundDownload() {
    if (std::exchange(_bundlesLoaded, true)) return;
    for (const BackgroundBundle& bundle : GetConfig().Bundles) _queuedBackgroundDownloads.push(bundle);
    StartNextDownloads();
}

void BackgroundDownloadAssetBundlesService::StartNextDownloads() {
    const auto assets = GetAssetBundlesService();
    // With a limit of 2 and five entries, two start here, and the third starts when OnDownloaded
    // has lowered the count to 1.
    while (assets && !_queuedBackgroundDownloads.empty() &&
           _pendingBackgroundDownloads < GetConfig().MaxParallelDownloads) {
        const BackgroundBundle next = std::move(_queuedBackgroundDownloads.front());
        _queuedBackgroundDownloads.pop();
        // Count the download before requesting it, because OnDownloaded lowers the count again and
        // may start further entries.
        ++_pendingBackgroundDownloads;
        const auto onComplete =
            WhileAlive([this, name = next.Name](const Result<>& result) { OnDownloaded(name, result.Success()); });
        if (next.DataType == DataType::Bundle) assets->DownloadBundle(next.Name, onComplete);
        else assets->DownloadAssetBundle(next.Name, onComplete);
    }
}

void BackgroundDownloadAssetBundlesService::OnDownloaded(const std::string& name, bool success) {
    if (!success) Debugger::Log("Failed to download " + name);
    --_pendingBackgroundDownloads;
    StartNextDownloads();
}

}  // namespace Foundation
