// The cars in the ranks come once the room stands: what is played with comes first.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "stage/core/event.h"

namespace Engine {

class LeaderBoardCarFeature final : public BaseFeature {
public:
    stage::Event<> OnUnblocked;

    bool IsBlocked() const { return _isBlocked; }
    void Block() { _isBlocked = true; }
    void Unblock() {
        _isBlocked = false;
        OnUnblocked.Raise();
    }

private:
    bool _isBlocked = false;
};

}  // namespace Engine
