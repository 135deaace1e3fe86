/*
 * Brings one bundle into memory, from a file on the device or from the server, and checks its MD5
 * against the hash in its name. Initialize picks the source, and a file that fails the check leads
 * to a download instead. Both routes go on to Open and end in Finish, which stores the outcome and
 * calls back. File access and hashing run in the background through Work, and results that arrive
 * after Dispose are dropped.
 */
#include "framework/assets/bundle_load_request.h"

#include "framework/core/ab_testing_service.h"
#include "framework/logs/debugger.h"
#include "stage/assets/assets.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/digest.h"
#include "stage/system/files.h"

namespace Foundation {

BundleLoadRequest::BundleLoadRequest(
    BundleManifest::Bundle bundle, const Places& places, Options options, std::shared_ptr<ServiceResolver> services)
    : _bundle(std::move(bundle)),
      _shippedFile(places.shipped / _bundle.Name),
      _cachedFile(places.cache / _bundle.Name),
      _url(places.url + _bundle.Name),
      _options(options),
      _services(std::move(services)) {
    std::error_code none;
    // Checked once, before any download, so the events report what was on the device at the start.
    // An error counts as not cached.
    _isCached = std::filesystem::exists(_cachedFile, none);
}

void BundleLoadRequest::Initialize(bool downloadOnly, std::function<void()> onBundleLoaded) {
    Debugger::Log("[Service][ABS][BundleRequest] Load bundle", _bundle.Name);
    _downloadOnly = downloadOnly;
    _onBundleLoaded = std::move(onBundleLoaded);
    // A cached file doesn't count for a legacy request, but an embedded bundle is read from the
    // device in both modes.
    const bool isOnDevice =
        (_isCached && !_options.usesLegacyRequest) || _bundle.From == BundleManifest::State::Embedded;
    isOnDevice ? LoadBundleFromFile() : Download();
}

// Background work that is already running isn't stopped, but its result is ignored. The callback
// is cleared, so the owner hears nothing more from this request.
void BundleLoadRequest::Dispose() {
    _isDisposed = true;
    _onBundleLoaded = {};
    if (const auto http = _requestId >= 0 ? GetHTTPService() : nullptr)
        http->DisposeRequest(std::exchange(_requestId, -1));
}

// The work gets no access to the request, so callers copy what it needs into their lambda. It
// passes its result back by changing the string, which done then receives. Holding self keeps the
// request alive until that point.
void BundleLoadRequest::Work(
    std::function<void(std::string&)> work, std::string bytes, std::function<void(Bytes)> done) {
    const auto shared = std::make_shared<std::string>(std::move(bytes));
    stage::Get<stage::Loop>().InBackground(stage::InAnyCase([work = std::move(work), shared] { work(*shared); }),
        stage::InAnyCase([self = shared_from_this(), done = std::move(done), shared] {
            if (!self->_isDisposed) done(shared);
        }));
}

void BundleLoadRequest::LoadBundleFromFile() {
    Emit(EventName::load_bundle, EventCategory::intent);
    const auto read = [files = std::array{_shippedFile, _cachedFile}, hash = SplitBundleName(_bundle.Name).Hash](
                          std::string& bytes) {
        // The shipped file comes first. If it is missing or its MD5 differs from the hash, the
        // cached one is tried.
        for (const auto& file : files) {
            bytes = stage::ReadFile(file).value_or("");
            if (stage::Md5(bytes) == hash) return;
        }
        // Empty bytes mean failure to the code below. Without this, the last damaged file would be
        // opened.
        bytes.clear();
    };
    Work(read, {}, [this](const Bytes& bytes) {
        Emit(EventName::load_bundle, bytes->empty() ? EventCategory::failed : EventCategory::completed);
        if (!bytes->empty()) return Open(bytes);
        Debugger::LogError("Failed loading bundle from file. Error: missing or damaged. Attempting to download",
            "Bundle: " + _bundle.Name);
        Download();
    });
}

void BundleLoadRequest::Download() {
    const auto http = GetHTTPService();
    if (!http) return Finish(false);
    Emit(EventName::download_bundle, EventCategory::intent);
    HTTPRequestConfig config = http->GetBasicConfig().Repeatable();
    config.HttpDataFormat = HTTPDataFormats::RawData;
    // Don't use the web cache: a damaged bundle has to be downloaded again.
    config.DisableCache = true;
    config.IsLarge = !_options.usesLegacyRequest;
    config.RetriesAfterTimeout = !_options.failsAtTimeout;
    config.SetTimeoutMS(_options.timeoutSeconds * 1000);
    _requestId = http->GetBytes(_url, stage::InAnyCase([self = shared_from_this()](const Result<std::string>& answer) {
        if (!self->_isDisposed) self->OnDownloaded(answer);
    }),
        config);
}

void BundleLoadRequest::OnDownloaded(const Result<std::string>& answer) {
    // The HTTP request has ended, so Dispose must not pass its ID on any more.
    _requestId = -1;
    if (answer.Failed()) return OnDownloadFailed(answer);
    const auto check = [path = _cachedFile, hash = SplitBundleName(_bundle.Name).Hash,
                           isKept = !_options.usesLegacyRequest](std::string& bytes) {
        // Check before writing, so that a damaged download doesn't reach the cache. The emptied
        // string signals the failure.
        if (stage::Md5(bytes) != hash) return bytes.clear();
        // Ignore a failure, such as a full disk: the bundle is in memory now, and is downloaded again the next time.
        if (isKept) stage::WriteFile(path, bytes);
    };
    Work(check, answer.Data(), [this](const Bytes& bytes) {
        if (!bytes->empty()) {
            Emit(EventName::download_bundle, EventCategory::completed);
            return Open(bytes);
        }
        Emit(EventName::download_bundle, EventCategory::failed, "damaged");
        Debugger::LogError(
            "[Service][ABS][BundleRequest] a downloaded bundle is damaged and was deleted", _bundle.Name);
        // With one retry left, the first damaged download starts another, and a second one ends in
        // failure. Retries are spent only on damage, not on failed requests.
        DeleteKeptVersions([this] { _retriesLeft-- > 0 ? Download() : Finish(false); });
    });
}

void BundleLoadRequest::OnDownloadFailed(const Result<>& failure) {
    const bool isTimedOut = _options.failsAtTimeout && failure.ErrorCode() == HTTPService::TimedOut;
    const std::string reason = isTimedOut ? "HTTPAssetBundleRequest Timed Out!" : failure.ToString();
    Debugger::LogError(
        "[Service][ABS][BundleRequest] Failed to load and decompress bundle", _bundle.Name + " " + reason);
    Emit(EventName::download_bundle, EventCategory::failed, reason);
    isTimedOut ? DeleteKeptVersions([this] { Finish(false); }) : Finish(false);
}

// Removes the cached files with this bundle's name, whatever their hash, if the flag is on. If
// deletion is switched off, done runs at once; otherwise it runs after the background work, unless
// the request has been disposed of.
void BundleLoadRequest::DeleteKeptVersions(std::function<void()> done) {
    const auto flags = GetService<ABTestingService>();
    if (_options.usesLegacyRequest || !flags || !flags->FlagEnabled("clear_all_cached_ab_versions")) return done();
    const auto remove = [cache = _cachedFile.parent_path(), name = SplitBundleName(_bundle.Name).Name](std::string&) {
        std::error_code none;
        std::vector<std::filesystem::path> versions;
        // Collect first and delete afterwards, because it is unspecified whether a directory
        // iterator notices files removed during the walk.
        for (const auto& kept : std::filesystem::directory_iterator(cache, none))
            if (SplitBundleName(kept.path().filename().string()).Name == name) versions.push_back(kept.path());
        for (const auto& version : versions) std::filesystem::remove(version, none);
    };
    Work(remove, {}, [done = std::move(done)](const Bytes&) { done(); });
}

void BundleLoadRequest::Open(Bytes bytes) {
    // If the bundle only had to be downloaded, the request has finished. A legacy request loads it anyway, because it
    // doesn't store the download.
    if (_downloadOnly && !_options.usesLegacyRequest) return Finish(true);
    stage::Get<stage::Assets>().OpenBundleLater(
        std::move(*bytes), stage::InAnyCase([self = shared_from_this()](std::shared_ptr<const stage::Bundle> bundle) {
            // The bundle was opened after Dispose, so no one will take it over. Close it here.
            if (self->_isDisposed) return stage::Get<stage::Assets>().CloseBundle(bundle);
            self->_loaded = std::move(bundle);
            self->Finish(self->_loaded != nullptr);
        }));
}

void BundleLoadRequest::Finish(bool success) {
    _success = success;
    // Empty the member before the call: the callback then runs at most once, and it may dispose of
    // the request without destroying the function that is running.
    if (const auto onBundleLoaded = std::exchange(_onBundleLoaded, {})) onBundleLoaded();
}

void BundleLoadRequest::Emit(EventName name, EventCategory category, const std::string& failureReason) const {
    const auto flags = GetService<ABTestingService>();
    const auto analytics = flags && flags->FlagEnabled("download_bundle_bi_event") ? GetAnalyticsService() : nullptr;
    if (!analytics) return;
    const BundleNameParts parts = SplitBundleName(_bundle.Name);
    AnalyticsFields properties{
        {"is_cached", _isCached ? "True" : "False"}, {"bundle_name", parts.Name}, {"hash", parts.Hash}};
    if (!failureReason.empty()) properties.emplace("failure_reason", failureReason);
    analytics->Emit(name, category, std::move(properties));
}

}  // namespace Foundation
