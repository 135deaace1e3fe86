// A player can close a screen, open it again, and claim a reward while the server is still working on the first claim.
// The reward must be paid once, without an error.
#include <functional>
#include <set>
#include <string>
#include <vector>

#include "framework/ui/popups/popup_service.h"
#include "game/friends/kin_feature.h"
#include "practice/deeds.h"
#include "practice/features/guests.h"
#include "practice/features/mail.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataKinAdd.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "tests/game/game.h"
#include "tests/game/guest.h"

namespace Engine {
namespace {

// Adds a friend whom the player has invited, and who has played enough to earn the player a reward.
void AddInvitedFriend(Game& game) {
    Guest ann(game.server, "Ann");
    pellavo::KinAddRequest request;
    request.set_leaderuserid(std::to_string(game.OnServer().Id()));
    ann.Ask<pellavo::KinAddResponse>("KinAdd", request);
    practice::Player& player = *game.server.FindPlayer(ann.Id());
    practice::Count(player, "bingos", 3);
    practice::Count(player, "rounds", 5);
    player.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info()->set_xp(70);
    practice::NotifyInviter(player);
}

void AddAcceptedGifts(Game& game) {
    (*game.OnServer().Change<practice::Presents>().mutable_thanks())[1] = 5;
    game.OnServer().Drop();
}

void SendRefund(Game& game) {
    pellavo::MailboxMessage letter;
    letter.set_type("refund");
    *letter.mutable_package()->mutable_items() = practice::MakeItems({{"coins", 500}});
    practice::SendMail(game.OnServer(), letter);
}

std::function<void(Game&)> Give(const char* item, int count) {
    return [=](Game& game) {
        practice::Grant(game.OnServer(), {{item, count}});
        game.StartAgain();
        game.WaitFor("WorldTour");
    };
}

void CloseAll(Game& game) {
    game.WaitUntil(
        [&] {
            game.TryPress("Close");
            // Closing one popup may open another.
            if (!Game::GetService<IPopupService>()->IsActiveAnyPopup()) game.Pass(0.5);
            return !Game::GetService<IPopupService>()->IsActiveAnyPopup();
        },
        "all popups to close");
}

TEST(ClaimsAgainTest, ClaimingTwiceBeforeAnswerPaysOnce) {
    const std::function<void()> openSeats = [] { Game::GetFeature<KinFeature>()->ShowFriendsRewardsPopup(1); };
    const std::function<void()> openTiers = [] { Game::GetFeature<KinFeature>()->ShowFriendsRewardsPopup(0); };
    const struct {
        const char* command;
        std::function<void(Game& game)> prepare;
        // The test calls `open`, unless it is empty, and presses these buttons. The last one claims the reward.
        std::function<void()> open;
        std::vector<std::string> buttons;
    } claims[] = {
        {"InviterClaimSlot", AddInvitedFriend, openSeats, {"Claim"}},
        {"KinLeaderClaim", AddInvitedFriend, openTiers, {"Claim"}},
        {"GiftCenterClaim", AddAcceptedGifts, {}, {"Inbox", "GiftsTab", "Claim"}},
        {"MailboxClaim", SendRefund, {}, {"Inbox", "Claim"}},
        {"HighwayPassClaimRewards", {}, {}, {"SeasonPass", "ClaimPrize"}},
        {"TradeShopClaimChest", Give("globalCollectibles/ships_biscuit", 60), {},
            {"Albums", "TradeDoubles", "Trade", "Trade"}},
        {"CollectibleTradeUp", Give("collectibles/101105", 4), {}, {"Collection", "Trade Coil of Rope"}},
        {"AceClaim", Give("aces", 1), {}, {"Collection", "Coil of Rope", "Ace", "Use"}},
        {"CardMinigameProgress", Give("minigameTokens/lantern", 25), {}, {"Race", "DriveOn"}},
    };
    for (const auto& claim : claims) {
        SCOPED_TRACE(claim.command);
        Game game({}, "assets", {.seed = 1, .level = 40, .more = {"--season-level 3", "--race race"}});
        game.EnterLobby(2);
        if (claim.prepare) claim.prepare(game);
        game.Pass(3);
        CloseAll(game);
        // Count ids, not requests: if there is no answer for a while, the game sends the request again with the same
        // id.
        std::set<std::string> asked;
        game.server.onTraffic = [&](const practice::Traffic& traffic) {
            if (traffic.kind == practice::Traffic::Request && traffic.name == claim.command)
                asked.insert(traffic.msgId);
        };
        game.server.DelayNext(claim.command, 12);
        for (int time = 0; time < 2; ++time) {
            CloseAll(game);
            if (claim.open) claim.open();
            for (const std::string& button : claim.buttons) game.Press(button);
        }
        game.Pass(20);
        EXPECT_EQ(asked.size(), 1u);
        EXPECT_FALSE(game.Shows("DefaultSystemAlert"));
        EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(game.OnServer(), "coins"));
        EXPECT_EQ(Game::Held(ItemType::BingoCredits), practice::Held(game.OnServer(), "bingoCredits"));
    }
}

// The inbox closes before the answer arrives, as if the player had pressed the back key.
TEST(ClaimsAgainTest, LetterInPendingClaimAllIsPaidOnce) {
    Game game({}, "assets", {.seed = 1, .level = 40});
    game.EnterLobby(2);
    for (int letter = 0; letter < 2; ++letter) SendRefund(game);
    game.Pass(3);
    CloseAll(game);
    game.server.DelayNext("MailboxClaim", 8);
    game.Press("Inbox");
    game.Press("ClaimAll");
    game.Pass(0.5);
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    game.Pass(1);
    game.Press("Inbox");
    game.Press("Claim");
    game.Pass(15);
    EXPECT_FALSE(game.Shows("DefaultSystemAlert"));
    EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(game.OnServer(), "coins"));
}

}  // namespace
}  // namespace Engine
