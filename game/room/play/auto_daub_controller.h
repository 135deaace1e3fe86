// Daubs what is called, for players who bought that, and points at what the others have missed.
#pragma once

#include <memory>
#include <set>

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace Engine {

class BoardController;
class DaubClassicController;
struct SquareData;

class AutoDaubController final : public BaseController<> {
    void OnInitialize(ResultCallback operationComplete) override;

    // Offers a pointer to each square that waits for its daub.
    void CheckSquares() const;
    // One after the other, so many seconds apart.
    void DaubSquares(float delayPerDaub);
    void DaubLater(int cardPosition, const std::shared_ptr<SquareData>& square, float delay);
    // Calls visit(square) for all that may be daubed now.
    template <class Visit>
    void ForEachMissed(Visit visit) const;

    std::shared_ptr<BoardController> _board;
    std::shared_ptr<DaubClassicController> _daubs;
    // Squares on their way to a daub.
    std::set<std::shared_ptr<SquareData>> _due;
};

}  // namespace Engine
