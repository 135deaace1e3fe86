/*
 * Tracks the progress of the player's guests through reward tiers, and tells the server who
 * invited this player. GetKinLeaderBoard replaces the tiers and merges the fetched guests into the
 * list, and pushes then change single guests. Most of these pushes go through Update, which
 * recounts the open rewards and raises OnKinUpdated. Claims take the same path once the server has
 * granted the reward. The inviter's side is separate: an id from a deep link goes through
 * ActivateInviter to KinAdd and leaves the list of guests alone.
 */
#include "game/friends/kin_feature.h"

#include <algorithm>

#include "framework/core/ab_testing_service.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/platform/links/deep_link_service.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/friends/rewards/friends_rewards_popup.h"
#include "game/inventory/trade_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/mail/mail_message.h"
#include "game/player/user_state_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/bingo_analytics.h"
#include "game/session/button_counts.h"
#include "protocol/cmdDataKinAdd.pb.h"
#include "protocol/cmdDataKinAdded.pb.h"
#include "protocol/cmdDataKinLeaderClaim.pb.h"
#include "protocol/cmdDataKinProgress.pb.h"
#include "protocol/cmdDataKinTierComplete.pb.h"
#include "protocol/cmdDataKinUpdateLevel.pb.h"
#include "protocol/cmdDataKinUpdateNickname.pb.h"
#include "protocol/cmdDataKinUpdateProfilePicture.pb.h"
#include "protocol/cmdDataKinUpdateProvider.pb.h"

