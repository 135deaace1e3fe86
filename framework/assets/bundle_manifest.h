// The table of contents of everything that can be delivered: which bundle holds an asset, and what that bundle needs.
//
// A bundle's full name is its name, a "~" and a hash of its file, so a changed bundle is a new one. Full names become
// file names and addresses: entries whose names are more than that are refused when the manifest is read.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/result.h"
#include "stage/core/describe.h"

namespace messages {
class BundleManifestModel;
}

namespace Foundation {

class IProtoSerializer;

// Names the manifest that a build should use.
struct BundlesManifestVersion {
    std::string ManifestHash;
    int BuildId = 0;
    std::string Ref;

    bool operator==(const BundlesManifestVersion& other) const {
        return ManifestHash == other.ManifestHash && BuildId == other.BuildId;
    }
    STAGE_DESCRIBE(BundlesManifestVersion, (), ManifestHash, BuildId, Ref)
};

class BundleManifest {
public:
    // Where a bundle comes from on this device. The last one is the designers' editor's, and counts as not there.
    enum class State { RequireDownload, Cached, Embedded, EngineEditor };

    struct Bundle {
        std::string Name;
        State From = State::RequireDownload;
        std::vector<std::string> DirectDependencies;
    };

    // The binary form, or the JSON form that the packing tool writes.
    static Result<std::shared_ptr<BundleManifest>> Read(std::string_view bytes, IProtoSerializer* serializer);
    std::string Write() const;

    BundleManifest();
    ~BundleManifest();

    const std::string& Hash() const { return _hash; }
    bool AssetExists(const std::string& assetName) const { return _assets.contains(assetName); }
    bool HasVariants(const std::string& assetName) const;
    // Failures name what is missing.
    Result<Bundle> GetBundle(const std::string& fullName) const;
    Result<Bundle> GetContainingBundle(const std::string& assetName) const;
    // Empty when there is none.
    std::string GetFullName(const std::string& cleanName) const;
    // Every bundle that the asset needs, its own one last.
    Result<std::vector<std::string>> GetAssetDependencies(const std::string& assetName) const;

    // Bundles that did not change need no second download.
    void SyncManifest(const BundleManifest& oldManifest);

private:
    void AddDependencies(const Bundle& bundle, std::vector<std::string>& found) const;

    // As it was read, so that fields which this client does not know are written back.
    std::unique_ptr<messages::BundleManifestModel> _model;
    std::string _hash;
    std::map<std::string, Bundle> _bundles;
    std::map<std::string, std::string> _assets;
};

// "rooms_paris" and "1f0c…" of "rooms_paris~1f0c…". The hash is empty when there is none.
struct BundleNameParts {
    std::string Name, Hash;
};
BundleNameParts SplitBundleName(const std::string& fullName);

// One plain piece of a path: no folders, nothing that a file system or an address understands differently.
bool IsPlainName(std::string_view name);

}  // namespace Foundation
