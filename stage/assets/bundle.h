// Assets that are delivered together.
#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace stage {

// Files of the assets folder, either packed into one file by tools/pack_assets, or still in the folder. An asset has
// the same name in both cases, such as "rooms/paris/Room". May be read from any thread.
class Bundle {
public:
    // Opens a packed bundle. If it is missing or damaged, logs an error and returns null.
    static std::shared_ptr<const Bundle> FromFile(const std::filesystem::path& path);
    static std::shared_ptr<const Bundle> FromMemory(std::string bytes);
    // Lists the files below `folder` in the assets folder `top`. `drawn` is the folder for assets that the build
    // creates. An image there replaces the SVG file from which it was made.
    static std::shared_ptr<const Bundle> FromFolder(
        const std::filesystem::path& top, const std::string& folder, const std::filesystem::path& drawn = {});

    const std::string& Name() const { return _name; }

    // The names of all files, such as "buttons/green.png", in alphabetical order.
    const std::vector<std::string>& FileNames() const { return _fileNames; }
    // Returns the full name of an asset, which may be given in full or by its last part: "rooms/paris/Room" for "Room".
    // Nullopt if there is no such asset, or if several have this last part.
    std::optional<std::string> Find(const std::string& assetName) const;

    std::optional<std::string> Read(const std::string& fileName) const;

private:
    using Reader = std::function<std::optional<std::string>(const std::string&)>;
    Bundle(std::string name, std::vector<std::string> fileNames, Reader read);
    class Packed;
    static std::shared_ptr<const Bundle> Open(std::shared_ptr<const Packed> packed, const std::string& origin);

    std::string _name;
    std::vector<std::string> _fileNames;
    std::multimap<std::string, std::string, std::less<>> _byLastPart;
    Reader _read;
};

// Packs files into one bundle, and returns its bytes. `files` has the content of each file by its name. The same
// content always gives the same bytes.
std::string PackBundle(const std::string& name, const std::map<std::string, std::string>& files);

// Removes the ending: "buttons/green.png" becomes "buttons/green".
std::string AssetNameOf(const std::string& fileName);

}  // namespace stage
