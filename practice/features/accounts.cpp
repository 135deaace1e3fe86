// Accounts: signing in as a guest or through a social network, merging two accounts of the same person, and closing an
// account.
#include "practice/features/accounts.h"

#include "practice/accounts.pb.h"
#include "practice/clock.h"
#include "practice/deeds.h"
#include "practice/features/album.h"
#include "practice/features/friends.h"
#include "practice/features/guests.h"
#include "practice/features/island.h"
#include "practice/features/loyalty.h"
#include "practice/features/mail.h"
#include "practice/features/maintenance.h"
#include "practice/features/minigames.h"
#include "practice/gift_cards.pb.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/rooms/round_prices.h"
#include "practice/server.h"
#include "practice/shop.pb.h"
#include "practice/wallet.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataUserDelete.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

std::vector<Joining::Join>& Joinings() {
    static std::vector<Joining::Join> joinings;
    return joinings;
}

// An account that always exists, so that any guest can try out merging accounts.
constexpr const char* OldFriend = "facebook:old-friend";

// The player's id on a social network, such as "facebook:17". Empty for a guest. A Facebook id without a token is
// ignored.
std::string SocialId(const pellavo::LoginRequest& request) {
    if (!request.fbuid().empty() && !(request.access_token() + request.authorization_token()).empty())
        return "facebook:" + request.fbuid();
    return request.puid().empty() ? std::string() : request.provider() + ":" + request.puid();
}

Player* FindBySocialId(const Server& server, const std::string& socialId) {
    return server.FindPlayer([&](const Account& account) { return account.socialid() == socialId; });
}

Player* FindByKey(const Server& server, const std::string& key) {
    if (key.empty()) return nullptr;
    return server.FindPlayer([&](const Account& account) {
        const auto& merged = account.mergedkeys();
        return account.serverkey() == key || std::find(merged.begin(), merged.end(), key) != merged.end();
    });
}

// Fills gaps in the owner's passport with entries from the guest account's passport.
void FillPassport(
    const pellavo::UserStateGetBeforeResponse::UserInfo& guest, pellavo::UserStateGetBeforeResponse::UserInfo& owner) {
    if (!owner.emailverified() && guest.emailverified()) {
        owner.set_email(guest.email());
        owner.set_emailverified(true);
        owner.set_emaillastverifiedat(guest.emaillastverifiedat());
    }
    if (owner.country_id() == 0) owner.set_country_id(guest.country_id());
    if (owner.gender().empty()) owner.set_gender(guest.gender());
    if (owner.birthday().empty()) *owner.mutable_birthday() = guest.birthday();
    // If the player hides something in one of the accounts, keep it hidden.
    owner.set_isinvisible(owner.isinvisible() || guest.isinvisible());
    owner.set_hideplaying(owner.hideplaying() || guest.hideplaying());
    owner.set_passport_view_permission_id(
        std::min(owner.passport_view_permission_id(), guest.passport_view_permission_id()));
    // Take the guest's name and looks only if the player has chosen a name as a guest, and none in the other account.
    if (owner.displaynameupdatecount() > 0 || guest.displaynameupdatecount() == 0) return;
    owner.set_name(guest.name());
    owner.set_displayname(guest.displayname());
    owner.set_displaynameupdatecount(guest.displaynameupdatecount());
    owner.set_displaynameinvalidated(guest.displaynameinvalidated());
    owner.set_profilepicture(guest.profilepicture());
    owner.set_dauber_id(guest.dauber_id());
    owner.set_dauber_color_id(guest.dauber_color_id());
}

// Merges level, passport, daubers, achievements and blocked players. The higher level counts.
void TakeOverProgress(Player& from, Player& to) {
    const auto& played = from.Recall<pellavo::UserStateGetBeforeResponse>();
    auto& state = to.Change<pellavo::UserStateGetBeforeResponse>();
    const int xp = std::max(state.base_info().xp(), played.base_info().xp());
    // An account has no state until its player has reached the lobby for the first time.
    if (!state.has_base_info()) state = played;
    if (state.has_base_info()) {
        if (played.has_base_info()) FillPassport(played.base_info(), *state.mutable_base_info());
        state.mutable_base_info()->set_id(to.Id());
        state.mutable_base_info()->set_xp(xp);
    }

    // Add only what `to` doesn't have yet.
    const auto& kept = from.Recall<pellavo::UserStateGetAfterResponse>();
    auto& after = to.Change<pellavo::UserStateGetAfterResponse>();
    const auto add = [](auto& all, const auto& more, auto id) {
        for (const auto& one : more)
            if (std::none_of(all.begin(), all.end(), [&](const auto& owned) { return id(owned) == id(one); }))
                *all.Add() = one;
    };
    add(*after.mutable_daubers(), kept.daubers(), [](const auto& dauber) { return dauber.dauber_id(); });
    add(*after.mutable_achievements_progress(), kept.achievements_progress(),
        [](const auto& progress) { return progress.achievement_id(); });
    add(*after.mutable_blocked_users(), kept.blocked_users(), [](const auto& user) { return user.blocked_user_id(); });
}

// Moves unfinished purchases, so that they can still be delivered, and receipts, so that none is delivered twice.
void TakeOverPurchases(Player& from, Player& to) {
    const ShopMemory& bought = from.Recall<ShopMemory>();
    to.Change<ShopMemory>().mutable_intents()->MergeFrom(bought.intents());
    to.Change<ShopMemory>().mutable_receipts()->MergeFrom(bought.receipts());
}

