// Brings one bundle into the game: from what came with it, from an earlier download, or over the network. A file whose
// content does not match its name is never used.
#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "framework/assets/bundle_manifest.h"
#include "framework/core/analytics_service.h"
#include "framework/core/result.h"
#include "framework/core/service_access.h"
#include "framework/net/http_service.h"

namespace stage {
class Bundle;
}

namespace Foundation {

class BundleLoadRequest : public std::enable_shared_from_this<BundleLoadRequest>,
                          public ServiceAccess<BundleLoadRequest> {
public:
    // Folders of bundles.
    struct Places {
        std::filesystem::path shipped, cache;
        std::string url;
    };

    struct Options {
        int timeoutSeconds = 0;
        // A download of which nothing has come for that long fails, and is not tried again.
        bool failsAtTimeout = false;
        // The old way: an ordinary request for bytes, which are used from memory. Kept files play no part in it.
        bool usesLegacyRequest = false;
    };

    BundleLoadRequest(BundleManifest::Bundle bundle, const Places& places, Options options,
        std::shared_ptr<ServiceResolver> services);

    // With `downloadOnly` it is enough that the device has the file. Calls back once, successful or not.
    void Initialize(bool downloadOnly, std::function<void()> onBundleLoaded);
    // Somebody wants to use it after all.
    void RequireLoad() { _downloadOnly = false; }
    // Nobody is told any more.
    void Dispose();

    const std::string& Name() const { return _bundle.Name; }
    bool Success() const { return _success; }
    // Nothing when it was only downloaded.
    const std::shared_ptr<const stage::Bundle>& LoadedBundle() const { return _loaded; }

    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _services; }

private:
    using Bytes = std::shared_ptr<std::string>;

    // Work on files is done off the main thread; `done` runs on it, unless the request has ended meanwhile.
    void Work(std::function<void(std::string&)> work, std::string bytes, std::function<void(Bytes)> done);
    // Names tell what a file holds, so any copy will do.
    void LoadBundleFromFile();
    void Download();
    void OnDownloaded(const Result<std::string>& answer);
    void OnDownloadFailed(const Result<>& failure);
    // Whatever their hash, and only where the server's flag asks for it.
    void DeleteKeptVersions(std::function<void()> done);
    void Open(Bytes bytes);
    void Finish(bool success);
    void Emit(EventName name, EventCategory category, const std::string& failureReason = {}) const;

    const BundleManifest::Bundle _bundle;
    const std::filesystem::path _shippedFile, _cachedFile;
    const std::string _url;
    const Options _options;
    const std::shared_ptr<ServiceResolver> _services;

    std::function<void()> _onBundleLoaded;
    // By an earlier download.
    bool _isCached = false;
    bool _downloadOnly = false;
    bool _success = false;
    bool _isDisposed = false;
    int _requestId = -1;
    // Of damaged downloads; the web request itself repeats those that failed.
    int _retriesLeft = HTTPRequestConfig::HarmlessRetries;
    std::shared_ptr<const stage::Bundle> _loaded;
};

}  // namespace Foundation
