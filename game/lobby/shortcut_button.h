// A button for an action that may not exist yet: it is hidden until somebody has bound the action, and shows how much
// waits behind it.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/session/bingo_actions.h"
#include "stage/screen/text.h"

namespace Engine {

class ShortcutButtonView : public SubView<> {
public:
    BingoActions Action() const { return _button->ActionType(); }
    // "99+" at most; nothing for 0.
    void SetCounter(std::int64_t count);
    void EnableButton(bool isEnabled) { _button->SetInteractable(isEnabled); }

private:
    stage::Ref<BingoActionButton> _button;
    // The badge, and what stands on it.
    stage::Ref<stage::Object> _icon;
    stage::Ref<stage::Text> _counter;

    STAGE_DESCRIBE(ShortcutButtonView, (SubView<>), _button, _icon, _counter)
};

template <class TView>
class ShortcutButtonControllerFor : public BaseViewController<TView> {
protected:
    void OnViewLoaded() override;
};

class ShortcutButtonController final : public ShortcutButtonControllerFor<ShortcutButtonView> {};

// The features behind it are many, from friends' requests to invitations.
class LobbyFriendsButtonView final : public ShortcutButtonView {
    STAGE_DESCRIBE(LobbyFriendsButtonView, (ShortcutButtonView))
};
class LobbyFriendsButtonController final : public ShortcutButtonControllerFor<LobbyFriendsButtonView> {
    // Rests until the server has told who the friends are, or could not.
    void OnViewLoaded() override;
};

class LobbyInboxButtonView final : public ShortcutButtonView {
    STAGE_DESCRIBE(LobbyInboxButtonView, (ShortcutButtonView))
};
class LobbyInboxButtonController final : public ShortcutButtonControllerFor<LobbyInboxButtonView> {
    void OnViewLoaded() override;
};

}  // namespace Engine
