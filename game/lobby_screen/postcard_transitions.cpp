/*
 * Three kinds of movement run here: zooming and fading the whole deck, dealing new cards, and
 * scrolling from one card to the next. Initialize sets `_isInitializing`, and Scroll refuses to
 * move until the sequence registered by ImmediateScrollTo ends, clears that flag and raises
 * OnDealt. So new cards need Initialize first, then ImmediateScrollTo. Card tweens live in
 * `_cardTweens`, which a new deal or scroll empties before it starts, while the deck's zoom goes
 * through the base class's Play and isn't disturbed. `_selectedIndex` remembers the front card so
 * that SetNeighbours can recalculate which cards are visible.
 */
#include "game/lobby_screen/postcard_transitions.h"

#include <utility>

#include "game/lobby_screen/postcard_navigation_widget_view.h"
#include "game/lobby_screen/postcard_view.h"
#include "stage/motion/tween.h"
#include "stage/widgets/idle_animations.h"

namespace Engine {

using stage::Tween;

STAGE_REGISTER(PostcardNavigationWidgetTransition);

// Puts the deck into the state that Out returns to, so that In has a scale and an opacity to
// animate from.
void PostcardNavigationWidgetTransition::OnWake() {
    if (_containerTransform) _containerTransform->SetLocalScale({_initialScale, _initialScale, _initialScale});
    if (_canvasGroup) _canvasGroup->SetAlpha(_initialTransperancy);
}

void PostcardNavigationWidgetTransition::OnBaseMonoDestroy() {
    // The arrow tweens loop endlessly, so they wouldn't end by themselves. Neither collection goes
    // through Play, so both are emptied here.
    _cardTweens.KillAllTweens();
    _arrowTweensCollection.KillAllTweens();
    Transition::OnBaseMonoDestroy();
}

const std::vector<stage::Ref<PostcardView>>& PostcardNavigationWidgetTransition::Cards() const {
    return _view->PostcardViews;
}

bool PostcardNavigationWidgetTransition::IsCorrectPostCardViewsId(int index) const {
    return index >= 0 && index < std::ssize(Cards());
}

// Cards on both sides shrink alike. With the default reduction of 0.1, a card two steps to the
// left or right has scale 0.8.
float PostcardNavigationWidgetTransition::ScaleOf(int steps) const {
    return 1 - _cardScaleReductionValue * static_cast<float>(std::abs(steps));
}

// The deck as a whole

void PostcardNavigationWidgetTransition::In() {
    Zoom(_endScale, _endTransperancy, _useScaleAnimCurveIn ? &_scaleAnimCurveIn : nullptr, _scaleAnimEaseIn,
        _fadeAnimCurveIn);
}

void PostcardNavigationWidgetTransition::Out() {
    // Draw the next deck above this one.
    if (_canvasExtension) {
        --_canvasExtension->Settings().SortingOrder;
        _canvasExtension->Init();
    }
    Zoom(_initialScale, _initialTransperancy, _useScaleAnimCurveOut ? &_scaleAnimCurveOut : nullptr, _scaleAnimEaseOut,
        _fadeAnimCurveOut);
}

// A null `curve` selects `ease`, and an empty `fadeCurve` leaves the fade with its default easing.
// Scale and fade start together and both last `_cardAnimTime`.
void PostcardNavigationWidgetTransition::Zoom(
    float scale, float alpha, const stage::Curve* curve, stage::Ease ease, const stage::Curve& fadeCurve) {
    const Tween zoom = Tween::Scale(_containerTransform, scale, _cardAnimTime);
    curve ? zoom.SetEase(*curve) : zoom.SetEase(ease);
    Play(zoom);
    const Tween fade = Tween::Fade(_canvasGroup, alpha, _cardAnimTime);
    if (!fadeCurve.IsEmpty()) fade.SetEase(fadeCurve);
    Play(fade);
}

// The cards in the deck

void PostcardNavigationWidgetTransition::Initialize() {
    // Kill the old tweens before setting the flag. The end of an earlier deal clears the flag and
    // raises OnDealt, which must not happen while the new cards are being made.
    _cardTweens.KillAllTweens();
    _isInitializing = true;
    RunBtnAnimation(_leftArrowRect, _initialLeftArrowPosX, -1);
    RunBtnAnimation(_rightArrowRect, _initialRightArrowPosX, 1);
}

void PostcardNavigationWidgetTransition::RunBtnAnimation(
    const stage::Ref<stage::RectTransform>& arrow, float initialPosX, int direction) {
    if (!arrow) return;
    // The target is calculated from `initialPosX`, so start there too. With the defaults, the left
    // arrow swings between -330 and -360, and the right one between 330 and 360.
    arrow->SetAnchoredPosition({initialPosX, arrow->AnchoredPosition().y});
    _arrowTweensCollection.Register(stage::PauseWhenIdle(
        Tween::MoveAnchoredX(arrow, initialPosX + _arrowAnimOffsetX * static_cast<float>(direction), _arrowAnimLen)
            .SetEase(_easeType)
            .SetLoops(Tween::Endless, stage::LoopType::Yoyo)));
}

bool PostcardNavigationWidgetTransition::Scroll(int selectedIndex, int previousIndex) {
    // Leave before touching the tweens: while cards are being dealt, `_cardTweens` holds the
    // callback that ends the dealing.
    if (selectedIndex == previousIndex || _isInitializing || !IsCorrectPostCardViewsId(selectedIndex)) return false;
    _cardTweens.KillAllTweens();
    const auto play = [this](const Tween& tween) { _cardTweens.Register(tween, true); };
    for (int i = 0; i < std::ssize(Cards()); ++i) {
        const stage::Ref<PostcardView>& card = Cards()[i];
        // Lower indices lie to the right. With card 2 in front and the default values, card 0 is 2
        // steps away: x is 160, the rotation is -6 degrees and the scale is 0.8.
        const int steps = selectedIndex - i;
        play(Tween::MoveAnchored(card, PlaceOf(steps), _cardTransitionTime));
        play(Tween::Rotate(card, -_cardRotationAngle * static_cast<float>(steps), _cardTransitionTime));
        play(Tween::Scale(card, ScaleOf(steps), _cardTransitionTime));
        if (steps != 0) card->ShowEdge(steps > 0);
    }
    // The last sibling is drawn on top of the others.
    Cards()[selectedIndex]->GetObject().SetAsLastSibling();
    ShowCardTitle(selectedIndex, previousIndex);
    InCardItemsChange(selectedIndex, previousIndex);
    ChangePostcardTransparency(selectedIndex, _cardTransitionTime);
    return true;
}

void PostcardNavigationWidgetTransition::ImmediateScrollTo(int index, bool isAnimated) {
    _cardTweens.KillAllTweens();
    // Zero seconds means that the opacities are set immediately, without tweens.
    ChangePostcardTransparency(index, 0);
    // Raises the cards one after another, ending with the front one. With four cards and index 1,
    // cards 3, 2 and 1 are raised in this order, so each lies above its left neighbour. Cards
    // below `index` keep their order.
    for (int i = static_cast<int>(std::ssize(Cards())) - 1; i >= std::max(index, 0); --i)
        Cards()[i]->GetObject().SetAsLastSibling();
    // No card has index -1, so none is told that it left the front.
    InCardItemsChange(index, -1);

    const float begin = _bgCardAppearDelay, duration = _bgCardAppearTime;
    const stage::TweenSequence dealing = Tween::Sequence();
    for (int i = 0; i < std::ssize(Cards()); ++i) {
        const stage::Ref<PostcardView>& card = Cards()[i];
        const int steps = index - i;
        if (steps != 0) card->ShowEdge(steps > 0);
        stage::RectTransform& rect = *card->GetRect();
        // Size and rotation are final at once, even if the position is animated.
        rect.SetLocalScale({ScaleOf(steps), ScaleOf(steps), 1});
        rect.SetLocalRotation({0, 0, -_cardRotationAngle * static_cast<float>(steps)});
        if (isAnimated) dealing.Insert(begin, Tween::MoveAnchored(card, PlaceOf(steps), duration));
        else rect.SetAnchoredPosition(PlaceOf(steps));
    }
    // With the default times, this runs after 0.8 seconds, also when the cards didn't slide. The
    // exchange raises OnDealt once for each Initialize: a later call without it finds the flag
    // already false.
    dealing.Insert(begin + duration, Tween::Sequence().Call([this] {
        if (std::exchange(_isInitializing, false)) OnDealt.Raise();
    }));
    _cardTweens.Register(dealing, true);
}

void PostcardNavigationWidgetTransition::ShowCardTitle(int selectedIndex, int previousIndex) {
    const auto fade = [this](int index, float from, float to) {
        if (!IsCorrectPostCardViewsId(index)) return;
        // Keep the card itself for the tween's callback, so that it doesn't have to look up an
        // index in the view's list later.
        const stage::Ref<PostcardView> card = Cards()[index];
        const auto show = [card](float alpha) { card->SetHeaderOpacity(alpha); };
        _cardTweens.Register(Tween::Value(from, to, _cardTransitionTime, show).SetTarget(card), true);
    };
    fade(previousIndex, 1, 0);
    fade(selectedIndex, 0, 1);
}

// The previous card comes last, so equal indices would leave the card unselected. Scroll rejects
// them, and ImmediateScrollTo passes -1.
void PostcardNavigationWidgetTransition::InCardItemsChange(int selectedIndex, int previousIndex) {
    if (IsCorrectPostCardViewsId(selectedIndex)) Cards()[selectedIndex]->InCardItemsChange(true);
    if (IsCorrectPostCardViewsId(previousIndex)) Cards()[previousIndex]->InCardItemsChange(false);
}

void PostcardNavigationWidgetTransition::SetNeighbours(int count) {
    // The new count is stored even if nothing is in front yet. The first ImmediateScrollTo then
    // uses it.
    if (std::exchange(_lastVisibleCardIndex, count) == count || _selectedIndex < 0) return;
    ChangePostcardTransparency(_selectedIndex, 0);
}

void PostcardNavigationWidgetTransition::ChangePostcardTransparency(int selectedIndex, float seconds) {
    _selectedIndex = selectedIndex;
    for (int i = 0; i < std::ssize(Cards()); ++i) {
        PostcardView& card = *Cards()[i];
        const bool isVisible = std::abs(selectedIndex - i) <= _lastVisibleCardIndex;
        const float alpha = isVisible ? 1 : 0;
        // Takes effect before the fade ends, so a card that is disappearing no longer catches
        // presses. This stands before the `continue` because it must also reach cards whose
        // opacity is already right.
        card.BlockRaycasts(isVisible);
        if (card.GetCardOpacity() == alpha) continue;
        if (seconds > 0) _cardTweens.Register(Tween::Fade(card.CardCanvasGroup(), alpha, seconds), true);
        else card.SetCardOpacity(alpha);
    }
}

}  // namespace Engine
