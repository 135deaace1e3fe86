// Changes what an open screen shows. The screen must then read the same as after a restart, which loads everything
// again. To test a new screen, add a line to the table below.
#include <algorithm>
#include <cctype>
#include <iterator>
#include <regex>

#include "framework/ui/popups/popup_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/player/user_level_feature.h"
#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "practice/deeds.h"
#include "practice/features/friends.h"
#include "practice/levels.h"
#include "practice/wallet.h"
#include "protocol/cmdDataChatMessageSend.pb.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataMailboxMock.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"
#include "tests/game/guest.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

// Buttons that the player presses one after the other.
using Way = std::vector<std::string>;

// One row of the table, and so one test. Only `way` is required: a row without `presses` just
// waits for the changes, and a row without `shows` only compares the screen with itself after the
// restart.
struct OpenScreen {
    // Leads from the lobby to the screen. Empty for the lobby itself.
    Way way;
    // Buttons that the player presses on this screen after the changes.
    Way presses = {};
    // What the player must see in the end, such as {"Gems/Amount", "2087"}.
    Sights shows = {};
};

// Objects that may look different after a restart.
const std::set<std::string> LeftOut{// Pictures that take turns.
    "Sales", "ShopSaleIsland(Clone)", "ShopSaleParcelDay(Clone)", "Pattern/Dots",
    // Album cards and badges count as new until the player sees them or restarts the game.
    "Albums", "Stamp(Clone)/News", "Stamp/News", "Card(Clone)/New", "ProfileTab/News",
    // What the player has claimed since opening the inbox.
    "Haul",
    // Bars that show how much time is left.
    "Rest", "Disc/Left",
    // The ranking of friends, which leaves out new friends until a restart.
    "Somebody",
    // The place in the tournament, which a restart forgets until the next round.
    "TournamentLobbyIcon/Place"};

// Returns the lines that are missing before or after the restart. If there are none, returns the first line that has
// moved.
std::string Compare(const std::vector<std::string>& before, const std::vector<std::string>& after) {
    // Compares the lines as sorted lists first, so that a line that has merely moved isn't
    // reported as missing. Repeated lines count: if a line appears twice before the restart and
    // once after it, it is reported once.
    std::string differences;
    // Takes both lists by value because it sorts them. The originals must keep their order for the
    // comparison of places at the end.
    const auto add = [&](const char* when, std::vector<std::string> lines, std::vector<std::string> others) {
        std::ranges::sort(lines);
        std::ranges::sort(others);
        std::vector<std::string> rest;
        std::ranges::set_difference(lines, others, std::back_inserter(rest));
        for (const std::string& line : rest) differences += std::string("\n") + when + line;
    };
    add("only before the restart: ", before, after);
    add("only after the restart: ", after, before);
    // Missing lines are reported alone, since they shift other lines as well and would make the
    // question of places meaningless.
    if (!differences.empty() || before == after) return differences;
    // Here both lists hold the same lines in a different order, so they are equally long and a
    // mismatch surely exists. For a, b, c before and a, c, b after, this returns b.
    return "\nin another place after the restart: " + *std::ranges::mismatch(before, after).in1;
}

// Holds a game in the lobby and the tools to change it, read it and restart it. The tests read the
// widgets as lines of text, restart the game, read again and compare. GoogleTest builds a new
// fixture for each test, so no test sees the changes of another.
class ScreensInTime : public testing::Test {
protected:
    ScreensInTime() {
        _game.skipsIdleFrames = true;
        _game.EnterLobby(5);
        // Every way starts at the bare lobby, so the popups that greet the player must go first.
        ClosePopups();
    }

