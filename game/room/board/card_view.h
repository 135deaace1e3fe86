// The view of a bingo card: its squares, its bingo button, and what covers the card when it has won, is on cooldown or
// is locked.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/ui/widgets/extended_button.h"
#include "game/room/board/square_view.h"
#include "stage/assets/template.h"
#include "stage/screen/canvas.h"

namespace Engine {

// Whether the player begins to choose a card to shuffle, cancels the choice, or has chosen a card.
enum class ShuffleButtonState { StartChoosing, StopChoosing, Use };
BOOST_DESCRIBE_ENUM(ShuffleButtonState, StartChoosing, StopChoosing, Use)

// The banner of a card that has won.
class BingoAnimationView final : public BaseView<> {
public:
    void SetBingo(int bingoPlace);
    void SetCardMinigameReward(ViewBase& reward);

private:
    stage::Ref<stage::Text> _bingoUpperScriptValue;
    stage::Ref<stage::Image> _quibbBingo;
    // The images for first place, second place and so on. The last image is also used for all places after that.
    std::vector<std::shared_ptr<const stage::Sprite>> _quibbBingoSprites;
    stage::Ref<stage::RectTransform> _cardMinigameRewardContainer;

    STAGE_DESCRIBE(BingoAnimationView, (BaseView<>), _bingoUpperScriptValue, _quibbBingo, _quibbBingoSprites,
        _cardMinigameRewardContainer)
};

class CardBaseView : public BaseView<CardData> {
public:
    // False while the card is scrolled out of view.
    bool IsVisible = true;

    // Sets up the bingo button. Rooms that claim bingos for the player don't call this.
    void SetBingoButton(bool showBingoButton);
    // Puts the button below the squares, or beside them with its letters one below the other.
    void SetButtonBeside(bool isBeside);
    stage::Event<> OnBingoClicked;
    const stage::Ref<ExtendedButton>& BingoButton() const { return _bingoChestButton; }

    // Replaces the button's images for a race. The second one is for cards with a collectible.
    void SetCustomBingoButtonSprite(const std::shared_ptr<const stage::Sprite>& normalButton,
        const std::shared_ptr<const stage::Sprite>& collectibleButton);
    void RevertCustomBingoButtonSprites();

    // Makes the whole card a button while the player chooses a card.
    void ActivateCardButton(ShuffleButtonState state);
    const stage::Ref<stage::Button>& CardButton() const { return _cardButton; }

    void SetCoolDown(bool isCooldown, bool showBingoButton, int cooldownTimer);
    // `tick` is in seconds.
    void SetCoolDownTimer(float tick);
    void DeactivateButtons();
    void BlockCard(bool isBlocked);
    // Returns the banner, which the card owns. Null if the template has none.
    BingoAnimationView* SetBingo(int bingoPlace, bool showBingoButton);
    void AnimateBingoReady() { _bingoPatternReady.Raise(); }
    void AnimateSmallShake() { Shake(_shakeSmallTrigger); }
    void AnimateBigShake() { Shake(_shakeBigTrigger); }

    // Puts the chest at one end of the bingo button, and anything else that the card can win at the other.
    void SetChestAtRight(bool isAtRight);
    void AnimateChest(const std::shared_ptr<const stage::Sprite>& chest);
    void AnimateChestIdle();

    // The place where a collectible lands. AnimateCollectible then shows it there.
    stage::Ref<stage::RectTransform> CollectibleAnimTarget() const;
    void AnimateCollectible(
        const stage::Template& badge, const std::shared_ptr<const stage::Sprite>& picture, int collectibleId);

    // The middle of the card, where effects begin if no square has triggered them.
    stage::Ref<stage::RectTransform> GetCenterSquareRect() const;

    // The card's squares, column by column.
    const std::vector<stage::Ref<SquareBaseView>>& SquareViews() const;
    float BingoAnimationDelay() const { return _bingoAnimationDelay; }
    float BingoAlertDelayPerSquare() const { return _bingoAlertDelayPerSquare; }
    const stage::Ref<stage::ClipPlayer>& BingoButtonAlertAnim() const { return _bingoButtonAlertAnim; }
    const std::shared_ptr<const SquareSpritesPerNeighboursConfig>& SpritesPerNeighbours() const {
        return _squareSpritesPerNeighbours;
    }
    const std::shared_ptr<const stage::Template>& XPatternAlert() const { return _xPatternAlert; }
    const stage::Ref<stage::RectTransform>& XPatternAlertParent() const { return _xPatternAlertParent; }

private:
    void Shake(const std::string& trigger);
    void Play(const std::shared_ptr<const stage::AnimationClip>& clip);
    void ShowCollectible(const stage::Template& badge, const std::shared_ptr<const stage::Sprite>& picture);
    void ShowFace();
    // Shows the collectibles on the button, or makes them pale while the button is disabled.
    void SetSilhouetteShown(bool isWhole);
    void ShowTitle();
    void SetTitle(const std::string& text, stage::Color color);

