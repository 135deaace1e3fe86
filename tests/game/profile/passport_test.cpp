// The player's passport and those of others, with the practice server.
#include <cstdio>

#include "content/gcLevel.pb.h"
#include "content/gcMain.pb.h"
#include "game/daubers/dauber_feature.h"
#include "game/friends/buddy_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/profile/edit_profile_feature.h"
#include "game/profile/passport/passport_feature.h"
#include "practice/catalogue.h"
#include "practice/company.h"
#include "practice/features/collections.h"
#include "practice/features/friends.h"
#include "practice/features/mail.h"
#include "practice/features/tournaments.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/input.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// Returns how many souvenirs were found, and how many there are, as shown by a bar on the third tab.
std::pair<int, int> SouvenirsOf(const std::string& bar) {
    // Both numbers start at zero, and sscanf leaves them alone when a text doesn't begin with a
    // number. So a missing or unreadable bar gives 0/0 and not an error, and callers have to rule
    // that out themselves.
    std::pair<int, int> souvenirs;
    for (const auto* const text : stage::Get<stage::Scene>().Root().FindAllInChildren<stage::Text>())
        if (text->GetObject().Parent()->Name() == bar)
            std::sscanf(text->GetText().c_str(), "%d/%d", &souvenirs.first, &souvenirs.second);
    return souvenirs;
}

// Each test gets a fixture of its own, so souvenirs, friends and names that one test changes in
// its game don't reach the next. Most tests follow the same path: change something on the practice
// server or in a feature, open the passport by a press or through PassportFeature, let time pass,
// then compare the texts and sprites with what is expected.
class PassportTest : public testing::Test {
protected:
    // Members are constructed before this body runs, so the game exists by the time it enters the
    // lobby.
    PassportTest() { _game.EnterLobby(2); }

    Game _game{{}, "assets", {.seed = 1, .level = 12}};
};

// The first two tips need two visits to the passport, while the last two follow each other within
// one visit.
TEST_F(PassportTest, NextTipAppearsAtTheNextVisit) {
    for (const char* const guide :
        {"newlobby_passport2", "newlobby_passport3", "newlobby_passport6", "newlobby_passport7"})
        _game.OnServer().Change<pellavo::UserStateGetBeforeResponse>().add_guides(guide);
    // The guides are put in the server's response before the restart, and the passport is opened
    // only after it.
    _game.StartAgain();
    _game.Press("Player");
    _game.WaitFor("guide.newlobby_passport2");
    _game.Pass(1);
    EXPECT_EQ(LitByGuide(), "Edit");
    _game.Press("Edit");
    _game.Pass(2);
    // The player has done what the first tip points at, but the passport is still the same visit.
    // The second tip has to wait until it is closed and opened again.
    EXPECT_FALSE(_game.Shows("guide.newlobby_passport3"));
    _game.Press("Close");
    _game.Pass(1);
    // The first Close leaves the edit popup and this one leaves the passport. Without both, the
    // next press on Player wouldn't be a new visit.
    _game.Press("Close");
    _game.Pass(1);
    _game.Press("Player");
    _game.WaitFor("guide.newlobby_passport3");
    _game.Pass(1);
    _game.CheckScreen("passport-guide");
    EXPECT_EQ(LitByGuide(), "Badges");
    _game.Press("GoOn");
    _game.Press("CollectionsTab");
    _game.WaitFor("guide.newlobby_passport6");
    // Here GoOn is enough to bring up the next tip, without closing the passport in between.
    _game.Press("GoOn");
    _game.WaitFor("guide.newlobby_passport7");
    _game.Pass(1);
    EXPECT_EQ(LitByGuide(), "AchievementsTab");
}

