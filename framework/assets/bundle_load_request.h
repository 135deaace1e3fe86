// Loads one bundle: from the files that come with the game, from an earlier download, or from the server. A file is
// only used if its content matches the hash in its name.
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
    // The folders and the address where bundles are.
    struct Places {
        std::filesystem::path shipped, cache;
        std::string url;
    };

    struct Options {
        int timeoutSeconds = 0;
        // Whether a download fails after `timeoutSeconds` without progress. If false, it is tried twice more before it
        // fails.
        bool failsAtTimeout = false;
        // Whether to send an ordinary request and use the bundle from memory. Bundles are then neither stored on the
        // device nor taken from earlier downloads.
        bool usesLegacyRequest = false;
    };

    BundleLoadRequest(BundleManifest::Bundle bundle, const Places& places, Options options,
        std::shared_ptr<ServiceResolver> services);

    // Starts the request. With `downloadOnly`, stores the bundle on the device without loading it. A legacy request
    // ignores `downloadOnly`, and always loads the bundle. Calls back once, even after a failure.
    void Initialize(bool downloadOnly, std::function<void()> onBundleLoaded);
    // Makes a request with `downloadOnly` load the bundle as well.
    void RequireLoad() { _downloadOnly = false; }
    // Ends the request without calling back.
    void Dispose();

    const std::string& Name() const { return _bundle.Name; }
    bool Success() const { return _success; }
    // Returns the bundle. Null if it was only downloaded, or couldn't be loaded.
    const std::shared_ptr<const stage::Bundle>& LoadedBundle() const { return _loaded; }

    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _services; }

private:
    using Bytes = std::shared_ptr<std::string>;

    // Runs `work` on another thread, and then `done` on the main thread. `done` isn't called if the request has been
    // disposed.
    void Work(std::function<void(std::string&)> work, std::string bytes, std::function<void(Bytes)> done);
    // Loads the bundle from the game's own files or from an earlier download. If that fails, downloads it.
    void LoadBundleFromFile();
    void Download();
    void OnDownloaded(const Result<std::string>& answer);
    void OnDownloadFailed(const Result<>& failure);
    // Deletes all versions of this bundle from the device if the server has set the flag
    // "clear_all_cached_ab_versions". Then calls `done`, unless the request has been disposed.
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
    // Whether an earlier download of this bundle is on the device.
    bool _isCached = false;
    bool _downloadOnly = false;
    bool _success = false;
    bool _isDisposed = false;
    int _requestId = -1;
    // How many more times a damaged download can be repeated. If a download fails, the web request itself repeats it.
    int _retriesLeft = HTTPRequestConfig::HarmlessRetries;
    std::shared_ptr<const stage::Bundle> _loaded;
};

}  // namespace Foundation