    // Returns the widgets of the whole scene as lines of text that can be compared across a
    // restart. Whatever changes merely because time passes must be left out or replaced here, or
    // the comparison would fail.
    static std::vector<std::string> Read() {
        std::set<std::string> without = LeftOut;
        // Leave out the change jar while a popup is open: it counts a purchase only when all popups are closed.
        if (Game::GetService<IPopupService>()->IsActiveAnyPopup()) without.insert("ChangeJar");
        std::vector<std::string> lines = ReadWidgets(stage::Get<stage::Scene>().Root(), without);
        // Matches a countdown of one or two parts: "4d", "19m 55s" and "12:05" each become
        // "(time)". A spelling that fits neither form stays in the text and makes the tests depend
        // on the clock. The expression is static, so it is built only once.
        static const std::regex countdown("[0-9]+([dhms]|:[0-9]+) ?([0-9]+[dhms])? ?");
        for (std::string& line : lines) line = std::regex_replace(line, countdown, "(time)");
        return lines;
    }
    // Waits two seconds after each button, because the next one may be on a screen that this one
    // opens.
    void Press(const Way& way) {
        for (const std::string& button : way) {
            _game.Press(button);
            _game.Pass(2);
        }
    }
    // Closing popups can make room for others that were waiting, so this looks again after 1.5
    // seconds and stops only when none is open.
    void ClosePopups() {
        const auto popups = Game::GetService<IPopupService>();
        for (; popups->IsActiveAnyPopup(); _game.Pass(1.5)) popups->CloseAllPopups(PopupCloseCommand::Close);
    }