// Walks through the player's own passport first, then Odile's and the Messenger's. The order
// matters: the color chosen on the way is kept and compared with Odile's later.
TEST_F(PassportTest, PassportsOfOthersCanBeOpened) {
    pellavo::GameSummaryResponse summary;
    // The server fills the summary, and the game learns of the points only when that summary is
    // handed to the level feature. With 550 of the 1100 points for this level, the bar must be
    // half full.
    practice::GainXp(_game.OnServer(), 550, summary);
    Game::GetFeature<UserLevelFeature>()->OnRideFinished(summary);
    _game.Press("Player");
    _game.WaitFor("PassportPopup");
    _game.Pass(1);
    _game.CheckScreen("passport");
    // A path may match several objects, whose expected values are then separated by bars in order.
    // The player is at level 12, so the five signs must read 13 to 17.
    EXPECT_EQ(
        CompareWithScreen({{"Facts/Level", "Level 12"}, {"Facts/RankName", "Balcony"}, {"Facts/Bar/Xp", "550/1100 XP"},
            {"Facts/Bar/Progress", "bar-gold filled to 0.5"}, {"Sign(Clone)/Level", "13|14|15|16|17"},
            {"Sign(Clone)/Continent", "lobby/continents/thumb-6|lobby/continents/thumb-5"},
            {"Prizes/InventoryItemPair/InventoryItemPair text", "5900"}, {"BadgeTraveller/NotYet", "badges/none"},
            {"BadgeTraveller/Earned", ""}, {"Choices/Visibility/Everybody", "Everybody"}}),
        "");
    // Looks the image up again on each call, so the same lambda reads the player's own passport
    // now and Odile's later. It needs an open passport that shows daubers.
    const auto daubColor = [] {
        return stage::Get<stage::Scene>().Find("Daubers")->Descendant("Daub")->Find<stage::Image>()->GetColor();
    };
    const auto daubers = Game::GetFeature<DauberFeature>();
    // Finds the first color that isn't selected, so that choosing it is a real change. Selecting
    // the current color again would prove nothing about the open passport.
    const auto other = std::ranges::find(daubers->Colors(), false, &DauberColorModel::Selected);
    daubers->SelectColor(other->Id);
    daubers->UpdateDauber();
    _game.Pass(0.5);
    const stage::Color ownColor = daubColor();
    EXPECT_EQ(ownColor, daubers->GetCurrentDaubColor()) << "the open passport must show the new color";
    // The collections tab comes last because the checks below read its contents.
    for (const char* const tab : {"AchievementsTab", "CollectionsTab"}) {
        _game.Press(tab);
        _game.Pass(2);
        _game.CheckScreen(tab);
    }
    EXPECT_EQ(CompareWithScreen({{"First(Clone)/Name", "The Keeper's Shelf"}, {"First(Clone)/Count", "1/6"},
                  {"First(Clone)/Icon", "collections/icons/dynamic_collection_101"},
                  {"Card(Clone)/Icon", "collections/icons/dynamic_collection_201"},
                  {"Card(Clone)/Name", "Lantern Coast by Heart"}, {"Card(Clone)/Set", "Set 1"},
                  {"InventoryItemPair/InventoryItemPair text", "4500"}, {"Card(Clone)/OfWorldTour", "icons/world"}}),
        "");
    // The card does contain this mark, since the lookup is dereferenced, but the mark must be
    // hidden for a collection of the world tour.
    EXPECT_FALSE(IsSeen(*stage::Get<stage::Scene>().Find("Card(Clone)")->Descendant("OfTours")));
    // The grant changes the server's side, and depositing its result brings the game's inventory
    // up to date. The expected 3 is these two aces and one that the player had before.
    Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(_game.OnServer(), {{"aces", 2}}));
    EXPECT_EQ(CompareWithScreen({{"Aces/Amount", "3"}}), "");
    _game.Press("Aces");
    _game.CheckScreen("aces");
    _game.Press("Aces");
    _game.Press("Search");
    // Typed in lower case on purpose: the search must still find the name with a capital G.
    stage::Get<stage::Input>().FeedText("gardener");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Card(Clone)/Name", "The Gardener's Apron"}, {"Card(Clone)/OfWorldTour", ""}}), "");
    EXPECT_FALSE(_game.Shows("The Captain's Drawer")) << "its name doesn't contain these letters";
    _game.Press("The Gardener's Apron");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen(
                  {{"CollectionPopupView/Paper/Ribbon", "ribbon"}, {"Paper/Ribbon/Title", "The Gardener's Apron"}}),
        "");
    // Closes the collection first and then the passport, so that Odile's passport doesn't open on
    // top of the player's own.
    _game.Press("Close");
    _game.Pass(1);
    _game.Press("Close");
    _game.Pass(1);

    constexpr int Odile = 104;
    Game::GetFeature<PassportFeature>()->ShowFriendPassport(Odile);
    _game.WaitFor("Odile");
    _game.Pass(1);
    _game.CheckScreen("odile");
    EXPECT_EQ(CompareWithScreen({{"Facts/Name", "Odile"}, {"Facts/Level", "Level 21"}, {"Facts/Star/Rank", "4"},
                  {"Facts/Bar/Progress", "bar-gold filled to 0"}, {"Photo/Picture/Ball", "balls/ball_crown"},
                  {"Country/Flag", "flags/FR"}, {"Stage/CarName", "Velvet Comet"}, {"Points/Number", "525"},
                  {"BadgeCaller/Tier/Number", "2"}, {"BadgeCollector/Tier", ""}, {"Buttons/Add", "button"},
                  {"Buttons/Unfriend", ""}, {"Driver/Ball", "balls/ball_crown"}, {"Daubers/Daub", "daubers/classic"}}),
        "");
    // The player's color was changed above and saved. If the popup painted the daub with the
    // player's choice, both colors would be equal here.
    EXPECT_NE(daubColor(), ownColor);
    constexpr int Moss = 4;
    EXPECT_EQ(daubColor(), Game::GetFeature<DauberFeature>()->GetDaubColor(Moss));
    EXPECT_FALSE(_game.TryPress("Daubers")) << "another player's daubers can't be opened";
    _game.Press("Close");
    _game.Pass(1);
    Game::GetFeature<PassportFeature>()->ShowFriendPassport(practice::MessengerId);
    _game.WaitFor("The Messenger");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Daubers/Daub", "daubers/seal"}}), "") << "not the player's own dauber";
    EXPECT_FALSE(_game.Shows("Unfriend")) << "the Messenger can't be removed";
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(PassportTest, NewNameAppearsInTheRanks) {
    // Five friends and the player make six in the ranks, which is why the player's rank is
    // expected to be 6.
    for (int i = 0; i < 5; ++i) practice::Befriend(_game.OnServer(), practice::RegularId(i));
    _game.Pass(1);
    _game.Press("Player");
    // Opens the ranks while the player is still called Guest. The rows have then been shown once
    // with the old name, so the test also proves that they are brought up to date after the
    // change.
    _game.Press("AchievementsTab");
    _game.WaitFor("Guest");
    _game.Press("ProfileTab");
    Game::GetFeature<EditProfileFeature>()->UpdateNicknameRequest("Zelda", {});
    // Waits until the new name is on the screen before going back to the ranks, because the
    // request takes time to be answered.
    _game.WaitFor("Zelda");
    _game.Press("AchievementsTab");
    _game.Pass(1);
    // There are only four rows. The last one is for the player, who is further down.
    EXPECT_EQ(CompareWithScreen({{"Fourth/Somebody/Name", "Zelda"}, {"Fourth/Rank", "6"}, {"Third/Rank", "3"}}), "");
}

