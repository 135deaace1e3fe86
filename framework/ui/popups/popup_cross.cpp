#include "framework/ui/popups/popup_view.h"
#include "stage/widgets/button.h"

namespace Foundation {

// On a button of a popup's template: closes the popup, whatever its code does.
class PopupCross final : public BaseEngineBehaviour {
    void OnStart() override {
        const stage::Ref<stage::Button> button = Find<stage::Button>();
        _click = button->OnClick.Subscribe([this] {
            if (auto* popup = GetObject().FindInParents<PopupViewBase>()) popup->Close();
        });
    }

    stage::Subscription _click;
    STAGE_DESCRIBE(PopupCross, (BaseEngineBehaviour))
};
STAGE_REGISTER(PopupCross);

}  // namespace Foundation
