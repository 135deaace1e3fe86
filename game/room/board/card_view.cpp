/*
 * Drives one bingo card's button, chest, collectible badges, cooldown and win banner by switching
 * template parts that may be absent. SetBingoButton comes first, since it reads the button's text
 * from the label that SetButtonBeside and the cooldown methods later overwrite. That text passes
 * through _title and ShowTitle, which fits it to the button's place, while ShowFace picks the
 * button's image by _hasCollectible. The chest and cooldown clips share a single player, so a new
 * clip replaces the one before it. AnimateCollectible reads Data(), so the card needs its data by
 * then.
 */
#include "game/room/board/card_view.h"

#include <cmath>

#include "framework/core/utilities.h"
#include "framework/logs/debugger.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "stage/system/text.h"

namespace Engine {

STAGE_REGISTER(BingoAnimationView);
STAGE_REGISTER(CardBaseView);

namespace {

constexpr float ChestLandsAfter = 0.5f;  // seconds

// Writes letters one below the other. Numbers stay as they are.
std::string OneBelowTheOther(const std::string& text) {
    std::string letters;
    for (const char c : stage::ToUpper(text)) {
        // Bytes of the form 10xxxxxx continue a UTF-8 letter, and a line break before one would
        // split that letter. "Go" becomes G, line break, O, while "12" gets no break, so a
        // countdown stays on one line.
        const bool beginsLetter = (static_cast<unsigned char>(c) & 0xC0) != 0x80;
        if (beginsLetter && !letters.empty() && !std::isdigit(static_cast<unsigned char>(c))) letters += '\n';
        letters += c;
    }
    return letters;
}

// Adds a badge in a single colour. If `picture` is null, the badge keeps its own image.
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

void PlaceAtEnd(stage::RectTransform& rect, bool isAtRight) {
    // The position is read before the anchors change, and only its distance from the edge is kept.
    // An x of 20 or -20 becomes -20 at the right and 20 at the left, so repeated calls give the
    // same result.
    const stage::Vector2 anchor{isAtRight ? 1.0f : 0.0f, rect.AnchorMin().y}, place = rect.AnchoredPosition();
    rect.SetAnchors(anchor, anchor);
    rect.SetAnchoredPosition({isAtRight ? -std::abs(place.x) : std::abs(place.x), place.y});
}

}  // namespace

void BingoAnimationView::SetBingo(int bingoPlace) {
    if (_bingoUpperScriptValue) _bingoUpperScriptValue->SetText(DisplayWithSuffix(bingoPlace));
    if (!_quibbBingo || _quibbBingoSprites.empty()) return;
    // The clamp to 1 comes before the cast, because a negative index would turn into a huge
    // unsigned one. With three images, place 1 gives index 0, and place 7 gives 6, which is cut to
    // 2.
    const auto index = static_cast<std::size_t>(std::max(bingoPlace, 1) - 1);
    _quibbBingo->SetSprite(_quibbBingoSprites[std::min(index, _quibbBingoSprites.size() - 1)]);
}

void BingoAnimationView::SetCardMinigameReward(ViewBase& reward) {
    if (_cardMinigameRewardContainer)
        reward.GetObject().SetParent(&_cardMinigameRewardContainer->GetObject(), stage::Reparent::KeepLocal);
}

void CardBaseView::SetBingoButton(bool showBingoButton) {
    // Stores the label's present text as the one that SetCoolDown restores later, so the label
    // must still hold its plain text here, without a countdown or added line breaks.
    if (_buttonChestTitle) _title = _bingoButtonText = _buttonChestTitle->GetText();
    ShowTitle();
    SetShown(_bingoChestButton, showBingoButton);
    if (_bingoChestButton) _clicks = _bingoChestButton->OnClick.Subscribe([this] { OnBingoClicked.Raise(); });
}

void CardBaseView::SetCustomBingoButtonSprite(const std::shared_ptr<const stage::Sprite>& normalButton,
    const std::shared_ptr<const stage::Sprite>& collectibleButton) {
    if (!normalButton) return;
    // Keeps just the pair that is being replaced, for RevertCustomBingoButtonSprites. A null
    // collectibleButton is accepted: ShowFace then falls back to the normal image.
    _originalBingoButton = std::exchange(_chestButtonFace, normalButton);
    _originalBingoCollectibleButton = std::exchange(_collectibleButtonFace, collectibleButton);
    ShowFace();
}

void CardBaseView::RevertCustomBingoButtonSprites() {
    // Goes through the same swap with the kept pair. If no pair has been replaced yet, the kept
    // normal image is null and nothing changes.
    const auto normal = _originalBingoButton, collectible = _originalBingoCollectibleButton;
    SetCustomBingoButtonSprite(normal, collectible);
}

void CardBaseView::ShowFace() {
    const auto& face = _hasCollectible && _collectibleButtonFace ? _collectibleButtonFace : _chestButtonFace;
    if (_bingoChestButtonImage && face) _bingoChestButtonImage->SetSprite(face);
}

void CardBaseView::ActivateCardButton(ShuffleButtonState state) {
    const bool isChoosing = state == ShuffleButtonState::StartChoosing;
    SetShown(_cardButton, isChoosing);
    if (isChoosing) SetSilhouetteShown(true);
}

void CardBaseView::SetButtonBeside(bool isBeside) {
    const auto& place = isBeside ? _buttonBeside : _buttonBelow;
    // Leaves before anything changes, so that _isButtonBeside keeps matching the button's real
    // parent. _buttonBeside may be null as long as the button goes below.
    if (!_button || !_buttonBelow || !place) return;
    _isButtonBeside = isBeside;
    _buttonBelow->GetObject().SetActive(!isBeside);
    SetShown(_buttonBeside, isBeside);
    _button->GetObject().SetParent(&place->GetObject(), stage::Reparent::KeepLocal);
    _button->Stretch();
    ShowTitle();
}

void CardBaseView::ShowTitle() {
    // _title itself is stored without these added line breaks, so the text can be laid out again
    // whenever the button moves.
    if (_buttonChestTitle) _buttonChestTitle->SetText(_isButtonBeside ? OneBelowTheOther(_title) : _title);
}

void CardBaseView::SetTitle(const std::string& text, stage::Color color) {
    _title = text;
    ShowTitle();
    if (_buttonChestTitle) _buttonChestTitle->SetColor(color);
}

// The cover doesn't depend on showBingoButton, but everything after it does. The end of a cooldown
// brings back the text stored by SetBingoButton, in white. The start shows the number in its own
// colour, which SetCoolDownTimer leaves alone while it counts.
void CardBaseView::SetCoolDown(bool isCooldown, bool showBingoButton, int cooldownTimer) {
    SetShown(_coolDownBg, isCooldown);
    if (!showBingoButton) return;
    if (_bingoChestButton) _bingoChestButton->SetInteractable(!isCooldown);
    SetSilhouetteShown(!isCooldown);
    if (!isCooldown) return SetTitle(_bingoButtonText, {1, 1, 1, 1});
    SetTitle(std::to_string(cooldownTimer), _cooldownButtonColor);
    Play(_cooldownTimerClip);
}

void CardBaseView::SetCoolDownTimer(float tick) {
    // Rounds to the nearest whole second: 2.6 shows 3 and 0.4 shows 0. A tick below zero also
    // shows 0.
    _title = std::to_string(std::lrint(std::max(tick, 0.0f)));
    ShowTitle();
}

void CardBaseView::DeactivateButtons() {
    if (_bingoChestButton) {
        _bingoChestButton->SetInteractable(false);
        if (const auto& graphic = _bingoChestButton->TargetGraphic()) graphic->SetColor(_disabledBingoBtnColor);
    }
    if (_buttonChestTitle) _buttonChestTitle->SetColor(_disabledBingoBtnColor);
    SetSilhouetteShown(false);
}

void CardBaseView::BlockCard(bool isBlocked) {
    SetShown(_blockedBg, isBlocked);
    // The chest and the button are hidden for either value, so unblocking takes away the cover
    // only.
    SetShown(_chestContainer, false);
    SetShown(_bingoChestButton, false);
}

BingoAnimationView* CardBaseView::SetBingo(int bingoPlace, bool showBingoButton) {
    SetShown(_chestContainer, false);
    if (showBingoButton) SetShown(_bingoChestButton, false);
    // Raised before the template is checked, so that a card without a banner still gets its alert.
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

void CardBaseView::SetChestAtRight(bool isAtRight) {
    // The chest container and the stocking prize need a RectTransform, since the result of GetRect
    // is used unchecked.
    if (_chestContainer) PlaceAtEnd(*_chestContainer->GetRect(), isAtRight);
    if (_silhouetteContent) PlaceAtEnd(*_silhouetteContent, !isAtRight);
    if (_stockingPrize) PlaceAtEnd(*_stockingPrize->GetRect(), !isAtRight);
}

void CardBaseView::AnimateChest(const std::shared_ptr<const stage::Sprite>& chest) {
    if (_chest) {
        _chest->GetObject().Show();
        _chest->SetSprite(chest);
    }
    if (!_chestAppear) return;
    Play(_chestLandsClip);
    GetSoundService()->LoadAndPlaySound("sfx_chest_land", ChestLandsAfter);
}

void CardBaseView::AnimateChestIdle() { Play(_chestIdleClip); }

stage::Ref<stage::RectTransform> CardBaseView::CollectibleAnimTarget() const {
    return _silhouetteContent ? _silhouetteContent : GetRect();
}

void CardBaseView::AnimateCollectible(
    const stage::Template& badge, const std::shared_ptr<const stage::Sprite>& picture, int collectibleId) {
    AnimateBigShake();
    // This test comes first, so a card that meets both conditions is treated as a stocking card
    // and shows a badge only for ids in its own set. The shake above happens in any case.
    if (Data()->HasStockingCard()) {
        if (!Data()->StackingCollectibles().contains(collectibleId)) return;
        ShowCollectible(badge, picture);
        SetShown(_stockingPrize, true);
    } else if (Data()->HasRoomCollectible()) {
        ShowCollectible(badge, picture);
    }
}

void CardBaseView::ShowCollectible(const stage::Template& badge, const std::shared_ptr<const stage::Sprite>& picture) {
    if (_silhouetteContent) AddSilhouette(badge, picture, *_silhouetteContent, _silhouetteScale, _silhouetteColor);
    // A card with several collectibles shows a bag, which needs no disc behind it.
    SetShown(_silhouetteDisc, !Data()->HasStockingCard());
    // Must be set before ShowFace, which chooses the image by this flag.
    _hasCollectible = true;
    ShowFace();
}

void CardBaseView::SetSilhouetteShown(bool isWhole) {
    constexpr float Pale = 0.5f;
    if (_silhouetteGroup) _silhouetteGroup->SetAlpha(isWhole ? 1 : Pale);
}

const std::vector<stage::Ref<SquareBaseView>>& CardBaseView::SquareViews() const {
    // The list is filled on first use and then kept, so squares that join the card later aren't in
    // it. While it is empty, each call searches again.
    if (_squareViews.empty())
        for (SquareBaseView* const square : GetObject().FindAllInChildren<SquareBaseView>())
            _squareViews.emplace_back(square);
    return _squareViews;
}

stage::Ref<stage::RectTransform> CardBaseView::GetCenterSquareRect() const {
    // With 25 squares, 25 / 2 gives index 12: the third square of the third column if each column
    // has five.
    if (const auto& squares = SquareViews(); !squares.empty()) return squares[squares.size() / 2]->GetRect();
    Debugger::LogError("[View][Card] There is not enough squares on a card");
    return {};
}

}  // namespace Engine

namespace stage {

STAGE_COMPILE(Engine::CardBaseView);

}  // namespace stage
