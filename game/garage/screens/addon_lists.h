// Parts to choose from, in a popup or beside the car, and a note on what became of old ones. They wait for an event
// that needs them: until then no template has them.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "framework/engine.h"
#include "framework/ui/popups/popup_view.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/extended_button.h"
#include "stage/screen/text.h"

namespace Engine {

class CarAddonButtonView;

class CarAddonSelectPopupView : public BasePopupView<> {
public:
    void Init();
    virtual void AddAddonButton(CarAddonButtonView& button);

private:
    stage::Ref<ExtendedButton> _closeBtn;
    stage::Ref<stage::RectTransform> _addonsContainer;
    stage::Subscription _close;
    STAGE_DESCRIBE(CarAddonSelectPopupView, (BasePopupView<>), _closeBtn, _addonsContainer)
};

class FloatingAddonSelectorView : public BaseView<> {
public:
    // Moves into the container, and points at the target.
    void Init(stage::RectTransform& container, const stage::RectTransform& target, std::function<void()> onClose);
    virtual void AddAddonButton(CarAddonButtonView& button);

private:
    stage::Ref<ExtendedButton> _closeBtn;
    stage::Ref<stage::RectTransform> _pointer, _addonsContainer;
    stage::Subscription _close;
    STAGE_DESCRIBE(FloatingAddonSelectorView, (BaseView<>), _closeBtn, _pointer, _addonsContainer)
};

// For whoever had parts before there were gems for them.
class CarPartsConvertBulletinSubview final : public SubView<> {
public:
    void Init(int carParts, std::int64_t carBucks);

private:
    stage::Ref<stage::Text> _carPartsText, _carBucksText;
    // Before both numbers.
    std::string _textPrefix;
    stage::Ref<ExtendedButton> _closeButton;
    stage::Ref<PopupViewBase> _bulletinPopup;
    stage::Subscription _close;
    STAGE_DESCRIBE(CarPartsConvertBulletinSubview, (SubView<>), _carPartsText, _carBucksText, _textPrefix, _closeButton,
                   _bulletinPopup)
};

class CarPartsConvertBulletinSubviewController final : public BaseViewController<CarPartsConvertBulletinSubview> {
    void OnViewLoaded() override;
};

}  // namespace Engine
