#include "game/lobby_screen/bottom_panel.h"

#include "framework/core/mono_service.h"
#include "framework/ui/lists/scroll_strip.h"
#include "framework/ui/lists/strip_controllers.h"
#include "game/guide/tutorial_feature.h"
#include "stage/assets/wired_event.h"
#include "stage/core/stage.h"
#include "stage/screen/canvas.h"
#include "stage/screen/surface.h"

namespace Engine {

class LobbyBottomPanelView final : public BaseView<> {
public:
    stage::Ref<ScrollRectExtended> Scroll;
    stage::Ref<stage::Button> ButtonNext, ButtonBack;
    stage::Ref<stage::RectTransform> CategoryContentContainer;
    stage::Event<> OnCloseClick;

    // Init, Show and Hide raise events to which the template reacts. The bar is invisible until the template has
    // reacted to `OnInit`. The template calls OnCloseButtonClick.
    void Init() { _events.OnInit.Raise(); }
    void Show(const std::string& categoryKey) { _events.OnShowCategory.Raise(categoryKey); }
    void Hide() { _events.OnHide.Raise(); }
    void OnCloseButtonClick() { OnCloseClick.Raise(); }

    void SetInteractable(bool isInteractable) {
        if (_canvasGroup) _canvasGroup->SetInteractable(isInteractable);
    }

    void OnWake() override {
        if (_canvasGroup) _canvasGroup->SetAlpha(0);
    }

private:
    struct InternalEvents {
        stage::WiredEvent<> OnInit;
        stage::WiredEvent<std::string> OnShowCategory;
        stage::WiredEvent<> OnHide;
        STAGE_DESCRIBE(InternalEvents, (), OnInit, OnShowCategory, OnHide)
    };

    InternalEvents _events;
    stage::Ref<stage::CanvasGroup> _canvasGroup;

    STAGE_DESCRIBE(LobbyBottomPanelView, (BaseView<>), Scroll, ButtonNext, ButtonBack, CategoryContentContainer,
        OnCloseButtonClick, _events, _canvasGroup)
};

REGISTER_SCREEN(LobbyBottomPanelView, LobbyBottomPanelController);
REGISTER_SCREEN(LobbyBottomPanelView, LobbyBottomPanelV2Controller);

void LobbyBottomPanelController::OnViewLoaded() {
    View()->Init();
    // Disable the categories while the player can enter only the tutorial's room: they would lead nowhere.
    View()->SetInteractable(!GetFeature<TutorialFeature>()->IsTutorialUILock());
    Keep(View()->OnCloseClick.Subscribe([this] { Close(); }));
    for (const auto& category : Container().GetChildControllersByType<ICategoryButtonController>())
        Keep(category->OnClick.Subscribe([this](ICategoryButtonController& clicked) { Open(clicked); }));
}

void LobbyBottomPanelController::Open(ICategoryButtonController& category) {
    if (_currentCategory) return;
    _currentCategory = &category;
    // The strip gets its new size only after this event.
    _sizes = stage::Get<stage::Surface>().OnResized.Subscribe(
        [this] { GetMonoService()->WaitForLateUpdateFrames(1, WhileAlive([this] { FitStrip(); })); });
    FitStrip();
    View()->Show(category.CategoryKey());
    category.Show(*View()->CategoryContentContainer);
}

void LobbyBottomPanelController::FitStrip() {
    if (_currentCategory) View()->Scroll->SettingUpScroll(_currentCategory->Count(), true);
}

void LobbyBottomPanelController::Close() {
    if (!_currentCategory) return;
    _sizes.End();
    std::exchange(_currentCategory, nullptr)->Hide();
    View()->Hide();
}

void LobbyBottomPanelV2Controller::OnViewLoaded() {
    LobbyBottomPanelController::OnViewLoaded();
    // Initialize the buttons that are part of the template. They got their controllers when the view was loaded.
    for (const auto& button : Container().GetChildControllersByType<IEventButtonController>())
        if (const auto controller = std::dynamic_pointer_cast<ViewControllerBase>(button))
            button->Init(*controller->GetView());
}

}  // namespace Engine
