// A player's face: a ball. Templates have it as "player/Picture", and code needs one line:
//
//     View()->_picture->Show({.PictureId = picture, .Fbuid = fbuid, .FileName = uploaded, .UserId = id});
//     View()->_picture->ShowOwn();  // the player's own; follows his changes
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

// The first that is there counts: the file that he has uploaded, a ball of the catalogue, his picture in the social
// network.
struct PlayerPicture {
    std::string PictureId, Fbuid, FileName;
    // With it, a press opens his passport.
    int UserId = 0;

    bool operator==(const PlayerPicture&) const = default;
    // Somebody in a room.
    static PlayerPicture Of(const pellavo::NewPlayerJoin& player);
};

class ProfilePictureView final : public BaseView<> {
public:
    // Whatever was asked for before does not come any more.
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
