// Checks that the pages of the album fit all screens, both empty and full. With PICTURES=1, also saves screenshots of
// them.
#include "game/album/album_popup.h"
#include "game/album/global_collection_feature.h"
#include "game/mail/inbox_feature.h"
#include "practice/features/mail.h"
#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"
#include "tests/game/album/album_fixture.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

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
    EXPECT_EQ(CompareWithScreen({{"MegaReward/Bar/Words", "0/40"}, {"Stamp(Clone)/Progress/Words", "0/9"}}), "");
    Give(CardsOf("harbour_tea"));
    Give({{"fog_bell", 3}, {"the_good_teapot", 4}, {"windsock", 41}, {"odd_button", 12}, {"pink_umbrella", 1},
        {"lanterns_reflected", 2}});
    _game.Pass(3);
    CheckScreen("found");
    _game.Press("Got it");
    _game.Pass(3);
    CheckScreen("set-complete");
    _game.Press("Claim");
    _game.Pass(3);
    CheckScreen("page");
    EXPECT_EQ(CompareWithScreen({{"MegaReward/Bar/Words", "10/40"}, {"Timed/Progress/Words", "1/6"}}), "");
    _game.Press("Harbour Tea");
    _game.Pass(1);
    CheckScreen("set");
    _game.Press("Fog Bell");
    _game.Pass(1);
    CheckScreen("card");
    _game.Press("Close");
    _game.Press("Next");
    _game.Pass(1);
    CheckScreen("next-set");
    _game.Press("TradeDoubles");
    _game.Pass(2);
    CheckScreen("stall");
    _game.Press("Trade");
    _game.Pass(1);
    CheckScreen("doubles");
    _game.Press("Close");
    _game.Press("Back");
    _game.Press("Back");
    _game.Press("Spring Tour");
    _game.Pass(1);
    CheckScreen("season");
    _game.Press("Frost Fair");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("SeasonPrize")) << "a season that is over must not show its prize";
    CheckScreen("season-over");
    _game.Press("About");
    _game.Pass(1);
    CheckScreen("about");
}

TEST_F(AlbumLooksTest, AlbumRewardsFitAllScreens) {
    const auto show = [&](const std::string& type, const std::function<void(pellavo::MailboxMessage&)>& write) {
        pellavo::MailboxMessage letter;
        letter.set_type(type);
        *letter.mutable_package()->mutable_items() = practice::MakeItems({{"gems", 10}});
        write(letter);
        practice::SendMail(_game.OnServer(), letter);
        _game.Pass(3);
    };
    pellavo::Items wildcard = practice::MakeItems({{"wildcards/any_rare", 1}});
    auto& choice = *wildcard.mutable_container()->mutable_activatedwildcards()->add_data();
    choice.set_uid("wildcard");
    choice.set_variety("any_rare");
    for (const char* card : {"fog_bell", "dinner_gong", "organ_pipe"}) choice.add_globalcollectibles(card);
    Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(_game.OnServer(), wildcard));
    _game.Pass(2);
    CheckScreen("wildcard");
    _game.Press("Take");
    _game.Pass(1);
    CheckScreen("wildcard-chosen");
    _game.Press("Yes");
    _game.Pass(3);
    EXPECT_EQ(CountOnServer("fog_bell") + CountOnServer("dinner_gong") + CountOnServer("organ_pipe"), 1);

    show("globalCollectionAlbumCompleted", [](auto& letter) {
        letter.set_globalcollectionalbum("03_Spring");
        *letter.mutable_package()->mutable_items() = practice::MakeItems({{"carAvatars/spring_barrow", 1}});
    });
    CheckScreen("album-complete");
    _game.Press("Claim");
    _game.Pass(3);
    show("megaRewardCompleted", [](auto& letter) { letter.mutable_megareward()->set_currenttier(1); });
    CheckScreen("grand-prize");
    _game.Press("Claim");
    _game.Pass(3);
    Feature()->ShowReplayAlbumPopup(Feature()->Albums()[3]);
    _game.Pass(2);
    CheckScreen("replay");
    _game.Press("Close");
}

class AlbumTradingHoursTest : public AlbumLooksTest {
protected:
    AlbumTradingHoursTest() : AlbumLooksTest(30, 13) {}
};

TEST_F(AlbumTradingHoursTest, CardPopupShowsTradingHours) {
    _game.Press("TradingWindow");
    _game.Pass(1);
    CheckScreen("tradable");
    Feature()->ShowCollectiblePopup(Feature()->GetNowTradableCollectibles().front());
    _game.WaitFor("HoursWords");
    _game.Pass(1);
    CheckScreen("tradable-missing");
}

// On the practice server, only one card a day can be sent to friends, and only for some hours. This test adds a second
// card.
TEST_F(AlbumTradingHoursTest, OnlyDuplicateCardsCanBeSent) {
    const std::string sunbeam = Feature()->GetNowTradableCollectibles().front()->Hri;
    _game.server.quirks.change = [hours = *Feature()->TryGetNowTradableTime()](google::protobuf::Message& message) {
        auto* const answer = dynamic_cast<pellavo::GlobalCollectionsFetchResponse*>(&message);
        if (!answer) return;
        for (auto& set : *answer->mutable_globalcollectionalbums(0)->mutable_globalcollections())
            for (auto& card : *set.mutable_globalcollectibles())
                if (card.hri() == "fog_bell") card.mutable_tradableat()->set_to(hours.To);
    };
    Give({{sunbeam, 2}, {"fog_bell", 1}});
    Feature()->FetchGlobalCollectionAlbums({});
    _game.WaitUntil([] { return Feature()->GetNowTradableCollectibles().size() == 2; }, "two tradable cards");
    _game.Press("TradingWindow");
    _game.Pass(1);
    CheckScreen("tradable-several");
    _game.TryPress("Fog Bell");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("GlobalCollectionCollectiblePopup"));
    _game.Press("First Sunbeam");
    _game.WaitFor("GlobalCollectionCollectiblePopup");
}

}  // namespace
}  // namespace Engine
