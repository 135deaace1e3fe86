/*
 * Switches a square between its looks, such as plain number, bonus, daub or pattern. Templates may
 * lack many of these components, so most setters test for them and several fall back to a simpler
 * look. The two `SetActive` methods keep one main look visible and remember it in
 * `_currentActiveComponent`. Fake daubs, the bingo alert and token pieces bypass them and lie on
 * top of the main look, so they must be shown and hidden separately.
 */
#include "game/room/board/square_view.h"

#include "framework/ui/shown.h"
#include "game/daubers/dauber_feature.h"
#include "stage/screen/canvas.h"

namespace Engine {

STAGE_REGISTER(SquareBaseView);

namespace {

// Makes a daub paler if `alpha` is below 1. This is for numbers that the player marks before they are called.
void SetStrength(const SquareComponentView& daub, float alpha) {
    // A daub without a canvas group keeps its full strength.
    if (auto* const mark = daub.GetObject().FindInChildren<stage::CanvasGroup>()) mark->SetAlpha(alpha);
}

}  // namespace

void SquareBaseView::OnWake() {
    if (_button) _clicks = _button->OnClick.Subscribe([this] { OnSquareClicked.Raise(); });
}

// Hides the previous look before showing the new one, which also works if both are the same. While
// `_turnedOff` is set, the new look is remembered but not shown.
void SquareBaseView::SetActive(BaseView<>& component, int number) {
    if (_currentActiveComponent) _currentActiveComponent->Hide();
    _currentActiveComponent = &component.GetObject();
    if (!_turnedOff) _currentActiveComponent->Show();
    // The view for a winning pattern covers all other looks while the card is ready for a bingo. So it needs the
    // number, too.
    if (!_bingoPatternComponentView) return;
    _bingoPatternComponentView->SetNumber(number);
    // A square whose number is 0 shows no text.
    _bingoPatternComponentView->ShowText(number != 0);
}

// Returns false and changes nothing if the template lacks the component. Callers use this to
// choose another look while the old one is still visible.
bool SquareBaseView::SetActive(const stage::Ref<SquareComponentView>& component, int number) {
    if (!component) return false;
    SetActive(*component, number);
    component->SetNumber(number);
    return true;
}

void SquareBaseView::SetDefault() { SetActive(_defaultComponent, Data()->Number); }

void SquareBaseView::SetDaub(const CardData& card) {
    if (!SetActive(_daubComponent, Data()->Number)) return;
    // An earlier fake daub may have hidden the number and made this same component pale, so both
    // are reset.
    _daubComponent->ShowText(true);
    SetStrength(*_daubComponent, 1);
    _daubComponent->SetTrigger(_daubTrigger);
    if (!_customDauberComponent) return;
    // The custom dauber replaces the daub that was just shown, as `SetActive` hides the previous
    // look. A template without `_daubComponent` never gets here, even if it has a custom dauber.
    SetActive(*_customDauberComponent, Data()->Number);
    _customDauberComponent->SetDauber(card);
}

void SquareBaseView::SetFreeDaub() {
    if (!SetActive(_freeDaubComponent, Data()->Number)) return;
    // A fake daub shows this component without making it the current look, so `SetActive` wouldn't
    // hide it.
    if (_daubComponent) _daubComponent->GetObject().Hide();
    _freeDaubComponent->SetTrigger(_daubTrigger);
}

void SquareBaseView::SetCenter() { SetActive(_centerComponent, Data()->Number); }
void SquareBaseView::SetLayer() {
    // Layers show `LayerNumber` instead of the square's number, also when they fall back to the
    // default look.
    if (!SetActive(_layerComponent, Data()->LayerNumber)) SetActive(_defaultComponent, Data()->LayerNumber);
}
void SquareBaseView::SetInstanceBingo() { SetActive(_instanceBingoComponent, Data()->Number); }

void SquareBaseView::SetBonus(std::shared_ptr<const stage::Sprite> sprite) {
    if (!Data()->Bonus) return SetDefault();
    // A template without a place for the bonus still shows the number.
    if (!SetActive(_squareBonusView, Data()->Number)) return SetDefault();
    _squareBonusView->SetBonus(Data()->Bonus->Effect, std::move(sprite));
}

void SquareBaseView::SetEmpty() {
    if (SetActive(_emptyComponent, Data()->Number)) _emptyComponent->SetTrigger(_daubTrigger);
    else SetActive(_squareRandomEmpty, Data()->Number);
}

void SquareBaseView::SetEmpty(const std::shared_ptr<const stage::Sprite>& sprite) {
    SetEmpty();
    // The sprite is meant for `_emptyComponent` only. If `SetEmpty` had to use
    // `_squareRandomEmpty`, that keeps its own image.
    if (_emptyComponent) _emptyComponent->SetSprite(sprite);
}

void SquareBaseView::SetEmpty(const std::shared_ptr<const stage::Sprite>& sprite, stage::Vector2 squareSize) {
    SetEmpty(sprite);
    if (_emptyComponent) _emptyComponent->SetSize(squareSize);
}

void SquareBaseView::SetCompoundPattern(
    const std::string& groupId, int width, int height, int xPos, int yPos, const SquareCompoundPatternView& original) {
    // The pattern view is cloned into this square on the first call and reused afterwards. Later
    // calls therefore ignore `original`.
    if (!_compoundPattern)
        _compoundPattern = original.GetObject().Clone(&GetObject()).Find<SquareCompoundPatternView>();
    SetActive(*_compoundPattern, Data()->Number);
    _compoundPattern->SetPattern(groupId, width, height, xPos, yPos);
    // The clone is added after the token piece and could cover it, so the piece is moved back to
    // the end.
    if (_tokenPiece) _tokenPiece->GetObject().SetAsLastSibling();
}

void SquareBaseView::SetRandomPattern(const std::string& groupId, int viewIndex) {
    if (!_randomPatternComponent) return SetEmpty();
    SetActive(*_randomPatternComponent, Data()->Number);
    _randomPatternComponent->SetPattern(groupId, viewIndex);
}

// Lays a pale daub over the current look, which stays visible beneath it. This is why
// `_currentActiveComponent` isn't touched, and why the same call with `false` is needed to remove
// the daub.
void SquareBaseView::SetFakeDaub(bool active, bool showText) {
    if (!_daubComponent) return;
    _daubComponent->GetObject().SetActive(active);
    SetStrength(*_daubComponent, active ? 0.45f : 1);
    _daubComponent->SetNumber(Data()->Number);
    // The text is hidden only for an active fake daub with `showText` false. Removing the fake
    // daub turns the text on again, ready for a real one.
    _daubComponent->ShowText(!active || showText);
    _daubComponent->SetTrigger(_daubTrigger);
}

void SquareBaseView::AnimateBingoAlert(bool active) {
    // The alert doesn't become the current look, so the look beneath it is still there when the
    // alert ends.
    SetShown(_bingoPatternComponentView, active);
    if (_randomPatternComponent) _randomPatternComponent->AnimateBingoAlert(active);
    if (_compoundPattern) _compoundPattern->AnimateBingoAlert(active);
}

void SquareBaseView::SetBackground(
    bool active, const std::shared_ptr<const stage::Sprite>& sprite, stage::Color color) {
    if (!_background) return;
    _background->GetObject().SetActive(active);
    _background->SetSprite(sprite);
    _background->SetColor(color);
}

void SquareBaseView::SetBurstPoint(ViewBase& burstPoint) {
    if (!_burstPointContainer) return;
    // The local values survive the change of parent, so position and scale are reset below to fit
    // the new container.
    burstPoint.GetObject().SetParent(&_burstPointContainer->GetObject(), stage::Reparent::KeepLocal);
    burstPoint.GetRect()->SetAnchoredPosition({});
    burstPoint.GetTransform().SetLocalScale({1, 1, 0});
}

void SquareBaseView::SetTokenPiece(bool isThere, const std::shared_ptr<const stage::Sprite>& picture) {
    if (!_tokenPiece) return;
    // A missing picture leaves the previous image in place instead of clearing it.
    if (isThere && picture) _tokenPiece->SetSprite(picture);
    _tokenPiece->GetObject().SetActive(isThere);
    // Keep the piece above anything that this kind of card shows on a daubed square.
    if (isThere) _tokenPiece->GetObject().SetAsLastSibling();
}

void SquareBaseView::SetCardMinigameToken(ViewBase& token) {
    if (!_cardMinigameProgressContainer) return;
    // The token takes the place of the current look but isn't remembered as such. A later
    // `SetActive` shows its own component without hiding the token.
    if (_currentActiveComponent) _currentActiveComponent->Hide();
    token.GetObject().Show();
    token.GetObject().SetParent(&_cardMinigameProgressContainer->GetObject(), stage::Reparent::KeepLocal);
    token.GetTransform().SetLocalScale({1, 1, 1});
    token.GetRect()->Stretch();
}

// The dauber's image goes to the ordinary daub alone, while its colour goes to the other daubed
// looks, too.
void SquareBaseView::SetDaubView(const std::shared_ptr<const stage::Sprite>& dauber, stage::Color color) {
    if (_daubComponent) _daubComponent->SetSprite(dauber);
    for (const auto& component : {_daubComponent, _freeDaubComponent, _centerComponent, _bingoPatternComponentView})
        if (component) component->SetColor(color);
    // Numbers follow the dauber's colour only on tinted components. The centre is left out, so its
    // text keeps its colour.
    for (const auto& component : {_daubComponent, _freeDaubComponent, _bingoPatternComponentView})
        if (component && component->IsTinted()) component->SetTextColor(DauberFeature::NumberColorOn(color));
}

void SquareBaseView::InjectTextColor(stage::Color color) {
    if (_defaultComponent) _defaultComponent->SetTextColor(color);
    if (_squareBonusView) _squareBonusView->SetTextColor(color);
}

void SquareBaseView::StartTokenAnimation() {
    if (_squareBonusView) _squareBonusView->StartTokenAnimation();
}

// Falls back to the whole square, so that effects have a starting point even if the template has
// no place for a bonus.
stage::Ref<stage::RectTransform> SquareBaseView::BonusTransform() const {
    return _squareBonusView ? _squareBonusView->GetRect() : GetRect();
}

}  // namespace Engine
