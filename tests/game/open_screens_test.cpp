// Keeps each screen open while things happen that it shows. Then it must read like the same screen after a restart of
// the game, which has loaded everything again. New screens need only a line in the table at the end.
#include <algorithm>
#include <cctype>
#include <iterator>
#include <regex>

#include "framework/ui/popups/popup_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "practice/deeds.h"
#include "practice/features/friends.h"
#include "practice/wallet.h"
#include "protocol/cmdDataChatMessageSend.pb.h"
#include "protocol/cmdDataMailboxMock.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/scene/scene.h"
#include "tests/game/game.h"
#include "tests/game/guest.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// Buttons that the player presses one after the other.
using Way = std::vector<std::string>;

struct OpenScreen {
    // Leads from the lobby to the screen. Empty for the lobby itself.
    Way way;
    // What the player does there.
    Way presses = {};
};

// What may differ after a restart.
const std::set<std::string> LeftOut{// Pictures that take turns.
    "Sales", "ShopSaleIsland(Clone)", "ShopSaleParcelDay(Clone)",
    // Album cards count as new until the player sees them or restarts the game.
    "Albums", "News",
    // What the player has claimed since opening the inbox.
    "Haul",
    // Bars that show how much time is left.
    "Rest", "Left",
    // The ranking of friends, which leaves out new ones until a restart.
    "Somebody"};

class OpenScreensTest : public testing::TestWithParam<OpenScreen> {
protected:
    OpenScreensTest() {
        _game.skipsIdleFrames = true;
        _game.EnterLobby(5);
        ClosePopups();
    }

    static std::vector<std::string> Read() {
        std::set<std::string> without = LeftOut;
        // The change jar counts a purchase when all popups are closed.
        if (!GetParam().way.empty()) without.insert("ChangeJar");
        std::vector<std::string> lines = ReadWidgets(stage::Get<stage::Scene>().Root(), without);
        static const std::regex countdown("[0-9]+([dhms]|:[0-9]+) ?([0-9]+[dhms])? ?");
        for (std::string& line : lines) line = std::regex_replace(line, countdown, "(time)");
        return lines;
    }
    void Press(const Way& way) {
        for (const std::string& button : way) {
            _game.Press(button);
            _game.Pass(2);
        }
    }
    void ClosePopups() {
        const auto popups = Game::GetService<IPopupService>();
        for (; popups->IsActiveAnyPopup(); _game.Pass(1.5)) popups->CloseAllPopups(PopupCloseCommand::Close);
    }

