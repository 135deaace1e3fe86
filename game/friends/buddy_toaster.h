// Shows a short note about another player, with their picture:
//
//     ShowBuddyToaster(*GetService<ToasterService>(), "ToasterBuddyOnline", friend.Name, friend.Picture());
#pragma once

#include <string>

#include "framework/core/result.h"
#include "framework/engine.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/player/profile_picture.h"

namespace Engine {

class AddBuddyToasterView final : public BaseToasterView {
public:
    stage::Ref<ProfilePictureView> _profilePicture;
    STAGE_DESCRIBE(AddBuddyToasterView, (BaseToasterView), _profilePicture)
};

// `onShown` is called when the note is visible, or couldn't be loaded.
void ShowBuddyToaster(
    ToasterService& toasters, std::string note, std::string name, PlayerPicture face, ResultCallback onShown = {});

}  // namespace Engine
