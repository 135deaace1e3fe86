/*
 * Switches an object by height; an exact fit still shows it.
 */
#include "stage/widgets/show_if_room.h"

#include "stage/scene/object.h"

namespace stage {

STAGE_REGISTER(ShowIfRoom);

void ShowIfRoom::OnLateUpdate() {
    if (_shown && GetRect()) _shown->SetActive(GetRect()->Height() >= _height);
}

}  // namespace stage
