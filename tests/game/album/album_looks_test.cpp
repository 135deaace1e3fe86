// Checks that the pages of the album fit all screens, both empty and full. With PICTURES=1, also saves screenshots of
// them.
#include "framework/ui/popups/popup_service.h"
#include "game/album/album_popup.h"
#include "game/album/global_collection_feature.h"
#include "game/mail/inbox_feature.h"
#include "practice/features/mail.h"
#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/image.h"
#include "tests/game/album/album_fixture.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// Walks through the album's pages and popups as a player would, checks the layout at each stop and
// compares texts and pictures with the expected ones. CompareWithScreen returns the differences,
// so an empty result means a match, and an empty expectation means that nothing is seen at that
// place. The steps build on each other: cards given early decide the numbers on later pages.
class AlbumLooksTest : public AlbumTest {
protected:
    using AlbumTest::AlbumTest;

    void CheckScreen(const std::string& name) { _game.CheckScreen("album-" + name); }
};

TEST_F(AlbumLooksTest, AlbumPagesFitAllScreens) {
    _game.Press("Albums");
    _game.WaitFor("Harbour Tea");
    _game.Pass(1);
    CheckScreen("empty");
    // Locked sets can't be opened.
    _game.TryPress("Hats of the Hall");
    _game.Pass(0.5);
    // The game starts at 7:00 and the event ends at 8:00, so after four seconds 59m 56s are left.
    EXPECT_EQ(
        CompareWithScreen({{"Stamp(Clone)/Frame",
                               "album/stamps/blue|album/stamps/red|album/stamps/gold|album/stamps/purple|"
                               "album/stamps/pink|album/stamp-locked|album/stamp-locked|album/stamp-locked"},
            {"Stamp(Clone)/Picture",
                "collectibles/the_good_teapot|collectibles/odd_button|collectibles/windsock|"
                "collectibles/wooden_flute|collectibles/storm_lantern"},
            {"Timed/Left/Time", "59m 56s"}, {"Host/Says/Words", ""}, {"MegaReward/Bar/Words", "0/40"},
            {"Stamp(Clone)/Progress/Words", "0/9"}, {"Chosen/Title", "My Collections"},
            {"Idle/Title", "Lantern Gala|Spring Tour|Frost Fair"},
            {"Idle/Picture", "album/tabs/SeasonLantern_Tab|album/tabs/SeasonSpring_Tab|album/tabs/SeasonFrost_Tab"},
            {"Tab(Clone)/Idle", "tab-disabled|tab|tab"}, {"Tab(Clone)/Coming", "Starts in 11d"},
            {"Tab(Clone)/Left", "25d|11d"}, {"Tab(Clone)/Over", "Over"}, {"Timed/Title", "Lost Umbrellas"},
            {"Timed/Pays", "Prize for the set"}, {"Reward/InventoryItemPair/InventoryItemPair text", "4|"},
            {"Stamp(Clone)/Title", "Clockwork"}, {"Credits/Amount", "4"}, {"Seals/Amount", "10"},
            {"Object/Level", "Level 22|Level 26|Level 30"}, {"TradeDoubles/White", "button-white"},
            {"TradeDoubles/Badge", ""}, {"Albums/Icon", "album/tabs/TimedUmbrellas_LobbyButton"}}),
        "");
    // One copy of nine cards completes this set. The next call adds doubles to it and first cards
    // to other sets.
    Give(CardsOf("harbour_tea"));
    // Copies beyond the first are doubles. Fog Bell now has 4 copies and 3 doubles, Teapot 5 and
    // 4, Windsock 41 and 40, Odd Button 12 and 11.
    Give({{"fog_bell", 3}, {"the_good_teapot", 4}, {"windsock", 41}, {"odd_button", 12}, {"pink_umbrella", 3},
        {"lanterns_reflected", 2}});
    _game.Pass(3);
    CheckScreen("found");
    // The badge counts different new cards and no doubles: nine of Harbour Tea and one each of
    // Windsock, Odd Button, Pink One and the lantern card make 13.
    EXPECT_EQ(CompareWithScreen({{"Paper/Card/Title", "Pink One"}, {"Paper/Card/Picture", "collectibles/pink_umbrella"},
                  {"Albums/Badge/Number", "13"}, {"Stamp(Clone)/Progress/Words", "9/9|1/9|1/9|0/9|0/9"},
                  {"Stamp(Clone)/News/Number", "9|1|1"}}),
        "");
    _game.Press("Got it");
    _game.Pass(3);
    CheckScreen("set-complete");
    EXPECT_EQ(CompareWithScreen(
                  {{"Picture/Stamp/Title", "Harbour Tea"}, {"Picture/Stamp/Picture", "collectibles/the_good_teapot"},
                      {"Stamp/Progress/Words", "9/9"}, {"Picture/Stamp/Complete", "album/postmark"},
                      {"Picture/Postmark", "album/postmark"}, {"Paper/Words", "Harbour Tea is complete."}}),
        "");
    _game.Press("Claim");
    _game.Pass(3);
    CheckScreen("page");
    // Claiming brought ten seals. The badge counts the chests that can be paid for: 65 stars are
    // enough for the one at 50, but not for the one at 100.
    EXPECT_EQ(CompareWithScreen({{"MegaReward/Bar/Words", "10/40"}, {"Timed/Progress/Words", "1/6"},
                  {"Prize/InventoryItemPair/InventoryItemPair text", "5"}, {"Stamp(Clone)/Complete", "album/postmark"},
                  {"TradeDoubles/Badge/Number", "1"}, {"TradeDoubles/White", ""}}),
        "");
    // Opening the set also marks its nine cards as seen, which lowers the lobby's badge from 13 to
    // 4.
    _game.Press("Harbour Tea");
    _game.Pass(1);
    CheckScreen("set");
    EXPECT_EQ(CompareWithScreen({{"Back/Name", "My Collections"}, {"Collection/Stamp/Title", "Harbour Tea"},
                  {"Collection/ToGo", "Complete!"},
                  {"Card(Clone)/Title", "Teapot|Biscuit|Sugar Spoon|Salt|Marmalade|Fog Bell|Cocoa|Gong|Second Best"},
                  {"Card(Clone)/Frame", "album/card-5"}, {"Card(Clone)/Stays", "album/stays|album/stays"},
                  {"Card(Clone)/Stars",
                      "album/stars/1|album/stars/1|album/stars/1|album/stars/2|album/stars/2|"
                      "album/stars/3|album/stars/3|album/stars/4|album/stars/5"},
                  {"Doubles/Number", "+4|+3"}, {"New/Object", "New"},
                  {"Reward/InventoryItemPair/InventoryItemPair text", "4|2|10"}}),
        "");
    _game.Press("Fog Bell");
    _game.Pass(1);
    CheckScreen("card");
    EXPECT_EQ(CompareWithScreen({{"GlobalCollectionCollectiblePopup/Card/Title", "Fog Bell"},
                  {"GlobalCollectionCollectiblePopup/Card/Picture", "collectibles/fog_bell"},
                  {"Card/Doubles/Number", "+3"}, {"Send/Caption", "Send a double"}, {"Albums/Badge/Number", "4"}}),
        "");
    _game.Press("Close");
    _game.Press("Next");
    _game.Pass(1);
    CheckScreen("next-set");
    // One of nine cards is here, with 12 copies, so 8 cards are missing and 11 copies are doubles.
    EXPECT_EQ(CompareWithScreen({{"Collection/Stamp/Title", "Lost Buttons"}, {"Collection/ToGo", "8 cards to go"},
                  {"Doubles/Number", "+11"}, {"Card(Clone)/Frame", "album/card-missing"}}),
        "");
    int silhouettes = 0;
    stage::Get<stage::Scene>().Find("Card(Clone)")->Parent()->ForEach([&](const stage::Object& part) {
        // A silhouette is a picture that is seen but partly transparent. Each match adds one,
        // since true counts as 1.
        silhouettes += part.Name() == "Picture" && IsSeen(part) && part.Find<stage::Image>()->GetColor().a < 1;
    });
    EXPECT_EQ(silhouettes, 8) << "missing cards must look different";
    _game.Press("Previous");
    _game.WaitFor("Complete!");
    // Between the first set and the last, the arrows lead to the other end.
    _game.Press("Previous");
    _game.Press("Next");
    _game.WaitFor("Complete!");
    // The stall opens on top of the set's page, which is why two steps back are needed later.
    _game.Press("TradeDoubles");
    _game.Pass(2);
    CheckScreen("stall");
    // The stars are those of the doubles: 4 for Teapot, 11 for Odd Button, 40 for Windsock, 1 for
    // the lantern card and 3 times 3 for Fog Bell, 65 in total. The dearer chests lack 100 - 65 =
    // 35 and 250 - 65 = 185.
    EXPECT_EQ(CompareWithScreen({{"Stars/Count", "65"}, {"Price/Amount", "50|100|250"},
                  {"Chest(Clone)/Picture", "chests/rare-closed|chests/epic-closed|chests/legendary-closed"},
                  {"ToGo/Words", "35 to go|185 to go"}, {"Chest(Clone)/Trade", "button"}, {"Book/Wide", ""},
                  {"Foot/TradeDoubles", ""}}),
        "")
        << "doubles of the event's cards must not count as stars";
    _game.Press("Trade");
    _game.Pass(1);
    CheckScreen("doubles");
    // Cheap doubles are chosen first: 4 + 11 + 35 makes the price of 50, so the lantern card and
    // Fog Bell stay at zero and are covered.
    EXPECT_EQ(CompareWithScreen({{"Cell(Clone)/Count", "4 of 4|11 of 11|35 of 40|0 of 1|0 of 3"},
                  {"Paper/Stars", "50 of 50 stars"}, {"Paper/Trade", "button"},
                  {"Cell(Clone)/Chosen", "focus-gold|focus-gold|focus-gold"}, {"Cell(Clone)/Cover", "place|place"}}),
        "");
    _game.Press("Close");
    _game.Press("Back");
    _game.Press("Back");
    _game.Press("Spring Tour");
    _game.Pass(1);
    CheckScreen("season");
    // This season's album has a single set, shown large, and a prize of its own in place of the
    // bar for seals.
    EXPECT_EQ(CompareWithScreen(
                  {{"Tab(Clone)/Chosen/Title", "Spring Tour"}, {"SeasonPrize/Words", "Prize for the whole album"},
                      {"Skin/SpringBarrowSkin1(Clone)", "cars/spring-barrow"}, {"Single/Title", "Spring Tour"},
                      {"Single/Progress/Words", "0/9"}, {"SeasonPrize/Again", ""}, {"Foot/MegaReward", ""}}),
        "");
    _game.Press("Single");
    _game.WaitFor("9 cards to go");
    // With one set there is nowhere to go, so both arrows must be hidden.
    EXPECT_EQ(CompareWithScreen({{"Collection/Previous", ""}, {"Collection/Next", ""}}), "");
    _game.Press("Back");
    _game.Press("Frost Fair");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("SeasonPrize")) << "a season that is over must not show its prize";
    CheckScreen("season-over");
    EXPECT_EQ(CompareWithScreen(
                  {{"Says/Words", "This album is over. No more prizes for its sets."}, {"Single/Title", "Frost Fair"}}),
        "");
    _game.Press("About");
    _game.Pass(1);
    CheckScreen("about");
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", "The album"}}), "");
}

