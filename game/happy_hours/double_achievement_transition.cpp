/*
 * Places cards by their drawing order and by tweens for position, angle and size. Initialize has
 * to come before Scroll, which checks its index against the stored list. Both end in Arrange,
 * which sends each card to the place that follows from its distance to the front card.
 */
#include "game/happy_hours/double_achievement_transition.h"

#include "stage/motion/tween.h"

namespace Engine {

STAGE_REGISTER(DoubleAchievementTransition);

void DoubleAchievementTransition::Initialize(Cards cards, int index) {
    // Tweens for the previous list would otherwise compete with the new ones.
    _tweens.KillAllTweens();
    _cards = std::move(cards);
    // Each card covers the ones that are further from the front card, on both sides.
    for (const auto& card : _cards) card->GetObject().SetAsLastSibling();
    // With 4 cards and index 1, the order from back to front is 0, 1, 2, 3 before this loop and 0,
    // 3, 2, 1 after it.
    for (int i = static_cast<int>(std::ssize(_cards)) - 1; i >= index; --i) _cards[i]->GetObject().SetAsLastSibling();
    Arrange(index, _bgCardAppearDelay, _bgCardAppearTime);
}

bool DoubleAchievementTransition::Scroll(int index) {
    if (index < 0 || index >= std::ssize(_cards) || _tweens.HaveAnyEndingTweens()) return false;
    _cards[index]->GetObject().SetAsLastSibling();
    Arrange(index, 0, _cardTransitionTime);
    return true;
}

void DoubleAchievementTransition::Arrange(int index, float delay, float seconds) {
    for (int i = 0; i < std::ssize(_cards); ++i) {
        // With index 2 and the default values, card 0 has 2 steps: x = 160, an angle of -6 degrees
        // and a scale of 0.8. Card 3 has -1 step: x = -80, 3 degrees and 0.9.
        const auto steps = static_cast<float>(index - i);
        const auto& card = _cards[i];
        _tweens.Register(stage::Tween::MoveAnchored(card, {_cardXOffsetValue * steps, 0}, seconds).SetDelay(delay));
        _tweens.Register(stage::Tween::Rotate(card, -_cardRotationAngle * steps, seconds).SetDelay(delay));
        _tweens.Register(
            stage::Tween::Scale(card, 1 - _cardScaleReductionValue * std::abs(steps), seconds).SetDelay(delay));
    }
}

}  // namespace Engine
