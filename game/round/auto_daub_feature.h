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
    // The server did not sell it: the price is offered again.
    stage::Event<> OnPurchaseFailed;

    const AutoDaubData& Data() const { return _data; }
    // With each purchase of cards.
    void CreateData();
    bool IsAutoDaubLockedByLevel() const;
    // For the cards that the board has.
    void BuyAutoDaub();
    // Only what was bought can be switched.
    void AutoDaub(bool isOn);

private:
    void Emit(bool isOn) const;

    AutoDaubData _data;
    bool _isBuying = false;
    // An answer counts for the round that it was bought for.
    int _round = 0;
};

}  // namespace Engine
