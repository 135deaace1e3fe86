// What a check of the asset folders looks at, and where. The check runs outside the game.
#include "framework/core/base_service.h"

namespace Engine {

class FilesValidatorConfig final : public BaseCommonServiceConfig {
public:
    std::vector<std::string> AssetTypes{
        "json", "svg", "png", "jpg", "wav", "ogg", "mp4", "ttf", "otf", "csv", "glsl", "atlas", "pb"};
    std::vector<std::string> ApprovedPathFolders{"assets", "content"};
    std::vector<std::string> TypesToExcludeInDuplicationCheck{"json"};
    std::vector<std::string> LibsToIncludeInDuplicationCheck{"assets"};
    STAGE_DESCRIBE(FilesValidatorConfig, (BaseCommonServiceConfig), AssetTypes, ApprovedPathFolders,
        TypesToExcludeInDuplicationCheck, LibsToIncludeInDuplicationCheck)
};
STAGE_REGISTER(FilesValidatorConfig);

}  // namespace Engine
