// An offer that came by mail, as a popup of its own.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_view.h"

namespace Engine {

// So far nobody shows one. What is bought inside waits until it is in front.
class SalePopupView final : public BasePopupView<> {
public:
    int PopupId = 0;
    STAGE_DESCRIBE(SalePopupView, (BasePopupView<>))
};

}  // namespace Engine