    void LetThingsHappen() {
        practice::Player& player = _game.OnServer();
        Game::GetService<InventoryBingoService>()->Grant(practice::Grant(
            player, {{"coins", 12'345}, {"gems", 2077}, {"bingoCredits", 33}, {"aces", 1}, {"voucherCents", 300},
                        {"chests/oak", 2}, {"collectibles/101101", 1}, {"globalCollectibles/ships_biscuit", 1},
                        {"powerups/3", 5}, {"highwayPassPoints", 20}}));
        for (const char* const deed :
            {"bingos", "daubs", "powerups", "wins_with_four_cards", "finds", "columns", "chests", "gifts"})
            practice::Count(player, deed, 40);
        Guest ann(_game.server, "Ann");
        practice::Befriend(player, ann.Id());
        ann.Join(1);
        pellavo::ChatMessageSendRequest line;
        line.set_sessionid(practice::ChatSession(player.Id(), ann.Id()));
        line.set_message("Good evening!");
        ann.Ask<pellavo::ChatMessageSendResponse>("ChatMessageSend", line);
        for (const char* const letter : {"collectible", "buddy"}) {
            pellavo::MailboxMockRequest request;
            request.set_userid(player.Id());
            request.set_count(1);
            request.set_type(letter);
            Game::GetService<ServerService>()->Post<pellavo::MailboxMockResponse>(
                Game::GetFeature<LoginFeature>()->MailboxEndPoint() + "/mock", request, {});
        }
        // Notes about all this cover the top bar for a while.
        _game.Pass(60);
    }

    Game _game{{}, "assets", {.seed = 1, .level = 25}};
};

// Returns the lines that only one of the two has, or the first that is in another place.
std::string Compare(const std::vector<std::string>& before, const std::vector<std::string>& after) {
    std::string differences;
    const auto add = [&](const char* when, std::vector<std::string> lines, std::vector<std::string> others) {
        std::ranges::sort(lines);
        std::ranges::sort(others);
        std::vector<std::string> rest;
        std::ranges::set_difference(lines, others, std::back_inserter(rest));
        for (const std::string& line : rest) differences += std::string("\n") + when + line;
    };
    add("only before the restart: ", before, after);
    add("only after the restart: ", after, before);
    if (!differences.empty() || before == after) return differences;
    return "\nin another place after the restart: " + *std::ranges::mismatch(before, after).in1;
}

TEST_P(OpenScreensTest, ReadTheSameAfterRestart) {
    const auto& [way, presses] = GetParam();
    Press(way);
    LetThingsHappen();
    Press(presses);
    if (way.empty()) ClosePopups();
    _game.Pass(5);
    const std::vector<std::string> before = Read();
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    _game.Pass(5);
    ClosePopups();
    Press(way);
    EXPECT_EQ(Compare(before, Read()), "");
}

const OpenScreen Screens[] = {
    {{}},
    {{}, {"Chests", "OpenButton", "Tap"}},
    {{}, {"Coins", "Buy purse_of_coins", "Pay", "Claim", "GoOn"}},
    {{"Albums"}},
    {{"Board"}, {"Claim"}},
    {{"Board"}, {"Swap", "SwapIt"}},
    {{"ChangeJar"}},
    {{"Chests"}},
    {{"Coins"}},
    {{"Coins", "BoostersTab"}},
    {{"Coins", "ChestsTab"}},
    {{"Collection"}},
    {{"Credits"}},
    {{"DailyRewards"}},
    {{"Events"}},
    {{"Friends"}, {"Add"}},
    {{"Friends"}, {"Remove"}},
    {{"Friends", "Blocked"}},
    {{"Gems"}},
    {{"Inbox"}, {"Claim", "ClaimAll"}},
    {{"Inbox", "GiftsTab"}},
    {{"Island", "Close"}},
    {{"Loyalty"}},
    {{"MyCar"}, {"Pack velvet_comet", "Buy", "DriveHome", "CarShopTab"}},
    {{"MyCar", "MyCarsTab"}},
    {{"NewRooms"}},
    {{"PiggyBank"}},
    {{"Play"}},
    {{"Player"}, {"AchievementsTab", "ProfileTab"}},
    {{"Player", "AchievementsTab"}},
    {{"Player", "AchievementsTab", "At the table"}, {"Claim"}},
    {{"Player", "CollectionsTab"}},
    {{"PowerUps"}, {"Buy power_ups_fifteen"}},
    {{"SeasonPass"}, {"ClaimPrize"}},
    {{"SeasonPass"}, {"OpenLane", "BuyPass", "Pay", "GoOn", "ClaimPresents", "GoOn"}},
    {{"Settings"}, {"Music", "Gender", "ManyCards"}},
    {{"StampCard"}},
    {{"Tours"}},
    {{"TournamentLobbyIcon"}},
    {{"TradingWindow"}},
};

INSTANTIATE_TEST_SUITE_P(, OpenScreensTest, testing::ValuesIn(Screens), [](const auto& screen) {
    std::string name = screen.param.way.empty() ? "Lobby" : "";
    for (const Way& buttons : {screen.param.way, screen.param.presses})
        for (const std::string& button : buttons) name += button;
    std::erase_if(name, [](unsigned char sign) { return !std::isalnum(sign); });
    return name;
});

}  // namespace
}  // namespace Engine
