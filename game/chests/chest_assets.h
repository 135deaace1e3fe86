// How chests look, closed and open. A kind is known by its outline and by its light.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "stage/assets/asset.h"
#include "stage/core/describe.h"
#include "stage/screen/texture.h"

namespace Engine {

struct ChestAssetData {
    // As the catalogue's chests call it.
    std::string AssetName;
    std::string Title;
    std::shared_ptr<const stage::Sprite> Closed, Opened;
    // The closed one in two pieces.
    std::shared_ptr<const stage::Sprite> Base, Lid;
    // Behind the chest, larger than it.
    std::shared_ptr<const stage::Sprite> ClosedLight, OpenedLight;

    STAGE_DESCRIBE(ChestAssetData, (), AssetName, Title, Closed, Opened, Base, Lid, ClosedLight, OpenedLight)
};

class ChestAssetConfig final : public stage::Asset {
public:
    // For a name that nobody has drawn, the first one. Nothing when there is none.
    const ChestAssetData* GetAsset(const std::string& assetName) const;

private:
    std::vector<ChestAssetData> _assets;

    STAGE_DESCRIBE(ChestAssetConfig, (stage::Asset), _assets)
};

}  // namespace Engine
