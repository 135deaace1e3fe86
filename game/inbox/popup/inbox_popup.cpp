#include "game/inbox/popup/inbox_popup.h"

namespace Engine {

// Its tabs bring their own controllers.
class InboxPopupView final : public BasePopupView<> {
    STAGE_DESCRIBE(InboxPopupView, (BasePopupView<>))
};

REGISTER_SCREEN(InboxPopupView, InboxPopupController);

}  // namespace Engine
