/*
 * Decodes a manifest from protobuf or JSON and answers lookups about its assets and bundles. Read
 * copies bundles and assets into maps of their own and keeps the decoded message for everything
 * else. A lookup goes from an asset's name to a bundle's full name, and from there to the bundle.
 * SyncManifest can change where bundles come from, and Write puts this back into the message
 * before it turns the message into bytes.
 */
#include "framework/assets/bundle_manifest.h"

#include "framework/logs/debugger.h"
#include "framework/net/proto_serializer.h"
#include "protocol/bundleManifestModel.pb.h"

namespace Foundation {

namespace {

using States = messages::BundleModel::States;

}  // namespace

BundleManifest::BundleManifest() : _model(std::make_unique<messages::BundleManifestModel>()) {}
BundleManifest::~BundleManifest() = default;

// The test for an empty name must stay before front(), which is undefined on an empty string.
// Neither "a/b" nor ".." passes, but "rooms~1f0c" does.
bool IsPlainName(std::string_view name) {
    constexpr std::size_t longest = 200;
    const auto isPlain = [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || c == '-' ||
               c == '.' || c == '~';
    };
    return !name.empty() && name.size() <= longest && name.front() != '.' &&
           std::all_of(name.begin(), name.end(), isPlain);
}

BundleNameParts SplitBundleName(const std::string& fullName) {
    const std::size_t tilde = fullName.find('~');
    if (tilde == std::string::npos) return {fullName, {}};
    // In "a~b~c" the tildes are at 1 and 3, so the hash has 3 - 1 - 1 = 1 character: "b". Without
    // a second tilde, find returns npos, the count becomes huge, and substr stops at the end of
    // the name.
    return {fullName.substr(0, tilde), fullName.substr(tilde + 1, fullName.find('~', tilde + 1) - tilde - 1)};
}

Result<std::shared_ptr<BundleManifest>> BundleManifest::Read(std::string_view bytes, IProtoSerializer* serializer) {
    using Answer = Result<std::shared_ptr<BundleManifest>>;
    if (!serializer) return Answer::Failure("Deserialize bundle manifest failed: serializer is null");
    if (bytes.empty()) return Answer::Failure("Deserialize bundle manifest failed: payload is null or empty");
    auto manifest = std::make_shared<BundleManifest>();
    messages::BundleManifestModel& model = *manifest->_model;
    // The first byte alone selects the decoder, so JSON with a space before its brace would be
    // read as the binary form.
    const bool isRead =
        bytes.front() == '{' ? serializer->TryDecodeJson(bytes, model) : serializer->TryDecodeBytes(bytes, model);
    // An empty hash isn't a plain name either, so a manifest that decodes but has no hash is
    // refused.
    if (!isRead || !IsPlainName(model.hash()))
        return Answer::Failure("Deserialize bundle manifest failed: TryDecodeBytes returned false or null model");

    manifest->_hash = model.hash();
    for (const auto& [fullName, bundle] : model.bundlesmap()) {
        // The bundle is missing only from `_bundles`. It stays in the message, so Write stores it
        // again, and an asset inside it gets a failure from GetContainingBundle.
        if (!IsPlainName(fullName)) {
            Debugger::LogError(
                "[Service][ABS][Manifest] a bundle was left out: its name must not contain a path", fullName);
            continue;
        }
        // The cast keeps the number and Write casts it back, so State and the message's States
        // must number their values alike.
        manifest->_bundles.emplace(
            fullName, Bundle{fullName, static_cast<State>(bundle.state()),
                          {bundle.directdependencies().begin(), bundle.directdependencies().end()}});
    }
    manifest->_assets.insert(model.assetsmap().begin(), model.assetsmap().end());
    return Answer(std::move(manifest));
}

std::string BundleManifest::Write() const {
    // Only the states can have changed since Read. The names came from this same map, so the
    // brackets find existing entries and add none.
    for (const auto& [fullName, bundle] : _bundles)
        (*_model->mutable_bundlesmap())[fullName].set_state(static_cast<States>(bundle.From));
    std::string bytes;
    _model->SerializeToString(&bytes);
    return bytes;
}

bool BundleManifest::HasVariants(const std::string& assetName) const {
    const auto& variants = _model->assetsvariantmap();
    return std::find(variants.begin(), variants.end(), assetName) != variants.end();
}

Result<BundleManifest::Bundle> BundleManifest::GetBundle(const std::string& fullName) const {
    const auto found = _bundles.find(fullName);
    if (found == _bundles.end()) return Result<Bundle>::Failure("Bundle map doesn't contain bundle " + fullName);
    return found->second;
}

Result<BundleManifest::Bundle> BundleManifest::GetContainingBundle(const std::string& assetName) const {
    if (assetName.empty()) return Result<Bundle>::Failure("Asset name is not valid (null or empty): ");
    const auto asset = _assets.find(assetName);
    if (asset == _assets.end()) return Result<Bundle>::Failure("Asset does not exists in manifest: " + assetName);
    const auto bundle = _bundles.find(asset->second);
    if (bundle == _bundles.end())
        return Result<Bundle>::Failure("Bundle does not exists in manifest: " + asset->second);
    return bundle->second;
}

// Searches the message itself, which still has the bundles that Read left out, so GetBundle can
// fail for a name returned here.
std::string BundleManifest::GetFullName(const std::string& cleanName) const {
    const auto found = _model->bundlenamesmap().find(cleanName);
    return found == _model->bundlenamesmap().end() ? std::string() : found->second;
}

// If A needs B, and B needs A and C, the search from A finds B, A, C, and the result is B, C, A.
Result<std::vector<std::string>> BundleManifest::GetAssetDependencies(const std::string& assetName) const {
    const Result<Bundle> own = GetContainingBundle(assetName);
    if (own.Failed()) return {own, std::vector<std::string>()};
    std::vector<std::string> found;
    AddDependencies(own.Data(), found);
    // The list may already contain the asset's own bundle, because bundles can depend on each other in a circle. Move
    // this bundle to the end.
    std::erase(found, own.Data().Name);
    found.push_back(own.Data().Name);
    return found;
}

// Adds a name before following its dependencies, which is what ends the recursion when bundles
// form a circle. Names that aren't in the manifest are skipped without a failure.
void BundleManifest::AddDependencies(const Bundle& bundle, std::vector<std::string>& found) const {
    for (const std::string& name : bundle.DirectDependencies) {
        const auto needed = _bundles.find(name);
        if (needed == _bundles.end() || std::find(found.begin(), found.end(), name) != found.end()) continue;
        found.push_back(name);
        AddDependencies(needed->second, found);
    }
}

// Matches by full name, which includes the hash, so a bundle whose content has changed doesn't
// inherit Embedded from its older version.
void BundleManifest::SyncManifest(const BundleManifest& oldManifest) {
    for (auto& [fullName, bundle] : _bundles) bundle.From = oldManifest.GetBundle(fullName).Data().From;
}

}  // namespace Foundation