TEST_F(AlbumLooksTest, AlbumRewardsFitAllScreens) {
    // Sends a letter with a prize and waits for its popup. The ten gems are put in before write is
    // called, so write can replace them or leave them.
    const auto show = [&](const std::string& type, const std::function<void(pellavo::MailboxMessage&)>& write) {
        pellavo::MailboxMessage letter;
        letter.set_type(type);
        *letter.mutable_package()->mutable_items() = practice::MakeItems({{"gems", 10}});
        write(letter);
        practice::SendMail(_game.OnServer(), letter);
        _game.Pass(3);
    };
    // The item is the wildcard itself, and the entry in the container lists the cards it may
    // become.
    pellavo::Items wildcard = practice::MakeItems({{"wildcards/any_rare", 1}});
    auto& choice = *wildcard.mutable_container()->mutable_activatedwildcards()->add_data();
    choice.set_uid("wildcard");
    choice.set_variety("any_rare");
    for (const char* card : {"fog_bell", "dinner_gong", "organ_pipe"}) choice.add_globalcollectibles(card);
    // Set in the game alone, to make one choice belong to a set whose prize is already paid. The
    // prizes 4, 2 and 10 therefore appear twice for three cards.
    Feature()->TryGetCollection("orchestra_pit")->IsCompleted = true;
    Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(_game.OnServer(), wildcard));
    _game.Pass(2);
    CheckScreen("wildcard");
    EXPECT_EQ(CompareWithScreen({{"Held/Card/Title", "Fog Bell|Gong|Organ Pipe"}, {"Chosen/Yes", ""},
                  {"About/Set", "Harbour Tea|Harbour Tea|Orchestra Pit"}, {"About/Bar/Words", "0/9|0/9|0/9"},
                  {"Pays/InventoryItemPair/InventoryItemPair text", "4|2|10|4|2|10"}}),
        "")
        << "the prize for Orchestra Pit has been paid";
    // Parts are collected in the order of the scene, so the same index means the same card in both
    // lists. Hidden parts would shift the indexes.
    std::vector<const stage::Object*> cards, buttons;
    stage::Get<stage::Scene>().Find("Fan")->ForEach([&](const stage::Object& part) {
        if (!part.IsActiveInHierarchy()) return;
        if (part.Name() == "Held") cards.push_back(&part);
        if (part.Name() == "Take") buttons.push_back(&part);
    });
    ASSERT_EQ(cards.size(), 3u);
    EXPECT_GT(cards[1]->GetTransform().Position().y, cards[0]->GetTransform().Position().y)
        << "the card in the middle of the fan must be the highest";
    // Pressed as an object, because the three buttons share the name Take.
    _game.Press(*buttons[1]);
    _game.Pass(1);
    CheckScreen("wildcard-chosen");
    EXPECT_EQ(
        CompareWithScreen({{"Chosen/Card/Title", "Gong"}, {"Chosen/Card/Picture", "collectibles/dinner_gong"}}), "");
    _game.Press("Yes");
    _game.Pass(3);
    EXPECT_EQ(CountOnServer("dinner_gong"), 1);

    // These prizes replace the gems. The car is shown as a model and the wildcard as 1 rare.
    show("globalCollectionAlbumCompleted", [](auto& letter) {
        letter.set_globalcollectionalbum("03_Spring");
        *letter.mutable_package()->mutable_items() =
            practice::MakeItems({{"carAvatars/spring_barrow", 1}, {"wildcards/any_rare", 1}});
    });
    CheckScreen("album-complete");
    EXPECT_EQ(CompareWithScreen({{"Paper/Words", "Spring Tour is complete."}, {"Prize/Reward", "1 rare"},
                  {"Skin/SpringBarrowSkin1(Clone)", "cars/spring-barrow"}}),
        "");
    _game.Press("Claim");
    _game.Pass(3);
    show("megaRewardCompleted", [](auto& letter) { letter.mutable_megareward()->set_currenttier(1); });
    CheckScreen("grand-prize");
    EXPECT_EQ(CompareWithScreen({{"Paper/Words", "You filled the bar. This is yours!"}}), "");
    _game.Press("Claim");
    _game.Pass(3);
    // Opens the popup directly instead of through the album's page. The list must hold at least
    // four albums.
    Feature()->ShowReplayAlbumPopup(Feature()->Albums()[3]);
    _game.Pass(2);
    CheckScreen("replay");
    _game.Press("Close");
}

