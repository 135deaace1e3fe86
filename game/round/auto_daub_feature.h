// Auto daub: for a price, all numbers that are called in one round are daubed for the player. This class sells it and
// switches it on and off; AutoDaubController does the daubing.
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
    // Raised when a purchase has failed. The button then offers the price again.
    stage::Event<> OnPurchaseFailed;

    const AutoDaubData& Data() const { return _data; }
    // Resets this feature for a new round, after the player has bought cards for it.
    void CreateData();
    bool IsAutoDaubLockedByLevel() const;
    // Buys auto daub for all cards on the board.
    void BuyAutoDaub();
    // Turns auto daub on or off. Call this only if it has been bought for this round.
    void AutoDaub(bool isOn);

private:
    void Emit(bool isOn) const;

    AutoDaubData _data;
    bool _isBuying = false;
    // The number of the round. If a purchase is answered in a later round, auto daub isn't switched on there.
    int _round = 0;
};

}  // namespace Engine
