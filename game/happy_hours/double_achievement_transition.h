// Spreads out the popup's cards like a fan. With card s in front, card i is (s - i) steps from the middle, and each
// step makes it smaller and turns it a little.
#pragma once

#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "framework/core/tweens_collection.h"
#include "framework/engine.h"
#include "stage/scene/transform.h"

namespace Engine {

class DoubleAchievementTransition final : public BaseEngineBehaviour {
public:
    using Cards = std::vector<stage::Ref<stage::RectTransform>>;

    // Spreads out the cards, with the one at `index` in front.
    void Initialize(Cards cards, int index);
    // Brings the card at `index` to the front. Returns false if there is none, or if the cards are still moving.
    bool Scroll(int index);

private:
    void Arrange(int index, float delay, float seconds);

    // Seconds.
    float _cardTransitionTime = 0.4f;
    float _bgCardAppearDelay = 0.5f, _bgCardAppearTime = 0.3f;
    // How a card changes with each step away from the front card: its angle in degrees, its position in canvas units,
    // and its size as a fraction.
    float _cardRotationAngle = 3;
    float _cardXOffsetValue = 80;
    float _cardScaleReductionValue = 0.1f;

    Cards _cards;
    TweensCollection _tweens;

    STAGE_DESCRIBE(DoubleAchievementTransition, (BaseEngineBehaviour), _cardTransitionTime, _bgCardAppearDelay,
        _bgCardAppearTime, _cardRotationAngle, _cardXOffsetValue, _cardScaleReductionValue)
};

}  // namespace Engine
