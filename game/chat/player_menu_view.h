/*
 * Holds the widgets of the player menu and no logic of its own. They are public because the
 * controller fills them and subscribes to the buttons directly.
 */
#pragma once

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/player/profile_picture.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

class PlayerMenuView final : public BaseView<> {
public:
    stage::Ref<ProfilePictureView> _profilePictureView;
    stage::Ref<stage::Text> _name, _level;
    // The controller shows just one of the two filter buttons at a time, depending on whether the
    // filter is on.
    stage::Ref<stage::Button> _blockUserBtn, _reportUserBtn, _addUserBtn, _filterUserButton, _unFilterUserButton;

    STAGE_DESCRIBE(PlayerMenuView, (BaseView<>), _profilePictureView, _name, _level, _blockUserBtn, _reportUserBtn,
        _addUserBtn, _filterUserButton, _unFilterUserButton)
};

}  // namespace Engine
