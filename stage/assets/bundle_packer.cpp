#include "stage/assets/bundle_packer.h"

#include <set>

#include "stage/assets/bundle.h"
#include "stage/core/describe.h"
#include "stage/core/json.h"
#include "stage/system/digest.h"

namespace stage {

namespace {

// A variant of a screen, such as the one for tablets, has the name of the screen with one of these endings.
constexpr std::string_view VariantEndings[] = {"_tablet", "_widescreen", "_web", "_webapp"};

std::string LastPart(const std::string& assetName) { return assetName.substr(assetName.rfind('/') + 1); }

void ForEachText(const Json& json, const std::function<void(const std::string&)>& visit) {
    if (json.is_string()) visit(json.get<std::string>());
    else if (json.is_structured())
        for (const Json& element : json) ForEachText(element, visit);
}

class Packer {
public:
    Packer(const Bundle& assets, const std::vector<std::string>& folders) : _assets(assets) {
        for (const std::string& file : _assets.FileNames()) _filesOf[AssetNameOf(file)].push_back(file);
        for (const std::string& folder : folders) {
            const std::string name = BundleNameOf(folder);
            _bundles[name];
            for (const std::string& file : _assets.FileNames())
                if (file.starts_with(folder + "/") && _homeOf.emplace(file, name).second)
                    _bundles[name].files.insert(file);
        }
    }

    PackedBundles Pack() {
        PackedBundles packed;
        std::map<std::string, std::string> fullNames;
        for (auto& [name, bundle] : _bundles) {
            std::map<std::string, std::string> contents = Gather(name, bundle);
            std::string bytes = PackBundle(name, contents);
            fullNames[name] = name + "~" + Md5(bytes);
            packed.files.emplace(fullNames[name], std::move(bytes));
        }
        packed.manifest = Manifest(fullNames).dump(2) + "\n";
        return packed;
    }

private:
    struct Parts {
        std::set<std::string> files;
        std::set<std::string> needs;
    };

    static std::string BundleNameOf(std::string folder) {
        std::replace(folder.begin(), folder.end(), '/', '_');
        return folder;
    }

    // Collects the files of a bundle, and all files that they refer to, except for those in the folders of other
    // bundles. A JSON file refers to an asset if one of its strings is the name of the asset.
    std::map<std::string, std::string> Gather(const std::string& name, Parts& bundle) const {
        std::map<std::string, std::string> contents;
        std::vector<std::string> open(bundle.files.begin(), bundle.files.end());
        while (!open.empty()) {
            const std::string file = std::move(open.back());
            open.pop_back();
            if (contents.contains(file)) continue;
            const std::string& content = contents[file] = _assets.Read(file).value_or("");
            if (!file.ends_with(".json")) continue;
            ForEachText(Json::parse(content, nullptr, false, true), [&](const std::string& text) {
                const auto found = _filesOf.find(text.substr(0, text.find(':')));
                if (found == _filesOf.end()) return;
                for (const std::string& needed : found->second) {
                    const auto home = _homeOf.find(needed);
                    if (home == _homeOf.end() || home->second == name) open.push_back(needed);
                    else bundle.needs.insert(home->second);
                }
            });
        }
        return contents;
    }

    // Makes the manifest. It lists each asset by its full name, and also by the last part of that name if no other
    // asset has the same last part.
    Json Manifest(const std::map<std::string, std::string>& fullNames) const {
        Json names = Json::object(), bundles = Json::object(), assets = Json::object(), variants = Json::array();
        std::map<std::string, std::set<std::string>> known;
        for (const auto& [file, home] : _homeOf) known[LastPart(AssetNameOf(file))].insert(AssetNameOf(file));
        for (const auto& [name, bundle] : _bundles) {
            const std::string& fullName = fullNames.at(name);
            names[name] = fullName;
            Json needs = Json::array();
            for (const std::string& need : bundle.needs) needs.push_back(fullNames.at(need));
            bundles[fullName] = {{"bundleName", fullName}, {"directDependencies", std::move(needs)}};
            for (const std::string& file : bundle.files) {
                const std::string assetName = AssetNameOf(file), lastPart = LastPart(assetName);
                assets[assetName] = fullName;
                if (known[lastPart].size() == 1) assets[lastPart] = fullName;
            }
        }
        for (const auto& [name, bundle] : assets.items())
            if (std::any_of(std::begin(VariantEndings), std::end(VariantEndings),
                    [&](std::string_view ending) { return assets.contains(name + std::string(ending)); }))
                variants.push_back(name);
        Json manifest = {
            {"bundleNamesMap", names}, {"bundlesMap", bundles}, {"assetsMap", assets}, {"assetsVariantMap", variants}};
        manifest["hash"] = Md5(manifest.dump());
        return manifest;
    }

    const Bundle& _assets;
    std::map<std::string, std::vector<std::string>> _filesOf;
    // For each file name, the bundle whose folder contains the file.
    std::map<std::string, std::string> _homeOf;
    std::map<std::string, Parts> _bundles;
};

}  // namespace

PackedBundles PackFolders(
    const std::filesystem::path& assets, const std::vector<std::string>& folders, const std::filesystem::path& drawn) {
    return Packer(*Bundle::FromFolder(assets, "", drawn), folders).Pack();
}

}  // namespace stage
