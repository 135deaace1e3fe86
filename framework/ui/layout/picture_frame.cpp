/*
 * Resizes the picture to cover the frame in its own proportions, if it has a sprite.
 */
#include "framework/ui/layout/picture_frame.h"

#include "stage/scene/transform.h"

namespace Foundation {

STAGE_REGISTER(PictureFrame);

void PictureFrame::Cover() {
    if (_picture && _picture->GetSprite())
        _picture->GetRect()->SetSize(CoveringSize(_picture->GetSprite()->Size(), GetRect()->Size()));
}

}  // namespace Foundation
