/*
 * Draws the called balls in a room, with the effects, the signs for the whole round and the
 * buttons to leave or to skip. AddBalls has to run before SetBalls, because the balls that
 * SetBalls fills don't exist until then. Each BallView gets its letter, sprite and number color
 * from the look of the ball's column. The controller keeps the list of effects and passes it in,
 * so this view has no list of its own.
 */
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/round/balls_line_feature.h"
#include "game/round/power_ups_feature.h"
#include "stage/assets/template.h"
#include "stage/motion/clip_player.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

class BallView final : public BaseView<> {
public:
    // The look of all balls in one column.
    struct BallHeaderView {
        std::shared_ptr<const stage::Sprite> Sprite;
        stage::Color NumberColor;
        std::string Letter;
        STAGE_DESCRIBE(BallHeaderView, (), Sprite, NumberColor, Letter)
    };

    // The caller decides about the shadow, because a BallView doesn't know its place in the line.
    void SetBallNumber(const BallData& ball, bool showShadow);

private:
    // The result is a reference to a look, not a copy, so don't keep it longer than this view.
    const BallHeaderView& LookOf(BallHeader header) const;

    stage::Ref<stage::Text> _numberText, _letterText;
    stage::Ref<stage::Image> _icon;
    BallHeaderView _headerB, _headerI, _headerN, _headerG, _headerO;
    stage::Ref<stage::Object> _shadow;
    STAGE_DESCRIBE(BallView, (BaseView<>), _numberText, _letterText, _icon, _headerB, _headerI, _headerN, _headerG,
        _headerO, _shadow)
};

class BallsLineView final : public BaseView<> {
public:
    // Adds one ball to each place of the line.
    void AddBalls(const stage::Template& ball);
    // Shows these balls, the newest first.
    void SetBalls(const std::vector<BallData>& balls, bool playAnimation);

    // Shows these effects, the newest first.
    void AddEffects(const std::deque<stage::Ref<stage::Object>>& effects);
    // The function with this name in BallsLineController has an empty onComplete by default. If
    // that one is passed on, test it before calling it: calling an empty std::function throws.
    void RemoveEffect(stage::Object& effect, float duration, std::function<void()> onComplete);
    void SetActiveSign(PowerUpType type);

    const stage::Ref<ExtendedButton>& BackButton() const { return _backButton; }
    const stage::Ref<ExtendedButton>& SkipRoundButton() const { return _skipRoundButton; }

private:
    // Builds a new vector each time, so changing the result leaves _appearedBalls as it is.
    std::vector<stage::Ref<stage::RectTransform>> Places() const;

    stage::Ref<stage::RectTransform> _currentBall;
    // The places behind the current ball, the nearest first.
    std::vector<stage::Ref<stage::RectTransform>> _appearedBalls;
    stage::Ref<stage::ClipPlayer> _animation;
    stage::Ref<stage::RectTransform> _effectDisappearTarget;
    stage::Ref<ExtendedButton> _backButton, _skipRoundButton;
    stage::Ref<stage::Image> _doubleXpSign, _doublePayoutSign;
    stage::Color _activeSignColor{1, 1, 1, 1};

    // Unlike the fields above, this one isn't in STAGE_DESCRIBE: it starts empty.
    std::vector<stage::Ref<BallView>> _balls;

    STAGE_DESCRIBE(BallsLineView, (BaseView<>), _currentBall, _appearedBalls, _animation, _effectDisappearTarget,
        _backButton, _skipRoundButton, _doubleXpSign, _doublePayoutSign, _activeSignColor)
};

}  // namespace Engine
