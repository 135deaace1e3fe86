#include "game/friends/buddy_toaster.h"

namespace Engine {

STAGE_REGISTER(AddBuddyToasterView);

void ShowBuddyToaster(
    ToasterService& toasters, std::string note, std::string name, PlayerPicture face, ResultCallback onShown) {
    // Remove the user id, so that the picture on the note isn't a button.
    face.UserId = 0;
    const auto showFace = [face = std::move(face)](AddBuddyToasterView& view) { view._profilePicture->Show(face); };
    toasters.ShowToaster<AddBuddyToasterView>(std::move(note), std::move(name), showFace, std::move(onShown));
}

}  // namespace Engine
