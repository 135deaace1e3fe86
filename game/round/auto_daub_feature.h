// Daubs every called number by itself, for a price that holds for one round.
#pragma once

#include "framework/core/base_feature.h"

namespace Engine {

struct AutoDaubData {
    bool IsAutoDaubBought = false;
    bool IsAutoDaub = false;
};

class AutoDaubFeature final : public BaseFeature {
public:
    stage::Event<const AutoDaubData&> OnAutoDaubValueChanged;

    const AutoDaubData& Data() const { return _data; }
    // With each purchase of cards.
    void CreateData() { _data = {}; }
    // Nobody can buy it yet.
    bool IsAutoDaubLockedByLevel() const { return true; }
    void BuyAutoDaub() {}
    void AutoDaub(bool /*isOn*/) {}

private:
    AutoDaubData _data;
};

}  // namespace Engine
