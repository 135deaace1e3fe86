/*
 * Decides when to ask whether the player likes the game, and carries out the answer. Init finds
 * out from the player's guides whether the game has been rated, and listens for the letter that
 * triggers the question. The popups then call back: one path opens the rating dialog and reports
 * the guide to the server, the other sends feedback through ContactUsFeature.
 */
#include "game/profile/support/rate_us_feature.h"

#include <algorithm>

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/platform/device_service.h"
#include "framework/ui/popups/popup_service.h"
#include "game/mail/inbox_feature.h"
#include "game/player/user_state_feature.h"
#include "game/profile/support/contact_us_feature.h"
#include "game/profile/support/rate_us_popups.h"
#include "protocol/cmdDataPlayerGuidesSet.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace Engine {

STAGE_REGISTER(RateUsConfig);

void RateUsFeature::Init(const ResultCallback& onComplete) {
    _config = GetConfig<RateUsConfig>();
    const PlatformType platform = GetService<DeviceService>()->CurrentPlatform();
    if (_config->IsEnabled && (platform == PlatformType::Android || platform == PlatformType::iOS)) {
        const auto& guides = GetFeature<UserStateFeature>()->UserStateBefore().guides();
        // The key is listed while the game is unrated, so not finding it means rated: an empty
        // list gives true.
        _isRated = std::find(guides.begin(), guides.end(), _config->GuideKey) == guides.end();
        _letters = GetFeature<InboxFeature>()->OnFeatureFlagReceived.Subscribe([this](const MailMessage& message) {
            if (message.featureType == _config->RateUsType) ShowRateUs();
        });
    }
    onComplete({});
}

void RateUsFeature::ShowRateUs() {
    // Further letters are ignored until the popup clears the flag as it closes. For a rated game
    // the flag isn't touched.
    if (_isRated || std::exchange(_isRateUsTriggered, true)) return;
    GetPopupService()->Show(
        Create<RateUsPopupController>(), {.WaitsWhileBusy = true, .CloseReaction = PopupCloseReaction::None});
}

void RateUsFeature::OpenSystemRateDialog() {
    GetService<DeviceService>()->Info().OpenRateUsDialog();
    // Set without waiting for the server, so that later letters don't ask again even if the
    // request below fails. The next Init works it out anew from the guides.
    _isRated = true;
    pellavo::PlayerGuidesSetRequest request;
    request.set_name(_config->GuideKey);
    GetSocketService()->Emit<pellavo::PlayerGuidesSetResponse>(request, [](const Result<>& answer) {
        if (answer.Failed()) Debugger::Log("[Controller][RateUs] Setting Rated Guide failed", answer.ToString());
    });
}

void RateUsFeature::OpenLowScoreDialog() { GetPopupService()->Show(Create<RateUsLowScorePopupController>()); }

void RateUsFeature::SubmitFeedback(const std::string& message) {
    GetFeature<ContactUsFeature>()->SubmitFeedback(message);
    // Thanks the player at once, without waiting to hear whether the feedback has arrived.
    GetPopupService()->Show(Create<RateUsThanksPopupController>());
}

}  // namespace Engine
