// The change jar, from the first stamp to the last.
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/shop_pack.h"
#include "game/payments/payments_service.h"
#include "game/shop/shop_feature.h"
#include "game/stamps/cashback_feature.h"
#include "practice/cashback.pb.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdCashbackModifierGet.pb.h"
#include "protocol/sharedCashback.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "tests/game/flight.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

class CashbackTest : public testing::Test {
protected:
    void Enter() {
        using namespace std::chrono;
        // The game starts ten minutes before a new week.
        constexpr sys_days Monday = January / 6 / 2025;
        _game.emplace([](Game&) {}, "assets", practice::Options{.start = Monday - 10min, .seed = 1, .level = 10});
        _game->EnterLobby();
        _game->Pass(2);
    }
    static const CashbackData& Jar() { return Game::GetFeature<CashbackFeature>()->Data(); }
    // Compares the open jar with what it must show after this many purchases of $1.99.
    static std::string CompareWithJar(int purchases) {
        Sights sights{{"Jar/Pot", "$0." + std::to_string(100 + 19 * purchases).substr(1)},
            {"Jar/Filled", purchases > 0 ? "offers/open-jar" : ""},
            {"Jar/Empty", purchases > 0 ? "" : "offers/empty-jar"}};
        for (int place = 1; place <= 5; ++place)
            sights.emplace_back("Purchase" + std::to_string(place) + "/Stamp", place <= purchases ? "check" : "");
        return CompareWithScreen(sights);
    }
    void Buy(const char* pack) {
        _game->Press("Shop");
        _game->Press("CreditsTab");
        _game->Press(std::string("Buy ") + pack);
        if (Game::Held(ItemType::Voucher) >= 199) _game->Press("Pay");
        _game->WaitFor("ShopPurchaseConfirmPopup");
        _game->Press("Claim");
        // The stamp card opens first.
        _game->Press("GoOn");
        _game->WaitUntil([&] { return !_game->Shows("GoOn"); }, "the shop to appear");
        _game->Press("Close");
    }

    std::optional<Game> _game;
};

