/*
 * Creates the area behind a popup and connects it to a controller. CreateUiBlocker makes the
 * controller with its data and then gives it the view from a new copy of the template; once the
 * view is loaded, Protect adapts it to the popup's canvas. The controller's other calls go
 * straight to the view and need it to be there.
 */
#include "framework/ui/popups/ui_blocker.h"

#include "framework/ui/controller_factory.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/stage.h"
#include "stage/widgets/button.h"

namespace Foundation {

class UiBlockerView final : public BaseView<UiBlockerData> {
public:
    void Protect(const UiBlockerData& data) {
        CanvasSettings& settings = _canvasExtension->Settings();
        settings.SortingLayerName = data.Settings.SortingLayerName;
        settings.AutoSetTopLayer = data.Settings.AutoSetTopLayer;
        // One step below the popup in the same layer: for a popup with order 10, the blocker gets
        // 9.
        settings.SortingOrder = data.Settings.SortingOrder - 1;
        _canvasGroup->SetAlpha(data.IsTransparent ? 0 : 1);
        _abovePopup->SetActive(data.IsAbovePopup);
        // The canvas extension is initialized last, after its settings have been filled in.
        _canvasExtension->Init();
    }
    stage::Event<>& OnClick() { return _closeButton->OnClick; }

private:
    stage::Ref<CanvasExtension> _canvasExtension;
    stage::Ref<stage::Button> _closeButton;
    // The visible part of the blocker.
    stage::Ref<stage::CanvasGroup> _canvasGroup;
    stage::Ref<stage::Object> _abovePopup;

    STAGE_DESCRIBE(UiBlockerView, (BaseView<UiBlockerData>), _canvasExtension, _closeButton, _canvasGroup, _abovePopup)
};

REGISTER_SCREEN(UiBlockerView, UiBlockerController);

std::shared_ptr<UiBlockerController> UiBlockerController::CreateUiBlocker(
    IControllerFactory& factory, const UiBlockerData& data, const std::string& name, stage::Object* parent) {
    const auto screen = stage::Get<stage::Assets>().Load<stage::Template>("ui/" + std::string(Asset));
    // A missing template is an exception here, so callers don't get a null controller.
    if (!screen) throw std::runtime_error("the template " + std::string(Asset) + " is missing");
    auto controller = factory.Create<UiBlockerController>(data);
    // Only a visible blocker has something to animate. This is chosen before Initialize hands over
    // the view.
    controller->AutoViewTransitionIn = controller->AutoViewTransitionOut = !data.IsTransparent;
    stage::Object& blocker = screen->Instantiate(parent);
    if (!name.empty()) blocker.SetName(name);
    controller->Initialize(*blocker.Find<UiBlockerView>());
    return controller;
}

void UiBlockerController::OnViewLoaded() { View()->Protect(*Data()); }
void UiBlockerController::EnableBlocker(bool enable) { View()->GetObject().SetActive(enable); }
void UiBlockerController::SetNoDestroy() { View()->GetObject().SetPersistent(true); }
stage::Event<>& UiBlockerController::OnClick() { return View()->OnClick(); }

}  // namespace Foundation