    stage::Ref<ExtendedButton> _bingoChestButton;
    // The button's images: for a plain card, and for a card that has received its collectible.
    stage::Ref<stage::Image> _bingoChestButtonImage;
    std::shared_ptr<const stage::Sprite> _chestButtonFace, _collectibleButtonFace;
    // The button, and its two possible places.
    stage::Ref<stage::RectTransform> _button, _buttonBelow, _buttonBeside;
    stage::Ref<stage::Object> _chestContainer;
    stage::Ref<stage::Image> _chest;
    stage::Ref<stage::Text> _buttonChestTitle;
    stage::Ref<stage::Button> _cardButton;
    std::shared_ptr<const stage::Template> _bingoAnimationPrefab;
    float _bingoAnimationDelay = 0;
    stage::Ref<stage::Object> _coolDownBg, _blockedBg;
    stage::Color _cooldownButtonColor{1, 1, 1, 1};
    stage::Color _disabledBingoBtnColor{1, 1, 1, 0.5f};
    stage::Ref<stage::ClipPlayer> _chestAppear;
    stage::Ref<stage::Animator> _contentAnimator;
    std::string _shakeSmallTrigger, _shakeBigTrigger;
    std::shared_ptr<const stage::AnimationClip> _chestLandsClip, _chestIdleClip, _cooldownTimerClip;
    stage::Ref<stage::Object> _stockingPrize;
    stage::Ref<stage::RectTransform> _silhouetteContent;
    stage::Color _silhouetteColor{1, 1, 1, 1};
    float _silhouetteScale = 2.35f;
    stage::Ref<stage::CanvasGroup> _silhouetteGroup;
    // The disc behind a collectible.
    stage::Ref<stage::Object> _silhouetteDisc;
    float _bingoAlertDelayPerSquare = 0.1f;
    stage::Ref<stage::ClipPlayer> _bingoButtonAlertAnim;
    std::shared_ptr<const SquareSpritesPerNeighboursConfig> _squareSpritesPerNeighbours;
    stage::WiredEvent<> _bingoAnimAlert, _bingoPatternReady;
    std::shared_ptr<const stage::Template> _xPatternAlert;
    stage::Ref<stage::RectTransform> _xPatternAlertParent;

    mutable std::vector<stage::Ref<SquareBaseView>> _squareViews;
    bool _isButtonBeside = false;
    // The button's original text, and its current one.
    std::string _bingoButtonText, _title;
    bool _hasCollectible = false;
    std::shared_ptr<const stage::Sprite> _originalBingoButton, _originalBingoCollectibleButton;
    stage::Subscription _clicks;

    STAGE_DESCRIBE(CardBaseView, (BaseView<CardData>), AnimateSmallShake, AnimateBigShake, _bingoChestButtonImage,
        _chestButtonFace, _collectibleButtonFace, _bingoChestButton, _button, _buttonBelow, _buttonBeside,
        _chestContainer, _chest, _buttonChestTitle, _cardButton, _bingoAnimationPrefab, _bingoAnimationDelay,
        _coolDownBg, _blockedBg, _cooldownButtonColor, _disabledBingoBtnColor, _chestAppear, _contentAnimator,
        _shakeSmallTrigger, _shakeBigTrigger, _chestLandsClip, _chestIdleClip, _cooldownTimerClip, _stockingPrize,
        _silhouetteContent, _silhouetteColor, _silhouetteScale, _silhouetteGroup, _silhouetteDisc,
        _bingoAlertDelayPerSquare, _bingoButtonAlertAnim, _squareSpritesPerNeighbours, _bingoAnimAlert,
        _bingoPatternReady, _xPatternAlert, _xPatternAlertParent)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::CardBaseView);

}  // namespace stage
