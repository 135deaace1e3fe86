// The images and templates of wildcards. The catalogue refers to them by name.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "stage/screen/texture.h"

namespace Engine {

struct WildcardAssetConfig {
    std::string AssetName;
    std::shared_ptr<const stage::Sprite> Texture;
    // The template of the card that comes out of a chest.
    std::string Prefab;
    STAGE_DESCRIBE(WildcardAssetConfig, (), AssetName, Texture, Prefab)
};

class WildcardAssetListConfig final : public stage::Asset {
public:
    // Null if the list has no wildcard of this name.
    const WildcardAssetConfig* TryGetAsset(const std::string& assetName) const;

private:
    std::vector<WildcardAssetConfig> _assets;

    STAGE_DESCRIBE(WildcardAssetListConfig, (), _assets)
};

}  // namespace Engine
