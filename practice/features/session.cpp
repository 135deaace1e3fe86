// Signing in, the first part of the player's state, and the server's time.

#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/features/accounts.h"
#include "practice/features/garage.h"
#include "practice/features/guides.h"
#include "practice/features/maintenance.h"
#include "practice/features/minigames.h"
#include "practice/features/presents.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/rooms/rehearsal.h"
#include "practice/rooms/round_prices.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataAlive.pb.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

// Experiments that are on by default. With do_not_show_achieved_collectible_popup_in_egs, new collectibles are shown in
// their set after a round, instead of one by one.
constexpr const char* FeatureFlags[] = {"enable_mongol_mode", "delete_account",
    "do_not_show_achieved_collectible_popup_in_egs", "kin_feature", "treasure_island_feature", "new_friends",
    "quibbbot", "highway_pass_feature"};

const Option inboxFriends{"--inbox-friends", "shows friends in the inbox instead of in a popup of their own"};

const Option refusedName{"--refuse-name NAME", "asks players with this name to choose another one"};

constexpr int VisibleToEverybody = 3;
// The profile pictures of new players. They are free for everybody.
constexpr const char* NewcomersPictures[] = {"ball_blue", "ball_red", "ball_violet"};

void Enter(Server& server, const pellavo::LoginRequest& request, pellavo::LoginResponse& answer) {
    answer.set_success(true);
    answer.set_maintenance(server.Part<Maintenance>().IsResting());
    if (!answer.maintenance()) SignIn(server, request, answer);
}

void GetStateBefore(
    Player& player, const pellavo::UserStateGetBeforeRequest&, pellavo::UserStateGetBeforeResponse& answer) {
    if (!player.Recall<pellavo::UserStateGetBeforeResponse>().has_base_info()) {
        auto& state = player.Change<pellavo::UserStateGetBeforeResponse>();
        auto& info = *state.mutable_base_info();
        info.set_id(player.Id());
        info.set_name("Guest");
        info.set_nickname("Guest");
        // This guide is never shown. It is removed when the player has rated the game, so that they aren't asked again.
        state.add_guides("rate_us");
        info.set_passport_view_permission_id(VisibleToEverybody);
        info.set_profilepicture(
            NewcomersPictures[static_cast<std::size_t>(player.Id()) % std::size(NewcomersPictures)]);
        info.set_dauber_id(1);
        info.set_dauber_color_id(3);
        const Options& options = player.GetServer().GetOptions();
        if (options.hasTutorial && options.level < 2) BeginTutorial(player);
    }
    const auto& known = player.Recall<pellavo::UserStateGetBeforeResponse>().base_info();
    if (known.name() == refusedName.Of(player.GetServer()) && !known.displaynameinvalidated()) {
        auto& info = *player.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info();
        info.set_displayname(info.name());
        info.set_displaynameinvalidated(true);
    }
    ReturnPrices(player);
    EndOpenMinigames(player);
    PayForTutorial(player);
    LiftToLevel(player, player.GetServer().GetOptions().level);
    BuyBackOldParts(player);
    BeginLesson(player);
    answer = player.Recall<pellavo::UserStateGetBeforeResponse>();
    DescribeOwnedItems(player, answer);
    DescribeLimits(player, *answer.mutable_limits());
}

void FetchTime(Player& player, const pellavo::AliveRequest&, pellavo::AliveResponse& answer) {
    answer.set_servertime(Now(player));
}

const Handlers sessionHandlers{
    Post("/user/signin", Enter),
    Command("UserStateGetBefore", GetStateBefore),
    Command("Alive", FetchTime),
};

}  // namespace

void DescribeServer(Server& server, pellavo::LoginResponse& answer) {
    const std::string& address = server.Address();
    answer.set_serverendpoint(address);
    answer.set_mailboxendpoint(address);
    answer.set_tournamentendpoint(address + "/tournament");
    answer.set_notificationsendpoint(address);
    answer.set_gamecontentversion(CatalogueAddress(server));
    answer.set_forceupdate(server.GetOptions().demandsUpdate);
    answer.set_issystem(server.GetOptions().isSystem);
    for (const char* const flag : FeatureFlags) (*answer.mutable_featureflags())[flag] = true;
    if (inboxFriends.Of(server)) answer.mutable_featureflags()->erase("new_friends");
    for (const std::string& flag : server.GetOptions().flags) (*answer.mutable_featureflags())[flag] = true;
}

}  // namespace practice
