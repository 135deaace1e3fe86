// Whoever buys often gets a part of it back as vouchers. So far it is off.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace pellavo {
class Cashback;
}

namespace Engine {

class CashbackFeature final : public BaseFeature {
public:
    // What the shop answered first; from then on purchases tell.
    bool Initialized() const { return _isInitialized; }
    void InitData(const pellavo::Cashback&) { _isInitialized = true; }
    // The next purchase brings no parcel: its stamp shows later.
    void SetCustomMode() {}

private:
    bool _isInitialized = false;
};

}  // namespace Engine
