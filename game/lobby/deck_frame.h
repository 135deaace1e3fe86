// Makes the deck as large as the room between bars and columns allows: rather with fewer neighbours beside the card in
// front than much smaller. Its arrows stand beside it, or below it where the screen is high.
#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "stage/core/event.h"
#include "stage/scene/transform.h"
#include "stage/widgets/layout.h"

namespace stage {
class Stage;
}

namespace Engine {

class PostcardNavigationWidgetTransition;

// What the columns take of the deck's room. They stand on a canvas of their own, which is as large.
class DeckRoom {
public:
    explicit DeckRoom(stage::Stage&) {}

    stage::Event<> OnChanged;

    const stage::Padding& Taken() const { return _taken; }
    void SetTaken(const stage::Padding& taken) {
        if (std::exchange(_taken, taken) != taken) OnChanged.Raise();
    }

private:
    stage::Padding _taken;
};

class DeckFrame final : public BaseEngineBehaviour {
public:
    void OnEnable() override;
    void OnDisable() override { _following.End(); }
    void OnRectResized() override { Arrange(); }

private:
    struct Fit {
        int Neighbours;
        float Scale;
        bool AreArrowsBelow;
    };
    Fit FitInto(stage::Vector2 room) const;
    void Arrange();

    stage::Ref<stage::RectTransform> _deck, _leftArrow, _rightArrow;
    stage::Ref<PostcardNavigationWidgetTransition> _cards;
    // The card in front, with some air above and below, and what is seen of each card beside it.
    stage::Vector2 _cardSize;
    float _neighbourWidth = 0;
    int _mostNeighbours = 2;
    float _arrowSize = 0;
    stage::Subscription _following;

    STAGE_DESCRIBE(DeckFrame, (BaseEngineBehaviour), _deck, _leftArrow, _rightArrow, _cards, _cardSize, _neighbourWidth,
        _mostNeighbours, _arrowSize)
};

}  // namespace Engine
