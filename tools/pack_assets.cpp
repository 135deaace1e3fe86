// Packs folders of assets into bundles for delivery, and writes the manifest that lists them.
#include <cstdio>

#include "stage/assets/bundle_packer.h"
#include "stage/core/stage.h"
#include "stage/system/files.h"

// Returns 2 for a wrong command line, 1 for a missing folder or a failed write, and 0 if
// everything is written.
int main(int count, char** arguments) {
    const std::filesystem::path assets = "assets";
    if (count < 3) {
        std::fputs(
            "pack_assets OUTPUT FOLDER…\n"
            "  Packs each FOLDER of assets/ into a bundle, with all that its files refer to. Writes manifest.json, too.\n"
            "  pack_assets build/bundles rooms/paris rooms/common\n",
            stderr);
        return 2;
    }
    const std::vector<std::string> folders(arguments + 2, arguments + count);
    // Checks all folders before packing any, so a mistyped last name leaves the output untouched.
    for (const std::string& folder : folders)
        if (!std::filesystem::is_directory(assets / folder)) {
            std::fprintf(stderr, "pack_assets: there is no folder %s\n", (assets / folder).c_str());
            return 1;
        }

    const stage::PackedBundles packed = stage::PackFolders(assets, folders, stage::DrawnAssets());
    const std::filesystem::path output = arguments[1];
    for (const auto& [name, bytes] : packed.files) {
        if (!stage::WriteFile(output / name, bytes)) return 1;
        // Rounds up, so a bundle of 1 byte shows as 1 KB and one of 1025 bytes as 2 KB.
        std::printf("%s  %zu KB\n", name.c_str(), (bytes.size() + 1023) / 1024);
    }
    // The manifest comes last: if a bundle can't be written, no new manifest lists it.
    return stage::WriteFile(output / "manifest.json", packed.manifest) ? 0 : 1;
}
