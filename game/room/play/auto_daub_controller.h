// Daubs called numbers while auto daub is on. While it is off, points the guide's cursor at them. If the player joins a
// running round, daubs the numbers that were called before, even if auto daub is off.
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

    // Points the guide's cursor at squares that can be daubed, unless auto daub is on.
    void CheckSquares() const;
    // Daubs all missed squares, this many seconds apart.
    void DaubSquares(float delayPerDaub);
    void DaubLater(int cardPosition, const std::shared_ptr<SquareData>& square, float delay);
    // Calls visit(square) for each square that can be daubed now.
    template <class Visit>
    void ForEachMissed(Visit visit) const;

    std::shared_ptr<BoardController> _board;
    std::shared_ptr<DaubClassicController> _daubs;
    // Squares that are about to be daubed.
    std::set<std::shared_ptr<SquareData>> _due;
};

}  // namespace Engine
