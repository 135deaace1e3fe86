/*
 * Keeps a local copy of the front row and runs the player's invitations. InitializeInviteBoard
 * fetches the seats, the guests and the end of the cooldown. Afterwards pushes from the server and
 * answers to claims change the same lists, and each such change recounts the open rewards and
 * raises an event. A guest with an open reward is announced by a popup, unless the row is on
 * cooldown. Invitations run separately: SendInvite stores one callback, sharing goes through
 * ShareFeature or a generated link, and every outcome ends in EndInvite.
 */
#include "game/friends/invite_feature.h"

#include <algorithm>

#include "framework/core/ab_testing_service.h"
#include "framework/core/action_service.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/platform/device_service.h"
#include "framework/platform/links/apps_flyer_service.h"
#include "framework/platform/share_sheet.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/friends/rewards/friend_joined_popup.h"
#include "game/friends/share_feature.h"
#include "game/inventory/trade_feature.h"
#include "game/player/user_state_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/button_counts.h"
#include "game/session/server_time_service.h"
#include "protocol/cmdDataInviteeAdded.pb.h"
#include "protocol/cmdDataInviteeUpdateNickname.pb.h"
#include "protocol/cmdDataInviteeUpdateProfilePicture.pb.h"
#include "protocol/cmdDataInviteeUpdateProvider.pb.h"
#include "protocol/cmdDataInviterBoard.pb.h"
#include "protocol/cmdDataInviterClaimSlot.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/system/format.h"

