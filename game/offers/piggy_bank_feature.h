// The piggy bank, which the code also calls a box. It saves a few credits for each bingo, and the player pays money to
// open it. After that, the server may start another box.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "framework/core/base_config.h"
#include "framework/core/base_feature.h"
#include "framework/core/request_tracker.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace pellavo {
class PigBank;
}

namespace Engine {

class GameContentShopPack;

// There is no piggy bank if this configuration is missing or disabled.
class PiggyBankConfig final : public BaseFeatureConfig {
public:
    // The templates of two notes that appear after a round. The first says how many credits were added, the second that
    // the box is full.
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
    // Does nothing if there is no box.
    void ShowClaimPopup() { ShowClaimPopup(false); }

private:
    void Initialize() override;
    // Adds the credits of the last round, and tells the player.
    void Fill();
    // Reads the credits and the price of a box. `EndsAt` stays as it is: after a purchase, the next box ends at the
    // same time.
    void Read(const pellavo::PigBank& box);
    void ShowClaimPopup(bool byItself);

    std::shared_ptr<const PiggyBankConfig> _config;
    PiggyBankData _data;
    // Whether the popup for this full box has already opened by itself.
    bool _isFullPopupShown = false;
    RequestTracker _requestTracker;
};

}  // namespace Engine
