// Two lists of the parts that fit an empty slot of the car: one beside the car, and a popup for portrait screens. Also
// the bulletin that tells players that their old parts were exchanged for gems.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/extended_button.h"
#include "stage/screen/text.h"

namespace Engine {

class CarAddonButtonView;

class CarAddonSelectPopupView : public BasePopupView<> {
public:
    // Adds a button for a part. Pressing it also closes the popup.
    virtual void AddAddonButton(CarAddonButtonView& button);

private:
    stage::Ref<stage::RectTransform> _addonsContainer;
    stage::Subscriptions _choices;
    STAGE_DESCRIBE(CarAddonSelectPopupView, (BasePopupView<>), _addonsContainer)
};

class CarAddonSelectPopupController final : public BasePopupController<CarAddonSelectPopupView> {
public:
    using Fill = std::function<void(CarAddonSelectPopupView&)>;

    std::string DefaultAssetName() const override { return "CarAddonSelectPopup"; }
    void Init(Fill fill) { _fill = std::move(fill); }

private:
    void OnViewLoaded() override { _fill(*View()); }

    Fill _fill;
};

class FloatingAddonSelectorView : public BaseView<> {
public:
    // Moves the list into the container, and points its arrow at the target.
    void Init(stage::RectTransform& container, const stage::RectTransform& target, std::function<void()> onClose);
    // Adds a button for a part. Pressing it also closes the list.
    virtual void AddAddonButton(CarAddonButtonView& button);

private:
    stage::Ref<ExtendedButton> _closeBtn;
    stage::Ref<stage::RectTransform> _pointer, _addonsContainer;
    std::function<void()> _onClose;
    stage::Subscriptions _clicks;
    STAGE_DESCRIBE(FloatingAddonSelectorView, (BaseView<>), _closeBtn, _pointer, _addonsContainer)
};

// A bulletin for players whose old parts were exchanged for gems.
class CarPartsConvertBulletinSubview final : public SubView<> {
public:
    void Init(int carParts, std::int64_t carBucks);

private:
    stage::Ref<stage::Text> _carPartsText, _carBucksText;
    // The text in front of the number of parts and of the number of gems, such as "×".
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
