// A player's profile picture. Templates contain it as "player/Picture", and code needs one line:
//
//     View()->_picture->Show({.PictureId = picture, .Fbuid = fbuid, .FileName = uploaded, .UserId = id});
//     View()->_picture->ShowOwn();  // the player's own; changes when they choose another
#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/core/event.h"
#include "stage/screen/image.h"
#include "stage/widgets/button.h"

namespace pellavo {
class NewPlayerJoin;
}

namespace Engine {

// Where to find a player's picture. The first of these that isn't empty is used: the uploaded file `FileName`, the ball
// `PictureId` of the catalogue, the picture of the social network account `Fbuid`.
struct PlayerPicture {
    std::string PictureId, Fbuid, FileName;
    // If not 0, a press on the picture opens this player's passport.
    int UserId = 0;

    bool operator==(const PlayerPicture&) const = default;
    // The picture of a player in a room.
    static PlayerPicture Of(const pellavo::NewPlayerJoin& player);
};

class ProfilePictureView final : public BaseView<> {
public:
    // Replaces the previous picture, even if that is still loading.
    void Show(PlayerPicture player);
    void ShowOwn();

private:
    void Load();
    void OnBaseMonoDestroy() override;

    stage::Ref<stage::Image> _picture;
    stage::Ref<stage::Button> _button;
    PlayerPicture _player;
    stage::Subscription _ownPicture, _press;

    STAGE_DESCRIBE(ProfilePictureView, (BaseView<>), _picture, _button)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::ProfilePictureView);

}  // namespace stage
