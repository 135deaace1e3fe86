/*
 * Picks a ball for a player by hashing the picture's id, so the same id gets the same ball as long
 * as the list is unchanged.
 */
#include "game/profile/profile_picture.h"

namespace Engine {

REGISTER_SCREEN(ProfilePictureView, ProfilePictureController);

void ProfilePictureView::Show(const std::string& profilePictureId, const std::string& fbuid) {
    if (_balls.empty() || !_picture) return;
    std::size_t sum = 0;
    // With four balls, "ab" gives 97 * 31 + 98 = 3105, and 3105 % 4 picks index 1. If both ids are
    // empty, the sum stays 0 and picks the first ball.
    for (const char letter : profilePictureId.empty() ? fbuid : profilePictureId)
        sum = sum * 31 + static_cast<unsigned char>(letter);
    _picture->SetSprite(_balls[sum % _balls.size()]);
}

void ProfilePictureController::Init(std::string profilePictureId, std::string fbuid) {
    _profilePictureId = std::move(profilePictureId);
    _fbuid = std::move(fbuid);
    // Before the view is loaded, the ids are only stored, and OnViewLoaded shows them later.
    if (View()) OnViewLoaded();
}

void ProfilePictureController::OnViewLoaded() { View()->Show(_profilePictureId, _fbuid); }

}  // namespace Engine