class AlbumTradingHoursTest : public AlbumLooksTest {
protected:
    // Level 30 opens the last set, and at 13:00 the hours for sending rare cards have three hours
    // to go.
    AlbumTradingHoursTest() : AlbumLooksTest(30, 13) {}
};

TEST_F(AlbumTradingHoursTest, CardPopupShowsTradingHours) {
    _game.Press("TradingWindow");
    _game.Pass(1);
    CheckScreen("tradable");
    EXPECT_EQ(
        CompareWithScreen({{"Set/Title", "Night Lamps"}, {"Hours/Time", "2h 59m"}, {"Paper/Left/Time", "2h 59m"}}), "");
    EXPECT_EQ(TextAt("TradingWindow"), "2h 59m");
    _game.Press("Night Lamps");
    _game.WaitFor("9 cards to go");
    // The empty expectation must fail here: a difference means that the sign is seen.
    EXPECT_NE(CompareWithScreen({{"Card(Clone)/Hours", ""}}), "") << "the card for these hours must have a sign";
    _game.Press("Close");
    // The player does not own this card, so the popup shows it as missing, offers chests and hides
    // the button for sending.
    Feature()->ShowCollectiblePopup(Feature()->GetNowTradableCollectibles().front());
    _game.WaitFor("HoursWords");
    _game.Pass(1);
    CheckScreen("tradable-missing");
    EXPECT_EQ(CompareWithScreen({{"GlobalCollectionCollectiblePopup/Card/Title", "First Sunbeam"},
                  {"GlobalCollectionCollectiblePopup/Card/Frame", "album/card-missing"},
                  {"Hours/HoursWords", "You can send doubles for 2h 59m"}, {"MyChests/Count/Number", "2"},
                  {"Below/Send", ""}}),
        "");
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    _game.Press("Albums");
    _game.WaitFor("Harbour Tea");
    EXPECT_EQ(CompareWithScreen({{"Object/Level", ""}}), "") << "the last set opens at level 30";
}

