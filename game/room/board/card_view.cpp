#include "game/room/board/card_view.h"

#include <cmath>

#include "framework/core/utilities.h"
#include "framework/logs/debugger.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "stage/screen/effects.h"
#include "stage/system/text.h"

namespace Engine {

STAGE_REGISTER(BingoAnimationView);
STAGE_REGISTER(CardBaseView);

namespace {

constexpr float ChestLandsAfter = 0.5f;  // seconds

// "B", below it "I", and so on. Numbers stay as they are.
std::string OneBelowTheOther(const std::string& text) {
    std::string letters;
    for (const char c : stage::ToUpper(text)) {
        const bool beginsLetter = (static_cast<unsigned char>(c) & 0xC0) != 0x80;
        if (beginsLetter && !letters.empty() && !std::isdigit(static_cast<unsigned char>(c))) letters += '\n';
        letters += c;
    }
    return letters;
}

// Without a picture of its own the badge keeps the one that it has.
stage::Object& AddSilhouette(const stage::Template& badge, const std::shared_ptr<const stage::Sprite>& picture,
                             const stage::RectTransform& parent, float scale, stage::Color color) {
    stage::Object& copy = badge.Instantiate(&parent.GetObject());
    copy.GetTransform().SetLocalScale({scale, scale, scale});
    if (auto* const rect = copy.GetRect()) rect->SetAnchoredPosition({});
    for (auto* image : copy.FindAllInChildren<stage::Image>()) {
        image->SetColor(color);
        if (picture) image->SetSprite(picture);
    }
    return copy;
}

}  // namespace

void BingoAnimationView::SetBingo(int bingoPlace) {
    if (_bingoUpperScriptValue) _bingoUpperScriptValue->SetText(DisplayWithSuffix(bingoPlace));
    if (!_quibbBingo || _quibbBingoSprites.empty()) return;
    const auto index = static_cast<std::size_t>(std::max(bingoPlace, 1) - 1);
    _quibbBingo->SetSprite(_quibbBingoSprites[std::min(index, _quibbBingoSprites.size() - 1)]);
}

void BingoAnimationView::SetCardMinigameReward(ViewBase& reward) {
    if (_cardMinigameRewardContainer)
        reward.GetObject().SetParent(&_cardMinigameRewardContainer->GetObject(), stage::Reparent::KeepLocal);
}

void CardBaseView::SetBingoButton(bool showBingoButton) {
    _showBingoButton = showBingoButton;
    const bool hasCollectible = Data()->HasRoomCollectible() || Data()->HasStockingCard();
    _bingoButtonTitle = hasCollectible && _buttonCollectibleTitle ? _buttonCollectibleTitle : _buttonChestTitle;
    SetShown(_bingoCollectibleButton, false);
    _activeBingoButton = _bingoChestButton;
    if (_bingoButtonTitle) _title = _bingoButtonText = _bingoButtonTitle->GetText();
    ShowTitle();
    SetShown(_activeBingoButton, showBingoButton);
    for (const auto& button : {_bingoChestButton, _bingoCollectibleButton})
        if (button) _clicks += button->OnClick.Subscribe([this] { OnBingoClicked.Raise(); });
}

void CardBaseView::SetCustomBingoButtonSprite(const std::shared_ptr<const stage::Sprite>& normalButton,
                                              const std::shared_ptr<const stage::Sprite>& collectibleButton) {
    if (!normalButton) return;
    const auto replace = [](const stage::Ref<stage::Image>& image, auto& original, const auto& sprite) {
        if (!image) return;
        original = image->GetSprite();
        image->SetSprite(sprite);
    };
    replace(_bingoChestButtonImage, _originalBingoButton, normalButton);
    replace(_bingoCollectibleButtonImage, _originalBingoCollectibleButton, collectibleButton);
}

void CardBaseView::RevertCustomBingoButtonSprites() {
    const auto normal = _originalBingoButton, collectible = _originalBingoCollectibleButton;
    SetCustomBingoButtonSprite(normal, collectible);
}

void CardBaseView::ActivateCardButton(ShuffleButtonState state) {
    const bool isChoosing = state == ShuffleButtonState::StartChoosing;
    if (_cardButton) _cardButton->GetObject().SetActive(isChoosing);
    if (isChoosing) SetSilhouetteAlpha(_collectibleButtonSilhouette.ButtonActiveAlpha);
}

void CardBaseView::SetButtonBeside(bool isBeside) {
    const auto& place = isBeside ? _buttonBeside : _buttonBelow;
    if (!_button || !_buttonBelow || !place) return;
    _isButtonBeside = isBeside;
    _buttonBelow->GetObject().SetActive(!isBeside);
    if (_buttonBeside) _buttonBeside->GetObject().SetActive(isBeside);
    _button->GetObject().SetParent(&place->GetObject(), stage::Reparent::KeepLocal);
    _button->Stretch();
    ShowTitle();
}

void CardBaseView::ShowTitle() {
    if (_bingoButtonTitle) _bingoButtonTitle->SetText(_isButtonBeside ? OneBelowTheOther(_title) : _title);
}

void CardBaseView::SetTitle(const std::string& text, stage::Color color) {
    _title = text;
    ShowTitle();
    if (_bingoButtonTitle) _bingoButtonTitle->SetColor(color);
}

void CardBaseView::SetCoolDown(bool isCooldown, bool showBingoButton, int cooldownTimer) {
    SetShown(_coolDownBg, isCooldown);
    if (!showBingoButton) return;
    if (_activeBingoButton) _activeBingoButton->SetInteractable(!isCooldown);
    const auto& silhouette = _collectibleButtonSilhouette;
    SetSilhouetteAlpha(isCooldown ? silhouette.ButtonCooldownAlpha : silhouette.ButtonActiveAlpha);
    if (!isCooldown) return SetTitle(_bingoButtonText, {1, 1, 1, 1});
    SetTitle(std::to_string(cooldownTimer), _cooldownButtonColor);
    Play(_cooldownTimerClip);
}

void CardBaseView::SetCoolDownTimer(float tick) {
    // Half to even, as the processor rounds.
    _title = std::to_string(std::lrint(std::max(tick, 0.0f)));
    ShowTitle();
}

void CardBaseView::DeactivateButtons() {
    if (_activeBingoButton) {
        _activeBingoButton->SetInteractable(false);
        if (const auto& graphic = _activeBingoButton->TargetGraphic()) graphic->SetColor(_disabledBingoBtnColor);
    }
    if (_bingoButtonTitle) _bingoButtonTitle->SetColor(_disabledBingoBtnColor);
    SetSilhouetteAlpha(_collectibleButtonSilhouette.ButtonDisabledAlpha);
}

void CardBaseView::BlockCard(bool isBlocked) {
    SetShown(_blockedBg, isBlocked);
    SetShown(_chestContainer, false);
    SetShown(_activeBingoButton, false);
}

BingoAnimationView* CardBaseView::SetBingo(int bingoPlace, bool showBingoButton) {
    SetShown(_chestContainer, false);
    if (showBingoButton) SetShown(_activeBingoButton, false);
    _bingoAnimAlert.Raise();
    if (!_bingoAnimationPrefab) return nullptr;
    auto* const banner = _bingoAnimationPrefab->Instantiate(&GetObject()).Find<BingoAnimationView>();
    if (banner) banner->SetBingo(bingoPlace);
    return banner;
}

void CardBaseView::Shake(const std::string& trigger) {
    if (_contentAnimator) _contentAnimator->SetTrigger(trigger);
}

void CardBaseView::Play(const std::shared_ptr<const stage::AnimationClip>& clip) {
    if (!_chestAppear || !clip) return;
    _chestAppear->Stop();
    _chestAppear->SetClip(clip);
    _chestAppear->Play();
}

void CardBaseView::AnimateChest(bool left, const std::shared_ptr<const stage::Sprite>& chest) {
    _leftChest = left;
    if (_chest) {
        _chest->GetObject().Show();
        _chest->SetSprite(chest);
    }
    if (!_chestAppear) return;
    Play(left ? _chestLeftClip : _chestRightClip);
    GetSoundService()->LoadAndPlaySound("sfx_chest_land", ChestLandsAfter);
}

void CardBaseView::AnimateChestIdle() { Play(_leftChest ? _chestLeftIdleClip : _chestRightIdleClip); }

stage::Ref<stage::RectTransform> CardBaseView::CollectibleAnimTarget() const {
    if (_silhouetteContent) return _silhouetteContent;
    const auto& silhouette = _collectibleButtonSilhouette;
    return silhouette.UseButton && silhouette.Parent ? silhouette.Parent : GetRect();
}

void CardBaseView::AnimateCollectible(const stage::Template& badge, const std::shared_ptr<const stage::Sprite>& picture,
                                      int collectibleId) {
    AnimateBigShake();
    if (Data()->HasStockingCard()) {
        if (!Data()->StackingCollectibles().contains(collectibleId)) return;
        ShowCollectible(badge, picture);
        if (!_collectibleButtonSilhouette.UseButton) SetShown(_stockingPrize, true);
    } else if (Data()->HasRoomCollectible()) {
        ShowCollectible(badge, picture);
    }
}

void CardBaseView::ShowCollectible(const stage::Template& badge, const std::shared_ptr<const stage::Sprite>& picture) {
    if (_silhouetteContent) AddSilhouette(badge, picture, *_silhouetteContent, _silhouetteScale, _silhouetteColor);
    if (_collectibleButtonSilhouette.UseButton) ShowSilhouetteOnButton(badge, picture);
    if (!_activeBingoButton || !_bingoCollectibleButton) return;
    SetShown(_activeBingoButton, false);
    _activeBingoButton = _bingoCollectibleButton;
    SetShown(_activeBingoButton, _showBingoButton);
}

void CardBaseView::ShowSilhouetteOnButton(const stage::Template& badge,
                                          const std::shared_ptr<const stage::Sprite>& picture) {
    const auto& look = _collectibleButtonSilhouette;
    const auto parent = look.Parent ? look.Parent : _silhouetteContent ? _silhouetteContent : GetRect();
    stage::Object& silhouette = AddSilhouette(badge, picture, *parent, look.Scale, look.SilhouetteColor);
    const auto* image = silhouette.FindInChildren<stage::Image>();
    if (!image) return;
    const auto surround = [](stage::Shadow& effect, stage::Color color, stage::Vector2 distance) {
        effect.SetColor(color);
        effect.SetDistance(distance);
    };
    surround(image->GetObject().Add<stage::Shadow>(), look.ShadowColor, look.ShadowDistance);
    surround(image->GetObject().Add<stage::Outline>(), look.OutlineColor, look.OutlineDistance);
}

void CardBaseView::SetSilhouetteAlpha(float alpha) {
    if (const auto& group = _collectibleButtonSilhouette.SilhouetteCanvasGroup) group->SetAlpha(alpha);
}

stage::Ref<stage::RectTransform> CardBaseView::GetCenterSquareRect() const {
    if (!_squareViews.empty()) return _squareViews[_squareViews.size() / 2]->GetRect();
    Debugger::LogError("[View][Card] There is not enough squares on a card");
    return {};
}

}  // namespace Engine

namespace stage {

STAGE_COMPILE(Engine::CardBaseView);

}  // namespace stage
