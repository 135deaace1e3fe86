// What a player sees of a popup. Its object stands at the root of the scene, on a canvas of its own.
#pragma once

#include <functional>
#include <string>

#include "framework/ui/canvas_settings.h"
#include "framework/ui/view.h"

namespace Foundation {

class PopupViewBase : public ViewBase {
public:
    CanvasExtension& GetCanvasExtension();
    // Plays while the popup is open, in place of what its options say.
    std::string PopupMusic;

    // For the view's own buttons.
    void Close();
    void SetOnPopupClosed(std::function<void()> closePopup) { _closePopup = std::move(closePopup); }

private:
    stage::Ref<CanvasExtension> _canvasExtension;
    std::function<void()> _closePopup;

    STAGE_DESCRIBE(PopupViewBase, (ViewBase), Close, PopupMusic, _canvasExtension)
};

template <class TData = NoModel>
class BasePopupView : public BaseView<TData, PopupViewBase> {
    using Base = BaseView<TData, PopupViewBase>;
    STAGE_DESCRIBE(BasePopupView, (Base))
};

}  // namespace Foundation

namespace stage {

STAGE_COMPILED_ONCE(Foundation::PopupViewBase);
STAGE_COMPILED_ONCE(Foundation::BasePopupView<>);

}  // namespace stage