TEST_F(CashbackTest, FifthPurchasePaysOutTheJar) {
    Enter();
    EXPECT_TRUE(_game->Shows("0/5"));
    _game->Press("ChangeJar");
    _game->WaitFor("OpenJar");
    _game->Pass(0.5);
    _game->CheckScreen("offers-cashback-empty");
    stage::Scene& scene = stage::Get<stage::Scene>();
    const stage::RectTransform& column = *scene.Find("LeftColumn")->GetRect();
    EXPECT_FALSE(stage::Touches(scene.Find("OpenJar")->GetRect()->BoundsIn(column), column.LocalRect()))
        << "the open jar must be beside the column";
    EXPECT_EQ(CompareWithScreen({{"OpenJar/Left/Time", "09m 57s"}, {"Spend/Vouchers", "$2.00"},
                  {"Picture/EmptyJar", "offers/empty-change-jar"}, {"Picture/FilledJar", ""}}),
        "");
    EXPECT_EQ(CompareWithJar(0), "");
    _game->Press("JarInfo");
    _game->WaitFor("CashbackInfoPopup");
    _game->Pass(0.5);
    EXPECT_TRUE(_game->Shows("$02.00 / $20.00"));
    _game->CheckScreen("offers-cashback-info");
    _game->Press("Done");

    // Each purchase costs $1.99, and a tenth of that goes into the jar.
    for (int stamps = 1; stamps <= 4; ++stamps) {
        Buy("strip_of_credits");
        // The jar opens after the parcel and the stamp card.
        _game->WaitFor("OpenJar");
        _game->Pass(1);
        EXPECT_EQ(CompareWithJar(stamps), "") << stamps;
        EXPECT_EQ(
            CompareWithScreen({{"StampsPlate/Stamps", std::to_string(stamps) + "/10"}, {"JarInfo/Disc/Letter", ""}}),
            "");
        if (stamps == 3) _game->CheckScreen("offers-cashback");
        _game->WaitUntil([&] { return !_game->Shows("OpenJar"); }, "the lobby to appear");
        EXPECT_TRUE(_game->Shows(std::to_string(stamps) + "/5"));
        EXPECT_EQ(CompareWithScreen({{"Picture/EmptyJar", ""}, {"Picture/FilledJar", "offers/change-jar"}}), "");
    }
    const std::int64_t before = Game::Held(ItemType::Voucher);
    const std::int64_t pot = Jar().VoucherCents;
    EXPECT_GT(pot, 0);
    SoundRecorder sounds(*_game);
    Buy("strip_of_credits");
    EXPECT_EQ(CompareFlight(*_game, "FlyCashbackVoucherAnimationGraphic(Clone)/Icon",
                  *scene.Find("OpenJar")->Descendant("Jar"), *scene.Find("OpenJar")->Descendant("Tickets")),
        "");
    _game->WaitUntil([&] { return Game::Held(ItemType::Voucher) > before; }, "the vouchers to arrive");
    EXPECT_EQ(Game::Held(ItemType::Voucher), practice::Held(_game->OnServer(), "voucherCents"));
    EXPECT_GE(Game::Held(ItemType::Voucher), before + pot);
    _game->WaitUntil([] { return CompareWithJar(0).empty(); }, "the open jar to become empty");
    EXPECT_GT(scene.Find("OpenJar")->Descendant("Lid")->GetRect()->AnchoredPosition().y, 0) << "its lid must be off";
    EXPECT_TRUE(_game->Shows("OpenJar"));
    _game->WaitUntil([&] { return _game->Shows("0/5") && !_game->Shows("OpenJar"); }, "an empty jar");
    EXPECT_TRUE(sounds.Heard("sfx_cling"));
    EXPECT_EQ(CompareWithScreen({{"Picture/EmptyJar", "offers/empty-change-jar"}, {"Picture/FilledJar", ""}}), "");
    EXPECT_EQ(Jar().VoucherCents, 0);
    _game->Press("ChangeJar");
    _game->WaitFor("OpenJar");
    EXPECT_EQ(stage::Get<stage::Scene>().Find("OpenJar")->Descendant("Lid")->GetRect()->AnchoredPosition().y, 0)
        << "the new jar has its lid on";
    _game->PressKey(stage::Key::Escape);
    _game->WaitUntil([&] { return !_game->Shows("OpenJar"); }, "the jar to close");
    for (const char* const button : {"ChangeJar", "FoldJar"}) _game->Press(button);
    _game->WaitUntil([&] { return !_game->Shows("OpenJar"); }, "the jar to close");
}

// A full jar stays closed as long as its vouchers would raise the player's balance above the limit, unless the player
// has too few vouchers to buy anything.
TEST_F(CashbackTest, FullJarWaitsWhileVouchersAreAtTheirLimit) {
    Enter();
    auto& jar = _game->OnServer().Change<practice::ChangeJar>();
    jar.set_stamps(4);
    jar.set_cents(80);
    const std::int64_t most = 2000;
    practice::Grant(_game->OnServer(), {{"voucherCents", most - practice::Held(_game->OnServer(), "voucherCents")}});
    _game->StartAgain();
    _game->WaitFor("4/5");
    Buy("strip_of_credits");
    _game->WaitFor("5/5");
    // Wait until a new week begins. The full jar must stay full. A new day begins as well, so the calendar opens.
    _game->Pass(610);
    _game->Press("Open day 2");
    _game->Press("Tap");
    _game->Pass(5);
    EXPECT_TRUE(_game->Shows("5/5"));
    EXPECT_EQ(Game::Held(ItemType::Voucher), most);

    _game->Press("Shop");
    _game->Press("CreditsTab");
    _game->Press("Buy strip_of_credits");
    _game->Press("Use");
    _game->Press("Claim");
    _game->Press("GoOn");
    _game->WaitUntil([&] { return !_game->Shows("GoOn"); }, "the shop to appear");
    _game->Press("Close");
    _game->WaitUntil([&] { return Game::Held(ItemType::Voucher) == most - 199 + 80 + 19; }, "the vouchers to arrive");
    _game->WaitFor("0/5");
}