void Merge(Server& server, const pellavo::LoginRequest& request, pellavo::LoginResponse& answer) {
    answer.set_success(true);
    answer.set_maintenance(server.Part<Maintenance>().IsResting());
    if (answer.maintenance()) return;
    const std::string socialId = SocialId(request);
    Player* const owner = socialId.empty() ? nullptr : FindBySocialId(server, socialId);
    Player* const guest = FindByKey(server, request.serverkey());
    if (!owner || !guest) throw Refusal();
    // If the answer was lost, the client repeats the request. Both keys then already belong to the same account, and
    // there is nothing left to merge.
    if (guest != owner) {
        // Refund what the guest has paid for and not played, before the wallets are merged.
        guest->LeaveRoom();
        ReturnPrices(*guest);
        EndOpenMinigames(*guest);
        TakeOverIsland(*guest, *owner);
        TakeOverAlbums(*guest, *owner);
        TakeOver(*guest, *owner);
        TakeOverPurchases(*guest, *owner);
        TakeOverProgress(*guest, *owner);
        TakeOverDeeds(*guest, *owner);
        TakeOverStatus(*guest, *owner);
        for (const auto join : Joinings()) join(*guest, *owner);
        ForwardMail(*guest, *owner);
        TakeOverGuests(*guest, *owner);
        TakeOverChats(*guest, *owner);
        TakeOverFriends(*guest, *owner);
        owner->Inherit(*guest);
        owner->ChangeAccount().add_mergedkeys(guest->GetAccount().serverkey());
        guest->Forget();
        guest->ChangeAccount().set_joinedid(owner->Id());
    }
    DescribeAccount(*owner, answer);
}

// Closes the account of the player who requests it. A repeated request succeeds, too.
stage::wire::Answer Delete(Server& server, const stage::wire::Request& post) {
    pellavo::UserDeleteResponse answer;
    answer.set_success(stage::wire::FindHeader(post.headers, "Authorization").starts_with("Bearer "));
    if (Player* const player = FindAsker(server, post)) {
        LeaveFriends(*player);
        ReturnMail(*player);
        // Keep the numbers of used gift cards, so that these cards can't be used again.
        const GiftCards used = player->Recall<GiftCards>();
        player->Forget();
        player->Change<GiftCards>() = used;
    }
    return MakeAnswer(server, post, answer);
}

const Handlers accountHandlers{
    Post("/user/merge", Merge),
    {"/user/delete-account", PageHandler(Delete)},
};

// Called when the client signs in without the guest's key. If the server has asked whether to merge the guest account,
// this means no: remember that, and don't ask again.
void KeepAccountsApart(Player& owner) {
    Player* const guest = owner.GetServer().FindPlayer(owner.GetAccount().askedabout());
    if (!guest) return;
    owner.ChangeAccount().clear_askedabout();
    guest->ChangeAccount().set_staysapart(true);
}

}  // namespace

Joining::Joining(Join join) { Joinings().push_back(join); }

void SignIn(Server& server, const pellavo::LoginRequest& request, pellavo::LoginResponse& answer) {
    const std::string socialId = SocialId(request);
    if (socialId == OldFriend && !FindBySocialId(server, socialId))
        server.SignIn("", 0).ChangeAccount().set_socialid(socialId);
    Player* guest = FindByKey(server, request.serverkey());
    Player* player = socialId.empty() ? guest : FindBySocialId(server, socialId);
    const bool isKnown = player != nullptr;
    // A social network id that nobody has used before is added to the guest's account.
    if (!player && guest && guest->GetAccount().socialid().empty()) player = guest;
    if (!player) player = &server.SignIn("", request.userid());
    if (!socialId.empty() && !isKnown) {
        player->ChangeAccount().set_socialid(socialId);
        NotifyInviter(*player);
    }
    DescribeAccount(*player, answer);
    // The player once chose not to merge this guest account, but is using it again. Offer the merge once more at the
    // next sign-in with the other account.
    if (player == guest && guest->GetAccount().staysapart()) guest->ChangeAccount().clear_staysapart();
    if (isKnown && request.serverkey().empty()) KeepAccountsApart(*player);
    if (isKnown && guest && guest != player && !guest->GetAccount().staysapart()) {
        player->ChangeAccount().set_askedabout(guest->Id());
        answer.set_checkmerge(true);
        answer.set_serverkey(request.serverkey());
    }
}

void DescribeAccount(const Player& player, pellavo::LoginResponse& answer) {
    const Account& account = player.GetAccount();
    answer.set_success(true);
    answer.set_userid(account.userid());
    answer.set_serverkey(account.serverkey());
    answer.set_jwt(account.jwt());
    // Each sign-in gets its own token, with the current time at the end. The time tells the server which of two running
    // games is newer.
    answer.set_longlivedtoken(account.longlivedtoken() + "." + std::to_string(Now(player)));
    DescribeServer(player.GetServer(), answer);
}

int PresentId(Server& server, int userId) {
    const Player* const player = server.FindPlayer(userId);
    const int joinedId = player ? player->GetAccount().joinedid() : 0;
    return joinedId ? PresentId(server, joinedId) : userId;
}

bool IsOnFacebook(const Player& player) { return player.GetAccount().socialid().starts_with("facebook:"); }

}  // namespace practice
