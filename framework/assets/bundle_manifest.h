// The contents of all bundles: which bundle contains an asset, and which other bundles it needs.
//
// A bundle's full name is its name, a "~" and a hash of its file, so a changed bundle has a new name. Full names are
// used as file names and in addresses. Bundles whose names aren't suitable for that are ignored.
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
    // Where a bundle comes from, according to the manifest. Only Embedded makes a difference: these bundles come with
    // the game. All others are downloaded, unless an earlier download is still on this device.
    enum class State { RequireDownload, Cached, Embedded, EngineEditor };

    struct Bundle {
        std::string Name;
        State From = State::RequireDownload;
        std::vector<std::string> DirectDependencies;
    };

    // Reads a manifest in its binary form, or in the JSON form that the packing tool writes.
    static Result<std::shared_ptr<BundleManifest>> Read(std::string_view bytes, IProtoSerializer* serializer);
    std::string Write() const;

    BundleManifest();
    ~BundleManifest();

    const std::string& Hash() const { return _hash; }
    bool AssetExists(const std::string& assetName) const { return _assets.contains(assetName); }
    bool HasVariants(const std::string& assetName) const;
    // Returns a bundle. If something is missing, the failure says what it is.
    Result<Bundle> GetBundle(const std::string& fullName) const;
    Result<Bundle> GetContainingBundle(const std::string& assetName) const;
    // Returns the full name of a bundle. Empty if there is no such bundle.
    std::string GetFullName(const std::string& cleanName) const;
    // Returns all bundles that the asset needs. The bundle that contains it is the last.
    Result<std::vector<std::string>> GetAssetDependencies(const std::string& assetName) const;

    // Takes over from the old manifest which bundles come with the game, so that they aren't downloaded.
    void SyncManifest(const BundleManifest& oldManifest);

private:
    void AddDependencies(const Bundle& bundle, std::vector<std::string>& found) const;

    // The manifest as it was read. If it was in binary form, fields that this client doesn't know are kept, and written
    // again.
    std::unique_ptr<messages::BundleManifestModel> _model;
    std::string _hash;
    std::map<std::string, Bundle> _bundles;
    std::map<std::string, std::string> _assets;
};

// The parts of a full name: "rooms_paris~1f0c…" has the name "rooms_paris" and the hash "1f0c…". The hash is empty if
// there is none.
struct BundleNameParts {
    std::string Name, Hash;
};
BundleNameParts SplitBundleName(const std::string& fullName);

// Whether the name can safely be used as a file name and in an address: no folders, no special characters.
bool IsPlainName(std::string_view name);

}  // namespace Foundation
