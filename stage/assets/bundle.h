// Assets that travel together.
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

// Files of the assets folder, packed into one by tools/pack_assets, or as they lie there. Names are the same either
// way, so whoever asks for "rooms/paris/Room" need not know where it comes from. May be read from any thread.
class Bundle {
public:
    // Nothing, and a line in the log, when the file is missing or damaged.
    static std::shared_ptr<const Bundle> FromFile(const std::filesystem::path& path);
    static std::shared_ptr<const Bundle> FromMemory(std::string bytes);
    // What lies below `folder` of the assets folder at `top`. Pictures that the build drew from it stand for the shapes
    // that they were drawn from.
    static std::shared_ptr<const Bundle> FromFolder(
        const std::filesystem::path& top, const std::string& folder, const std::filesystem::path& drawn = {});

    const std::string& Name() const { return _name; }

    // "buttons/green.png", in alphabetical order.
    const std::vector<std::string>& FileNames() const { return _fileNames; }
    // The whole name of an asset that is known by its last part alone: "Room" for "rooms/paris/Room". Nothing when
    // there is none, or when it could be several.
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

// The bytes of a bundle's file. The same content always gives the same bytes.
std::string PackBundle(const std::string& name, const std::map<std::string, std::string>& files);

// "buttons/green" of "buttons/green.png"
std::string AssetNameOf(const std::string& fileName);

}  // namespace stage
