// The cards of the popup lie in a fan. With card s in front, card i lies (s - i) steps from the middle, smaller and
// turned a little for each step.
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

    // Deals them around this one.
    void Initialize(Cards cards, int index);
    // Brings this one to the front. False while they still move, and where there is none.
    bool Scroll(int index);

private:
    void Arrange(int index, float delay, float seconds);

    // Seconds.
    float _cardTransitionTime = 0.4f;
    float _bgCardAppearDelay = 0.5f, _bgCardAppearTime = 0.3f;
    // For each step: degrees, canvas units, parts of the size.
    float _cardRotationAngle = 3;
    float _cardXOffsetValue = 80;
    float _cardScaleReductionValue = 0.1f;

    Cards _cards;
    TweensCollection _tweens;

    STAGE_DESCRIBE(DoubleAchievementTransition, (BaseEngineBehaviour), _cardTransitionTime, _bgCardAppearDelay,
        _bgCardAppearTime, _cardRotationAngle, _cardXOffsetValue, _cardScaleReductionValue)
};

}  // namespace Engine