// The player's vouchers are worth less than the lowest price, so they can't be spent to make room for the change. The
// jar must open anyway, even if it was full before.
TEST_F(CashbackTest, JarOpensWhenVouchersCantBeSpent) {
    constexpr int Most = 2000;
    Enter();
    for (const int stamps : {4, 5}) {
        practice::Player& player = _game->OnServer();
        practice::Charge(player, {{"voucherCents", practice::Held(player, "voucherCents") - 1}});
        auto& jar = player.Change<practice::ChangeJar>();
        jar.set_stamps(stamps);
        jar.set_cents(Most);
        _game->StartAgain();
        if (stamps == 4) {
            _game->WaitFor("4/5");
            Buy("strip_of_credits");
        }
        _game->WaitUntil([] { return Game::Held(ItemType::Voucher) == Most; }, "the vouchers to arrive");
        _game->Pass(0.5);
        int flying = 0;
        stage::Get<stage::Scene>().Root().ForEach([&](const stage::Object& object) {
            flying += object.Name() == "FlyCashbackVoucherAnimationGraphic(Clone)";
        });
        EXPECT_GT(flying, 5) << "a voucher must fly for each dollar";
    }
}

// A screen that covers the lobby opens a jar of its own, which closes after showing the stamp.
TEST_F(CashbackTest, OnlyTheFrontJarShowsTheStamp) {
    Enter();
    Game::GetFeature<CashbackFeature>()->CreateCashbackPanel(false);
    Buy("strip_of_credits");
    _game->WaitFor("OpenJar");
    _game->Pass(1);
    _game->CheckScreen("offers-cashback-panel");
    const std::string screen = _game->ReadScreen();
    EXPECT_EQ(screen.find("Your vouchers"), screen.rfind("Your vouchers")) << "only one jar may be open";
    _game->WaitUntil([&] { return !_game->Shows("OpenJar"); }, "the lobby to appear");
    _game->Pass(5);
    EXPECT_FALSE(_game->Shows("OpenJar"));
    EXPECT_TRUE(_game->Shows("1/5"));

    // When the jar in front of another screen pays out, the jar in the lobby must become empty, too.
    _game->OnServer().Change<practice::ChangeJar>().set_stamps(4);
    Game::GetFeature<CashbackFeature>()->CreateCashbackPanel(false);
    Buy("strip_of_credits");
    _game->WaitFor("0/5");
}

// Boosters cost credits. The player gets neither a parcel nor a stamp for them.
TEST_F(CashbackTest, StampWaitsForItsParcel) {
    Enter();
    _game->Press("Shop");
    _game->Press("BoostersTab");
    _game->Press("Buy evening_of_daub_alerts");
    _game->Pass(2);
    _game->Press("CreditsTab");
    _game->Press("Buy strip_of_credits");
    _game->Press("Pay");
    _game->WaitFor("ShopPurchaseConfirmPopup");
    _game->Pass(1);
    EXPECT_FALSE(_game->Shows("OpenJar"));
}

// If the change could not be claimed, the jar opens again at the next start.
TEST_F(CashbackTest, RefusedPayoutIsRetriedAtNextStart) {
    Enter();
    auto& jar = _game->OnServer().Change<practice::ChangeJar>();
    jar.set_stamps(5);
    jar.set_cents(250);
    _game->server.RefuseNext("CashbackClaim", 1);
    _game->StartAgain();
    _game->WaitFor("OpenJar");
    _game->WaitUntil([&] { return !_game->Shows("OpenJar"); }, "the lobby to appear");
    const std::int64_t before = Game::Held(ItemType::Voucher);
    EXPECT_TRUE(_game->Shows("5/5"));
    _game->StartAgain();
    _game->WaitUntil([&] { return IsIn(StateId::Lobby) && Game::Held(ItemType::Voucher) == before + 250; },
        "the vouchers to arrive");

    _game->OnServer().Change<practice::ChangeJar>().set_stamps(2);
    _game->StartAgain();
    _game->WaitFor("2/5");
    _game->Press("ChangeJar");
    _game->WaitFor("OpenJar");
    _game->Pass(610);
    EXPECT_TRUE(_game->Shows("0/5"));
    EXPECT_FALSE(_game->Shows("OpenJar")) << "the old jar must not open again";
}

