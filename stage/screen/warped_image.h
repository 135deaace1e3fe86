// A picture whose corners can be pulled: a lid that bulges, a card that bends.
#pragma once

#include "stage/screen/image.h"

namespace stage {

class WarpedImage final : public Image {
public:
    // How far each corner is from its place, in canvas units. Clips and tweens move them.
    Vector2 LowerLeft, UpperLeft, UpperRight, LowerRight;
    // Call it after changing them.
    void Warp() { MarkChanged(); }

    void Build(Mesh& mesh, float pixels) const override;

    STAGE_DESCRIBE(WarpedImage, (Image), LowerLeft, UpperLeft, UpperRight, LowerRight, Warp)
};

}  // namespace stage
