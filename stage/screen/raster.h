// Draws batches into memory, like a graphics card with smooth scaling. The result looks the same on every machine.
#pragma once

#include <span>

#include "stage/screen/painter.h"

namespace stage {

void Rasterize(std::span<const Painter::Batch> batches, Texture& target);
// Draws only this area, in whole pixels from the upper left corner.
void Rasterize(std::span<const Painter::Batch> batches, Texture& target, const Rect& area);

}  // namespace stage