namespace Engine {

STAGE_REGISTER(KinConfig);

namespace {

// A quest can occur in several tiers, so the quest id and the tier together identify an entry. The
// count is a new total, not an increase: if 3 is stored and 5 arrives, the result is 5. An unknown
// pair is appended.
void Apply(const pellavo::KinProgress_Progress& news, KinUser& user) {
    const auto known = std::ranges::find_if(user.Progress, [&](const KinProgress& progress) {
        return progress.KinQuestId == news.kinquestid() && progress.Tier == news.tier();
    });
    if (known != user.Progress.end()) known->Count = news.count();
    else user.Progress.push_back({news.kinquestid(), news.tier(), news.count()});
}

}  // namespace

void KinFeature::Initialize() {
    _config = GetConfig<KinConfig>();
    const auto socket = GetSocketService();
    Keep(socket->Register<pellavo::KinProgress>([this](const auto& push) {
        _requestTracker.NoteChange();
        // One push can hold several rows for the same guest. All rows are applied first, and then
        // each guest is reported once, in order of first appearance: rows for A, B and A raise
        // events for A and B. Listeners therefore never see a half-applied push. The number on the
        // button depends on tiers alone, so it isn't recounted.
        std::vector<std::string> changed;
        for (const auto& news : push.Data().progress()) {
            if (KinUser* const user = FindUser(news.userid())) Apply(news, *user);
            if (std::ranges::find(changed, news.userid()) == changed.end()) changed.push_back(news.userid());
        }
        for (const std::string& userId : changed) OnKinUpdated.Raise(userId);
    }));
    Keep(socket->Register<pellavo::KinAdded>([this](const auto& push) {
        const pellavo::SharedKin& kin = push.Data().kin();
        // A guest without an id couldn't be found again, and a known one would appear twice, so
        // both are ignored.
        if (kin.userid().empty() || FindUser(kin.userid())) return;
        _requestTracker.NoteChange();
        const KinUser user(kin);
        // Inserting at the front moves the other guests, so pointers from GetUser and FindUser are
        // invalid afterwards. The event below passes the local copy instead of the element in the
        // list.
        _kinUsers.insert(_kinUsers.begin(), user);
        CountCompleted();
        OnKinAdded.Raise(user);
    }));
    Keep(socket->Register<pellavo::KinTierCompleted>(
        [this](const auto& push) { Update(push.Data().userid(), [this](KinUser& user) { CompleteTier(user); }); }));
    Keep(socket->Register<pellavo::KinUpdateLevel>([this](const auto& push) {
        Update(push.Data().userid(), [&](KinUser& user) { user.Level = push.Data().level(); });
    }));
    Keep(socket->Register<pellavo::KinUpdateNickname>([this](const auto& push) {
        Update(push.Data().userid(), [&](KinUser& user) { user.Nickname = push.Data().nickname(); });
    }));
    Keep(socket->Register<pellavo::KinUpdateProvider>([this](const auto& push) {
        // Ignore Apple accounts, which have neither a picture nor friends.
        if (push.Data().provider() == "apple") return;
        Update(push.Data().userid(), [&](KinUser& user) {
            user.Provider = push.Data().provider();
            user.Puid = push.Data().puid();
        });
    }));
    Keep(socket->Register<pellavo::KinUpdateProfilePicture>([this](const auto& push) {
        Update(push.Data().userid(), [&](KinUser& user) { user.ProfilePictureId = push.Data().profilepictureid(); });
    }));
    Keep(socket->OnConnected.Subscribe([this] {
        // Refreshes the guests after a reconnect, but doesn't start the first fetch, which is up
        // to the caller of GetKinLeaderBoard.
        if (_isInitialized) GetKinLeaderBoard();
    }));
    Keep(GetFeature<InboxFeature>()->OnFeatureFlagReceived.Subscribe([this](const MailMessage& message) {
        // Has no effect until the tiers have been fetched, because ShowFriendsRewardsPopup returns
        // early without them.
        if (message.featureType == "kinSystem") ShowFriendsRewardsPopup(0, {.WaitsWhileBusy = true});
    }));
}

void KinFeature::GetDeepLinkValueAsync() {
    GetService<IDeepLinkService>()->GetValuesByKeysAndHierarchyAsync(
        WhileAlive([this](const std::vector<std::string>& values) {
            // Keep this name in front of the value: the log hides values with such names, and this one may be the code
            // of a gift card.
            Debugger::Log("[Feature][KinFeature] GetValuesByKeysAndHierarchyAsync",
                "deep_link_value=" + values[0] + ", " + values[1]);
            // The values are read in the order of the requested keys: the first is the inviter's
            // id, the second the kind of link. Links of other kinds are only logged.
            if (values[1] == "invite") ActivateInviter(values[0]);
        }),
        {"click_event"}, {"deep_link_value", "deep_link_sub1"});
}

void KinFeature::ActivateInviter(const std::string& inviterId) {
    GetService<BingoAnalyticsService>()->Emit(
        EventName::found_inviter, EventCategory::completed, {{"inviter_user_id", inviterId}});
    KinAdd(inviterId);
}

// Here the player is the guest and `leaderUserId` is the inviter. The outcome is passed to
// `tracked`, which was made from `onComplete`. The handler doesn't capture this feature, so it can
// still run after the feature is gone.
void KinFeature::KinAdd(const std::string& leaderUserId, ResultCallback onComplete) {
    pellavo::KinAddRequest request;
    request.set_leaderuserid(leaderUserId);
    const auto tracked = GetService<BingoAnalyticsService>()->Track(
        EventName::kin_add, std::move(onComplete), {{"inviter_user_id", leaderUserId}});
    GetSocketService()->Emit<pellavo::KinAddResponse>(
        request, stage::InAnyCase([leaderUserId, tracked](const auto& answer) {
            Debugger::Log("[Feature][KinFeature] OnKinAdd", leaderUserId + ", " + answer.ToString());
            tracked(answer.Success() ? Result<>() : Result<>::Failure("Kin leader add error"));
        }));
}

void KinFeature::GetKinLeaderBoard(ResultCallback onComplete) {
    // Lets every exit report its result without checking for an empty callback. The two early
    // failures report before this method returns.
    const auto end = [onComplete = std::move(onComplete)](const Result<>& result) {
        if (onComplete) onComplete(result);
    };
    if (!IsEnabled()) return end(Result<>::Failure("Kin Feature is disabled on client side!"));
    if (!GetService<ABTestingService>()->FlagEnabled("kin_feature")) {
        // Stops the fetches after reconnects, and makes the next board count as the first one
        // again.
        _isInitialized = false;
        return end(Result<>::Failure("Kin Feature is disabled on server side!"));
    }
    pellavo::KinLeaderBoardRequest request;
    request.set_userid(std::to_string(GetFeature<UserStateFeature>()->GetUserId()));
    _requestTracker.Fetch<pellavo::KinLeaderBoardResponse>(
        *this, request,
        [this](const auto& answer) {
            // An answer without a board changes nothing: the earlier tiers, guests and initialized
            // state are kept.
            if (answer.Data().has_board()) OnKinLeaderBoardResponse(answer.Data());
        },
        end);
}

void KinFeature::OnKinLeaderBoardResponse(const pellavo::KinLeaderBoardResponse& answer) {
    const auto content = GetFeature<GameContentFeature>();
    // Tiers are rebuilt from scratch, because KinMaxTiers counts them and leftovers would raise
    // the limit. Pointers from TryGetTier don't survive this.
    _tiers.clear();
    for (const auto& row : answer.board().tiers()) {
        KinTier& tier = _tiers.emplace_back();
        tier.TierNumber = row.tier();
        // A tier without a known package stays in the list with a null reward. Dropping it would
        // lower KinMaxTiers, and guests would be marked as completed one tier too early.
        tier.Package = content->TryGetPackageByHri(row.package().id());
        if (!tier.Package)
            Debugger::LogError("[Feature][KinFeature] Can't find Package",
                "Tier: " + std::to_string(row.tier()) + " PackID: " + row.package().id());
        for (const auto& quest : row.kinquests())
            tier.KinQuests.push_back({quest.id(), quest.description(), quest.tier(), quest.amount()});
    }
    _assetName = answer.board().asset().name();
    const bool isFirst = !std::exchange(_isInitialized, true);
    // Runs after the tiers are filled, so that listeners can look them up. Guests who are missing
    // from the answer stay in the list, since Store only adds or replaces.
    for (const auto& user : answer.users())
        if (!user.kin().userid().empty()) Store(KinUser(user), isFirst);
    CountCompleted();
    if (isFirst) OnKinFeatureInitialized.Raise();
}

// Adds a guest, or replaces what is known about them: the server's data is newer.
void KinFeature::Store(KinUser user, bool isFirstBoard) {
    // A known guest is replaced in place and keeps their position in the list.
    if (KinUser* const known = FindUser(user.UserId)) {
        *known = user;
        return OnKinUpdated.Raise(user.UserId);
    }
    _kinUsers.push_back(user);
    // The guests of a first board are covered by OnKinFeatureInitialized, which is raised once
    // they are all stored.
    if (!isFirstBoard) OnKinAdded.Raise(user);
}

KinUser* KinFeature::FindUser(const std::string& userId) {
    const auto found = std::ranges::find(_kinUsers, userId, &KinUser::UserId);
    return found == _kinUsers.end() ? nullptr : &*found;
}

const KinUser* KinFeature::GetUser(const std::string& userId) const {
    const auto found = std::ranges::find(_kinUsers, userId, &KinUser::UserId);
    return found == _kinUsers.end() ? nullptr : &*found;
}

// Searches by the tier's number, not by its position in the list.
const KinTier* KinFeature::TryGetTier(int tier) const {
    const auto found = std::ranges::find(_tiers, tier, &KinTier::TierNumber);
    return found == _tiers.end() ? nullptr : &*found;
}

// The current tier is still in progress, so the rewards up to the one before it can be claimed.
// With current tier 3, a guest whose last claimed tier is 1 counts, since 1 is less than 2, and
// one whose last is 2 doesn't. A guest counts once, however many rewards are waiting.
int KinFeature::GetCompletedCount() const {
    return static_cast<int>(std::ranges::count_if(
        _kinUsers, [](const KinUser& user) { return user.LastClaimedTier < user.CurrentTier - 1; }));
}

void KinFeature::CountCompleted() {
    GetFeature<ButtonCounts>()->Set(BingoActions::ShowFriendsList, *this, GetCompletedCount());
}

// The change comes first, then the count, then the event, so listeners see both results. `change`
// isn't called for an unknown guest.
template <class Change>
void KinFeature::Update(const std::string& userId, Change change) {
    _requestTracker.NoteChange();
    if (KinUser* const user = FindUser(userId)) change(*user);
    CountCompleted();
    OnKinUpdated.Raise(userId);
}

void KinFeature::CompleteTier(KinUser& user) const {
    // Do nothing if the list of guests hasn't arrived yet: it will already contain the guest's new tier.
    if (_tiers.empty()) return;
    // Keeps the current tier within the number of tiers. With 5 tiers, a guest at 4 moves to 5,
    // and a guest at 5 stays there and is marked as completed.
    if (user.CurrentTier + 1 > KinMaxTiers()) user.IsCompleted = true;
    else ++user.CurrentTier;
}

void KinFeature::KinClaim(int tier, const std::string& kinUserId, RewardCallback onComplete) {
    // The key contains the tier, so claims for two tiers of one guest are kept apart.
    const std::string claim = kinUserId + " " + std::to_string(tier);
    // Sends nothing if Begin returns false. Otherwise the answer below must call End with the same
    // key.
    if (!_claims.Begin(claim, std::move(onComplete))) return;
    pellavo::KinLeaderClaimRequest request;
    request.set_tier(tier);
    request.set_kinuserid(kinUserId);
    GetFeature<TradeFeature>()->Claim<pellavo::KinLeaderClaimResponse>(
        request, InAnyCase([this, kinUserId, tier, claim](const auto&, const auto& reward) {
            // Never lower the tier: a newer list of guests may have arrived before this answer.
            if (reward)
                Update(
                    kinUserId, [tier](KinUser& user) { user.LastClaimedTier = std::max(user.LastClaimedTier, tier); });
            // Reached after failures too, which leave the guest unchanged. After a success the
            // guest is updated first, so the callbacks see the new tier.
            _claims.End(claim, reward);
        }));
}

// Without tiers no popup opens, and the caller isn't told.
void KinFeature::ShowFriendsRewardsPopup(int tabIndex, const PopupOptions& options) {
    if (_tiers.empty()) return;
    const auto popup = Create<FriendsRewardPopupController>();
    popup->Init(tabIndex);
    GetPopupService()->Show(popup, options);
}

}  // namespace Engine
