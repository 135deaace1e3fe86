/*
 * Builds one row per dauber and one per colour from two templates, then keeps the rows and the
 * preview in step with DauberFeature, which holds the selection. A row turns a click into an event
 * with its id, the popup controller passes the id to the feature, and UpdateDisplay injects fresh
 * data into the rows. Choosing a dauber or a colour changes just the feature's local state. The
 * choice is sent to the server when the popup's children are disposed, while a purchase is sent at
 * once.
 */
#include "game/daubers/customize_daub_popup.h"

#include "framework/ui/shown.h"
#include "game/daubers/customize_daub_popup_view.h"
#include "game/inventory/inventory_bingo_service.h"

namespace Engine {

REGISTER_SCREEN(CustomizeDaubPopup, CustomizeDaubPopupController);

PassportDauberStateName PassportDauberElementView::StateOf(const DauberModel& dauber) {
    // The selection is checked before ownership, so a dauber that is both owned and selected shows
    // as Selected.
    if (dauber.Selected) return PassportDauberStateName::Selected;
    return dauber.Owned ? PassportDauberStateName::Owned : PassportDauberStateName::Purchase;
}

void PassportDauberElementView::OnDataInjected() {
    const PassportDauberStateName current = StateOf(*Data());
    // Set the objects of all states, not just the current one: the same view gets new data in each
    // UpdateDisplay, and a row that was on sale may now be selected.
    for (const auto& state : _dauberStates) SetShown(state.Object, state.Type == current);
    _nameTxt->SetText(Data()->Name);
    _icon->SetSprite(Data()->Asset);
}

void PassportDauberColorView::OnDataInjected() {
    _selectedIcon->SetActive(Data()->Selected);
    _colorIcon->SetSprite(Data()->Asset);
}

class DauberElementController final : public BaseViewController<PassportDauberElementView, const DauberModel> {
public:
    stage::Event<int> OnSelect, OnPurchase;

private:
    void OnViewLoaded() override {
        View()->GetObject().Show();
        Keep(View()->_selectBtn->OnClick.Subscribe([this] { OnSelect.Raise(Data()->Id); }));
        Keep(View()->_buyBtn->OnClick.Subscribe([this] { OnPurchase.Raise(Data()->Id); }));
    }
};
REGISTER_SCREEN(PassportDauberElementView, DauberElementController);

class DauberColorController final : public BaseViewController<PassportDauberColorView, const DauberColorModel> {
public:
    stage::Event<int> OnClick;

private:
    void OnViewLoaded() override {
        View()->GetObject().Show();
        Keep(View()->_button->OnClick.Subscribe([this] { OnClick.Raise(Data()->Id); }));
    }
};
REGISTER_SCREEN(PassportDauberColorView, DauberColorController);

void CustomizeDaubPopupController::OnViewLoaded() {
    const auto daubers = GetFeature<DauberFeature>();
    // The controller's own OnDauberUpdated selects the dauber with this id, so a bought dauber is
    // chosen right away. The feature's event of the same name carries no id and just redraws.
    Keep(daubers->OnDauberPurchased.Subscribe([this](const DauberModel& dauber) { OnDauberUpdated(dauber.Id); }));
    Keep(daubers->OnDauberUpdated.Subscribe([this] { UpdateDisplay(); }));
    // Hide the templates, which stay in the popup beside their copies. Each copy's controller
    // shows its own object again when its view is loaded.
    View()->_dauber->GetObject().Hide();
    View()->_color->GetObject().Hide();
    _daubList = Populate<DauberElementController>(*View()->_dauber, *View()->DaubContainer, daubers->Daubers());
    for (const auto& dauber : _daubList) {
        Keep(dauber->OnSelect.Subscribe([this](int id) { OnDauberUpdated(id); }));
        Keep(dauber->OnPurchase.Subscribe([this](int id) { Purchase(id); }));
        // Prices are filled in once, here. UpdateDisplay doesn't touch them, because a dauber can
        // go from unowned to owned while the popup is open, but not back.
        if (PassportDauberElementView::StateOf(*dauber->Data()) == PassportDauberStateName::Purchase)
            GetService<InventoryBingoService>()->Display(dauber->Data()->Price, *dauber->View()->Price);
    }
    _colorList = Populate<DauberColorController>(*View()->_color, *View()->ColorContainer, daubers->Colors());
    for (const auto& color : _colorList) Keep(color->OnClick.Subscribe([this](int id) { OnColorUpdated(id); }));
    UpdateDisplay();
}

void CustomizeDaubPopupController::OnDauberUpdated(int dauberId) {
    GetFeature<DauberFeature>()->SelectDauber(dauberId);
    UpdateDisplay();
}

void CustomizeDaubPopupController::OnColorUpdated(int colorId) {
    GetFeature<DauberFeature>()->SelectColor(colorId);
    UpdateDisplay();
}

void CustomizeDaubPopupController::Purchase(int dauberId) {
    // Set the flag before the call, because PurchaseDauber can refuse at once and run the callback
    // before it returns. Set afterwards, it would stay true and the buy buttons would stay
    // disabled.
    _isPurchasing = true;
    UpdateDisplay();
    GetFeature<DauberFeature>()->PurchaseDauber(dauberId, WhileAlive([this](const Result<>&) {
        _isPurchasing = false;
        UpdateDisplay();
    }));
}

void CustomizeDaubPopupController::UpdateDisplay() {
    if (!View()) return;
    const auto daubers = GetFeature<DauberFeature>();
    const stage::Color color = daubers->GetCurrentDaubColor();
    for (std::size_t i = 0; i < _daubList.size(); ++i) {
        // Rows and models are matched by index: row i was made from entry i. This holds as long as
        // the feature keeps the order and the length of its lists while the popup is open. The row
        // gets a copy of the model, so later changes reach it with the next UpdateDisplay.
        _daubList[i]->InjectData(std::make_shared<const DauberModel>(daubers->Daubers()[i]));
        _daubList[i]->View()->UpdateColor(color);
        _daubList[i]->View()->_buyBtn->SetInteractable(!_isPurchasing);
    }
    for (std::size_t i = 0; i < _colorList.size(); ++i)
        _colorList[i]->InjectData(std::make_shared<const DauberColorModel>(daubers->Colors()[i]));
    View()->_daubIcon->SetSprite(daubers->GetCurrentDaub());
    View()->_daubIcon->SetColor(color);
    View()->_daubNumber->SetColor(DauberFeature::NumberColorOn(color));
}

void CustomizeDaubPopupController::OnChildrenDisposed() { GetFeature<DauberFeature>()->UpdateDauber(); }

}  // namespace Engine
