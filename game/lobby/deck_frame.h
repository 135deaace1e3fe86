// Makes the deck as large as the room between bars and columns allows. Its arrows stand beside it, or below it where
// the screen is high.
#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "stage/scene/transform.h"

namespace Engine {

class DeckFrame final : public BaseEngineBehaviour {
public:
    void OnEnable() override { Arrange(); }
    void OnRectResized() override { Arrange(); }

private:
    void Arrange();

    stage::Ref<stage::RectTransform> _deck, _leftArrow, _rightArrow;
    // With all cards that are seen, and some air.
    stage::Vector2 _deckSize;
    float _arrowSize = 0;

    STAGE_DESCRIBE(DeckFrame, (BaseEngineBehaviour), _deck, _leftArrow, _rightArrow, _deckSize, _arrowSize)
};

}  // namespace Engine
