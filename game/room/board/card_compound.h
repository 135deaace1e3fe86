// Cards with small shapes on them. A daubed square shows its part of the shape's image.
#pragma once

#include "game/room/board/card_controller.h"
#include "game/round/patterns/compound_pattern.h"

namespace Engine {

class CardCompoundController final : public CardController {
    void OnViewLoaded() override;
    void AddBingoAlertOptionalControllers() override;
    // Shows the free square in the middle of the card. If it is part of a shape, it looks like a daubed square.
    void ShowCenter(SquareController& square) override;
    void ShowDaubed(SquareController& square, bool moves) override;

    std::shared_ptr<CompoundPattern> _compoundPattern;
    // The view with the images of all shapes. Each daubed square of a shape makes a copy of this view.
    stage::Ref<SquareCompoundPatternView> _compoundPatternView;
};

}  // namespace Engine
