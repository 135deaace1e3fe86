// The tile in the lobby that leads to the current sales.
#include <set>

#include "game/inventory/inventory_bingo_service.h"
#include "game/mail/inbox_feature.h"
#include "game/offers/open_sales.h"
#include "game/session/server_time_service.h"
#include "game/shop/shop_feature.h"
#include "practice/clock.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/widgets/input.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

class SalesButtonTest : public testing::Test {
protected:
    void Enter(std::vector<std::string> options = {}) {
        using namespace std::chrono;
        // On Tuesdays the shop has no sale of its own.
        constexpr sys_days Tuesday = January / 7 / 2025;
        _game.emplace([](Game&) {}, "assets",
            practice::Options{.start = Tuesday, .seed = 1, .level = 4, .more = std::move(options)});
        _game->EnterLobby();
        _game->Pass(2);
    }
    // Adds a sale as if it had arrived through the inbox and the player had closed its popup. The sale ends in this
    // many minutes.
    std::string AddSale(const std::string& hri, const std::string& asset, int order = 0, int minutes = 60) {
        pellavo::MailboxMessage letter;
        letter.set_id(hri);
        letter.set_hri(hri);
        letter.set_type("bulletin");
        letter.set_displaytarget("sale");
        letter.set_displayorder(order);
        letter.mutable_asset()->set_name(asset);
        const auto now = Game::GetService<ServerTimeService>()->GetUtcTime().time_since_epoch();
        letter.set_expiresat(
            std::chrono::duration_cast<std::chrono::milliseconds>(now + std::chrono::minutes(minutes)).count());
        Game::GetFeature<InboxFeature>()->AddSale(std::make_shared<MailMessage>(letter));
        return hri;
    }
    static void Remove(const std::string& hri) { Game::GetFeature<InboxFeature>()->RemoveMessageFromList(hri); }
    // Returns the numbers of the sales that the menu shows, from left to right.
    std::string Menu() const {
        std::string shown;
        const stage::Object& panel = *stage::Get<stage::Scene>().Find("Sales/Menu/Panel");
        for (std::size_t i = 0; i < panel.ChildCount(); ++i)
            if (panel.Child(i)->IsActive()) shown += panel.Child(i)->Name().back();
        return shown;
    }

    std::optional<Game> _game;
};

// A sale may be repeated each day, so it ends before its letter does.
TEST(SaleEndTest, SaleEndsWithItsCountdown) {
    for (const auto& [countdown, end] :
        {std::pair("", 70), {"bulletinRecurrenceEndsAt", 70}, {"expiresAt", 100}, {"none", 100}}) {
        pellavo::MailboxMessage letter;
        letter.set_expiresat(100);
        letter.set_bulletinrecurrenceendsat(70);
        auto& entry = *letter.mutable_asset()->add_context();
        entry.set_type(countdown == std::string("none") ? "text" : "timer");
        entry.set_value(countdown);
        EXPECT_EQ(InboxFeature::GetSalesExpirationTime(MailMessage(letter)), end) << countdown;
    }
}

TEST_F(SalesButtonTest, SalesAreListedInOrder) {
    Enter({"--sale night_fair"});
    const auto names = [](const char* disabledWord) {
        std::string all;
        for (const OpenSale& sale : FindOpenSales(*Client::BaseInstance()->GetServiceResolver(), {disabledWord}))
            all += sale.Hri + " " + sale.Sign + "\n";
        return all;
    };
    AddSale("second", "Unknown", 5);
    AddSale("third", "EveningBag", 9);
    AddSale("first", "EveningBag", 1);
    AddSale("over", "EveningBag", 0, 0);
    AddSale("", "EveningBag");
    AddSale("sunken", "ShopSaleIsland");
    const std::string letters = "first EveningBag_Icon\nsecond Default_Sale_Icon\nthird EveningBag_Icon\n";
    EXPECT_EQ(names("forbidden"), letters + "night_fair ShopSaleNightFair_Icon\n");
    EXPECT_EQ(names("fair"), letters);
    EXPECT_FALSE(_game->TakeErrors().empty());
}

