/*
 * Ties shared links to the server by a key. Sharing creates a new key, tells the server what it
 * stands for and puts the same key in the link. In the other direction, a key that arrives through
 * a push notification is sent to the server, and sent again for as long as no answer comes.
 */
#include "game/friends/engagement_key_feature.h"

#include "framework/core/socket_service.h"
#include "framework/core/timer_service.h"
#include "framework/logs/debugger.h"
#include "framework/platform/facebook_service.h"
#include "game/session/push_notifications.h"
#include "protocol/cmdDataCreateEngagementKey.pb.h"
#include "protocol/cmdDataEngagementKeyActivate.pb.h"
#include "stage/core/stage.h"
#include "stage/system/random.h"

namespace Engine {

void EngagementKeyFeature::Initialize() {
    Keep(GetService<PushNotificationService>()->OnEngagementKeyReceived.Subscribe(
        [this](const std::string& key) { Activate(key); }));
}

// The number of tries has no limit: after NoAnswer, the timer calls this method again with the
// same key 10 seconds later. Success or another error code ends the tries.
void EngagementKeyFeature::Activate(const std::string& key) {
    constexpr double UntilNextTry = 10;  // seconds
    Debugger::Log("[Feature][EngagementKey] the key of a shared link was received");
    pellavo::EngagementKeyActivateRequest request;
    request.set_key(key);
    const auto onAnswer = [this, key](const Result<>& answer) {
        // Don't log a failure as an error: a server may refuse the player's own links, and links that they have
        // followed before.
        Debugger::Log(answer.Success() ? "Engagement key activated"
                                       : "[Feature][EngagementKey] Engagement key activation failed");
        // Try again, because the player can't open the notification a second time.
        if (answer.ErrorCode() == NoAnswer)
            GetTimerService()->StartTimer(UntilNextTry, WhileAlive([this, key] { Activate(key); }), TimeMode::RealTime);
    };
    GetSocketService()->Emit<pellavo::EngagementKeyActivateResponse>(request, WhileAlive(onAnswer));
}

// The server learns the item and the key, while shareType goes into the link alone. The key is
// registered even if the player then decides not to share.
void EngagementKeyFeature::ShareFacebook(const std::string& itemType, const std::string& shareType,
    const std::string& itemId, ResultCallback onComplete, const ShareWords& words) const {
    const std::string key = stage::Get<stage::Random>().NewGuid();
    pellavo::CreateEngagementKeyRequest request;
    request.set_itemtype(itemType);
    request.set_itemid(itemId);
    request.set_uid(key);
    // Sharing doesn't wait for this answer, and a failure is only logged. The callback captures
    // nothing, so it needs no WhileAlive.
    GetSocketService()->Emit<pellavo::CreateEngagementKeyResponse>(request, [](const auto& answer) {
        if (answer.Failed()) Debugger::LogError("[Feature][EngagementKey] CreateEngagementKey failed");
    });

    const auto facebook = GetService<FacebookService>();
    // For itemType "room", shareType "win" and itemId "7", the part after ShareLink() is
    // "share?object_type_name=room&share_type_name=win&object_id=7&pk=" followed by the key.
    const std::string link = facebook->ShareLink() + "share?object_type_name=" + itemType +
                             "&share_type_name=" + shareType + "&object_id=" + itemId + "&pk=" + key;
    Debugger::Log("[Service][EngagementKey] share link of " + itemType + " " + itemId);
    facebook->Share(
        {.ContentURL = link, .Title = words.Title, .Description = words.Description, .PreviewPhotoURL = words.PhotoUrl},
        [onComplete = std::move(onComplete)](bool isShared) {
            if (onComplete) onComplete(isShared ? Result<>() : Result<>::Failure("not shared"));
        });
}

}  // namespace Engine
