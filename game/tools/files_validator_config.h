// Where files of some types may lie. A test of the project's folders looks at it, the game never does.
#pragma once

#include "framework/core/base_config.h"

namespace Engine {

class FilesValidatorConfig final : public BaseCommonServiceConfig {
public:
    std::vector<std::string> AssetTypes{"svg", "png", "jpg", "wav", "ogg", "mp4", "ttf", "otf"};
    std::vector<std::string> ApprovedPathFolders{"assets", "docs", "practice/pictures"};
    // Of two files with one name the game would see one. These describe the other.
    std::vector<std::string> TypesToExcludeInDuplicationCheck{"json"};
    std::vector<std::string> LibsToIncludeInDuplicationCheck{"assets"};
    STAGE_DESCRIBE(FilesValidatorConfig, (BaseCommonServiceConfig), AssetTypes, ApprovedPathFolders,
        TypesToExcludeInDuplicationCheck, LibsToIncludeInDuplicationCheck)
};

}  // namespace Engine
