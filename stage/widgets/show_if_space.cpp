/*
 * Compares heights in each late update, and switches an object to match.
 */
#include "stage/widgets/show_if_space.h"

#include "stage/scene/object.h"

namespace stage {

STAGE_REGISTER(ShowIfSpace);

void ShowIfSpace::OnLateUpdate() {
    if (_shown && GetRect()) _shown->SetActive(GetRect()->Height() >= _height);
}

}  // namespace stage
