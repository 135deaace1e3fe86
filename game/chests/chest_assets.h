// How chests look, closed and open.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "stage/assets/asset.h"
#include "stage/core/describe.h"
#include "stage/screen/texture.h"

namespace Engine {

struct ChestAssetData {
    // The name by which chests in the catalogue refer to this look.
    std::string AssetName;
    std::string Title;
    std::shared_ptr<const stage::Sprite> Closed, Opened;
    // The closed chest in two pieces, for the animation in which it opens.
    std::shared_ptr<const stage::Sprite> Base, Lid;
    // The light behind the chest, while it is closed and while it is open. Its image is larger than the chest.
    std::shared_ptr<const stage::Sprite> ClosedLight, OpenedLight;

    STAGE_DESCRIBE(ChestAssetData, (), AssetName, Title, Closed, Opened, Base, Lid, ClosedLight, OpenedLight)
};

class ChestAssetConfig final : public stage::Asset {
public:
    // Returns the look with this name, or the first look if there is none. Null if there are no looks at all.
    const ChestAssetData* GetAsset(const std::string& assetName) const;

private:
    std::vector<ChestAssetData> _assets;

    STAGE_DESCRIBE(ChestAssetConfig, (stage::Asset), _assets)
};

}  // namespace Engine
