// Cards with small shapes on them. A covered square shows its part of the shape's picture.
#pragma once

#include "game/room/board/card_controller.h"
#include "game/round/patterns/compound_pattern.h"

namespace Engine {

class CardCompoundController final : public CardController {
    void OnViewLoaded() override;
    void AddBingoAlertOptionalControllers() override;
    // A free centre may belong to a shape.
    void ShowCenter(SquareController& square) override;
    void ShowCovered(SquareController& square, bool moves) override;

    std::shared_ptr<CompoundPattern> _compoundPattern;
    // The pictures of all shapes, to be copied.
    stage::Ref<SquareCompoundPatternView> _compoundPatternView;
};

}  // namespace Engine
