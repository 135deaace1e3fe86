#include "game/player/user_state_feature.h"

#include "framework/core/debugger.h"
#include "framework/core/socket_service.h"
#include "game/inbox/blocked_user.h"
#include "game/shell/bingo_analytics.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace Engine {

UserStateFeature::UserStateFeature()
    : _before(std::make_unique<pellavo::UserStateGetBeforeResponse>()),
      _after(std::make_unique<pellavo::UserStateGetAfterResponse>()) {}
UserStateFeature::~UserStateFeature() = default;

void UserStateFeature::GetUserStateBefore(ResultCallback onComplete) {
    auto done = GetService<IBingoAnalyticsService>()->Track(EventName::login_info, std::move(onComplete));
    GetSocketService()->Emit<pellavo::UserStateGetBeforeResponse>(
        pellavo::UserStateGetBeforeRequest(), [this, self = shared_from_this(), done = std::move(done)](
                                                  const ApiResponse<pellavo::UserStateGetBeforeResponse>& answer) {
            if (answer.Failed()) return done(answer);
            // Nobody could play without.
            if (!answer.Data().has_base_info())
                return done(Result<>::Failure("the server knows nothing of the player"));
            Install(answer.Data());
            Debugger::Log("UserId " + std::to_string(GetUserId()));
            done(answer);
        });
}

void UserStateFeature::Install(const pellavo::UserStateGetBeforeResponse& before) { *_before = before; }

void UserStateFeature::GetUserStateAfter(ResultCallback onComplete) {
    GetSocketService()->Emit<pellavo::UserStateGetAfterResponse>(
        pellavo::UserStateGetAfterRequest(), [this, self = shared_from_this(), onComplete = std::move(onComplete)](
                                                 const ApiResponse<pellavo::UserStateGetAfterResponse>& answer) {
            // Whoever was blocked while the answer was on its way stays blocked.
            const auto blockedMeanwhile = _after->blocked_users();
            *_after = answer.Data();
            for (const auto& entry : blockedMeanwhile)
                if (!IsUserBlocked(entry.blocked_user_id())) *_after->add_blocked_users() = entry;
            if (onComplete) onComplete(answer);
            OnUserStateAfterFetched.Raise(*_after);
        });
}

int UserStateFeature::GetUserId() const { return _before->base_info().id(); }

std::string UserStateFeature::GetFullName() const {
    return _before->base_info().name() + " " + _before->base_info().lastname();
}

bool UserStateFeature::IsLocalUser(const std::string& fbuid) const { return fbuid == _before->base_info().fbuid(); }

int UserStateFeature::GetPassportViewPermission() const { return _before->base_info().passport_view_permission_id(); }

void UserStateFeature::SetProfilePicture(const std::string& profilePicture) {
    _before->mutable_base_info()->set_profilepicture(profilePicture);
}

void UserStateFeature::SetPassportViewPermission(int permissionId) {
    _before->mutable_base_info()->set_passport_view_permission_id(permissionId);
}

void UserStateFeature::SetInvisible(bool isInvisible) { _before->mutable_base_info()->set_isinvisible(isInvisible); }

void UserStateFeature::SetHidePlaying(bool hidePlaying) { _before->mutable_base_info()->set_hideplaying(hidePlaying); }

void UserStateFeature::SetDauber(int dauberId, int colorId) {
    _before->mutable_base_info()->set_dauber_id(dauberId);
    _before->mutable_base_info()->set_dauber_color_id(colorId);
}

void UserStateFeature::UpdateGiftReceiveLimits(const pellavo::SharedLimits_Limit& giftReceive) {
    *_before->mutable_limits()->mutable_giftreceive() = giftReceive;
    OnLimitsChanged.Raise();
}

void UserStateFeature::SetGiftSendLimit(const pellavo::SharedLimits_Limit& giftSend) {
    *_before->mutable_limits()->mutable_giftsend() = giftSend;
    OnLimitsChanged.Raise();
}

void UserStateFeature::SetCollectiblesSendLimit(const pellavo::SharedLimits_Limit& rankedCollectiblesSend) {
    *_before->mutable_limits()->mutable_rankedcollectiblessend() = rankedCollectiblesSend;
    OnLimitsChanged.Raise();
}

std::vector<BlockedUser> UserStateFeature::GetBlockedList() const {
    const auto& entries = _after->blocked_users();
    return {entries.begin(), entries.end()};
}

bool UserStateFeature::IsUserBlocked(int userId) const {
    return std::any_of(_after->blocked_users().begin(), _after->blocked_users().end(),
                       [&](const auto& entry) { return entry.blocked_user_id() == userId; });
}

void UserStateFeature::TryAddBlockedUser(const BlockedUser& blockedUser) {
    if (IsUserBlocked(blockedUser.UserId)) return;
    auto& entry = *_after->add_blocked_users();
    entry.set_name(blockedUser.Name);
    entry.set_lastname(blockedUser.LastName);
    entry.set_fbuid(blockedUser.Fbuid);
    entry.set_blocked_user_id(blockedUser.UserId);
    entry.set_profilepicture(blockedUser.ProfilePicture);
    entry.set_profileimagename(blockedUser.ProfileImageName);
}

void UserStateFeature::RemoveFromBlockedList(int blockedUserId) {
    auto& entries = *_after->mutable_blocked_users();
    const auto found = std::find_if(entries.begin(), entries.end(),
                                    [&](const auto& entry) { return entry.blocked_user_id() == blockedUserId; });
    if (found != entries.end()) entries.erase(found);
    OnRemoveBlockedUser.Raise();
}

}  // namespace Engine
