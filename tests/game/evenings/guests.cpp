// The player invites friends, and claims the rewards for those who have accepted the invitation.
#include "game/friends/invite_feature.h"
#include "game/friends/kin_feature.h"
#include "game/session/login_feature.h"
#include "practice/accounts.pb.h"
#include "practice/guests.pb.h"
#include "protocol/cmdDataKinAdd.pb.h"
#include "protocol/cmdDataPassportUpdateDisplayName.pb.h"
#include "tests/game/evening.h"
#include "tests/game/guest.h"

namespace Engine {
namespace {

// Invites friends, lets one of them join, and claims the rewards for it. The popup is opened
// through KinFeature directly, not through a button in the lobby. AddInvitedFriend plays the other
// side with a Guest, who sends requests to the server as a second player. The game keeps the
// results in two features, InviteFeature for seats and KinFeature for tiers, while the server's
// side of both comparisons reads the same Guests record.
void Invite(Evening& evening) {
    Game::GetFeature<KinFeature>()->ShowFriendsRewardsPopup(1);
    if (!evening.Press("Invite")) return;
    evening.Press(evening.Sometimes(0.7) ? "Give" : "Copy");
    evening.Press("Close");
}

// Creates an account for a friend who accepts the player's invitation.
void AddInvitedFriend(Evening& evening) {
    pellavo::KinAddRequest request;
    // The player is the leader whom the new account joins, so the id comes from the game's login.
    request.set_leaderuserid(std::to_string(Game::GetFeature<LoginFeature>()->UserId()));
    Guest follower(evening.game.server, "Follower");
    // Link the new account to a social network. Otherwise it would be counted among the player's own guest accounts.
    evening.game.server.FindPlayer(follower.Id())
        ->ChangeAccount()
        .set_socialid("facebook:follower-" + std::to_string(follower.Id()));
    // The block covers both requests, because either of them may be refused.
    try {
        follower.Ask<pellavo::KinAddResponse>("KinAdd", request);
        // The rename comes after a pause, so the friend first joins under one name and then
        // changes it.
        evening.game.Pass(1);
        // The server may have restarted before it had saved the new player.
        if (!evening.game.server.FindPlayer(follower.Id())) return;
        pellavo::PassportUpdateDisplayNameRequest rename;
        rename.set_displayname("Odile");
        follower.Ask<pellavo::PassportUpdateDisplayNameResponse>("PassportUpdateDisplayName", rename);
    } catch (const practice::Refusal&) {
        // Ignore the refusal: the player may have just deleted their account.
    }
}

void ClaimInvitationRewards(Evening& evening) {
    // Both 0 and 1 are tried here, whereas Invite passes 1.
    Game::GetFeature<KinFeature>()->ShowFriendsRewardsPopup(evening.Between(0, 1));
    evening.Press("Claim");
    evening.Press("Close");
}

const Activities activities{
    {"invites a friend", 0.5, StateId::Lobby, Invite},
    {"is joined by an invited friend", 0.2, StateId::Lobby, AddInvitedFriend},
    {"claims rewards for invited friends", 1, StateId::Lobby, ClaimInvitationRewards},
};

const Comparisons comparisons{
    {"seats of invited friends",
        []() -> Amounts {
            std::map<std::string, std::int64_t> seats;
            const auto invitations = Game::GetFeature<InviteFeature>();
            if (!invitations->IsInitialized()) return {};
            // The sign tells whether the reward was claimed: seat 3 gives 3 before the claim and
            // -3 after it. This works because the seats start at 1; a seat 0 would look the same
            // in both cases.
            for (int seat = 1; seat <= 5; ++seat)
                if (const auto* const guest = invitations->TryGetSlotUser(seat))
                    seats[guest->userid()] = guest->ispackageclaimed() ? -seat : seat;
            return seats;
        },
        [](practice::Player& player) -> Amounts {
            std::map<std::string, std::int64_t> seats;
            // The server has the id as a number, so it is turned into text to match the game's
            // keys.
            for (const auto& guest : player.Recall<practice::Guests>().guests())
                seats[std::to_string(guest.userid())] = guest.isseatclaimed() ? -guest.seat() : guest.seat();
            return seats;
        }},
    {"tiers of invited friends",
        []() -> Amounts {
            std::map<std::string, std::int64_t> tiers;
            const auto kin = Game::GetFeature<KinFeature>();
            if (!kin->IsInitialized()) return {};
            for (const KinUser& guest : kin->GetKinUsers()) {
                // The current tier counts as finished only when it is completed. A guest in tier 4
                // gives 4 if it is completed and 3 if not, which is the number the server stores
                // as finished tiers.
                tiers[guest.UserId + " finished"] = guest.IsCompleted ? guest.CurrentTier : guest.CurrentTier - 1;
                tiers[guest.UserId + " claimed"] = guest.LastClaimedTier;
            }
            return tiers;
        },
        [](practice::Player& player) -> Amounts {
            std::map<std::string, std::int64_t> tiers;
            for (const auto& guest : player.Recall<practice::Guests>().guests()) {
                // Each guest has two entries, told apart by the suffix, which must be the same on
                // both sides.
                tiers[std::to_string(guest.userid()) + " finished"] = guest.finishedtiers();
                tiers[std::to_string(guest.userid()) + " claimed"] = guest.claimedtiers();
            }
            return tiers;
        }},
};

}  // namespace
}  // namespace Engine
