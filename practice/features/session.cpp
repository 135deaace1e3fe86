// A player comes in, learns who he is and what time it is.

#include "practice/accounts.pb.h"
#include "practice/catalogue.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rooms/rehearsal.h"
#include "practice/rooms/rooms.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataAlive.pb.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

// What everybody plays with. A sign-in brings them, a message may bring more.
constexpr const char* FeatureFlags[] = {"enable_mongol_mode"};

void SignIn(Server& server, const pellavo::LoginRequest& request, pellavo::LoginResponse& answer) {
    const Account& account = server.SignIn(request.serverkey(), request.userid()).GetAccount();
    answer.set_success(true);
    answer.set_userid(account.userid());
    answer.set_serverkey(account.serverkey());
    answer.set_issystem(server.GetOptions().isSystem);
    answer.set_jwt(account.jwt());
    answer.set_longlivedtoken(account.longlivedtoken());

    const std::string& address = server.Address();
    answer.set_serverendpoint(address);
    answer.set_mailboxendpoint(address + "/mailbox");
    answer.set_tournamentendpoint(address + "/tournament");
    answer.set_gamecontentversion(CatalogueAddress(server));
    for (const char* const flag : FeatureFlags) (*answer.mutable_featureflags())[flag] = true;
    for (const std::string& flag : server.GetOptions().flags) (*answer.mutable_featureflags())[flag] = true;
}

// Coins, credits, power-ups and tokens are gifts 1 to 4.
void SetLimits(pellavo::SharedLimits& limits) {
    constexpr int GiftsADay = 10, KindsOfGifts = 4;
    for (int gift = 1; gift <= KindsOfGifts; ++gift) {
        auto& item = *limits.mutable_giftreceive()->add_items();
        item.set_id(std::to_string(gift));
        item.set_limit(GiftsADay);
        item.set_expirationinhours(24);
    }
    for (auto* const limit : {limits.mutable_giftreceive(), limits.mutable_giftsend()}) {
        limit->set_limit(GiftsADay * KindsOfGifts);
        limit->set_expirationinhours(24);
    }
}

void GetStateBefore(Player& player, const pellavo::UserStateGetBeforeRequest&,
                    pellavo::UserStateGetBeforeResponse& answer) {
    if (!player.Recall<pellavo::UserStateGetBeforeResponse>().has_base_info()) {
        auto& state = player.Change<pellavo::UserStateGetBeforeResponse>();
        auto& info = *state.mutable_base_info();
        info.set_id(player.Id());
        info.set_name("Guest");
        info.set_dauber_id(1);
        info.set_dauber_color_id(1);
        SetLimits(*state.mutable_limits());
        const Options& options = player.GetServer().GetOptions();
        if (options.hasTutorial && options.level < 2) BeginTutorial(player);
    }
    GiveUpCards(player);
    PayForTutorial(player);
    LiftToLevel(player, player.GetServer().GetOptions().level);
    answer = player.Recall<pellavo::UserStateGetBeforeResponse>();
    TellOwned(player, answer);
}

void TellTime(Player& player, const pellavo::AliveRequest&, pellavo::AliveResponse& answer) {
    answer.set_servertime(player.GetServer().UtcNow().time_since_epoch().count());
}

const Handlers handlers{
    Post("/user/signin", SignIn),
    Command("UserStateGetBefore", GetStateBefore),
    Command("Alive", TellTime),
};

}  // namespace

}  // namespace practice
