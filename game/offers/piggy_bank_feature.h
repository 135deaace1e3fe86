// The money box: it saves a few credits for each bingo, and is opened for money. Then the next one stands there.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "framework/core/base_config.h"
#include "framework/core/base_feature.h"
#include "framework/core/questions.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace pellavo {
class PigBank;
}

namespace Engine {

class GameContentShopPack;

// Without it, or when it says so, there is no box.
class PiggyBankConfig final : public BaseFeatureConfig {
public:
    // During the ride: what went in, and that nothing more does.
    std::string PiggyBankToasterAssetName = "PiggyBankToaster", FullToasterAssetName = "PiggyBankFullToaster";
    STAGE_DESCRIBE(PiggyBankConfig, (BaseFeatureConfig), PiggyBankToasterAssetName, FullToasterAssetName)
};

struct PiggyBankData {
    bool IsActive = false;
    // Milliseconds since 1970, by the server's clock.
    std::int64_t EndsAt = 0;
    int CurrentBingoCredits = 0, MinBingoCredits = 0, MaxBingoCredits = 0;
    const GameContentShopPack* ShopPack = nullptr;

    bool IsCreditsFull() const { return CurrentBingoCredits == MaxBingoCredits; }
};

class PiggyBankFeature final : public BaseFeature {
public:
    stage::Event<> OnChanged;

    const PiggyBankData& Data() const { return _data; }
    void Fetch(ResultCallback onComplete);
    // Nothing while there is no box.
    void ShowClaimPopup() { ShowClaimPopup(false); }

private:
    void Initialize() override;
    // With what the last round has brought.
    void Fill();
    // Another box in the same week: when it ends is told at the start only.
    void Read(const pellavo::PigBank& box);
    void ShowClaimPopup(bool byItself);

    std::shared_ptr<const PiggyBankConfig> _config;
    PiggyBankData _data;
    // A full box opens its popup once.
    bool _isFullPopupShown = false;
    Questions _questions;
};

}  // namespace Engine