// One set isn't open yet, so it must not count as missing.
TEST_F(PassportTest, ClosedSetsDontCountAsMissingSouvenirs) {
    // Goes through every tier that the practice server lists for each collection, and grants each
    // souvenir in it once.
    for (const auto& collection : practice::Catalogue().c_collection())
        for (const auto& [number, set] : practice::TiersOf(collection.id()))
            for (const int id : set) practice::Grant(_game.OnServer(), {{"collectibles/" + std::to_string(id), 1}});
    // The grants above were made on the server only, and their results weren't deposited in the
    // game's inventory. The restart lets the game load them.
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    _game.Pass(1);
    _game.Press("Player");
    _game.WaitFor("PassportPopup");
    _game.Press("CollectionsTab");
    _game.Pass(2);
    EXPECT_EQ(CompareWithScreen({{"First(Clone)/Name", ""}, {"Card(Clone)/Done", "disc"},
                  {"Card(Clone)/OfTours", "icons/new-rooms"}}),
        "")
        << "there is no set to complete next";
    for (const char* const bar : {"WorldTour", "Tours"}) {
        const auto [found, all] = SouvenirsOf(bar);
        EXPECT_EQ(found, all) << bar;
        // A bar that can't be read gives 0/0, which would pass the comparison above. This check
        // rules that out.
        EXPECT_GT(all, 0) << bar;
    }
}

// From the passport, the player can open a collection, and get a souvenir with an ace or a trade. The passport must
// count it immediately.
TEST_F(PassportTest, NewSouvenirIsCountedImmediately) {
    constexpr const char* PieceOfLanternCoast = "201101";
    _game.Press("Player");
    _game.WaitFor("PassportPopup");
    _game.Press("CollectionsTab");
    _game.Pass(2);
    // Read from the open tab before the deposit. The test compares the difference, so it doesn't
    // depend on how many souvenirs a new player starts with.
    const int before = SouvenirsOf("WorldTour").first;
    pellavo::Items piece;
    AddEntry(piece, ItemType::Collectible, 1, PieceOfLanternCoast);
    // Deposits straight into the game's inventory while the passport stays open. Closing and
    // reopening it here would hide a missing update.
    Game::GetService<InventoryBingoService>()->Deposit(piece);
    _game.Pass(1);
    EXPECT_EQ(SouvenirsOf("WorldTour").first, before + 1);
}

// The passport shows the prizes of the next levels. Levels 10, 30, 60 and 100 have four prizes each.
TEST_F(PassportTest, LevelPrizesFitOnTheirSigns) {
    const auto levels = Game::GetFeature<UserLevelFeature>();
    // Each level is one below a level with four prizes, so that the crowded sign is the next one.
    // The second value is the rank expected on the next tier.
    for (const auto& [level, nextTier] : {std::pair(9, "3"), {29, "5"}, {59, "7"}, {99, ""}}) {
        // Starts from the lowest number of points for the level, which puts the player exactly at
        // its beginning without playing any rounds.
        levels->Init(levels->GetLevelData(level)->min_xp());
        _game.Press("Player");
        _game.WaitFor("PassportPopup");
        _game.Pass(1);
        EXPECT_EQ(_game.CheckAllSizes("passport-" + std::to_string(level)), std::vector<std::string>());
        EXPECT_EQ(CompareWithScreen({{"Tier/Rank", nextTier}}), "") << level;
        // The passport must be closed before the next round, which sets another level and opens it
        // anew.
        _game.Press("Close");
        _game.Pass(1);
    }
}

