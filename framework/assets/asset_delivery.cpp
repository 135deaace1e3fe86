/*
 * Turns the name of an asset into a loaded asset by finding the bundles it needs, fetching the
 * missing ones and then delivering it. Requests wait in one list until the manifest is there, then
 * in a second until their last missing bundle arrives. Bundles have a queue of their own and a
 * limited number of running downloads, and each finished one starts the next and wakes the
 * requests that wait for it. Assets outside the manifest are looked up among those that come with
 * the game. DownloadBundle is a shorter way for whole bundles, with its own callbacks.
 */
#include "framework/assets/asset_delivery.h"

#include "framework/core/ab_testing_service.h"
#include "framework/logs/debugger.h"
#include "framework/net/client_version.h"
#include "framework/platform/device_service.h"
#include "framework/states/scene_transition_service.h"
#include "stage/assets/assets.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/folders.h"
#include "stage/system/format.h"
#include "stage/system/random.h"

namespace Foundation {

namespace {

constexpr const char* NotInitialized = "Failed to initialize asset bundle service";

}  // namespace

// Prepares the places and options for bundles, then fetches the manifest. Each outcome ends in
// OnFinishedInitialization, even a missing configuration, because queued requests would otherwise
// wait forever.
void AssetBundlesService::InitializeManifest() {
    _config = GetConfigResolver()->GetConfig<AssetBundlesConfig>();
    if (!_config)
        return OnFinishedInitialization(Result<BundleManifestInitializer::ManifestPtr>::Failure(
            "the configuration AssetBundlesConfig is missing, so no assets can be downloaded"));

    const auto device = GetService<DeviceService>();
    const std::string platform = stage::EnumName(device ? device->CurrentPlatform() : GetRuntimePlatform());
    const std::string storage = _config->CloudStorageBaseUrl() + "AssetBundles/" + platform + "/";
    const auto& folders = stage::Get<stage::Folders>();
    _places = {folders.Shipped() / "EmbeddedAssetBundles", folders.Data() / "AssetBundles",
        storage + _config->AssetBundlesVersion + "/"};
    // The player hasn't signed in yet, so use the flags of the last session.
    const auto isOn = [flags = GetService<ABTestingService>()](
                          const char* flag) { return flags && flags->FlagEnabled(flag, true); };
    // A flag counts as on if the service for flags doesn't know it, but as off if there is no such
    // service.
    const bool isLegacy = isOn("UseLegacyHttpRequestForBundles");
    // The legacy request overrides the timeout flag: with both flags on, failsAtTimeout is false.
    _bundleOptions = {.timeoutSeconds = _config->BundleRequestTimeoutSeconds,
        .failsAtTimeout = !isLegacy && isOn("asset_bundle_download_timeout"),
        .usesLegacyRequest = isLegacy};
    // When a new scene starts to load, requests that belong to the old one must not deliver into
    // it.
    if (const auto scenes = GetService<ISceneTransitionService>())
        Keep(scenes->OnSceneLoadingStarted.Subscribe([this] { ReleaseManagedAssetRequests(); }));

    // The manifest's online place depends on the version of the client, but that of the bundles on
    // AssetBundlesVersion. Both share the cache folder.
    _manifestInitializer = std::make_shared<BundleManifestInitializer>(GetServiceResolver(), GetConfigResolver(),
        BundleManifestInitializer::Places{_places.cache, storage + ClientVersionUtils::Version() + "/", _places.url});
    _manifestInitializer->Initialize(WhileAlive([this](const Result<BundleManifestInitializer::ManifestPtr>& manifest) {
        OnFinishedInitialization(manifest);
    }));
}

// The order matters: the manifest must be in place before the state says Success, and the state
// must have changed before the queue is replayed. While it's still Pending, AddAssetRequest would
// put each request back into the queue.
void AssetBundlesService::OnFinishedInitialization(const Result<BundleManifestInitializer::ManifestPtr>& manifest) {
    _bundleManifest = manifest.Data();
    if (manifest.Failed()) Debugger::LogError(NotInitialized, manifest.ToString());
    SetInitialized(manifest.Success() ? InitializationStates::Success : InitializationStates::Failed);
    for (const AssetRequestPtr& request : std::exchange(_queuedAssetRequests, {})) AddAssetRequest(request);
}

// Forgets the waiting requests and callbacks first, so that disposing of the downloads can't reach
// them. Each container is emptied before its contents are disposed of or closed, so code that is
// called meanwhile doesn't find them there.
void AssetBundlesService::DisposeOwned() {
    _queuedAssetRequests.clear();
    _pendingAssetRequests.clear();
    _bundleCallbacks.clear();
    for (const QueuedBundle& queued : std::exchange(_queuedBundleRequests, {})) queued.Request->Dispose();
    for (const auto& [name, request] : std::exchange(_pendingBundleRequests, {})) request->Dispose();
    auto& assets = stage::Get<stage::Assets>();
    for (const auto& [name, bundle] : std::exchange(_loadedBundles, {})) assets.CloseBundle(bundle);
    assets.UnloadUnused();
    AssetFolderService::DisposeOwned();
}

// Returns an empty text until the initializer exists, and the build id below is 0 then.
std::string AssetBundlesService::BundleManifestHash() const {
    return _manifestInitializer ? _manifestInitializer->ManifestVersion().ManifestHash : std::string();
}
int AssetBundlesService::BundleManifestBuildId() const {
    return _manifestInitializer ? _manifestInitializer->ManifestVersion().BuildId : 0;
}

int AssetBundlesService::Load(
    const stage::TypeInfo& type, std::string asset, AssetLoadOptions options, LoadedCallback onComplete) {
    const int id = AddRequest(options);
    // Taken before `options` is moved away. The reference notices when the parent is destroyed,
    // while the plain pointer in the options still tells that a parent was requested.
    // OnAllBundlesReady needs both.
    const stage::Ref<stage::Object> parent = options.Parent;
    AddAssetRequest(std::make_shared<AssetRequest>(
        AssetRequest{&type, std::move(asset), std::move(options), parent, std::move(onComplete)}));
    return id;
}

// Sets no type for the request, so code that handles it has to test DownloadOnly before it touches
// Type.
int AssetBundlesService::DownloadAssetBundle(std::string asset, stage::LateCallback<const Result<>&> onComplete) {
    const int id = AddRequest({});
    AssetRequest request{.AssetName = std::move(asset), .DownloadOnly = true};
    request.OnComplete = [onComplete = onComplete.Take()](
                             const Result<>& result, const Loaded&) { onComplete(result); };
    AddAssetRequest(std::make_shared<AssetRequest>(std::move(request)));
    return id;
}

// Decides by the state of the service: wait for the manifest, start, or fail. Failures are
// reported in a later frame too, so callers see no difference in timing.
void AssetBundlesService::AddAssetRequest(AssetRequestPtr request) {
    switch (InitializationState()) {
        case InitializationStates::Pending: _queuedAssetRequests.push_back(std::move(request)); break;
        case InitializationStates::Success: InitializeAssetRequest(request); break;
        case InitializationStates::Failed: Fail(request, NotInitialized); break;
    }
}

// Finds out which bundles the asset still lacks. If it depends on A and B and A is loaded,
// MissingBundles is just B. With nothing missing, it's delivered without entering the list of
// pending requests.
void AssetBundlesService::InitializeAssetRequest(const AssetRequestPtr& request) {
    const FoundAsset found = TryGetAssetNameVariant(request->AssetName, request->Options.FallbackAsset);
    // An asset that isn't in the manifest has no bundle to wait for. It may be among the assets that come with the
    // game.
    if (found.IsEmpty()) return OnAllBundlesReady(request);

    const auto dependencies = _bundleManifest->GetAssetDependencies(found.Name);
    if (dependencies.Failed()) {
        Debugger::LogError(
            "[Service][ABS] Failed to init asset request", request->AssetName + " " + dependencies.ToString());
        return Fail(request);
    }
    for (const std::string& bundle : dependencies.Data())
        if (!_loadedBundles.contains(bundle)) request->MissingBundles.insert(bundle);
    if (request->MissingBundles.empty()) return OnAllBundlesReady(request);

    // The request must be in the list before any bundle starts, because OnBundleLoaded finds
    // waiting requests only there. All bundles are queued before the first starts, so
    // MissingBundles can't change during the loop.
    _pendingAssetRequests.push_back(request);
    for (const std::string& bundle : request->MissingBundles) QueueBundle(bundle, request->DownloadOnly);
    StartNextBundleRequest();
}

// Resolves the name to a path and delivers the asset. Also handles names that aren't in the
// manifest, so it must not assume that there is a bundle.
void AssetBundlesService::OnAllBundlesReady(const AssetRequestPtr& request) {
    const FoundAsset found = TryGetAssetNameVariant(request->AssetName, request->Options.FallbackAsset);
    std::string path;
    if (found.IsEmpty()) {
        path = FindPath(request->AssetName, request->Options.FallbackAsset);
        // An unknown name is an error for downloads and assets, but not for components: these go
        // on with an empty path, since a view can be made without its template.
        const bool isMissing = path.empty() && (request->DownloadOnly || request->Type->IsAsset());
        if (isMissing)
            Debugger::LogError("[Service][ABS] Failed to find asset variant",
                request->AssetName + "\n" + _manifestInitializer->Report());
        if (isMissing) return Fail(request);
    } else if (!request->DownloadOnly) {
        // Throws if the containing bundle isn't loaded, so the dependencies of an asset must
        // include its own bundle.
        const auto& bundle = _loadedBundles.at(_bundleManifest->GetContainingBundle(found.Name).Data().Name);
        path = bundle->Find(found.Name).value_or(found.Name) + found.Part;
    }
    if (request->DownloadOnly) {
        // Posted rather than called, so that the callback comes in a later frame even if
        // everything was already on the device.
        stage::Get<stage::Loop>().Post(WhileAlive([request] { request->OnComplete({}, {}); }));
        return;
    }
    if (request->Options.Parent && !request->Parent)
        return Fail(request, "The parent of " + request->AssetName + " was destroyed");
    Deliver(*request->Type, std::move(path), request->Options, request->OnComplete);
}

// Takes the request off the pending list, if it's there, and reports the failure in a later frame.
// `request` must not refer to an element of that list, since erasing would change or destroy what
// it refers to. Callers in loops therefore walk over a copy.
void AssetBundlesService::Fail(const AssetRequestPtr& request, const std::string& reason) {
    std::erase(_pendingAssetRequests, request);
    stage::Get<stage::Loop>().Post(
        WhileAlive([request, reason] { request->OnComplete(Result<>::Failure(reason), {}); }));
}

// Fails the managed requests that still wait for bundles. Unmanaged ones and plain downloads go
// on, and so do the downloads of the bundles themselves.
void AssetBundlesService::ReleaseManagedAssetRequests() {
    for (const AssetRequestPtr& request : std::vector(_pendingAssetRequests)) {
        if (!request->Options.Managed || request->DownloadOnly) continue;
        Debugger::LogError(
            "[Service][ABS] Warning: release all asset bundles was called while this asset request is still pending",
            request->AssetName);
        Fail(request);
    }
}

// Before the manifest is there, the answer is false even for assets that come with the game.
bool AssetBundlesService::AssetExists(const std::string& asset, const std::string& fallbackAsset) {
    if (InitializationState() == InitializationStates::Success)
        return !TryGetAssetNameVariant(asset, fallbackAsset).IsEmpty() ||
               AssetFolderService::AssetExists(asset, fallbackAsset);
    Debugger::LogError(
        "Asset exists cannot be called before asset bundle service is initialized", "asset name " + asset);
    return false;
}

AssetBundlesService::FoundAsset AssetBundlesService::TryGetAssetNameVariant(
    const std::string& asset, const std::string& fallbackAsset) const {
    for (const std::string& name : {asset, fallbackAsset}) {
        // A single colon separates the asset from a part of it: "icons/all:coin" is looked up as
        // "icons/all", and ":coin" is kept for the path. With no colon or several, the whole name
        // is looked up and the part is empty.
        const std::size_t colon = std::count(name.begin(), name.end(), ':') == 1 ? name.find(':') : name.size();
        if (std::string variant = FindVariant(name.substr(0, colon)); !variant.empty())
            return {std::move(variant), name.substr(colon)};
        // Use the fallback only if the requested asset is neither in the manifest nor among the assets that come with
        // the game.
        if (!FindPath(name, {}).empty()) break;
    }
    return {};
}

// Returns the name to use on this device, or an empty text. On tablets a variant replaces the
// plain name, and the later ending wins: if both "shop_tablet" and "shop_widescreen" exist, the
// result is "shop_widescreen".
std::string AssetBundlesService::FindVariant(const std::string& asset) const {
    std::string found = _bundleManifest->AssetExists(asset) ? asset : std::string();
    const auto device = GetService<DeviceService>();
    if (!_bundleManifest->HasVariants(asset) || !device || !device->Info().IsTablet()) return found;
    for (const char* ending : {"_tablet", "_widescreen"})
        if (_bundleManifest->AssetExists(asset + ending)) found = asset + ending;
    return found;
}

void AssetBundlesService::DownloadBundle(std::string cleanBundleName, stage::LateCallback<const Result<>&> onComplete) {
    const std::string fullName = _bundleManifest ? _bundleManifest->GetFullName(cleanBundleName) : std::string();
    if (!_bundleManifest || _bundleManifest->GetBundle(fullName).Failed())
        return onComplete.Take()(
            Result<>::Failure("The bundle " + cleanBundleName + " does not exist in the manifest!"));
    if (_loadedBundles.contains(fullName)) return onComplete.Take()({});
    // Registered before the bundle starts, so that the callback is there when it finishes. Several
    // callers may wait for the same bundle.
    _bundleCallbacks.emplace(fullName, std::move(onComplete));
    QueueBundle(fullName, false);
    StartNextBundleRequest();
}

// Makes sure that a bundle is requested only once at a time. If it's already running or queued,
// the existing request is just extended when somebody now needs it loaded.
void AssetBundlesService::QueueBundle(const std::string& fullName, bool downloadOnly) {
    if (const auto running = _pendingBundleRequests.find(fullName); running != _pendingBundleRequests.end()) {
        if (!downloadOnly) running->second->RequireLoad();
        return;
    }
    for (QueuedBundle& queued : _queuedBundleRequests) {
        if (queued.Request->Name() != fullName) continue;
        // One caller who needs the bundle loaded is enough: true and false give false, and later
        // downloads can't turn it back.
        queued.DownloadOnly = queued.DownloadOnly && downloadOnly;
        return;
    }
    const auto request = std::make_shared<BundleLoadRequest>(
        _bundleManifest->GetBundle(fullName).Data(), _places, _bundleOptions, GetServiceResolver());
    _queuedBundleRequests.push_back({request, downloadOnly});
}

void AssetBundlesService::StartNextBundleRequest() {
    while (!_queuedBundleRequests.empty() &&
           static_cast<int>(_pendingBundleRequests.size()) <= _config->MaxParallelBundleRequests) {
        const QueuedBundle next = _queuedBundleRequests.front();
        _queuedBundleRequests.pop_front();
        // Counted as running before it starts, so that the limit holds and OnBundleLoaded can
        // remove it however soon it finishes.
        _pendingBundleRequests.emplace(next.Request->Name(), next.Request);
        // Holds the service, so that it still exists when the request finishes. The request itself
        // is captured as a plain pointer, since a shared one could make the request own itself
        // through its callback.
        const auto onLoaded = [this, self = shared_from_this(), request = next.Request.get()] {
            OnBundleLoaded(*request);
        };
        // For tests of failures: the request is reported as finished without having been started.
        // With a rate of 0, no random number is drawn.
        if (DebugAssetBundleFailRate > 0 && stage::Get<stage::Random>().Value() < DebugAssetBundleFailRate)
            stage::Get<stage::Loop>().Post(stage::InAnyCase(onLoaded));
        else next.Request->Initialize(next.DownloadOnly, onLoaded);
    }
}

// Passes the outcome of a bundle on to everything that waits for it. The callback can arrive after
// the service was disposed of, and then there is nothing left to update.
void AssetBundlesService::OnBundleLoaded(const BundleLoadRequest& request) {
    if (IsDisposed()) return;
    const std::string name = request.Name();
    const bool success = request.Success();
    if (request.LoadedBundle()) _loadedBundles.emplace(name, request.LoadedBundle());
    // Don't use `request` after this line, which may destroy it.
    _pendingBundleRequests.erase(name);
    // A slot has just become free, so the next download starts before the callbacks below run.
    StartNextBundleRequest();
    // Walks over a copy because both outcomes remove requests from the list. A request fails with
    // its first failed bundle and leaves the list, so its other bundles don't report it again.
    for (const AssetRequestPtr& waiting : std::vector(_pendingAssetRequests)) {
        if (!waiting->MissingBundles.erase(name)) continue;
        if (!success) {
            Debugger::LogError("[Service][ABS] Loading bundle failed", name);
            Fail(waiting);
        } else if (waiting->MissingBundles.empty()) {
            // Removed before delivery, so that a request which is already served can't be failed
            // by a change of scene.
            std::erase(_pendingAssetRequests, waiting);
            OnAllBundlesReady(waiting);
        }
    }
    // Takes out each callback before calling it, so the callback may add others or clear the
    // container without disturbing the loop.
    for (auto node = _bundleCallbacks.extract(name); !node.empty(); node = _bundleCallbacks.extract(name))
        node.mapped()(success ? Result<>() : Result<>::Failure("Bundle could not be loaded: " + name));
}

}  // namespace Foundation
