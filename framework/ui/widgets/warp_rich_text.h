// Bends the text of a label on the same object, into an arch or a wave, for example.
#pragma once

#include "stage/motion/ease.h"
#include "stage/screen/effects.h"

namespace Foundation {

class WarpRichText final : public stage::MeshEffect {
public:
    void Apply(stage::Mesh& mesh) const override;

private:
    // The height above the line, in units, from the first letter to the last.
    stage::Curve VertexCurve{{0, 0}, {0.25f, 2, stage::Ease::InOutSine}, {0.5f, 0, stage::Ease::InOutSine},
        {0.75f, 2, stage::Ease::InOutSine}, {1, 0, stage::Ease::InOutSine}};
    float CurveScale = 1;
    STAGE_DESCRIBE(WarpRichText, (stage::MeshEffect), VertexCurve, CurveScale)
};

}  // namespace Foundation
