// Scales pictures by averaging their pixels.
#pragma once

#include <functional>

#include "stage/screen/texture.h"

namespace stage {

// Draws a part of a picture at the size of `to`. May be called from any thread.
void DrawScaled(const Texture& from, const Texture::Area& part, Texture& to);

// A function that returns one line of a picture. The picture needn't be in memory as a whole. DrawScaled requests the
// lines from top to bottom. Each line has to stay valid until the next call.
using PictureLines = std::function<const Pixel*(int y)>;
void DrawScaled(const PictureLines& from, const Texture::Area& part, Texture& to);

}  // namespace stage