    // Changes as much as possible of what the player has while the screen under test stays open:
    // possessions, deeds, friends, chat and mail. The amounts are fixed, and the table of screens
    // relies on them, so a change here means new numbers there.
    void LetThingsHappen() {
        practice::Player& player = _game.OnServer();
        // The practice server books the items first, and the game then receives the same grant, so
        // both sides agree. The table expects 2087 gems, which are these 2077 and 10 that the
        // player already had.
        Game::GetService<InventoryBingoService>()->Grant(practice::Grant(
            player, {{"coins", 12'345}, {"gems", 2077}, {"bingoCredits", 33}, {"aces", 1}, {"voucherCents", 300},
                        {"chests/oak", 2}, {"collectibles/101101", 1}, {"globalCollectibles/ships_biscuit", 1},
                        {"powerups/3", 5}, {"highwayPassPoints", 20}}));
        // Counts 40 of each deed on the server. The achievements in the table show this number, as
        // in "40/200".
        for (const char* const deed :
            {"bingos", "daubs", "powerups", "wins_with_four_cards", "finds", "columns", "chests", "gifts"})
            practice::Count(player, deed, 40);
        // A second player on the same server. She becomes a friend, joins a room and writes a
        // message, which the player hasn't read yet: the table expects a "1" on the chat badge.
        // She exists until this method returns, so she is still there during the long wait at its
        // end.
        Guest ann(_game.server, "Ann");
        practice::Befriend(player, ann.Id());
        ann.Join(1);
        pellavo::ChatMessageSendRequest line;
        line.set_sessionid(practice::ChatSession(player.Id(), ann.Id()));
        line.set_message("Good evening!");
        ann.Ask<pellavo::ChatMessageSendResponse>("ChatMessageSend", line);
        // Asks the mailbox for one letter of each type. Nothing handles the answers, so the
        // letters simply have to arrive during the wait below.
        for (const char* const letter : {"collectible", "buddy"}) {
            pellavo::MailboxMockRequest request;
            request.set_userid(player.Id());
            request.set_count(1);
            request.set_type(letter);
            Game::GetService<ServerService>()->Post<pellavo::MailboxMockResponse>(
                Game::GetFeature<LoginFeature>()->MailboxEndPoint() + "/mock", request, {});
        }
        // Wait until the notes about these changes no longer cover the top bar.
        _game.Pass(60);
    }

    // Restarts the game and returns to the bare lobby, where every way begins. The popups of the
    // new start would otherwise cover the screen that is read next.
    void StartAgain() {
        _game.StartAgain();
        _game.WaitFor("WorldTour");
        _game.Pass(5);
        ClosePopups();
    }

    // Reads a whole series of screens, restarts the game and reads the same series again. A
    // failure prints the position in the list of ReadAll, counted from 0: 0 is the lobby, 4 is
    // "Board".
    void ExpectTheSameAfterRestart() {
        const auto before = ReadAll();
        StartAgain();
        const auto after = ReadAll();
        for (std::size_t i = 0; i < before.size(); ++i) EXPECT_EQ(Compare(before[i], after[i]), "") << i;
    }

    // The seed and the level decide what the player owns at the start. The numbers expected in
    // this file hold only for these values.
    Game _game{{}, "assets", {.seed = 1, .level = 25}};

private:
    // Reads the screens that show most of what the player has.
    std::vector<std::vector<std::string>> ReadAll() {
        std::vector<std::vector<std::string>> screens;
        for (const Way& way :
            {Way{}, {"Player"}, {"Player", "AchievementsTab"}, {"Player", "CollectionsTab"}, {"Board"}, {"Loyalty"},
                {"SeasonPass"}, {"Albums"}, {"Collection"}, {"Chests"}, {"Coins"}, {"TournamentLobbyIcon"}}) {
            // The screen from the previous step may still be open and cover the button that comes
            // next. For the empty way, this leaves the lobby itself to be read.
            ClosePopups();
            Press(way);
            screens.push_back(Read());
        }
        return screens;
    }
};

// Adds a row of the table to the fixture, which the test gets from GetParam().
class OpenScreensTest : public ScreensInTime, public testing::WithParamInterface<OpenScreen> {};

// The screen is opened before the changes, so it has to update itself while it is open. After the
// restart, the same way leads to a screen that was built from the server's data, and both must
// read the same.
TEST_P(OpenScreensTest, ReadTheSameAfterRestart) {
    const auto& [way, presses, shows] = GetParam();
    Press(way);
    LetThingsHappen();
    Press(presses);
    // In the lobby, the pressed buttons may leave popups behind. After the restart the lobby is
    // read without any, so they must be closed here too.
    if (way.empty()) ClosePopups();
    _game.Pass(5);
    const std::vector<std::string> before = Read();
    // The comparison with the restart can't notice a number that is wrong both times. These fixed
    // expectations can.
    EXPECT_EQ(CompareWithScreen(shows), "");
    StartAgain();
    // Only the way is repeated, not `presses`: their effects must have survived the restart, and
    // pressing them again would claim or buy a second time.
    Press(way);
    EXPECT_EQ(Compare(before, Read()), "");
}

// The summary of a round tells the game about everything that has changed.
TEST_F(ScreensInTime, ReadTheSameAfterARoundAndARestart) {
    auto& surface = stage::Get<stage::Surface>();
    // Copies the numbers before the round, because the surface itself reports its new size once it
    // is resized.
    const int width = surface.Width(), height = surface.Height();
    _game.Press("Play");
    RoomPlayer player(_game, 1);
    player.Buy(4);
    player.PlayRound();
    player.ClaimRewards();
    Game::GetFeature<LobbyRoomFeature>()->GoToLobby();
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to open");
    // RoomPlayer sometimes resizes the window. Restore its size.
    surface.Resize(width, height);
    _game.Pass(10);
    ExpectTheSameAfterRestart();
}

// Prices, prizes and limits rise with the player's tier.
TEST_F(ScreensInTime, ReadTheSameAfterANewTierAndARestart) {
    pellavo::GameSummaryResponse summary;
    // Gives the player the experience on the server and writes the result into the summary. No
    // round is played, so the next line hands this summary to the game directly.
    practice::GainXp(_game.OnServer(), 200'000, summary);
    Game::GetFeature<UserLevelFeature>()->OnRideFinished(summary);
    // Without this wait, ClosePopups could find nothing to close, and the popup would open later
    // on top of a screen that is being read.
    _game.WaitFor("UserLevelUpPopup");
    ClosePopups();
    _game.Pass(10);
    // Makes sure that the game has really reached level 42 and tier 5 before the restart.
    // Otherwise the comparison could succeed with nothing changed.
    EXPECT_EQ(CompareWithScreen({{"Level/LevelNumber", "42"}, {"Level/Progress", "bar-gold filled to 0.034188"},
                  {"LevelTier/Number", "5"}}),
        "");
    ExpectTheSameAfterRestart();
}

// Each row starts from the same state, so the rows can be checked against each other. The lobby
// has 63 credits and 27 power-ups after the changes. Buying fifteen power-ups leaves 49 and 42, so
// the pack costs 14 credits. Claiming on the "Board" adds two credits and gives 65, and opening
// one of the four chests leaves three.
const OpenScreen Screens[] = {
    {{}, {},
        {{"Header/Continent/ContinentName", "Lantern Coast"}, {"Header/Words/Title", "The Harbour Light"},
            {"Words/Collection/Collected", "1/6"}, {"Player/Level/LevelNumber", "25"}, {"Player/News/Number", "4"},
            {"Inbox/Badge/Number", "4"}, {"Friends/Badge/Number", "2"}, {"Currencies/Coins/Amount", "32.3K"},
            {"Currencies/Gems/Amount", "2087"}, {"Currencies/Chests/Count", "4"}, {"Currencies/Credits/Amount", "63"},
            {"Currencies/PowerUps/Amount", "27"}, {"Albums/Badge/Number", "1"}, {"Board/Prize/Number", "!"}}},
    {{}, {"Chests", "OpenButton", "Tap"}, {{"Currencies/Chests/Count", "3"}}},
    {{}, {"Coins", "Buy purse_of_coins", "Pay", "Claim", "GoOn"},
        {{"Face/StampsPlate/Stamps", "2/10"}, {"Body/Plate/Words", "1/5"}}},
    {{"Albums"}, {}, {{"Stamp(Clone)/Progress/Words", "1/9"}}},
    {{"Albums", "Harbour Tea"}, {}, {{"Paper/Collection/ToGo", "8 cards to go"}}},
    {{"Board"}, {"Claim"}, {{"Currencies/Credits/Amount", "65"}, {"Wages/Object/HowFar", "6/6"}}},
    {{"Board"}, {"Swap", "SwapIt"}, {{"QuestCard(Clone)/Face/Description", "Play four cards and win a chest"}}},
    {{"ChangeJar"}, {}, {{"OpenJar/Spend/Vouchers", "$5.00"}}},
    {{"Chests"}, {}, {{"Chest(Clone)/Count/Amount", "×4"}}},
    {{"Coins"}, {},
        {{"CoinsTab/Chosen/Caption", "Coins"}, {"Owned/CoinsCounter/Amount", "32.3K"},
            {"Owned/VoucherCounter/Amount", "$5.00"}, {"OldChests/OldChestCount", "1|1|1"},
            {"Chests/ChestCount", "2|2|2"}, {"Loyalty/Points", "+20|+50|+100|+200|+500"}}},
    {{"Coins", "BoostersTab"}},
    {{"Coins", "ChestsTab"}},
    {{"Collection"}, {}, {{"Paper/Ribbon/Title", "The Keeper's Shelf"}, {"Disc/Chosen/Number", "1"}}},
    {{"Collection", "Brass Button"}, {}, {{"Thing/Count/Amount", "×3"}, {"Paper/Words/Have", "You have 3."}}},
    {{"Credits"}, {}, {{"CreditsTab/Chosen/Caption", "Credits"}, {"Owned/CreditsCounter/Amount", "63"}}},
    {{"DailyRewards"}, {}, {{"Paper/Left/Turns", "1"}, {"Loyalty/Pill/Words", "Cotton"}}},
    {{"Events"}, {}, {{"NightTrain/Words/Title", "Night Train"}}},
    {{"Friends"}, {"Add"},
        {{"Paper/Ribbon/Online", "1/3 online"}, {"Content/FriendBox(Clone)/Chat", "button-white"},
            {"Chat/Badge/Number", "1"}, {"Friends/Badge/Number", "1"}}},
    {{"Friends"}, {"Remove"}, {{"Paper/Ribbon/Online", "0/2 online"}, {"Friends/Badge/Number", "1"}}},
    {{"Friends", "Blocked"}},
    {{"Gems"}, {}, {{"GemsTab/Chosen/Caption", "Gems"}, {"Owned/GemsCounter/Amount", "2087"}}},
    {{"Inbox"}, {"Claim", "ClaimAll"},
        {{"Currencies/Coins/Amount", "33.1K"}, {"Words/Collection/Collected", "2/6"}, {"Head/Today/Words", "3/24"},
            {"Coins/Bar/Words", "1/8"}}},
    {{"Inbox", "GiftsTab"}, {}, {{"Goal/Progress/Words", "0/5 friends accepted"}}},
    {{"Island", "Close"}, {}, {{"Name/Object/LevelWords", "Level 1/3"}, {"Info/Keys/KeyCount", "0"}}},
    {{"Loyalty"}, {},
        {{"Frame/OwnStage/OwnName", "Cotton"}, {"Frame/NextStage/NextName", "Linen"}, {"Frame/Rod/Count", "0/500"},
            {"Object(Clone)/Golden", ""}, {"Side/Days", ""}, {"TierColumn(Clone)/Next", "row-ice"}}},
    {{"MyCar"}, {"Pack velvet_comet", "Buy", "DriveHome", "CarShopTab"},
        {{"Currencies/Gems/Amount", "1927"}, {"Pack velvet_comet/Line/Yours", "Yours"}}},
    {{"MyCar", "MyCarsTab"}, {},
        {{"Cars/Groups/CarsCount", "1 car"}, {"MyCars/Stage/Title", "Tin Runabout"},
            {"MyCars/Bottom/CarNote", "Your current car"}}},
    {{"NewRooms"}, {}, {{"To Lemon Steps/Words/Title", "Lemon Steps"}}},
    {{"PiggyBank"}, {},
        {{"Paper/Saved/Amount", "100"}, {"Paper/AtMost/Most", "230"}, {"Fill/Fill", "bar-gold filled to 0.434783"}}},
    {{"Play"}, {},
        {{"Lines/Object/RoomName", "The Harbour Light"}, {"Lines/Collection/Pieces", "1/6"},
            {"Lines/Collection/Tier", "of set 1"}}},
    {{"Player"}, {"AchievementsTab", "ProfileTab"},
        {{"Profile/Facts/Name", "Guest"}, {"Profile/Facts/Level", "Level 25"}, {"Facts/Star/Rank", "4"},
            {"Content/Sign(Clone)/Level", "30"}, {"Sign(Clone)/Tier/Rank", "5"}, {"BadgeHost/Tier/Number", "2"},
            {"AchievementsTab/News/Number", "4"}}},
    {{"Player", "AchievementsTab"}, {},
        {{"Figures/Points/Number", "10"}, {"Figures/Stages/Number", "0"}, {"Figures/Place/Number", "21st"}}},
    {{"Player", "AchievementsTab", "At the table"}, {"Claim"},
        {{"Player/News/Number", "3"}, {"AchievementCategoryItem(Clone)/Head/Progress", "1/25"},
            {"PassportAchievementItem(Clone)/Progress/Words", "40/200"}}},
    {{"Player", "CollectionsTab"}, {},
        {{"Collections/Tours/Words", "1/330"}, {"Nearest/First(Clone)/Count", "1/6"},
            {"Collections/Aces/Amount", "2"}}},
    {{"PowerUps"}, {"Buy power_ups_fifteen"},
        {{"Currencies/Credits/Amount", "49"}, {"Currencies/PowerUps/Amount", "42"}}},
    {{"SeasonPass"}, {"ClaimPrize"}, {{"Currencies/Coins/Amount", "38.3K"}, {"Progress/Track/Points", "20/50"}}},
    {{"SeasonPass"}, {"OpenLane", "BuyPass", "Pay", "GoOn", "ClaimPresents", "GoOn"},
        {{"Golden/Bought/Name", "Golden pass"}, {"Currencies/Chests/Count", "5"}}},
    {{"Settings"}, {"Music", "Gender", "ManyCards"}},
    {{"StampCard"}, {}, {{"Paper/Page/Count", "0/10"}}},
    {{"Tours"}, {}, {{"Content/Continent5/Name", "The Night Fair"}}},
    {{"Tours", "Continent5", "CloseCategory"}, {},
        {{"Categories/Tours/Current", "button-white"}, {"LeftPlace/LeftArrow/Disc", ""},
            {"RightPlace/RightArrow/Disc", "lobby/arrow"}}},
    {{"TournamentLobbyIcon"}},
    {{"TradingWindow"}, {}, {{"Paper/Set/Title", "Orchestra Pit"}}},
    {{"WorldTour"}},
};

// Names each test after its buttons, so that a failure tells which screen it was. The names must
// be unique: two rows that list the same buttons in the same order would clash, even if one has
// them in `way` and the other in `presses`.
INSTANTIATE_TEST_SUITE_P(, OpenScreensTest, testing::ValuesIn(Screens), [](const auto& screen) {
    // Rows without a way would otherwise begin with their presses, and the plain lobby would have
    // no name at all.
    std::string name = screen.param.way.empty() ? "Lobby" : "";
    for (const Way& buttons : {screen.param.way, screen.param.presses})
        for (const std::string& button : buttons) name += button;
    // GoogleTest doesn't accept spaces in these names, so "Buy purse_of_coins" becomes
    // "Buypurseofcoins". The parameter is unsigned because std::isalnum isn't defined for negative
    // values.
    std::erase_if(name, [](unsigned char sign) { return !std::isalnum(sign); });
    return name;
});

}  // namespace
}  // namespace Engine
