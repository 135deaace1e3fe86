#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/popup_view.h"
#include "stage/widgets/button.h"

namespace Foundation {

// On a button of a popup's template: closes the popup, whatever its code does, and those below it if it `_closesAll`.
class PopupCross final : public BaseEngineBehaviour {
    void OnStart() override {
        const stage::Ref<stage::Button> button = Find<stage::Button>();
        _click = button->OnClick.Subscribe([this] {
            if (_closesAll) return GetPopupService()->CloseAllPopups(PopupCloseCommand::CloseIfActive);
            if (auto* popup = GetObject().FindInParents<PopupViewBase>()) popup->Close();
        });
    }

    bool _closesAll = false;
    stage::Subscription _click;
    STAGE_DESCRIBE(PopupCross, (BaseEngineBehaviour), _closesAll)
};
STAGE_REGISTER(PopupCross);

}  // namespace Foundation
