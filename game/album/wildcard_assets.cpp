/*
 * Searches the list in order for an exact name; the result points into the list and mustn't
 * outlive it.
 */
#include "game/album/wildcard_assets.h"

namespace Engine {

STAGE_REGISTER(WildcardAssetListConfig);

const WildcardAssetConfig* WildcardAssetListConfig::TryGetAsset(const std::string& assetName) const {
    const auto found = std::ranges::find(_assets, assetName, &WildcardAssetConfig::AssetName);
    return found == _assets.end() ? nullptr : &*found;
}

}  // namespace Engine
