/*
 * Draws daubed squares on cards with small shapes. A daubed square or free centre that lies in a
 * shape gets its piece of the shape's image; other daubed squares get an empty look, and then the
 * covered neighbours are refreshed. If there is no view with shape images, the plain daub of
 * CardController is used.
 */
#include "game/room/board/card_compound.h"

#include <algorithm>
#include <set>

#include "game/room/play/bingo_alerts.h"
#include "game/room/room_screen_feature.h"
#include "game/round/bingo_feature.h"

namespace Engine {

void CardCompoundController::OnViewLoaded() {
    // Both fields must be set before the base method runs, because it creates the squares and may
    // already call ShowCenter for the middle one.
    _compoundPattern = GetFeature<BingoFeature>()->Pattern<CompoundPattern>();
    _compoundPatternView = GetFeature<RoomScreenFeature>()->SquareCompoundPatternView;
    CardController::OnViewLoaded();
}

void CardCompoundController::AddBingoAlertOptionalControllers() { AddBingoAlert<BingoAlertRandomController>(); }

void CardCompoundController::ShowCenter(SquareController& square) {
    const bool isInShape = _compoundPattern->FindShape(Data()->CardPosition, square.Position()).Instance;
    isInShape ? ShowDaubed(square, false) : CardController::ShowCenter(square);
}

void CardCompoundController::ShowDaubed(SquareController& square, bool) {
    const CardData& card = *Data();
    SquareBaseView& view = *square.View();
    if (!_compoundPatternView) return CardController::ShowDaubed(square, false);
    const GridCell cell = SquarePositionUtils::ConvertToGrid(card, square.Position());
    const auto shape = _compoundPattern->FindShape(card.CardPosition, square.Position());
    if (shape.Instance) {
        // The sets hold each column and row of the shape once, in ascending order. Their sizes are
        // the shape's width and height, and a cell's place in them tells which piece it shows.
        std::set<int> columns, rows;
        for (const int position : shape.Instance->Positions) {
            const GridCell part = SquarePositionUtils::ConvertToGrid(card, position);
            columns.insert(part.x);
            rows.insert(part.y);
        }
        const int width = static_cast<int>(columns.size()), height = static_cast<int>(rows.size());
        const auto x = static_cast<int>(std::distance(columns.begin(), columns.find(cell.x)));
        const auto y = static_cast<int>(std::distance(rows.begin(), rows.find(cell.y)));
        // The view gets the row counted from the other end: in a shape 3 rows high, y 0 becomes 2
        // and y 2 becomes 0.
        view.SetCompoundPattern(shape.Group->GroupId, width, height, x, height - 1 - y, *_compoundPatternView);
    } else {
        view.SetEmpty(_compoundPatternView->EmptySprite(), _compoundPatternView->SquareEmptySize());
    }
    SetCardEmptyViews(square.Position());
}

}  // namespace Engine
