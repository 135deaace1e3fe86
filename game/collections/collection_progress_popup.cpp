/*
 * Shows one set under the name of its collection, with two buttons that both close the popup. The
 * set itself is built by ShowSet, which puts its own controller and view into the container.
 */
#include "game/collections/collection_progress_popup.h"

#include "framework/ui/widgets/extended_button.h"
#include "game/catalogue/collection.h"
#include "game/collections/collection_type_controller.h"
#include "stage/screen/text.h"

namespace Engine {

class CollectionProgressPopupView final : public BasePopupView<CollectionData> {
public:
    stage::Ref<stage::Text> _titleText;
    stage::Ref<stage::RectTransform> _container;
    stage::Ref<ExtendedButton> _closeBtn, _continueBtn;

    STAGE_DESCRIBE(
        CollectionProgressPopupView, (BasePopupView<CollectionData>), _titleText, _container, _closeBtn, _continueBtn)
};
REGISTER_SCREEN(CollectionProgressPopupView, CollectionProgressPopupController);

void CollectionProgressPopupController::OnViewLoaded() {
    for (const auto& button : {View()->_closeBtn, View()->_continueBtn})
        Keep(button->OnClick.Subscribe([this] { View()->Close(); }));
}

void CollectionProgressPopupController::OnPostLoadAssets(ResultCallback onComplete) {
    // Without a collection there is nothing to load, so loading ends here without an error.
    if (!Data() || !Data()->Collection) return onComplete({});
    View()->_titleText->SetText(Data()->Collection->Name);
    // Hands the callback on, so the popup's loading ends only when the set's view has loaded or
    // failed.
    ShowSet(*this, *View()->_container, SharedData(), std::move(onComplete));
}

}  // namespace Engine
