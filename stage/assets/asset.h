// The base of everything that is loaded by name and then shared read-only.
#pragma once

#include <string>

namespace stage {

class Asset {
public:
    virtual ~Asset() = default;
    const std::string& AssetName() const { return _assetName; }
    void SetAssetName(std::string name) { _assetName = std::move(name); }

private:
    std::string _assetName;
};

}  // namespace stage
