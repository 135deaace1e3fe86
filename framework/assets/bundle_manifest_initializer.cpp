/*
 * Builds the session's manifest in a queue of steps: load what the device has, ask the server for
 * the current version, fetch that manifest if it differs, and store the result. The steps share
 * two versions: `_cachedManifestVersion` belongs to the manifest loaded at the start, and
 * `_manifestVersion` to the one wanted. While they are equal, no manifest is fetched and no old
 * files are deleted. A server step that fails leaves them equal, or makes them equal again, and
 * the queue goes on with the manifest already loaded.
 */
#include "framework/assets/bundle_manifest_initializer.h"

#include "framework/core/operations_queue.h"
#include "framework/logs/debugger.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/net/client_version.h"
#include "framework/net/http_service.h"
#include "framework/net/proto_serializer.h"
#include "framework/platform/device_service.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/system/files.h"
#include "stage/system/format.h"
#include "stage/system/preferences.h"

namespace Foundation {

STAGE_REGISTER(AssetBundlesConfig);

namespace {

// Holds the version as JSON. Under a different key, the version saved earlier wouldn't be found,
// and the game would start from its embedded manifest as on a new device.
constexpr const char* CachedManifestVersionKey = "CachedManifestVersion";

}  // namespace

// Adds the final slash only if it is missing, so that callers can append a path directly.
std::string AssetBundlesConfig::CloudStorageBaseUrl() const {
    const std::string address = BootstrapLoader::RebaseToAssets(_cloudStorageBaseUrl);
    return address.ends_with('/') ? address : address + '/';
}

std::string AssetBundlesConfig::GetManifestVersionFileName(
    const std::string& uniqueID, const std::string& environment) const {
    return stage::Format(_manifestVersionNameFormat, uniqueID, environment);
}

// `_config` is read through the member `_configs`, because the parameter `configs` has already
// been moved from. This relies on `_configs` being declared before `_config`.
BundleManifestInitializer::BundleManifestInitializer(
    std::shared_ptr<ServiceResolver> services, std::shared_ptr<ConfigResolver> configs, Places places)
    : _services(std::move(services)),
      _configs(std::move(configs)),
      _config(_configs->GetConfig<AssetBundlesConfig>()),
      _places(std::move(places)) {}

// The object must be owned by a shared_ptr. Each step holds `self`, which keeps the object alive
// while a download is running.
void BundleManifestInitializer::Initialize(ResultCallbackOf<ManifestPtr> onManifestReady) {
    const auto self = shared_from_this();
    // This is a function and not a value because the first step sets `_probablyNew`. Evaluated
    // here on a new object, it would be true even for new players.
    const auto asksServer = [self] { return !self->ForceEmbedded(); };
    OperationsQueue queue;
    queue.Then([self](ResultCallback done) {
        self->LoadCachedManifestVersion();
        done(self->LoadCachedBundleManifest());
    });
    queue.If(asksServer).Then([self](ResultCallback done) { self->DownloadManifestVersion(std::move(done)); });
    queue.If(asksServer).Then([self](ResultCallback done) { self->UpdateManifest(std::move(done)); });
    // Also runs when the server wasn't asked. The embedded version is then saved, so the next
    // start no longer counts as new and asks the server.
    queue.Then([self](ResultCallback done) {
        self->CacheBundleManifest();
        done({});
    });
    queue.Finally([self, onManifestReady = std::move(onManifestReady)](
                      const Result<>& result) { onManifestReady(Result<ManifestPtr>(result, self->_bundleManifest)); });
    queue.Run("Initialize Manifest");
}

// Needs both signs of a new player: no readable saved version, and the device service's own
// opinion. Without a device service the server is asked.
bool BundleManifestInitializer::ForceEmbedded() const {
    const auto device = GetService<DeviceService>();
    return _probablyNew && device && device->ProbablyNew() && _config->ForceEmbeddedForNewUsers;
}

void BundleManifestInitializer::LoadCachedManifestVersion() {
    const std::string cached = stage::Get<stage::Preferences>().GetString(CachedManifestVersionKey);
    _probablyNew = cached.empty() || !stage::FromJsonText(cached, _cachedManifestVersion);
    // Replaces whatever a failed parse may have left in the version.
    if (_probablyNew) _cachedManifestVersion = _config->EmbeddedManifestVersion;
    // Both versions start out equal, so if the server gives no usable answer, UpdateManifest has
    // nothing to do.
    _manifestVersion = _cachedManifestVersion;
    LogReport(stage::Format("LoadCachedManifestVersion: ProbablyNew={0}, ForceEmbedded={1}, BuildId={2}", _probablyNew,
        ForceEmbedded(), _cachedManifestVersion.BuildId));
}

// Tries the stored file first, unless no version was saved, and falls back to the embedded
// manifest if the file is missing or can't be read. Only if that fails too does the step return a
// failure.
Result<> BundleManifestInitializer::LoadCachedBundleManifest() {
    if (const auto bytes =
            _probablyNew ? std::nullopt : stage::ReadFile(ManifestFile(_cachedManifestVersion.ManifestHash))) {
        const auto cached = Read(*bytes);
        LogReport(stage::Format("LoadCachedBundleManifest: {0}", cached.Success()));
        if (cached.Success()) {
            _bundleManifest = cached.Data();
            return {};
        }
    }
    auto embedded = Read(_config->EmbeddedManifest ? _config->EmbeddedManifest->Text() : std::string());
    // The versions must describe the manifest that was really loaded. Say build 12 was saved but
    // its file is lost, build 10 is embedded, and the server names 12: without this line the
    // versions would match, and the old manifest would be stored as build 12.
    _cachedManifestVersion = _manifestVersion = _config->EmbeddedManifestVersion;
    _bundleManifest = embedded.Data();
    LogReport(stage::Format(
        "DeserializeEmbeddedBundleManifest: embedded BuildId {0}, {1}", _manifestVersion.BuildId, embedded.Success()));
    return embedded;
}

void BundleManifestInitializer::DownloadManifestVersion(ResultCallback done) {
    const auto http = GetHTTPService();
    if (!http) return done({});
    // The seconds make the address differ from one request to the next, so a cache on the way
    // doesn't answer with an old version.
    const std::int64_t seconds =
        std::chrono::floor<std::chrono::seconds>(stage::Get<stage::Clock>().UtcNow()).time_since_epoch().count();
    const std::string file =
        _config->GetManifestVersionFileName(_configs->GetClientConfig().UniqueID(), _configs->EnvironmentName());
    const std::string url = stage::Format("{0}{1}?t={2}", _places.clientUrl, file, seconds);
    LogReport("DownloadManifestVersion: url " + url);

    HTTPRequestConfig config = http->GetBasicConfig();
    config.HttpDataFormat = HTTPDataFormats::RawData;
    config.DisableCache = true;
    // Don't log an error if this fails: for most builds, the server has no newer assets.
    config.PrintError = false;
    http->GetBytes(url,
        stage::InAnyCase([self = shared_from_this(), done = std::move(done)](const Result<std::string>& answer) {
            BundlesManifestVersion version;
            if (answer.Failed()) {
                self->LogReport(stage::Format("ERROR: DownloadManifestVersion Failed, {0}", answer.ErrorCode()));
            } else if (!stage::FromJsonText(answer.Data(), version) || !IsPlainName(version.ManifestHash)) {
                self->LogReport("ERROR: DownloadManifestVersion: the answer is not JSON with a valid ManifestHash");
            } else {
                // Reached only with a plain hash, because UpdateManifest and ManifestFile build an
                // address and a file name from it.
                self->_manifestVersion = version;
                self->LogReport(stage::Format(
                    "DownloadManifestVersion: BuildId={0}, ManifestHash={1}", version.BuildId, version.ManifestHash));
            }
            done({});
        }),
        config);
}

void BundleManifestInitializer::UpdateManifest(ResultCallback done) {
    if (_manifestVersion == _cachedManifestVersion) return done({});
    // The server's file has the same name as the one on the device, including the client's version
    // code.
    const std::string url = _places.bundlesUrl + ManifestFile(_manifestVersion.ManifestHash).filename().string();
    LogReport("DownloadBundleManifest: url " + url);
    HTTPRequestConfig config = GetHTTPService()->GetBasicConfig().Repeatable();
    config.DisableCache = true;
    GetHTTPService()->GetBytes(url,
        stage::InAnyCase([self = shared_from_this(), done = std::move(done)](const Result<std::string>& answer) {
            self->UseDownloadedManifest(answer);
            done({});
        }),
        config);
}

void BundleManifestInitializer::UseDownloadedManifest(const Result<std::string>& answer) {
    const auto fresh = answer.Success() ? Read(answer.Data()) : Result<ManifestPtr>(Result<>(answer));
    if (fresh.Failed()) {
        // Goes back to the version of the manifest still in use. Otherwise CacheBundleManifest
        // would save that manifest under the hash of the one that failed.
        _manifestVersion = _cachedManifestVersion;
        return LogReport("ERROR: DownloadBundleManifest: " + fresh.ToString());
    }
    // Must come before the assignment below, while `_bundleManifest` is still the old manifest.
    fresh.Data()->SyncManifest(*_bundleManifest);
    _bundleManifest = fresh.Data();
    LogReport("DownloadBundleManifest Success: Hash " + _bundleManifest->Hash());
}

// If the file can't be written, the version saved earlier stays valid, because nothing is deleted
// before this point.
void BundleManifestInitializer::CacheBundleManifest() {
    const std::filesystem::path file = ManifestFile(_manifestVersion.ManifestHash);
    if (!stage::WriteFile(file, _bundleManifest->Write()))
        return LogReport("ERROR: CacheBundleManifest: the manifest could not be written");
    // Save the version last, so that it never refers to a manifest that hasn't been stored.
    auto& preferences = stage::Get<stage::Preferences>();
    preferences.SetString(CachedManifestVersionKey, stage::ToJsonText(_manifestVersion));
    preferences.Save();
    if (_manifestVersion == _cachedManifestVersion) return;

    // Delete all files that the current manifest doesn't need, including those of older clients.
    std::error_code none;
    std::vector<std::filesystem::path> files;
    // Collects the paths first, because it is unspecified whether a directory iterator notices
    // files removed during the loop.
    for (const auto& entry : std::filesystem::directory_iterator(_places.cache, none)) files.push_back(entry.path());
    // Downloaded bundles are kept if their file name is a full name in the new manifest. Older
    // manifests never match a bundle, so they go.
    for (const auto& kept : files)
        if (kept != file && _bundleManifest->GetBundle(kept.filename().string()).Failed())
            std::filesystem::remove(kept, none);
}

Result<BundleManifestInitializer::ManifestPtr> BundleManifestInitializer::Read(std::string_view bytes) const {
    // A missing serializer arrives as null, which BundleManifest::Read turns into a failure.
    return BundleManifest::Read(bytes, GetService<IProtoSerializer>().get());
}

// Version code 57 and hash "1f0c" give "BundleManifest_57~1f0c.bytes". After an update to 58 this
// file is no longer found, so the new client starts from its embedded manifest.
std::filesystem::path BundleManifestInitializer::ManifestFile(const std::string& hash) const {
    return _places.cache / stage::Format("BundleManifest_{0}~{1}.bytes", ClientVersionUtils::VersionCode(), hash);
}

void BundleManifestInitializer::LogReport(const std::string& message) {
    _report += message + "\n";
    Debugger::Log("[Service][ABS][Manifest] " + message);
}

}  // namespace Foundation
