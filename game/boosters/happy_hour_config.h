// The icons and texts of boosters, for all screens that show them.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "stage/assets/asset.h"
#include "stage/core/describe.h"
#include "stage/screen/texture.h"

namespace Engine {

struct HappyHourAssetsGroup {
    // The name of the booster's asset.
    std::string Name;
    std::shared_ptr<const stage::Sprite> Icon;
    std::string Title;
    std::string Description;

    STAGE_DESCRIBE(HappyHourAssetsGroup, (), Name, Icon, Title, Description)
};

class HappyHourConfig final : public stage::Asset {
public:
    // Null, with an error in the log, if there is no such asset.
    const HappyHourAssetsGroup* TryGetConfigByName(const std::string& assetName) const;

private:
    std::vector<HappyHourAssetsGroup> _assets;

    STAGE_DESCRIBE(HappyHourConfig, (stage::Asset), _assets)
};

}  // namespace Engine