namespace Engine {

STAGE_REGISTER(InviteFeatureConfig);

void InviteFeature::Initialize() {
    _config = GetConfig<InviteFeatureConfig>();
    GetService<IActionService>()->BindAction(
        BingoActions::GoToInvite, [this](ResultCallback done) { SendInvite(std::move(done)); });
    const auto socket = GetSocketService();
    Keep(socket->Register<pellavo::InviteeAdded>([this](const auto& push) {
        const pellavo::SharedInvitee invitee = push.Data().invitee();
        // A second entry for the same guest would count their reward twice, so a repeated push
        // leaves the list, the number on the button and the popups as they are.
        if (HasInvitee(invitee.userid()))
            return Debugger::LogError("[Feature][Invite] Trying to add invitee second time.", invitee.userid());
        _requestTracker.NoteChange();
        _invitees.push_back(invitee);
        CountCompleted();
        // The guest is already in the list here, so a listener that calls GetInvitee finds them.
        // The event carries the local copy, which stays valid even if a listener changes the list.
        OnInviteeAdded.Raise(invitee);
        Announce(invitee);
    }));
    Keep(socket->Register<pellavo::InviteeUpdateNickname>([this](const auto& push) {
        Update(push.Data().userid(), [&](auto& invitee) { invitee.set_nickname(push.Data().nickname()); });
    }));
    Keep(socket->Register<pellavo::InviteeUpdateProfilePicture>([this](const auto& push) {
        Update(
            push.Data().userid(), [&](auto& invitee) { invitee.set_profilepictureid(push.Data().profilepictureid()); });
    }));
    Keep(socket->Register<pellavo::InviteeUpdateProvider>([this](const auto& push) {
        Update(push.Data().userid(), [&](auto& invitee) {
            invitee.mutable_provider()->set_name(push.Data().provider());
            invitee.mutable_provider()->set_puid(push.Data().puid());
        });
    }));
    Keep(socket->OnConnected.Subscribe([this] {
        // Fetches again after a reconnect, but only if a board has arrived before. The first fetch
        // is left to the caller of InitializeInviteBoard.
        if (_isInitialized) InitializeInviteBoard();
    }));
    const auto links = GetService<AppsFlyerService>();
    Keep(links->OnLinkGenerated.Subscribe([this](const std::string& link) {
        // Lowering the flag in the same step lets one request lead to one share at most. A link
        // that arrives while nobody waits for it is ignored.
        if (std::exchange(_isWaitingForLink, false)) ShareLink(link);
    }));
    Keep(links->OnLinkGeneratedFailure.Subscribe([this](const std::string&) {
        if (std::exchange(_isWaitingForLink, false)) EndInvite(false);
    }));
}

// The front row

void InviteFeature::InitializeInviteBoard() {
    if (!IsEnabled()) return;
    if (!GetService<ABTestingService>()->FlagEnabled("kin_feature")) {
        // Reconnects no longer fetch the board after this, and the next board that does arrive
        // counts as a first one again.
        _isInitialized = false;
        return;
    }
    pellavo::InviterBoardRequest request;
    request.set_userid(std::to_string(GetFeature<UserStateFeature>()->GetUserId()));
    _requestTracker.Fetch<pellavo::InviterBoardResponse>(*this, request, [this](const auto& answer) {
        if (answer.Data().has_board()) OnBoardFetched(answer.Data());
        else _isInitialized = false;
    });
}

void InviteFeature::OnBoardFetched(const pellavo::InviterBoardResponse& answer) {
    // Must be set before the guests are announced below, because Announce asks IsCooldown.
    _cooldown = answer.cooldownexpiresat();
    const auto content = GetFeature<GameContentFeature>();
    // Pointers returned earlier by GetSlot end here, so callers must not keep them across a fetch.
    _slots.clear();
    for (const auto& row : answer.board().slots()) {
        const std::string& package = row.basepackage().id();
        // A seat with an unknown package is kept with a null reward, so GetSlot still finds it.
        _slots.push_back({row.slot(), content->TryGetPackageByHri(package)});
        if (!_slots.back().Package)
            Debugger::LogError("[Feature][Invite] Can't find Package for tier",
                stage::Format("SlotID:{0} PackID: {1}", row.slot(), package));
    }
    const bool isFirst = !std::exchange(_isInitialized, true);
    // Replace the old list instead of adding to it: guests who are missing from the new one had a seat in an earlier
    // front row, which has been emptied since.
    const std::vector<pellavo::SharedInvitee> before =
        std::exchange(_invitees, {answer.invitees().begin(), answer.invitees().end()});
    CountCompleted();
    // Walks over a copy, because listeners may change the list, for example through a claim. If
    // the old list held A and B and the new one holds B and C, B raises OnInviteeUpdated, C raises
    // OnInviteeAdded, and A disappears without an event of its own. On a first board the additions
    // are silent, and OnInviteFeatureInitialized stands for them all.
    for (const auto& invitee : std::vector(_invitees)) {
        const bool isKnown =
            std::ranges::find(before, invitee.userid(), &pellavo::SharedInvitee::userid) != before.end();
        if (isKnown) OnInviteeUpdated.Raise(invitee.userid());
        else if (!isFirst) OnInviteeAdded.Raise(invitee);
        Announce(invitee);
    }
    if (isFirst) OnInviteFeatureInitialized.Raise();
}

// Shows at most one popup for each guest. The entry in the map stays until SlotCollected removes
// it, so later fetches don't announce the guest again, even if the popup has been closed without a
// claim.
void InviteFeature::Announce(const pellavo::SharedInvitee& invitee) {
    const std::string& userId = invitee.userid();
    if (invitee.ispackageclaimed() || IsCooldown() || _inviteePopups.contains(userId)) return;
    const auto popup = Create<FriendJoinedPopupController>();
    popup->InitUser(invitee);
    _inviteePopups[userId] = popup->Id();
    GetPopupService()->Show(popup, {.CloseOnBlockerClick = false, .WaitsWhileBusy = true});
}

void InviteFeature::SlotCollected(const std::string& userId) {
    const auto popup = _inviteePopups.find(userId);
    if (popup == _inviteePopups.end()) return;
    const int id = popup->second;
    // The entry goes before the popup closes, so a call that comes back here during Close finds
    // nothing to do. The id was copied first because erasing destroys it.
    _inviteePopups.erase(popup);
    GetPopupService()->Close(id);
}

// Common path for changes to a known guest. For an unknown id the list stays the same, but the
// event is still raised, so listeners must cope with an id that GetInvitee doesn't find.
template <class Change>
void InviteFeature::Update(const std::string& userId, Change change) {
    _requestTracker.NoteChange();
    for (auto& invitee : _invitees)
        if (invitee.userid() == userId) change(invitee);
    CountCompleted();
    OnInviteeUpdated.Raise(userId);
}

void InviteFeature::ClaimSlot(const std::string& inviteeUserId, RewardCallback onComplete) {
    // When Begin returns false no request is sent. When it returns true, End must follow with the
    // same id, whether the claim succeeds or fails.
    if (!_claims.Begin(inviteeUserId, std::move(onComplete))) return;
    pellavo::InviterClaimSlotRequest request;
    request.set_inviteeuserid(inviteeUserId);
    GetFeature<TradeFeature>()->Claim<pellavo::InviterClaimSlotResponse>(
        request, InAnyCase([this, inviteeUserId](const auto& answer, const auto& reward) {
            if (reward) {
                // Stored before Update, so that listeners to OnInviteeUpdated already see the new
                // cooldown.
                _cooldown = answer.Data().cooldownexpiresat();
                Update(inviteeUserId, [](auto& invitee) { invitee.set_ispackageclaimed(true); });
                // A cooldown empties the row, which also invalidates pointers from GetInvitee and
                // TryGetSlotUser. Update has counted the guests from before this step, so they are
                // counted again below.
                if (IsCooldown()) _invitees.clear();
                CountCompleted();
                OnCooldownChange.Raise();
            }
            // Comes last, so that the waiting callbacks find the list, the count and the cooldown
            // up to date.
            _claims.End(inviteeUserId, reward);
        }));
}

int InviteFeature::GetCompletedCount() const {
    return static_cast<int>(std::ranges::count(_invitees, false, &pellavo::SharedInvitee::ispackageclaimed));
}

// The count is set under this feature, while KinFeature sets its own for the same button.
void InviteFeature::CountCompleted() {
    GetFeature<ButtonCounts>()->Set(BingoActions::ShowFriendsList, *this, GetCompletedCount());
}

// A cooldown that has run out needs no reset: the stored time stays, but no time is left, so this
// returns false.
bool InviteFeature::IsCooldown() const {
    return _cooldown != 0 && GetService<ServerTimeService>()->TimeLeft(_cooldown) > stage::Ticks::zero();
}

// The pointer leads into the list and is valid only until guests are next added, replaced or
// cleared.
const pellavo::SharedInvitee* InviteFeature::GetInvitee(const std::string& userId) const {
    const auto found = std::ranges::find(_invitees, userId, &pellavo::SharedInvitee::userid);
    return found == _invitees.end() ? nullptr : &*found;
}

const pellavo::SharedInvitee* InviteFeature::TryGetSlotUser(int slotId) const {
    const auto found = std::ranges::find(_invitees, slotId, &pellavo::SharedInvitee::slot);
    return found == _invitees.end() ? nullptr : &*found;
}

const InviterSlot* InviteFeature::GetSlot(int slotId) const {
    const auto found = std::ranges::find(_slots, slotId, &InviterSlot::Id);
    return found == _slots.end() ? nullptr : &*found;
}

// Null means either that there is no such seat or that the catalogue lacks its reward.
const GameContentPackage* InviteFeature::TryGetSlotPackage(int slotId) const {
    const InviterSlot* const slot = GetSlot(slotId);
    return slot ? slot->Package : nullptr;
}

// Invitations

void InviteFeature::SendInvite(ResultCallback onShared) {
    // There can be only one invitation at a time. If an earlier one is still open, end it as not shared.
    _isWaitingForLink = false;
    // Must run before the new callback is stored, or the new invitation would be the one reported
    // as not shared.
    EndInvite(false);
    _onShared = std::move(onShared);
    if (!IsEnabled()) return EndInvite(false);
    Debugger::Log("[Feature][Invite] SendInvite");
    if (!GetService<ABTestingService>()->FlagEnabled("kube")) return GenerateInviteLink();

    const ShareWords words{_config->InviteTitle, InviteText(), _config->InviteIconUrl};
    // Success counts here as both shared and sent, so the toast appears. ShareLink tells the two
    // apart.
    const auto onAnswer = WhileAlive([this](const Result<>& result) { EndInvite(result.Success(), result.Success()); });
    const auto sharing = GetFeature<ShareFeature>();
    if (GetService<DeviceService>()->CurrentPlatform() == PlatformType::WebGL)
        sharing->ShareFacebook("", "invite", "", onAnswer, words);
    else sharing->ShareNative("", "invite", "", onAnswer, words);
}

// The description must bring its own leading space: "Ada" and " invited you to play PELLAVO!" are
// joined with nothing between them.
std::string InviteFeature::InviteText() const {
    return GetFeature<UserStateFeature>()->UserStateBefore().base_info().name() + _config->InviteDescription;
}

void InviteFeature::GenerateInviteLink() {
    // Raised before the request, so that even an immediate answer finds an invitation waiting.
    _isWaitingForLink = true;
    GetService<AppsFlyerService>()->GenerateInviteLink({
        {"deep_link_value", std::to_string(GetFeature<UserStateFeature>()->GetUserId())},
        {"af_force_deeplink", "true"},
        {"af_og_title", _config->InviteTitle},
        {"af_og_description", InviteText()},
        {"af_og_image", _config->InviteIconUrl},
    });
}

void InviteFeature::ShareLink(const std::string& link) {
    GetService<ShareSheet>()->Share(
        {.Title = _config->InviteTitle, .Text = InviteText(), .Link = link}, WhileAlive([this](ShareTarget target) {
            Debugger::Log("[Feature][Invite] OnNativeInviteShared", stage::Format("shareTarget: {0}", target));
            // No target means failure. Messenger means shared and sent, and any other target means
            // shared without a toast.
            EndInvite(target != ShareTarget::None, target == ShareTarget::Messenger);
        }));
}

void InviteFeature::EndInvite(bool isShared, bool isSent) {
    // Taking the callback out first makes it run once only, and lets it start a new invitation
    // whose callback isn't lost. Without an open invitation nothing happens, not even the toast.
    const auto onShared = std::exchange(_onShared, {});
    if (!onShared) return;
    onShared(isShared ? Result<>() : Result<>::Failure("Invite not shared"));
    if (isSent) GetService<ToasterService>()->ShowResult("ToasterInbox", "Invite sent!");
}

}  // namespace Engine
