// Cards whose round the player did not see to its end, because the game was closed, or never began, because he left
// before: the server pays them back when he returns, and here he is told so.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace Engine {

class UnplayedCardsFeature final : public BaseFeature {
public:
    // Once, when the lobby stands.
    void TellPlayer();

private:
    void Initialize() override;
    // 0: nobody's.
    static void Remember(int userId);
};

}  // namespace Engine