TEST_F(SalesButtonTest, ShopSaleOpensItsShop) {
    for (const auto& [sale, pack] :
        {std::pair("--sale parcel_day", "Strip of credits"), {"--sale night_fair", "Purse of coins"}}) {
        Enter({sale});
        _game->Press("Sales");
        _game->WaitFor(pack);
        _game->Press("Close");
        _game->WaitUntil([&] { return !_game->Shows(pack); }, "the shop to close");
        // Web pages show the sale in the panel, too.
        stage::Object& inPanel = *stage::Get<stage::Scene>().Find("WebappSales");
        inPanel.SetActive(true);
        _game->Pass(0.5);
        _game->Press(*inPanel.Child("Sale"));
        _game->WaitFor(pack);
        _game->Press("Close");
        // The server may announce a sale before it begins.
        _game->server.quirks.change = [tomorrow = practice::Now(_game->OnServer()) + 86'400'000](auto& message) {
            auto* const answer = dynamic_cast<pellavo::ShopGetResponse*>(&message);
            if (!answer) return;
            for (auto* const shop : {answer->mutable_coins(), answer->mutable_bingocredits()})
                for (auto& offer : *shop->mutable_segment()->mutable_items())
                    for (auto& announced : *offer.mutable_sales()) {
                        announced.mutable_timerange()->set_startsat(tomorrow);
                        announced.mutable_timerange()->set_endsat(2 * tomorrow);
                    }
        };
        Game::GetFeature<ShopFeature>()->RequestShopUpdate();
        _game->Pass(1);
        EXPECT_EQ(CompareWithScreen({{"Sales/Body", ""}, {"WebappSales/Sale", ""}}), "");
        _game->Press("Coins");
        _game->WaitFor("Purse of coins");
        EXPECT_EQ(CompareWithScreen({{"Title/Name", ""}}), "") << "the shop must not show the banner of a future sale";
    }
}

TEST_F(SalesButtonTest, SeveralSalesOpenAMenu) {
    Enter();
    EXPECT_FALSE(_game->Shows("Sales"));
    AddSale("bag", "EveningBag");
    _game->Pass(1);
    _game->CheckScreen("lobby-one-sale");
    EXPECT_NE(TextAt("Sales/Body/Plate"), "") << "the tile must say how long the sale lasts";
    _game->Press("Sales");
    _game->WaitFor("EveningBag");
    EXPECT_FALSE(_game->Shows(" purchases remaining!")) << "this sale has no purchase limit";
    _game->Press("Close");

    AddSale("second", "Unknown", 1, 10);
    // The sales take turns on the tile, even if the player doesn't touch the screen.
    std::set<std::string> seen;
    for (int seconds = 0; seconds < 16; ++seconds) {
        _game->Pass(1);
        seen.insert(stage::Get<stage::Scene>().Find("Sales/Body/Face/Picture/Sign")->Child(0)->Name() + " " +
                    TextAt("Sales/Body/Plate").substr(0, 3));
    }
    const std::set<std::string> both{"Default_Sale_Icon(Clone)(Clone) 09m", "EveningBag_Icon(Clone)(Clone) 59m"};
    EXPECT_EQ(seen, both) << "each sale must come with its own time";
    _game->WaitUntil([] { return TextAt("Sales/Body/Plate").starts_with("09m"); }, "the second sale's turn");
    _game->Press("Sales");
    _game->WaitUntil([&] { return Menu() == "21"; }, "the menu to open with the sale from the tile");
    _game->Pass(0.5);
    _game->CheckScreen("lobby-sales-menu-two");
    EXPECT_EQ(CompareWithScreen({{"Picture/EveningBag_Icon(Clone)", "offers/evening-bag"}}), "");
    EXPECT_EQ(TextAt("Sale1/Plate").substr(0, 3) + TextAt("Sale2/Plate").substr(0, 3), "59m09m");
    _game->PressKey(stage::Key::Escape);
    _game->Pass(0.5);
    EXPECT_FALSE(_game->Shows("Panel"));

    for (const char* const sale : {"third", "fourth", "fifth"}) AddSale(sale, "EveningBag", 2);
    _game->Pass(1);
    _game->Press("Sales");
    _game->Pass(0.5);
    _game->CheckScreen("lobby-sales-menu");
    // When a sale ends, the next new one takes its place in the menu. All other sales stay where they are.
    Remove("second");
    _game->Pass(0.5);
    EXPECT_EQ(Menu(), "1345");
    AddSale("sixth", "Unknown", 9);
    _game->Pass(0.5);
    EXPECT_EQ(Menu(), "21345");
    // A sale whose template is missing opens as an "EveningBag".
    _game->Press("Sale2");
    _game->WaitFor("EveningBag");
    _game->Press("Close");
    _game->Pass(1);
    EXPECT_FALSE(_game->Shows("Panel")) << "the menu must have closed";
    // When the last sale ends, the tile disappears.
    _game->Pass(3610);
    EXPECT_FALSE(_game->Shows("Sales"));
}

}  // namespace
}  // namespace Engine
