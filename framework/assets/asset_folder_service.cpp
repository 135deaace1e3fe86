/*
 * Resolves asset names to paths in the assets folder and hands the loaded result to a callback
 * later. Load registers an ID, lets FindPath resolve the name and passes the path to Deliver,
 * which preloads the file and then uses LoadComponent for views or asks Assets directly. A view
 * whose template is unusable gets a plain screen if possible. Failures arrive through the same
 * callback.
 */
#include "framework/assets/asset_folder_service.h"

#include "framework/assets/asset_paths.h"
#include "framework/core/timer_service.h"
#include "framework/logs/debugger.h"
#include "stage/assets/assets.h"
#include "stage/assets/plain_template.h"
#include "stage/assets/template.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace Foundation {

void AssetFolderService::Initialize() { SetInitialized(InitializationStates::Success); }

void AssetFolderService::SetInitialized(InitializationStates state) {
    _state = state;
    stage::Get<stage::Loop>().Post(InAnyCase([this] { OnServiceInitialized.Raise(); }));
}

std::string AssetFolderService::FindPath(const std::string& asset, const std::string& fallbackAsset) const {
    const auto& paths = stage::Get<AssetPaths>().All();
    for (const std::string& name : {asset, fallbackAsset}) {
        // Only the text before the colon is looked up, and the rest is put back: if "sheet" lies
        // at "ui/sheet", then "sheet:star" gives "ui/sheet:star". Without a colon, std::min turns
        // npos into the length, so the rest is empty.
        const std::size_t part = std::min(name.find(':'), name.size());
        if (const auto found = paths.find(name.substr(0, part)); found != paths.end())
            return found->second + name.substr(part);
    }
    return {};
}

// IDs start at 1, which leaves 0 for ReleaseUnManagedAsset to ignore. An ID is remembered only if
// the request is unmanaged.
int AssetFolderService::AddRequest(const AssetLoadOptions& options) {
    const int id = ++_nextRequestID;
    if (!options.Managed) _unmanaged.insert(id);
    return id;
}

int AssetFolderService::Load(
    const stage::TypeInfo& type, std::string asset, AssetLoadOptions options, LoadedCallback onComplete) {
    const int id = AddRequest(options);
    const std::string path = FindPath(asset, options.FallbackAsset);
    // A missing view isn't an error yet, because LoadComponent may still find a plain screen.
    // Deliver is called even with an empty path, so that the caller gets an answer.
    if (path.empty() && type.IsAsset()) Debugger::LogError("[Service][ABS] Failed to find asset variant", asset);
    Deliver(type, path, std::move(options), std::move(onComplete));
    return id;
}

void AssetFolderService::Deliver(
    const stage::TypeInfo& type, std::string path, AssetLoadOptions options, LoadedCallback onComplete) {
    // options.Parent says whether a parent was requested, and this reference whether it still
    // exists at delivery. Both are needed to tell a destroyed parent from none.
    const stage::Ref<stage::Object> parent = options.Parent;
    const std::optional<double> delay = DebugDelivery ? DebugDelivery(path) : 0;
    const bool isForCopies = !type.IsAsset() && !options.Managed && !options.Instantiate;
    // The type is captured by reference, so it must outlive the delivery.
    std::function<void()> deliver = WhileAlive(
        [this, &type, path, options = std::move(options), parent, isLost = !delay, onComplete = std::move(onComplete)] {
            if (isLost) return onComplete(Result<>::Failure("DebugDelivery withholds " + path), {});
            if (options.Parent && !parent)
                return onComplete(Result<>::Failure("The parent of " + path + " was destroyed"), {});
            Loaded loaded;
            if (!type.IsAsset()) loaded.Component = LoadComponent(type, path, options);
            else if (!path.empty()) loaded.Asset = stage::Get<stage::Assets>().Load(type, path);
            const bool isLoaded = loaded.Component || loaded.Asset;
            onComplete(
                isLoaded ? Result<>() : Result<>::Failure(path.empty() ? "" : "Failed loading asset " + path), loaded);
        });
    if (delay.value_or(0) > 0) return void(GetTimerService()->StartTimer(*delay, std::move(deliver)));
    if (!delay || path.empty()) return stage::Get<stage::Loop>().Post(std::move(deliver));
    // Load the images on another thread, so that the game doesn't freeze in the meantime. If the template will only be
    // copied, its large images stay packed until a copy is shown.
    using Pictures = stage::Assets::Pictures;
    // The result of the preload is ignored: deliver asks Assets again and derives success or
    // failure from that answer.
    stage::Get<stage::Assets>().LoadLater(type.IsAsset() ? type : stage::TypeInfo::Of<stage::Template>(), path,
        stage::InAnyCase([deliver = std::move(deliver)](const auto&) { deliver(); }),
        isForCopies ? Pictures::LargeOnesPacked : Pictures::Unpacked);
}

stage::Component* AssetFolderService::LoadComponent(
    const stage::TypeInfo& type, const std::string& path, const AssetLoadOptions& options) {
    // Check the template before copying it. Otherwise, a copy of the wrong template would stay in the scene.
    const auto shows = [&](const auto& screen) { return screen && screen->Root().Find(type); };
    auto screen = path.empty() ? nullptr : stage::Get<stage::Assets>().Load<stage::Template>(path);
    if (!shows(screen)) {
        if (!path.empty())
            Debugger::LogError(
                "[Service][ABS] a template is missing, or has no " + type.Name() + "; a plain view is used if possible",
                path);
        screen = PlainScreen(options.ViewType ? *options.ViewType : type);
    }
    if (!shows(screen)) return nullptr;
    if (!options.Instantiate) _uncopied.insert(screen);
    return (options.Instantiate ? screen->Instantiate(options.Parent) : screen->Root()).Find(type);
}

// Makes the template once per type and then reuses it. If the type can't be made, the result is
// null and LoadComponent gives up.
std::shared_ptr<const stage::Template> AssetFolderService::PlainScreen(const stage::TypeInfo& viewType) {
    auto& screen = _plainScreens[&viewType];
    if (!screen && viewType.CanMake()) screen = stage::PlainTemplate(viewType);
    return screen;
}

// Nothing is downloaded: the callback reports whether the asset exists in the folder. The returned
// ID isn't in _unmanaged, so passing it to ReleaseUnManagedAsset logs an error.
int AssetFolderService::DownloadAssetBundle(std::string asset, stage::LateCallback<const Result<>&> onComplete) {
    const bool exists = AssetExists(asset, {});
    stage::Get<stage::Loop>().Post(WhileAlive(
        [exists, onComplete = onComplete.Take()] { onComplete(exists ? Result<>() : Result<>::Failure("")); }));
    return ++_nextRequestID;
}

void AssetFolderService::DownloadBundle(std::string, stage::LateCallback<const Result<>&> onComplete) {
    stage::Get<stage::Loop>().Post(WhileAlive([onComplete = onComplete.Take()] { onComplete({}); }));
}

// Forgets the ID without unloading anything. Releasing an ID twice, or the ID of a managed
// request, logs an error.
void AssetFolderService::ReleaseUnManagedAsset(int requestID) {
    if (requestID > 0 && !_unmanaged.erase(requestID))
        Debugger::LogError("Release un-managed asset failed (request ID doesn't exists)");
}

bool AssetFolderService::AssetExists(const std::string& asset, const std::string& fallbackAsset) {
    return !FindPath(asset, fallbackAsset).empty();
}

}  // namespace Foundation
