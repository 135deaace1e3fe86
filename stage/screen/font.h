// Letters: how wide they are and how they look.
#pragma once

#include "stage/assets/asset.h"

namespace stage {

class Font : public Asset {};

}  // namespace stage
