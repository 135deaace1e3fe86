// What a square is made of: each of its looks, and what lies on top, is a small view of its own. Parts that a template
// leaves out are passed over.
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

// A picture with a number on it.
class SquareComponentView : public BaseView<> {
public:
    void SetNumber(int number);
    void ShowText(bool active);
    void SetTrigger(const std::string& trigger);
    void SetColor(stage::Color color);
    void SetTextColor(stage::Color color);
    // Takes the colour of the player's daubs.
    bool IsTinted() const { return static_cast<bool>(_image); }
    void SetSprite(const std::shared_ptr<const stage::Sprite>& sprite);
    // In the middle of the square.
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
    // Without a sprite the kind of bonus has one of its own.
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

// One large picture over several squares, of which this square shows its part.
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
    // A picture of this many squares; the last two say which of them this one is.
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

// A square that belongs to a group of drawn ones.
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
    // The one shown.
    const RandomPatternConfig* _config = nullptr;

    STAGE_DESCRIBE(SquareRandomPatternView, (BaseView<>), _configs, _animator)
};

// A daub that tells what the card brings.
class SquareCustomDauberComponentView final : public BaseView<> {
public:
    void SetDauber(const CardData& card);

private:
    stage::Ref<stage::Object> _collectibleView, _defaultView, _bonusCardView;
    STAGE_DESCRIBE(SquareCustomDauberComponentView, (BaseView<>), _collectibleView, _defaultView, _bonusCardView)
};

struct DaubedNeighbour {
    // From this square.
    SquareOffset GridPosition;
    std::vector<stage::Ref<stage::Object>> ActivateObjects, HideObjects;
    STAGE_DESCRIBE(DaubedNeighbour, (), GridPosition, ActivateObjects, HideObjects)
};

class SquareNeighboursComponentView final : public SquareComponentView {
public:
    // Without neighbours at first.
    void OnEnable() override;
    void SetDaubedNeighbours(const std::vector<SquareOffset>& daubedPositions);

private:
    std::vector<DaubedNeighbour> _daubedNeighbours;
    STAGE_DESCRIBE(SquareNeighboursComponentView, (SquareComponentView), _daubedNeighbours)
};

// Looks different each time.
class SquareRandomEmptyComponentView final : public SquareComponentView {
public:
    void OnEnable() override;

private:
    std::vector<stage::Ref<stage::Object>> _empties;
    STAGE_DESCRIBE(SquareRandomEmptyComponentView, (SquareComponentView), _empties)
};

// Turns for as long as it lives.
class SquareRotateComponentView final : public SquareComponentView {
public:
    void OnWake() override;

private:
    float _duration = 0.2f;
    // Degrees, clockwise, in each duration.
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

// While the player chooses a square: lights up those that he can have, dims all others, and answers the pointer.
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

// What all alerts of a round share, so that they blink together.
class AnimationSync final {
public:
    // Those that blink, the first one first.
    std::vector<stage::Ref<SquareAlertView>> AlertViews;
    float NormalizedTime() const;
};

class SquareAlertAnimationView final : public BaseView<> {
public:
    const stage::Ref<stage::ClipPlayer>& Animation() const { return _animation; }
    bool IsPlaying() const;
    void Animate(std::shared_ptr<const AnimationSync> animationSync);
    // Back to how the square looks at rest.
    void StopAnimate();

    void OnEnable() override;

private:
    void StartInPhase();

    stage::Ref<stage::ClipPlayer> _animation;
    std::shared_ptr<const AnimationSync> _animationSync;
    bool _animate = false;
    STAGE_DESCRIBE(SquareAlertAnimationView, (BaseView<>), _animation)
};

// Blinks while a called number waits for its daub.
class SquareAlertView final : public BaseView<> {
public:
    // For this number.
    void StartAlert(const std::shared_ptr<const AnimationSync>& animationSync, int number);
    void StopAlert();
    // 1 while nothing plays.
    float NormalizedTime() const;

private:
    std::vector<stage::Ref<SquareAlertAnimationView>> _alertAnimations;
    // Seen meanwhile, and in it the colour of the number's ball, from B to O.
    stage::Ref<stage::Object> _frame;
    stage::Ref<stage::Image> _fill;
    std::vector<stage::Color> _ballColors;
    // What must be read on it, and how that looks at rest.
    std::vector<stage::Ref<stage::Text>> _numbers;
    std::vector<stage::Color> _restingColors;
    STAGE_DESCRIBE(SquareAlertView, (BaseView<>), _alertAnimations, _frame, _fill, _ballColors, _numbers)
};

}  // namespace Engine
