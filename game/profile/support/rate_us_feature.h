// Asks from time to time whether the player likes the game. If so, they can rate it in the store; if not, they can say
// why.
#pragma once

#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace Engine {

struct MailMessage;

class RateUsConfig final : public BaseFeatureConfig {
public:
    // The key of a guide that is never shown. The server lists it as unseen until the player has rated the game.
    std::string GuideKey = "rate_us";
    // The type of the letter that makes the game ask whether the player likes it.
    std::string RateUsType = "rateUsPopup";
    STAGE_DESCRIBE(RateUsConfig, (BaseFeatureConfig), GuideKey, RateUsType)
};

class RateUsFeature final : public BaseFeature {
public:
    // Called after each sign-in. Only players on Android and iOS are ever asked.
    void Init(const ResultCallback& onComplete);

    void OpenSystemRateDialog();
    void OpenLowScoreDialog();
    void SubmitFeedback(const std::string& message);
    // Allows the game to ask again.
    void ClearTriggeredFlag() { _isRateUsTriggered = false; }

private:
    void ShowRateUs();

    std::shared_ptr<const RateUsConfig> _config;
    stage::Subscription _letters;
    bool _isRateUsTriggered = false, _isRated = false;
};

}  // namespace Engine
