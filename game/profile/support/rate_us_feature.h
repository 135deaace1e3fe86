// Asks now and then how the player likes the game: whoever does may rate it, whoever doesn't may say why.
#pragma once

#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace Engine {

struct MailMessage;

class RateUsConfig final : public BaseFeatureConfig {
public:
    // While this guide waits, the player has not rated.
    std::string GuideKey = "rate_us";
    // The letter that asks.
    std::string RateUsType = "rateUsPopup";
    STAGE_DESCRIBE(RateUsConfig, (BaseFeatureConfig), GuideKey, RateUsType)
};

class RateUsFeature final : public BaseFeature {
public:
    // At every connection. Where there is no store nobody is asked.
    void Init(const ResultCallback& onComplete);

    void OpenSystemRateDialog();
    void OpenLowScoreDialog();
    void SubmitFeedback(const std::string& message);
    // He may be asked again.
    void ClearTriggeredFlag() { _isRateUsTriggered = false; }

private:
    void ShowRateUs();

    std::shared_ptr<const RateUsConfig> _config;
    stage::Subscription _letters;
    bool _isRateUsTriggered = false, _isRated = false;
};

}  // namespace Engine
