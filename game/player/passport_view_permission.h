#pragma once

#include "stage/core/enum.h"

namespace Engine {

// Who may see a player's collections.
enum class PassportViewPermission { Private = 1, Friends, Public };
BOOST_DESCRIBE_ENUM(PassportViewPermission, Private, Friends, Public)

}  // namespace Engine
