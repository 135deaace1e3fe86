// Pictures at other sizes.
#pragma once

#include <functional>

#include "stage/screen/texture.h"

namespace stage {

// A part of a picture, as large as `to`. Any thread may draw.
void DrawScaled(const Texture& from, const Texture::Area& part, Texture& to);

// The same from a picture that is never there as a whole: it is asked for its lines from the top to the bottom, and
// keeps each until the next one.
using PictureLines = std::function<const Pixel*(int y)>;
void DrawScaled(const PictureLines& from, const Texture::Area& part, Texture& to);

}  // namespace stage