// The shop's first two answers are lost, and the player buys something before the next one arrives.
TEST_F(CashbackTest, PurchaseBeforeTheJarLoadsStillCounts) {
    Enter();
    for (int i = 0; i < 2; ++i) _game->server.DropNextAnswer("ShopGet");
    _game->StartAgain();
    _game->WaitFor("WorldTour");
    const auto* const pack = Game::GetFeature<GameContentFeature>()->TryGetShopPackByHri("strip_of_credits");
    Game::GetService<PaymentsService>()->Purchase(*pack, {});
    _game->Pass(2);
    EXPECT_FALSE(Jar().IsActive);
    _game->WaitUntil([] { return Jar().IsActive; }, "the jar to load");
    EXPECT_EQ(Jar().StampCount, 1);
}

// The server's clock may be a moment behind the game's. If the game requested the next jar immediately, it would get
// the old one again.
TEST_F(CashbackTest, ExpiredJarIsRequestedAfterADelay) {
    Enter();
    int asked = 0;
    _game->server.onTraffic = [&](const practice::Traffic& traffic) {
        asked += traffic.kind == practice::Traffic::Request && traffic.name == "ShopGet";
    };
    pellavo::Cashback jar;
    jar.set_active(true);
    jar.mutable_recurrence()->set_startsat(1);
    jar.mutable_recurrence()->set_endsat(practice::UtcTime(_game->server.UtcNow()).time_since_epoch().count() - 10);
    Game::GetFeature<CashbackFeature>()->InitData(jar);
    _game->server.DropNextAnswer("ShopGet");
    _game->Pass(0.5);
    EXPECT_EQ(asked, 0);
    _game->Pass(1);
    EXPECT_EQ(asked, 1);
    EXPECT_FALSE(_game->Shows("ChangeJar")) << "the old jar must disappear";
}

TEST_F(CashbackTest, JarPaysThreeTimesAWeek) {
    Enter();
    auto& jar = _game->OnServer().Change<practice::ChangeJar>();
    jar.set_claims(2);
    jar.set_stamps(4);
    _game->StartAgain();
    _game->WaitFor("4/5");
    Buy("strip_of_credits");
    _game->WaitUntil([&] { return !_game->Shows("ChangeJar"); }, "the last jar of the week to disappear");
    _game->Pass(610);
    EXPECT_TRUE(_game->Shows("0/5")) << "a new week begins on Monday";
}

// With the experiment "webapp_cashback", each price shows how much goes into the jar.
TEST_F(CashbackTest, PricesShowTheirCashback) {
    _game.emplace([](Game&) {}, "assets", practice::Options{.seed = 1, .level = 10, .flags = {"webapp_cashback"}});
    _game->EnterLobby(2);
    _game->Press("Shop");
    _game->WaitFor("10% back");
    _game->Pass(1);
    _game->CheckScreen("shop-cashback");
    EXPECT_EQ(CompareWithScreen({{"Cashback/CashbackWords", "10% back"}}), "");
    // Every purchase may change the rate.
    pellavo::CashbackModifierGetResponse rate;
    rate.set_result(12);
    rate.set_label("12% back");
    _game->server.AnswerNext("CashbackModifierGet", rate);
    Game::GetFeature<ShopFeature>()->FetchCashbackModifier();
    _game->Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Cashback/CashbackWords", "12% back"}}), "");
}

}  // namespace
}  // namespace Engine
