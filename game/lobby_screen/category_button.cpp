/*
 * Moves a category's content into the bar's strip and back, raises events for the template's
 * animations, and has the content released once the closing animation ends.
 */
#include "game/lobby_screen/category_button.h"

namespace Engine {

void CategoryButtonView::Init(std::function<void()> onHideAnimComplete) {
    _onHideAnimComplete = std::move(onHideAnimComplete);
    _events.OnInit.Raise();
}

void CategoryButtonView::MoveContent(stage::RectTransform& home) {
    _contentContainer->GetObject().SetParent(&home.GetObject(), stage::Reparent::KeepWorld);
    // KeepWorld adapts the local scale to the new parent, which this undoes.
    _contentContainer->SetLocalScale({1, 1, 1});
}

void CategoryButtonView::Show(stage::RectTransform& panel) {
    MoveContent(panel);
    _events.OnShow.Raise();
}

void CategoryButtonView::Hide() {
    _isHiding = true;
    MoveContent(*_contentContainerParent);
    _events.OnHide.Raise();
}

void CategoryButtonView::OnHideAnimationEnd() {
    // The flag is cleared before the callback, so one Hide releases the content at most once,
    // although both the template and BaseButtonController::Show call this.
    if (std::exchange(_isHiding, false)) _onHideAnimComplete();
}

}  // namespace Engine
