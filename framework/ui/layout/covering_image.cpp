/*
 * Gives the picture its covering size when enabled and at every resize; without a sprite nothing
 * changes.
 */
#include "framework/ui/layout/covering_image.h"

#include "stage/scene/transform.h"

namespace Foundation {

STAGE_REGISTER(CoveringImage);

void CoveringImage::Cover() {
    if (_picture && _picture->GetSprite())
        _picture->GetRect()->SetSize(CoveringSize(_picture->GetSprite()->Size(), GetRect()->Size()));
}

}  // namespace Foundation
