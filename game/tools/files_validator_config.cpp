/*
 * Registers the configuration type with the engine and contains no logic.
 */
#include "game/tools/files_validator_config.h"

namespace Engine {

STAGE_REGISTER(FilesValidatorConfig);

}  // namespace Engine
