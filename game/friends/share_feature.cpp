/*
 * Shares an item through the share sheet or on Facebook, and tells the caller by a callback
 * whether it was shared. ShareNative and ShareFacebook take the same path: check that sharing is
 * allowed, let FetchStoryLink ask the server for a link, hand the link and the words to the
 * platform service, and turn its reply into a success or a failure. ShareFacebook may instead pass
 * the whole request on to EngagementKeyFeature. The checks combine feature flags, the Facebook
 * login and a setting stored on the device. Initialize also gives the share sheet a way to send a
 * text as a chat message.
 */
#include "game/friends/share_feature.h"

#include "framework/core/ab_testing_service.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/platform/facebook_service.h"
#include "framework/platform/share_sheet.h"
#include "game/friends/engagement_key_feature.h"
#include "game/friends/quibb_buddy_feature.h"
#include "game/session/login_feature.h"
#include "protocol/cmdDataChatMessageSend.pb.h"
#include "protocol/cmdDataFacebookStoryFetch.pb.h"
#include "stage/core/stage.h"
#include "stage/system/format.h"
#include "stage/system/preferences.h"

namespace Engine {

namespace {

constexpr const char* SharingKey = "enable_share";

// The callback is optional for callers of both share methods, so it is tested before it is called.
void Answer(const ResultCallback& onComplete, bool isShared) {
    if (onComplete) onComplete(isShared ? Result<>() : Result<>::Failure("not shared"));
}

}  // namespace

void ShareFeature::Initialize() {
    GetService<ShareSheet>()->GiveToMessenger =
        WhileAlive([this](const std::string& text, const ResultCallback& onTaken) {
            pellavo::ChatMessageSendRequest request;
            // The session id is read when a text is sent, not when the handler is installed, so a
            // buddy session that starts later is still used.
            request.set_sessionid(GetFeature<QuibbBuddyFeature>()->GetSessionId());
            request.set_message(text);
            GetSocketService()->Emit<pellavo::ChatMessageSendResponse>(
                request, stage::InAnyCase([onTaken](const auto& answer) { onTaken(answer); }));
        });
}

// The flag works in reverse: sharing is on unless "disable_share" is set.
bool ShareFeature::IsShareEnabled() const { return !GetService<ABTestingService>()->FlagEnabled("disable_share"); }

bool ShareFeature::IsFacebookShareEnabled() const {
    return GetFeature<LoginFeature>()->IsFacebookLogin() && GetService<FacebookService>()->IsShareEnabled() &&
           IsShareEnabled();
}

bool ShareFeature::IsSharingEnabled() const {
    // The default of 1 makes a device on which nothing has been stored count as switched on. Any
    // stored value other than 1 counts as off.
    return GetFeature<LoginFeature>()->IsFacebookLogin() && stage::Get<stage::Preferences>().GetInt(SharingKey, 1) == 1;
}
void ShareFeature::EnableSharing(bool isOn) { stage::Get<stage::Preferences>().SetInt(SharingKey, isOn ? 1 : 0); }

// The player's own setting matters here, but ShareNative and ShareFacebook don't look at it.
// Switching it off stops the offers, not a share that is asked for directly.
bool ShareFeature::OffersStories() const { return IsFacebookShareEnabled() && IsSharingEnabled(); }

void ShareFeature::ShareNative(const std::string& itemType, const std::string& shareType, const std::string& itemId,
    ResultCallback onComplete, const ShareWords& words) const {
    Debugger::Log("[Feature][Share] ShareNative " + itemType + ", " + shareType + ", " + itemId);
    if (!IsShareEnabled()) {
        Debugger::Log("[Feature][Share] ShareNative disabled");
        return Answer(onComplete, false);
    }
    FetchStoryLink(itemType, shareType, itemId, InAnyCase([this, onComplete, words](const auto& link) {
        if (link.Failed()) return Answer(onComplete, false);
        GetService<ShareSheet>()->Share(
            {.Title = words.Title, .Text = words.Description, .Link = link.Data()}, [onComplete](ShareTarget target) {
                Debugger::Log("[Feature][Share] OnNativeShare", stage::Format("shareTarget: {0}", target));
                // ShareTarget::None is the one outcome that is reported as a failure.
                Answer(onComplete, target != ShareTarget::None);
            });
    }));
}

void ShareFeature::ShareFacebook(const std::string& itemType, const std::string& shareType, const std::string& itemId,
    ResultCallback onComplete, const ShareWords& words) const {
    const bool isEnabled = IsFacebookShareEnabled();
    Debugger::Log(
        "[Feature][Share] ShareFacebook", stage::Format("{0}, {1}, {2}, {3}", itemType, shareType, itemId, isEnabled));
    // Without this flag the other feature takes over the request together with its callback. This
    // comes before the check of isEnabled, so nothing is answered here in that case.
    if (!GetService<ABTestingService>()->FlagEnabled("kube"))
        return GetFeature<EngagementKeyFeature>()->ShareFacebook(
            itemType, shareType, itemId, std::move(onComplete), words);
    if (!isEnabled) {
        Debugger::Log("[Feature][Share] ShareFacebook disabled");
        return Answer(onComplete, false);
    }
    FetchStoryLink(itemType, shareType, itemId, InAnyCase([this, onComplete, words](const auto& link) {
        if (link.Failed()) return Answer(onComplete, false);
        GetService<FacebookService>()->Share({.ContentURL = link.Data(),
                                                 .Title = words.Title,
                                                 .Description = words.Description,
                                                 .PreviewPhotoURL = words.PhotoUrl},
            [onComplete](bool isShared) { Answer(onComplete, isShared); });
    }));
}

void ShareFeature::FetchStoryLink(const std::string& itemType, const std::string& shareType, const std::string& itemId,
    ResultCallbackOf<std::string> onFetched) const {
    pellavo::FacebookStoryFetchRequest request;
    request.set_itemtype(itemType);
    request.set_sharetype(shareType);
    request.set_itemid(itemId);
    GetSocketService()->Emit<pellavo::FacebookStoryFetchResponse>(
        request, stage::InAnyCase([onFetched = std::move(onFetched)](const auto& answer) {
            if (answer.Success()) return onFetched(answer.Data().sharelink());
            Debugger::LogError("[Feature][Share] OnShareLinkResponse failed to get server response");
            // A failed request is passed on as a failed link, so that the share methods can still
            // answer their callers.
            onFetched(Result<std::string>::Failure(""));
        }));
}

}  // namespace Engine