// Most players on the leaderboards are bots that appear nowhere else.
TEST_F(PassportTest, RankedPlayersCanBeAddedAsFriends) {
    // A constexpr value can be used in the lambda below without being captured.
    constexpr int SomebodyElsewhere = 1100;
    const std::string name = practice::FindStranger(SomebodyElsewhere)->name;
    Game::GetFeature<PassportFeature>()->ShowFriendPassport(SomebodyElsewhere);
    _game.WaitFor(name);
    _game.Press("Add");
    _game.WaitUntil([] { return Game::GetFeature<BuddyFeature>()->IsPendingToAddBuddy(SomebodyElsewhere); },
        "the friend request to be sent");
    _game.Pass(2);
    // Add has gone by now, so this tap lands on whatever has taken its place.
    _game.TapSamePlaceAgain();
    _game.Pass(1);
    EXPECT_FALSE(Game::GetFeature<UserStateFeature>()->IsUserBlocked(SomebodyElsewhere))
        << "a second press must not block the player";
    EXPECT_EQ(CompareWithScreen({{"Buttons/Add", ""}, {"CollectionsTab", ""}}), "");
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

// Beryl shows her collections only to friends.
TEST_F(PassportTest, FriendsSeeMoreOfThePassport) {
    const int beryl = practice::RegularId(18);
    // Opens Beryl's passport before the request, after it, and once more at the end, when she is
    // to be removed.
    const auto open = [&] {
        Game::GetFeature<PassportFeature>()->ShowFriendPassport(beryl);
        _game.WaitFor("Beryl");
        _game.Pass(1);
    };
    open();
    EXPECT_FALSE(_game.Shows("CollectionsTab"));
    _game.Press("Add");
    // Unfriend appears once the request has been accepted. The passport is then reopened to see
    // what a friend may see.
    _game.WaitFor("Unfriend");
    _game.Press("Close");
    _game.Pass(1);
    open();
    _game.Press("CollectionsTab");
    _game.Pass(2);
    _game.CheckScreen("a-friends-collections");
    // The three entries are read in order across all three lists: the Gardener's Apron is second,
    // with 5 of 6 souvenirs in its set 2. Each of the three lacks a single souvenir.
    EXPECT_EQ(CompareWithScreen({{"Collections/Tours/Words", "75/330"},
                  {"First(Clone)/Name", "The Keeper's Shelf|The Gardener's Apron|The Night Train"},
                  {"First(Clone)/Count", "5/6|5/6|3/4"}, {"First(Clone)/Set", "Set 2|Set 2|Set 1"}}),
        "");
    _game.Press("The Gardener's Apron");
    _game.Pass(1);
    // The popup must open at the set that the list named, here number 2, and not at the first one.
    EXPECT_EQ(CompareWithScreen({{"Paper/Ribbon/Title", "The Gardener's Apron"}, {"Disc/Chosen/Number", "2"}}), "");
    _game.Press("Close");
    _game.Pass(1);
    _game.Press("Close");
    _game.Pass(1);
    _game.Press("Player");
    _game.WaitFor("PassportPopup");
    _game.Press("AchievementsTab");
    _game.WaitFor("Beryl");
    _game.Pass(1);
    _game.CheckScreen("ranks-of-friends");
    EXPECT_EQ(CompareWithScreen({{"Somebody/Name", "Beryl|Guest"}, {"Somebody/Level", "Level 23|Level 12"},
                  {"Somebody/Score", "575|10"}, {"First/Rank", "1"}, {"Second/Rank", "2"}, {"First/Somebody/Own", ""},
                  {"Second/Somebody/Own", "row-own"}}),
        "");
    // Presses the first row by its object, since the name alone wouldn't say which part to press.
    // With 575 points against 10, Beryl is first, and the popup must be hers.
    _game.Press(*stage::Get<stage::Scene>().Root().Descendant("Somebody")->Descendant("Press"));
    _game.WaitFor("PassportBuddyPopup");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Facts/Name", "Beryl"}}), "");
    _game.Press("Close");
    _game.Pass(1);
    _game.Press("Close");
    _game.Pass(1);
    open();
    // The first tap ends the friendship and lets Add return. If a later tap reached Add, a request
    // would be under way and the button would be gone.
    _game.TapRepeatedly("Unfriend");
    EXPECT_TRUE(_game.Shows("Add")) << "more taps must not send a new request";
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

}  // namespace
}  // namespace Engine
