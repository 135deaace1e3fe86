// Says in which folders certain types of files are allowed. Only a test that checks the project's folders reads this,
// never the game.
#pragma once

#include "framework/core/base_config.h"

namespace Engine {

class FilesValidatorConfig final : public BaseCommonServiceConfig {
public:
    std::vector<std::string> AssetTypes{"svg", "png", "jpg", "wav", "ogg", "mp4", "ttf", "otf"};
    std::vector<std::string> ApprovedPathFolders{"assets", "docs", "practice/pictures"};
    // The game finds assets by name, without the extension, so it would see only one of two files with the same name. A
    // .json file is an exception: it describes the other file.
    std::vector<std::string> TypesToExcludeInDuplicationCheck{"json"};
    std::vector<std::string> LibsToIncludeInDuplicationCheck{"assets"};
    STAGE_DESCRIBE(FilesValidatorConfig, (BaseCommonServiceConfig), AssetTypes, ApprovedPathFolders,
        TypesToExcludeInDuplicationCheck, LibsToIncludeInDuplicationCheck)
};

}  // namespace Engine
