// The simplest asset delivery: everything lies in the assets folder already.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/base_service.h"

namespace stage {
class Template;
}

namespace Foundation {

class AssetFolderService : public BaseService<>, public IAssetBundlesService {
public:
    InitializationStates InitializationState() const override { return _state; }
    int DownloadAssetBundle(std::string asset, ResultCallback onComplete) override;
    void DownloadBundle(std::string cleanBundleName, ResultCallback onComplete) override;
    void ReleaseUnManagedAsset(int requestID) override;
    bool AssetExists(const std::string& asset, const std::string& fallbackAsset) override;

    // For tests: how many seconds each asset takes, or nothing for one that cannot be loaded.
    std::function<std::optional<double>(const std::string& path)> DebugDelivery;

protected:
    void Initialize() override;
    int Load(
        const stage::TypeInfo& type, std::string asset, AssetLoadOptions options, LoadedCallback onComplete) override;

    void SetInitialized(InitializationStates state);
    int AddRequest(const AssetLoadOptions& options);
    // By its whole name, in a following frame. Without one it may still be a plain screen.
    void Deliver(const stage::TypeInfo& type, std::string path, AssetLoadOptions options, LoadedCallback onComplete);
    // Of the first of the two names that exists; empty when none does.
    std::string FindPath(const std::string& asset, const std::string& fallbackAsset) const;

private:
    stage::Component* LoadComponent(
        const stage::TypeInfo& type, const std::string& path, const AssetLoadOptions& options);
    // For a view that nobody has authored yet, or whose template is damaged.
    std::shared_ptr<const stage::Template> PlainScreen(const stage::TypeInfo& viewType);

    InitializationStates _state = InitializationStates::Pending;
    std::map<const stage::TypeInfo*, std::shared_ptr<const stage::Template>> _plainScreens;
    // Whoever makes copies of a part of them holds nothing else.
    std::set<std::shared_ptr<const stage::Template>> _copied;
    std::set<int> _unmanaged;
    int _nextRequestID = 0;
};

}  // namespace Foundation
