// The bought cards with their numbers, for a look before the first ball.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/scene/transform.h"

namespace Engine {

class BoardData;
class CardData;

class PregameCardView final : public BaseView<> {
public:
    void Show(const CardData& card);

private:
    // Are copied for each square. The free one has a star.
    stage::Ref<stage::Object> _number, _star;
    STAGE_DESCRIBE(PregameCardView, (BaseView<>), _number, _star)
};

class PregameCardsView final : public BaseView<> {
public:
    // Beside or above the neighbour, who sits in the lower left corner: wherever they are larger.
    void Deal(const BoardData& board, stage::RectTransform& neighbour);
    // Cards follow the window.
    void OnLateUpdate() override;

private:
    struct Rows {
        int cardsInRow = 1, rows = 1;
        float scale = 0;
    };
    // As large as they can be in so much room.
    Rows Fit(stage::Vector2 room) const;
    void Arrange();

    // Is copied for each card.
    stage::Ref<PregameCardView> _card;
    std::vector<stage::Ref<PregameCardView>> _cards;
    stage::Ref<stage::RectTransform> _neighbour;
    stage::Vector2 _room, _taken;
    STAGE_DESCRIBE(PregameCardsView, (BaseView<>), _card)
};

}  // namespace Engine
