#include "framework/ui/popups/popup_close_button.h"

#include <algorithm>

#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/popup_view.h"
#include "stage/assets/plain_template.h"
#include "stage/core/stage.h"
#include "stage/widgets/button.h"
#include "stage/widgets/double_tap.h"

namespace Foundation {

// A button in a popup's template that closes the popup, without any code in its controller. With `_closesAll`, it
// closes all open popups, and those that wait for their turn, unless their CloseReaction is `None`.
class PopupCloseButton final : public BaseEngineBehaviour {
    void OnStart() override {
        // Move the button in front of the tabs: they react to presses even above their visible edge.
        GetObject().SetAsLastSibling();
        const stage::Ref<stage::Button> button = Find<stage::Button>();
        _click = button->OnClick.Subscribe([this, button] {
            // Ignore a press that came too soon after the popup had appeared: the player meant to press what was there
            // before.
            if (button->PauseBeforePress() > 0 && stage::Get<stage::DoubleTap>().WasPressTooEarly()) return;
            if (_closesAll) return GetPopupService()->CloseAllPopups(PopupCloseCommand::CloseIfActive);
            if (auto* popup = GetObject().FindInParents<PopupViewBase>()) popup->Close();
        });
    }

    bool _closesAll = false;
    stage::Subscription _click;
    STAGE_DESCRIBE(PopupCloseButton, (BaseEngineBehaviour), _closesAll)
};
STAGE_REGISTER(PopupCloseButton);

void WirePlainCloseButton(const PopupViewBase& view) {
    stage::Object* const corner = view.Find<stage::StandIn>() ? view.GetObject().Descendant("Corner") : nullptr;
    if (corner && corner->ChildCount() > 0) corner->Child(0)->FindOrAdd<PopupCloseButton>();
}

bool MayLackCloseButton(const PopupViewBase& view, const PopupOptions& options) {
    const auto buttons = view.GetObject().FindAllInChildren<stage::Button>();
    const auto isShown = [](const stage::Button* button) { return button->GetObject().IsActiveInHierarchy(); };
    // Don't let the player close a plain popup that ignores the back key: they have to choose one of its buttons. If no
    // button is visible, let them close it anyway.
    if (view.Find<stage::StandIn>()) return options.AllowedClosingByHotkey || std::ranges::none_of(buttons, isShown);
    return std::ranges::any_of(buttons, [](const stage::Button* button) {
        return button->CanBeUsed() && button->Find<PopupCloseButton>() && button->Find<stage::StandIn>();
    });
}

}  // namespace Foundation
