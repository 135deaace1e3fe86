// How boosters look and what is said about them, wherever they show: in the lobby, in a room, as a reward.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "stage/assets/asset.h"
#include "stage/core/describe.h"
#include "stage/screen/texture.h"

namespace Engine {

struct HappyHourAssetsGroup {
    // Of the booster's asset.
    std::string Name;
    std::shared_ptr<const stage::Sprite> Icon;
    std::string Title;
    std::string Description;

    STAGE_DESCRIBE(HappyHourAssetsGroup, (), Name, Icon, Title, Description)
};

class HappyHourConfig final : public stage::Asset {
public:
    // Nothing, and an error in the log, for one that nobody has drawn.
    const HappyHourAssetsGroup* TryGetConfigByName(const std::string& assetName) const;

private:
    std::vector<HappyHourAssetsGroup> _assets;

    STAGE_DESCRIBE(HappyHourConfig, (stage::Asset), _assets)
};

}  // namespace Engine
