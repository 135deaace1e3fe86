// The parts of a square: a small view for each of its looks, and for each mark on top of them. Templates may leave out
// any part.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/ui/view.h"
#include "game/round/card_data.h"
#include "game/round/square_sides.h"
#include "stage/assets/wired_event.h"
#include "stage/motion/animator.h"
#include "stage/motion/clip_player.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/pointer.h"

namespace Engine {

// An image with a number on it.
class SquareComponentView : public BaseView<> {
public:
    void SetNumber(int number);
    void ShowText(bool active);
    void SetTrigger(const std::string& trigger);
    void SetColor(stage::Color color);
    void SetTextColor(stage::Color color);
    // Whether the component takes the colour of the player's daubs.
    bool IsTinted() const { return static_cast<bool>(_image); }
    void SetSprite(const std::shared_ptr<const stage::Sprite>& sprite);
    // Sets the size, and centres the component on the square.
    void SetSize(stage::Vector2 squareSize);

protected:
    const stage::Ref<stage::Image>& Picture() const { return _image; }

private:
    stage::Ref<stage::Text> _numberText;
    stage::Ref<stage::Image> _image;
    stage::Ref<stage::Animator> _animator;

    STAGE_DESCRIBE(SquareComponentView, (BaseView<>), _numberText, _image, _animator)
};

class SquareBonusView final : public SquareComponentView {
public:
    // Shows `sprite` or, if it is null, the usual image for this kind of bonus. Some kinds, such as tokens, have no
    // usual image: the view then keeps its current one.
    void SetBonus(BonusEffectType bonusType, std::shared_ptr<const stage::Sprite> sprite);
    void StartTokenAnimation();

private:
    std::shared_ptr<const stage::Sprite> _coinSprite, _creditSprite, _houseSprite, _bombSprite;
    stage::Ref<stage::ClipPlayer> _tokenAnimation;
    stage::Color _houseCoinCreditColor{1, 1, 1, 0.4f};
    stage::Color _bombColor{1, 1, 1, 1}, _tokenColor{1, 1, 1, 1}, _treasureIslandFragmentColor{1, 1, 1, 1};

    STAGE_DESCRIBE(SquareBonusView, (SquareComponentView), _coinSprite, _creditSprite, _houseSprite, _bombSprite,
        _tokenAnimation, _houseCoinCreditColor, _bombColor, _tokenColor, _treasureIslandFragmentColor)
};

// A large image that covers several squares. Each square shows its part.
class SquareCompoundPatternView final : public BaseView<> {
public:
    struct CompoundGroupConfig {
        std::shared_ptr<const stage::Sprite> Sprite;
        std::string GroupId;
        stage::WiredEvent<> Event;
        STAGE_DESCRIBE(CompoundGroupConfig, (), Sprite, GroupId, Event)
    };

    const std::shared_ptr<const stage::Sprite>& EmptySprite() const { return _emptySprite; }
    stage::Vector2 SquareEmptySize() const { return _squareEmptySize; }
    // `width` and `height` are the size of the whole image in squares, `xPos` and `yPos` the place of this square in
    // it.
    void SetPattern(const std::string& groupId, int width, int height, int xPos, int yPos);
    void AnimateBingoAlert(bool active);

private:
    stage::Ref<stage::Image> _image;
    stage::Ref<stage::Object> _patternAlert;
    std::vector<CompoundGroupConfig> _configs;
    std::shared_ptr<const stage::Sprite> _emptySprite;
    stage::Vector2 _squareSize{132, 132}, _squareEmptySize{134, 134};

    STAGE_DESCRIBE(SquareCompoundPatternView, (BaseView<>), _image, _patternAlert, _configs, _emptySprite, _squareSize,
        _squareEmptySize)
};

// A square that belongs to a group scattered over the card.
class SquareRandomPatternView final : public BaseView<> {
public:
    struct RandomPatternConfig {
        std::string GroupId;
        std::vector<stage::Ref<stage::Object>> GameObjectsByGroup;
        std::vector<std::string> AnimationNames;
        stage::Ref<stage::Object> PatternAlert;
        STAGE_DESCRIBE(RandomPatternConfig, (), GroupId, GameObjectsByGroup, AnimationNames, PatternAlert)
    };

    void SetPattern(const std::string& groupId, int viewIndex);
    void AnimateBingoAlert(bool active);

private:
    std::vector<RandomPatternConfig> _configs;
    stage::Ref<stage::Animator> _animator;
    // The group that is shown now.
    const RandomPatternConfig* _config = nullptr;

