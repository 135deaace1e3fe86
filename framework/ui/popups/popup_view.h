// The base class of popup views. Each popup has its own canvas.
#pragma once

#include <functional>
#include <string>

#include "framework/ui/canvas_settings.h"
#include "framework/ui/view.h"

namespace Foundation {

class PopupViewBase : public ViewBase {
public:
    CanvasExtension& GetCanvasExtension();
    // Music that plays while the popup is open, instead of the music in its options.
    std::string PopupMusic;

    // Closes the popup. Its controller and its close button call this.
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
