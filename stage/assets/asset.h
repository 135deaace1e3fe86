// The base of everything that is loaded by name and then shared read-only.
#pragma once

#include <memory>
#include <string>
#include <vector>

namespace stage {

class Asset {
public:
    virtual ~Asset() = default;
    const std::string& AssetName() const { return _assetName; }
    void SetAssetName(std::string name) { _assetName = std::move(name); }

    // Assets inside this one that have names of their own, such as the pictures on a sheet. They load as "sheet:part".
    virtual std::vector<std::shared_ptr<const Asset>> SubAssets() const { return {}; }

    // Frees data that hasn't been used since the last call and can be loaded again. Called every few seconds.
    virtual void ReleaseUnused() const {}

protected:
    Asset() = default;

private:
    std::string _assetName;
};

}  // namespace stage