    STAGE_DESCRIBE(SquareRandomPatternView, (BaseView<>), _configs, _animator)
};

// A daub with three looks: for cards that can win a souvenir, for cards that can win several, and for all others.
class SquareCustomDauberComponentView final : public BaseView<> {
public:
    void SetDauber(const CardData& card);

private:
    stage::Ref<stage::Object> _collectibleView, _defaultView, _bonusCardView;
    STAGE_DESCRIBE(SquareCustomDauberComponentView, (BaseView<>), _collectibleView, _defaultView, _bonusCardView)
};

struct DaubedNeighbour {
    // The neighbour's place, relative to this square.
    SquareOffset GridPosition;
    std::vector<stage::Ref<stage::Object>> ActivateObjects, HideObjects;
    STAGE_DESCRIBE(DaubedNeighbour, (), GridPosition, ActivateObjects, HideObjects)
};

class SquareNeighboursComponentView final : public SquareComponentView {
public:
    // Shows the square without daubed neighbours, until SetDaubedNeighbours is called.
    void OnEnable() override;
    void SetDaubedNeighbours(const std::vector<SquareOffset>& daubedPositions);

private:
    std::vector<DaubedNeighbour> _daubedNeighbours;
    STAGE_DESCRIBE(SquareNeighboursComponentView, (SquareComponentView), _daubedNeighbours)
};

// Shows one of several looks, picked at random, each time that it appears. Looks that it has shown before stay visible.
class SquareRandomEmptyComponentView final : public SquareComponentView {
public:
    void OnEnable() override;

private:
    std::vector<stage::Ref<stage::Object>> _empties;
    STAGE_DESCRIBE(SquareRandomEmptyComponentView, (SquareComponentView), _empties)
};

// Rotates endlessly.
class SquareRotateComponentView final : public SquareComponentView {
public:
    void OnWake() override;

private:
    float _duration = 0.2f;
    // Degrees clockwise in each `_duration`.
    float _angle = 30;
    STAGE_DESCRIBE(SquareRotateComponentView, (SquareComponentView), _duration, _angle)
};

class SquareShadowComponentView final : public BaseView<> {
public:
    SquareGOPerNeighbours& Neighbours() { return _neighbours; }

private:
    SquareGOPerNeighbours _neighbours;
    STAGE_DESCRIBE(SquareShadowComponentView, (BaseView<>), _neighbours)
};

// While the player chooses a square, highlights those that can be chosen and dims the others.
class SquareSelectView final : public BaseView<>, public stage::PointerHoverHandler {
public:
    void ShowChoice(bool isChoosing, bool isSelectable);

    void OnPointerEnter(const stage::PointerEvent&) override { SetActivated(true); }
    void OnPointerExit(const stage::PointerEvent&) override { SetActivated(false); }
    void SetActivated(bool activated);

private:
    stage::Ref<stage::Object> _activatedObject, _selectableObject, _dimmedObject;
    STAGE_DESCRIBE(SquareSelectView, (BaseView<>), _activatedObject, _selectableObject, _dimmedObject)
};

class SquareAlertView;

// The data that all alerts of a round share, so that they blink in time with each other.
class AnimationSync final {
public:
    // Squares that are blinking, in the order in which they started.
    std::vector<stage::Ref<SquareAlertView>> AlertViews;
    float NormalizedTime() const;
};

class SquareAlertAnimationView final : public BaseView<> {
public:
    const stage::Ref<stage::ClipPlayer>& Animation() const { return _animation; }
    bool IsPlaying() const;
    void Animate(std::shared_ptr<const AnimationSync> animationSync);
    // Stops the animation, and restores the usual look of the square.
    void StopAnimate();

    void OnEnable() override;

private:
    void StartInPhase();

    stage::Ref<stage::ClipPlayer> _animation;
    std::shared_ptr<const AnimationSync> _animationSync;
    bool _animate = false;
    STAGE_DESCRIBE(SquareAlertAnimationView, (BaseView<>), _animation)
};

// Blinks while the player has missed the square: its number has been called, but isn't daubed.
class SquareAlertView final : public BaseView<> {
public:
    // The colours depend on the number.
    void StartAlert(const std::shared_ptr<const AnimationSync>& animationSync, int number);
    void StopAlert();
    // Returns how much of the blinking animation has played, from 0 to 1. Returns 1 if it isn't playing.
    float NormalizedTime() const;

private:
    std::vector<stage::Ref<SquareAlertAnimationView>> _alertAnimations;
    // The frame is visible during an alert. `_fill` has the colour of the number's ball; the colours are listed from B
    // to O.
    stage::Ref<stage::Object> _frame;
    stage::Ref<stage::Image> _fill;
    std::vector<stage::Color> _ballColors;
    STAGE_DESCRIBE(SquareAlertView, (BaseView<>), _alertAnimations, _frame, _fill, _ballColors)
};

}  // namespace Engine
