// Makes the deck of postcards as large as the space between the bars and the columns of tiles allows. If the cards
// would become too small, fewer of them are visible beside the one in front. The arrows are beside the deck, or below
// it if that leaves room for a larger deck.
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

// The margins that the deck leaves free for the columns of tiles. The columns are on another canvas, but the values
// need no conversion, because both canvases have the same size.
class DeckMargins {
public:
    explicit DeckMargins(stage::Stage&) {}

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
    // The size of the card in front, including a margin above and below, and the visible width of each card beside it.
    stage::Vector2 _cardSize;
    float _neighbourWidth = 0;
    int _mostNeighbours = 2;
    float _arrowSize = 0;
    stage::Subscription _following;

    STAGE_DESCRIBE(DeckFrame, (BaseEngineBehaviour), _deck, _leftArrow, _rightArrow, _cards, _cardSize, _neighbourWidth,
        _mostNeighbours, _arrowSize)
};

}  // namespace Engine