// Rare cards can only be sent to friends at certain hours. When this test starts, this is possible for one rare card.
// The test adds another card.
TEST_F(AlbumTradingHoursTest, OnlyDuplicateCardsCanBeSent) {
    // Taken before the change below, while the list holds one card.
    const std::string sunbeam = Feature()->GetNowTradableCollectibles().front()->Hri;
    // Changes the answers before the game reads them. The end of the current hours is copied into
    // the function, so Fog Bell gets the same end and both cards share one countdown.
    _game.server.quirks.change = [hours = *Feature()->TryGetNowTradableTime()](google::protobuf::Message& message) {
        auto* const answer = dynamic_cast<pellavo::GlobalCollectionsFetchResponse*>(&message);
        if (!answer) return;
        for (auto& set : *answer->mutable_globalcollectionalbums(0)->mutable_globalcollections())
            for (auto& card : *set.mutable_globalcollectibles())
                if (card.hri() == "fog_bell") card.mutable_tradableat()->set_to(hours.To);
    };
    // Two copies give one double to send; the single Fog Bell is tradable but must stay.
    Give({{sunbeam, 2}, {"fog_bell", 1}});
    // The albums are already loaded, so the changed hours arrive only with a new answer.
    Feature()->FetchGlobalCollectionAlbums({});
    _game.WaitUntil([] { return Feature()->GetNowTradableCollectibles().size() == 2; }, "two tradable cards");
    _game.Press("TradingWindow");
    _game.Pass(1);
    CheckScreen("tradable-several");
    EXPECT_EQ(CompareWithScreen({{"Drawn/Title", "Fog Bell|First Sunbeam"}, {"Drawn/Doubles/Number", "+1"},
                  {"Card(Clone)/CanSend/Object", "Send"}, {"Paper/Left/Time", "2h 59m"}}),
        "");
    _game.TryPress("Fog Bell");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("GlobalCollectionCollectiblePopup"));
    _game.Press("First Sunbeam");
    _game.WaitFor("GlobalCollectionCollectiblePopup");
    _game.Press("Close");
    _game.Pass(1);
    // Takes one copy on the server and passes the change on to the game, which leaves one of two.
    Game::GetService<InventoryBingoService>()->Deposit(
        practice::Charge(_game.OnServer(), {{"globalCollectibles/" + sunbeam, 1}}));
    EXPECT_EQ(CompareWithScreen({{"Card(Clone)/CanSend/Object", ""}}), "") << "only the last copy is left";
}

}  // namespace
}  // namespace Engine
