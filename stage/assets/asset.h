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

    // Parts with names of their own, such as the pictures on a sheet. They load as "sheet:part".
    virtual std::vector<std::shared_ptr<const Asset>> SubAssets() const { return {}; }

    // Comes every few seconds: what nobody wanted since the last time, and can be had again, gives its memory back.
    virtual void Rest() const {}

protected:
    Asset() = default;

private:
    std::string _assetName;
};

}  // namespace stage
