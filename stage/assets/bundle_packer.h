// Turns folders of plain asset files into bundles for delivery.
#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace stage {

struct PackedBundles {
    // The content of each file by its name, which consists of the bundle's name, "~" and a hash of the content.
    std::map<std::string, std::string> files;
    // A list in which clients look up the bundle of each asset, as JSON.
    std::string manifest;
};

// Makes a bundle for each of these folders of `assets`. A bundle contains the files of its folder, and all other files
// that they refer to. But if such a file is in the folder of another bundle, this bundle depends on the other one
// instead. A folder that doesn't exist becomes an empty bundle. `drawn` is the folder for assets that the build
// creates, such as images made from SVG files.
PackedBundles PackFolders(const std::filesystem::path& assets, const std::vector<std::string>& folders,
    const std::filesystem::path& drawn = {});

}  // namespace stage
