// Pictures at other sizes.
#pragma once

#include "stage/screen/texture.h"

namespace stage {

// A part of a picture, as large as `to`. Any thread may draw.
void DrawScaled(const Texture& from, const Texture::Area& part, Texture& to);

}  // namespace stage
