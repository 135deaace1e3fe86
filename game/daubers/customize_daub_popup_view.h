/*
 * Holds the views of the dauber popup: a row for a dauber, a row for a colour, and the popup with
 * the templates and the preview. The rows draw themselves from the model that is injected into
 * them, while their controllers and the popup's controller use the public members to subscribe to
 * buttons, set the tint and fill in prices.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_view.h"
#include "game/daubers/dauber_feature.h"
#include "game/inventory/rows/package_view.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

enum class PassportDauberStateName { Owned, Purchase, Selected };
// Boost.Describe knows just the values listed here, so a new state has to be added to both lines.
BOOST_DESCRIBE_ENUM(PassportDauberStateName, Owned, Purchase, Selected)

// An object that is visible only while the dauber is in this state.
struct PassportDauberStateData {
    stage::Ref<stage::Object> Object;
    PassportDauberStateName Type = PassportDauberStateName::Owned;
    STAGE_DESCRIBE(PassportDauberStateData, (), Object, Type)
};

class PassportDauberElementView final : public BaseView<const DauberModel> {
public:
    stage::Ref<stage::Button> _buyBtn, _selectBtn;
    // Filled by the popup's controller, and just for daubers that have to be bought when the popup
    // opens.
    stage::Ref<PackageView> Price;

    // The tint is set separately from the injected data because it comes from the selected colour,
    // which DauberModel doesn't contain.
    void UpdateColor(stage::Color color) { _icon->SetColor(color); }
    static PassportDauberStateName StateOf(const DauberModel& dauber);

private:
    void OnDataInjected() override;

    // Several entries may have the same Type; they are then shown and hidden together.
    std::vector<PassportDauberStateData> _dauberStates;
    stage::Ref<stage::Text> _nameTxt;
    stage::Ref<stage::Image> _icon;

    STAGE_DESCRIBE(PassportDauberElementView, (BaseView<const DauberModel>), _buyBtn, _selectBtn, Price, _dauberStates,
        _nameTxt, _icon)
};

class PassportDauberColorView final : public BaseView<const DauberColorModel> {
public:
    stage::Ref<stage::Button> _button;

private:
    void OnDataInjected() override;

    stage::Ref<stage::Image> _colorIcon;
    stage::Ref<stage::Object> _selectedIcon;

    STAGE_DESCRIBE(PassportDauberColorView, (BaseView<const DauberColorModel>), _button, _colorIcon, _selectedIcon)
};

class CustomizeDaubPopup final : public BasePopupView<> {
public:
    // The popup copies `_dauber` for each dauber and `_color` for each colour, and puts the copies into the containers.
    stage::Ref<PassportDauberElementView> _dauber;
    stage::Ref<stage::Object> DaubContainer;
    stage::Ref<PassportDauberColorView> _color;
    stage::Ref<stage::Object> ColorContainer;
    // A preview of the chosen daub.
    stage::Ref<stage::Image> _daubIcon;
    // Its colour is derived from the daub's colour, so that the number stays readable on it.
    stage::Ref<stage::Text> _daubNumber;

    STAGE_DESCRIBE(
        CustomizeDaubPopup, (BasePopupView<>), _dauber, DaubContainer, _color, ColorContainer, _daubIcon, _daubNumber)
};

}  // namespace Engine
