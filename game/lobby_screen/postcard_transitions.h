// Moves the deck of postcards. With card s in front, card i is (s - i) steps to the right of the middle. Each step
// makes it a little smaller, and turns it a little.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/canvas_settings.h"
#include "framework/ui/transition.h"
#include "stage/motion/ease.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"

namespace Engine {

class PostcardNavigationWidgetView;
class PostcardView;

class PostcardNavigationWidgetTransition final : public Transition {
public:
    void OnWake() override;

    // Raised when the cards have reached their places for the first time, and can be scrolled.
    stage::Event<> OnDealt;

    // Blocks scrolling until new cards have been dealt. Call this before you create them.
    void Initialize();
    bool IsDealing() const { return _isInitializing; }
    // Returns false if nothing moves: the cards are still being dealt, there is no such card, or it is already in
    // front.
    bool Scroll(int selectedIndex, int previousIndex);
    // Puts this card in front. With `isAnimated`, the cards slide to their places. Otherwise, they are there
    // immediately.
    void ImmediateScrollTo(int index, bool isAnimated);
    // Sets how many cards are visible on each side of the one in front.
    void SetNeighbours(int count);

private:
    void OnBaseMonoDestroy() override;
    bool CanCompleteTweensOnKill() const override { return true; }
    void In() override;
    void Out() override;

    const std::vector<stage::Ref<PostcardView>>& Cards() const;
    bool IsCorrectPostCardViewsId(int index) const;
    void Zoom(float scale, float alpha, const stage::Curve* curve, stage::Ease ease, const stage::Curve& fadeCurve);
    void RunBtnAnimation(const stage::Ref<stage::RectTransform>& arrow, float initialPosX, int direction);
    void ShowCardTitle(int selectedIndex, int previousIndex);
    void InCardItemsChange(int selectedIndex, int previousIndex);
    // Shows the cards near the selected one, and hides all others. Doesn't animate cards whose opacity is already
    // right.
    void ChangePostcardTransparency(int selectedIndex, float seconds);
    stage::Vector2 PlaceOf(int steps) const { return {_cardXOffsetValue * static_cast<float>(steps), 0}; }
    float ScaleOf(int steps) const;

    // Seconds.
    float _cardTransitionTime = 0.4f;
    // How much each step away from the middle turns a card (in degrees), moves it (in canvas units) and shrinks it (as
    // a fraction of its size).
    float _cardRotationAngle = 3;
    float _cardXOffsetValue = 80;
    float _cardScaleReductionValue = 0.1f;
    stage::Ref<PostcardNavigationWidgetView> _view;
    int _lastVisibleCardIndex = 2;

    stage::Ref<stage::RectTransform> _leftArrowRect, _rightArrowRect;
    float _initialLeftArrowPosX = -330, _initialRightArrowPosX = 330;
    float _arrowAnimOffsetX = 30;
    float _arrowAnimLen = 1;
    stage::Ease _easeType = stage::Ease::InOutSine;

    stage::Ref<stage::RectTransform> _containerTransform;
    float _initialScale = 0, _endScale = 1;
    float _initialTransperancy = 0, _endTransperancy = 1;
    float _cardAnimTime = 0.6f;
    float _bgCardAppearDelay = 0.5f, _bgCardAppearTime = 0.3f;
    stage::Ref<CanvasExtension> _canvasExtension;
    stage::Ref<stage::CanvasGroup> _canvasGroup;
    stage::Ease _scaleAnimEaseIn = stage::Ease::Unset, _scaleAnimEaseOut = stage::Ease::Unset;
    bool _useScaleAnimCurveIn = false, _useScaleAnimCurveOut = false;
    stage::Curve _scaleAnimCurveIn, _scaleAnimCurveOut, _fadeAnimCurveIn, _fadeAnimCurveOut;

    bool _isInitializing = false;
    int _selectedIndex = -1;
    // The cards' own movements. The deck's transition doesn't wait for them.
    TweensCollection _cardTweens;
    TweensCollection _arrowTweensCollection;

    STAGE_DESCRIBE(PostcardNavigationWidgetTransition, (Transition), _cardTransitionTime, _cardRotationAngle,
        _cardXOffsetValue, _cardScaleReductionValue, _view, _lastVisibleCardIndex, _leftArrowRect, _rightArrowRect,
        _initialLeftArrowPosX, _initialRightArrowPosX, _arrowAnimOffsetX, _arrowAnimLen, _easeType, _containerTransform,
        _initialScale, _endScale, _initialTransperancy, _endTransperancy, _cardAnimTime, _bgCardAppearDelay,
        _bgCardAppearTime, _canvasExtension, _canvasGroup, _scaleAnimEaseIn, _scaleAnimEaseOut, _useScaleAnimCurveIn,
        _useScaleAnimCurveOut, _scaleAnimCurveIn, _scaleAnimCurveOut, _fadeAnimCurveIn, _fadeAnimCurveOut)
};

}  // namespace Engine
