// A player in a list: his face, his name, and a note below it. What one may do with him are buttons, children of
// "player/Row".
#pragma once

#include <string>
#include <string_view>

#include "framework/engine.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/player/profile_picture.h"
#include "stage/screen/text.h"

namespace Engine {

class PlayerRow final : public BaseEngineBehaviour {
public:
    struct Player {
        std::string Name;
        std::string PictureId, FacebookId;
        // Such as the room in which he plays. Without one, the name stands in the middle.
        std::string Note;
        // With it, a press on his face opens his passport.
        int UserId = 0;
    };
    void Show(const Player& player);
    // The one of this name, or the first.
    stage::Ref<ExtendedButton> Button(std::string_view name = {}) const;

private:
    stage::Ref<ProfilePictureView> _picture;
    stage::Ref<stage::Text> _name, _note;

    STAGE_DESCRIBE(PlayerRow, (BaseEngineBehaviour), _picture, _name, _note)
};

}  // namespace Engine
