// How the wildcards of the album look, by the name that the catalogue gives them.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "stage/screen/texture.h"

namespace Engine {

struct WildcardAssetConfig {
    std::string AssetName;
    std::shared_ptr<const stage::Sprite> Texture;
    // The card itself, as chests and the album show it.
    std::string Prefab;
    STAGE_DESCRIBE(WildcardAssetConfig, (), AssetName, Texture, Prefab)
};

class WildcardAssetListConfig final : public stage::Asset {
public:
    // Nothing when there is none.
    const WildcardAssetConfig* TryGetAsset(const std::string& assetName) const;

private:
    std::vector<WildcardAssetConfig> _assets;

    STAGE_DESCRIBE(WildcardAssetListConfig, (), _assets)
};

}  // namespace Engine
