#include "game/profile/support/contact_us_feature.h"

#include <map>

#include "framework/core/action_service.h"
#include "framework/logs/debugger.h"
#include "framework/platform/device_service.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/profile/edit_profile_feature.h"
#include "game/profile/support/contact_us_popup.h"
#include "game/session/bingo_actions.h"
#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "protocol/cmdDataContactUs.pb.h"
#include "stage/core/stage.h"
#include "stage/system/format.h"

namespace Engine {

namespace {

// The unsent messages of all players on this device. They are kept while the program runs, even if the client restarts
// after a lost connection.
struct Drafts {
    explicit Drafts(stage::Stage&) {}
    std::map<int, ContactModel> ByPlayer;
};

}  // namespace

void ContactUsFeature::Initialize() {
    // Don't call back: the button that opened the form might then close its popup, or run another action, while the
    // player is still writing.
    GetService<IActionService>()->BindAction(
        BingoActions::showSupportPopup, [this](const ResultCallback&) { ShowContactUsPopup(); });
}

void ContactUsFeature::ShowContactUsPopup() {
    GetPopupService()->Show(Create<ContactUsPopupController>(), PopupDisplayMode::OnTopShowPrevious);
}

ContactModel& ContactUsFeature::Draft() const {
    return stage::Get<Drafts>().ByPlayer[GetFeature<UserStateFeature>()->GetUserId()];
}

void ContactUsFeature::Submit(const ContactModel& model) {
    const auto thanks = Create<ContactConfirmPopupController>();
    GetPopupService()->Show(thanks, PopupDisplayMode::OnTopShowPrevious);
    const auto onAnswer = WhileAlive([this, body = model.Body, thanksId = thanks->Id()](const Result<>& answer) {
        if (answer.Failed()) {
            // Close the popup that thanks the player: it says that the message is on its way.
            GetPopupService()->Close(thanksId);
            return GetService<ISystemAlertsService>()->ShowAlertMessage(
                "Not sent", "Your message didn't reach us. We've kept it: open Support and send it again.", "Ok");
        }
        // Delete the draft, unless the player is already writing the next message.
        if (Draft().Body == body) Draft() = {};
    });
    Post(model.Email, "Ticket -" + UserTag(), model.Reason + "\n\n" + model.Body, false, onAnswer);
}

void ContactUsFeature::SubmitFeedback(const std::string& message) {
    Post(GetFeature<EditProfileFeature>()->Email(), "Rate Us Feedback -" + UserTag(), "Rate Us Feedback:\n\n" + message,
        true, [](const auto&) {});
}

std::string ContactUsFeature::UserTag() const {
    return stage::Format(" {0} P{1} L{2}", GetFeature<UserStateFeature>()->GetUserId(),
        GetFeature<LoyaltyFeature>()->CurrentStatusData().Level, GetFeature<UserLevelFeature>()->Userlevel());
}

void ContactUsFeature::Post(const std::string& from, const std::string& subject, const std::string& body,
    bool isFeedback, ResultCallback onAnswer) {
    const auto server = GetService<ServerService>();
    pellavo::ContactUsRequest request;
    request.set_userid(GetFeature<UserStateFeature>()->GetUserId());
    request.set_from(from);
    request.set_sub(subject);
    request.set_body(body);
    request.set_connecttype(server->GetConnectType());
    request.set_clientversion(GetService<DeviceService>()->Info().ClientVersion());
    request.set_rateus(isFeedback);
    server->Post<pellavo::ContactUsResponse>(GetFeature<LoginFeature>()->EntryPoint() + "mail/support", request,
        stage::InAnyCase([onAnswer = std::move(onAnswer)](const auto& answer) {
            // Accept an answer that can't be read: the support server may answer in any format, and the message has
            // arrived.
            if (answer.ErrorCode() == HTTPService::Undecodable) return onAnswer({});
            if (answer.Failed())
                Debugger::Log("[Feature][Support] a message to support could not be sent", answer.ToString());
            onAnswer(answer);
        }));
}

}  // namespace Engine
