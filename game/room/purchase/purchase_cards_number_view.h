#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "stage/motion/animator.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

class PurchaseCardsNumberView final : public BaseView<> {
public:
    const stage::Ref<ExtendedButton>& BuyButton() const { return _buyButton; }

    // A disabled button shows a lock.
    void EnableButton(bool enabled);
    void SetCardNumber(int number);
    void SetPrice(bool isCredit, int price, int discountedPrice);
    // `tier` is the stake, counted from 0. A higher stake has a fancier button.
    void SetButtonImage(int tier);
    void SetCollectibles(int number);
    void ShowChest(int tier);
    // Shows one kind of token that can be won on the squares of these cards. `place` is its index in the row of tokens.
    // If `amount` is 0, that place stays empty.
    void SetTokens(std::size_t place, const std::shared_ptr<const stage::Sprite>& picture, int amount);
    // Shows how many lanterns, the tokens of a race, can be won with bingos. If `picture` is null, nothing is shown. If
    // `amount` is 0, only the picture is shown.
    void SetLanterns(const std::shared_ptr<const stage::Sprite>& picture, int amount);
    void Move();
    // Shows sparks around the button, because the player has raised the stake.
    void Sparkle();
    // Hides everything but the image of the cards.
    void PrepareFlight();

    // Buttons for fewer cards than this don't show a chest.
    int GuaranteedChestCardsNumber = 4;
    // Seconds.
    float BlockBuyButtonBeforeRoomRotation = 3;
    // Seconds.
    float ChangeTierForwardDelay = 0, ChangeTierBackwardDelay = 0;
    float WaitAnimationDelay = 8, WaitAnimationDelayPerNumber = 0;

private:
    struct PurchaseCardToken {
        stage::Ref<stage::Image> _image;
        stage::Ref<stage::Text> _text;
        // The words "up to": the player can also win fewer tokens than this.
        stage::Ref<stage::Object> _maxlabel;
        void Show(const std::shared_ptr<const stage::Sprite>& picture, int amount) const;
        STAGE_DESCRIBE(PurchaseCardToken, (), _image, _text, _maxlabel)
    };

    stage::Ref<ExtendedButton> _buyButton;
    // The icons of everything that can be won with the cards.
    stage::Ref<stage::Object> _extras;
    stage::Ref<stage::Object> _lockIcon;
    std::vector<stage::Ref<stage::Object>> _cardsIcons;
    stage::Ref<stage::Text> _cardsCount, _priceCoinsText, _priceCreditsText, _oldPriceText;
    stage::Ref<stage::Object> _coinsPriceContent, _creditsPriceContent, _freeContent;
    stage::Color _discountPriceColor{1, 0.92156863f, 0.015686275f, 1};
    // The rim around the button. It is hidden at the lowest stake, and `_buttonImages` contains an image of it for each
    // higher one.
    stage::Ref<stage::Image> _rim;
    std::vector<std::shared_ptr<const stage::Sprite>> _buttonImages;
    stage::Ref<stage::Object> _puzzleIcon;
    stage::Ref<stage::Text> _puzzlesNumber;
    std::vector<PurchaseCardToken> _tokens;
    PurchaseCardToken _lanterns;
    std::vector<stage::Ref<stage::Object>> _chests;
    stage::Ref<stage::Animator> _animator;
    std::string _changeTierAnim;
    stage::Ref<stage::Object> _particles;

    STAGE_DESCRIBE(PurchaseCardsNumberView, (BaseView<>), GuaranteedChestCardsNumber, BlockBuyButtonBeforeRoomRotation,
        ChangeTierForwardDelay, ChangeTierBackwardDelay, WaitAnimationDelay, WaitAnimationDelayPerNumber, _buyButton,
        _extras, _lockIcon, _cardsIcons, _cardsCount, _priceCoinsText, _priceCreditsText, _oldPriceText,
        _coinsPriceContent, _creditsPriceContent, _freeContent, _discountPriceColor, _rim, _buttonImages, _puzzleIcon,
        _puzzlesNumber, _tokens, _lanterns, _chests, _animator, _changeTierAnim, _particles)
};

}  // namespace Engine
