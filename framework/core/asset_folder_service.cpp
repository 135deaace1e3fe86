/*
 * Serves assets straight from a folder on disk, so the download calls fetch nothing. Initialize
 * scans the folder once into a map from names to paths, and FindPath looks names up there, so
 * files added later aren't found. Load, the downloads and the initialized event post their
 * callbacks to the loop instead of calling them directly.
 */
#include "framework/core/asset_folder_service.h"

#include <filesystem>

#include "framework/core/debugger.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace Foundation {

namespace {

stage::Component* FindComponent(const stage::Object& object, const stage::TypeInfo& type) {
    for (const auto& component : object.Components())
        if (type.Fits(*component)) return component.get();
    return nullptr;
}

// The template's own object, or a copy of it.
stage::Object& ObjectOf(const stage::Template& screen, const AssetLoadOptions& options, stage::Object* parent) {
    return options.Instantiate ? screen.Instantiate(parent) : screen.Root();
}

// A view without a template still has its logic.
stage::Component* MakeUnauthored(const stage::TypeInfo& type, stage::Object* parent) {
    // Null makes Load report a failure.
    if (!type.CanMake()) return nullptr;
    return stage::Object::Create(type.Name(), parent).Add(type);
}

}  // namespace

void AssetFolderService::Initialize() {
    namespace fs = std::filesystem;
    const fs::path folder = stage::Stage::Current().Options().assets;
    std::error_code none;
    // Because an error code is passed, a missing or unreadable folder ends the loop instead of
    // throwing, and the map stays empty or partial.
    for (fs::recursive_directory_iterator entry(folder, none), end; entry != end; entry.increment(none)) {
        if (!entry->is_regular_file(none)) continue;
        const fs::path path = entry->path().lexically_relative(folder).replace_extension();
        _paths.emplace(path.generic_string(), path.generic_string());
        _paths.emplace(path.filename().string(), path.generic_string());
    }
    _state = InitializationStates::Success;
    // `self` keeps the service alive until the posted function has run.
    stage::Get<stage::Loop>().Post([this, self = shared_from_this()] { OnServiceInitialized.Raise(); });
}

std::string AssetFolderService::FindPath(const std::string& asset, const std::string& fallbackAsset) const {
    for (const std::string& name : {asset, fallbackAsset}) {
        // Only the text before a colon is looked up; the rest is appended to the result.
        // "Atlas:coin" looks up "Atlas" and may give "UI/Atlas:coin". Without a colon, `find`
        // returns npos, which `min` cuts to the name's length, so nothing is appended.
        const std::size_t part = std::min(name.find(':'), name.size());
        if (const auto found = _paths.find(name.substr(0, part)); found != _paths.end())
            return found->second + name.substr(part);
    }
    return {};
}

int AssetFolderService::Load(const stage::TypeInfo& type, std::string asset, AssetLoadOptions options,
                             LoadedCallback onComplete) {
    const int id = ++_nextRequestID;
    if (!options.Managed) _unmanaged.insert(id);
    // The Ref shows the posted function whether the parent still exists; the plain pointer in
    // `options` only shows whether one was given.
    const stage::Ref<stage::Object> parent = options.Parent;
    stage::Get<stage::Loop>().Post([this, self = shared_from_this(), &type, asset = std::move(asset),
                                    options = std::move(options), parent, onComplete = std::move(onComplete)] {
        const std::string path = FindPath(asset, options.FallbackAsset);
        auto& assets = stage::Get<stage::Assets>();
        Loaded loaded;
        if (type.IsAsset())
            loaded.Asset = path.empty() ? nullptr : assets.Load(type, path);
        else if (options.Parent && !parent)
            return onComplete(Result<>::Failure("The parent of " + asset + " is gone"), {});
        else if (path.empty())
            loaded.Component = MakeUnauthored(options.ViewType ? *options.ViewType : type, parent.Get());
        else if (const auto screen = assets.Load<stage::Template>(path))
            loaded.Component = FindComponent(ObjectOf(*screen, options, parent.Get()), type);

        // Both are null if, for example, the template has no component that fits the type.
        if (loaded.Component || loaded.Asset) return onComplete({}, loaded);
        if (path.empty()) Debugger::LogError("[Service][ABS] Failed to find asset variant", asset);
        onComplete(Result<>::Failure(path.empty() ? "" : "Failed loading asset " + path), {});
    });
    return id;
}

int AssetFolderService::DownloadAssetBundle(std::string asset, ResultCallback onComplete) {
    const bool exists = AssetExists(asset, {});
    stage::Get<stage::Loop>().Post([=] { onComplete(exists ? Result<>() : Result<>::Failure("")); });
    return ++_nextRequestID;
}

void AssetFolderService::DownloadBundle(std::string, ResultCallback onComplete) {
    stage::Get<stage::Loop>().Post([=] { onComplete({}); });
}

void AssetFolderService::ReleaseUnManagedAsset(int requestID) {
    // IDs of 0 or less are ignored. An ID can be released once, and only if its request was
    // unmanaged.
    if (requestID > 0 && !_unmanaged.erase(requestID))
        Debugger::LogError("Release un-managed asset failed (request ID doesn't exists)");
}

bool AssetFolderService::AssetExists(const std::string& asset, const std::string& fallbackAsset) {
    return !FindPath(asset, fallbackAsset).empty();
}

}  // namespace Foundation
