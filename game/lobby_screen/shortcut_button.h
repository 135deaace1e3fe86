// A button for an action. It is hidden if no feature has bound the action when the view is loaded. Its badge shows the
// number from ButtonCounts.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/session/bingo_actions.h"
#include "stage/screen/text.h"

namespace Engine {

class ShortcutButtonView : public SubView<> {
public:
    BingoActions Action() const { return _button->ActionType(); }
    // Shows "99+" at most. 0 hides the badge.
    void SetCounter(std::int64_t count);
    void EnableButton(bool isEnabled) { _button->SetInteractable(isEnabled); }

private:
    stage::Ref<BingoActionButton> _button;
    // The badge and its text.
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

// Opens the list of friends. The number on its badge is a sum from several features, such as friend requests and
// invitations.
class LobbyFriendsButtonView final : public ShortcutButtonView {
    STAGE_DESCRIBE(LobbyFriendsButtonView, (ShortcutButtonView))
};
class LobbyFriendsButtonController final : public ShortcutButtonControllerFor<LobbyFriendsButtonView> {
    // Disables the button until the list of friends has been loaded, or could not be loaded.
    void OnViewLoaded() override;
};

class LobbyInboxButtonView final : public ShortcutButtonView {
    STAGE_DESCRIBE(LobbyInboxButtonView, (ShortcutButtonView))
};
class LobbyInboxButtonController final : public ShortcutButtonControllerFor<LobbyInboxButtonView> {
    void OnViewLoaded() override;
};

}  // namespace Engine
