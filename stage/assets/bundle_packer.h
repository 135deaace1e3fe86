// Turns folders of plain asset files into bundles for delivery.
#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace stage {

struct PackedBundles {
    // File name, which is the bundle's name, "~" and a hash of its content, to the file's bytes.
    std::map<std::string, std::string> files;
    // The JSON form of the manifest that clients look assets up in.
    std::string manifest;
};

// One bundle for each folder below `assets`: its files and those that they refer to. What lies in another bundle's
// folder is not packed twice; that bundle is then needed too. Folders that do not exist make empty bundles.
// `drawn` is where the build put the pictures that it drew from `assets`.
PackedBundles PackFolders(const std::filesystem::path& assets, const std::vector<std::string>& folders,
    const std::filesystem::path& drawn = {});

}  // namespace stage
