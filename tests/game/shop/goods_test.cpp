// Buys everything that the shop sells. Checks that the player gets what each pack promises, and that boosters last as
// long as they should.

#include "content/gcMain.pb.h"
#include "framework/ui/popups/popup_service.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/shop_pack.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/payments/shop_model.h"
#include "game/shop/shop_feature.h"
#include "practice/player.h"
#include "practice/rooms/rehearsal.h"
#include "practice/wallet.h"
#include "practice/wallet.pb.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/widgets/scroll_view.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

constexpr practice::UtcTime Noon = std::chrono::sys_days{std::chrono::January / 7 / 2025} + 12h;
// Ten minutes before midnight, so that the boosters bought at this time run into the next day. The
// later checks count from here: 30 minutes on, it is 00:20.
constexpr practice::UtcTime BeforeMidnight = std::chrono::sys_days{std::chrono::January / 7 / 2025} + 23h + 50min;

// Packs are bought in this order. The tabs that bring credits and gems must stay ahead of those
// whose packs are paid for with them.
constexpr std::pair<ShopType, const char*> Tabs[] = {{ShopType::BingoCredits, "CreditsTab"},
    {ShopType::Coins, "CoinsTab"}, {ShopType::Powerups, "PowerUpsTab"}, {ShopType::Gems, "GemsTab"},
    {ShopType::Boosters, "BoostersTab"}, {ShopType::Chests, "ChestsTab"}};

// Total amounts by kind: all power-ups together, for example.
using Sums = std::map<std::string, std::int64_t>;

// Only `sign` decides the direction, because the amounts lose their own. An entry of 50 and one of
// -50 both add 50 when `sign` is 1, and both take 50 away when it is -1.
void Add(Sums& sums, const pellavo::Items& items, int sign) {
    const auto add = [&](const char* kind, const auto& entries) {
        for (const auto& entry : entries) sums[kind] += sign * std::abs(entry.amount());
    };
    const auto& currencies = items.container().currencies();
    const auto& artifacts = items.container().artifacts();
    add("coins", currencies.coins().data());
    add("bingoCredits", currencies.bingocredits().data());
    add("gems", currencies.gems().data());
    add("powerups", artifacts.powerupranks().data());
    add("chests", artifacts.chests().data());
}

class GoodsTest : public testing::Test {
protected:
    // Makes a new game, and destroys the one before it if there is one. The fixed seed and start
    // time make the runs repeatable.
    void Enter(practice::UtcTime start) {
        _game.emplace([](Game&) {}, "assets", practice::Options{.start = start, .seed = 1, .level = 40});
        _game->skipsIdleFrames = true;
        _game->EnterLobby(2);
    }
    // The amounts are granted on the server first, and the result is then put into the client's
    // inventory. Doing only one of the two would make both sides differ, which
    // ExpectItemsMatchServer would report.
    void Give(practice::Amounts amounts) {
        Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(_game->OnServer(), amounts));
    }
    // Works from the difference to what the player holds. With 500 cents held, a goal of 2000
    // grants 1500, and a goal of 0 charges -500.
    void SetVouchers(std::int64_t cents) {
        const std::int64_t missing = cents - practice::Held(_game->OnServer(), "voucherCents");
        if (missing >= 0) return Give({{"voucherCents", missing}});
        Game::GetService<InventoryBingoService>()->Deposit(
            practice::Charge(_game->OnServer(), {{"voucherCents", missing}}));
    }
    // Reads the server's wallet, not the client's inventory. Items are added up under the part of
    // their name before the slash, and kinds that aren't in the list at the beginning are left
    // out.
    Sums Held() {
        Sums sums{{"coins", 0}, {"bingoCredits", 0}, {"gems", 0}, {"powerups", 0}, {"chests", 0}};
        for (const auto& [item, amount] : _game->OnServer().Recall<practice::Wallet>().held())
            if (const auto sum = sums.find(item.substr(0, item.find('/'))); sum != sums.end()) sum->second += amount;
        return sums;
    }

    void Buy(const char* tab, const std::string& pack) {
        _game->Press(tab);
        _game->Pass(0.5);
        _game->WaitFor("Buy " + pack);
        // The pack may lie beyond the edge of its shelf, where it can't be pressed. Then the shelf
        // is scrolled to its far end, with its vertical position unchanged, and the second press
        // has to work.
        auto& shelf = *stage::Get<stage::Scene>().Find("Buy " + pack)->FindInParents<stage::ScrollView>();
        if (!_game->TryPress("Buy " + pack)) {
            shelf.SetNormalizedPosition({1, shelf.NormalizedPosition().y});
            _game->Press("Buy " + pack);
        }
        _game->Pass(1);
    }
    // Claims the parcel, and closes all popups that follow, until the tab is in front again.
    void ClaimParcel(const char* tab) {
        PressUntil([&] { return IsInFront(tab); }, {"Claim", "GoOn", "Ok", "Done"});
    }
    // Presses at most one button per round and then checks the condition again, so nothing is
    // pressed once the goal is reached. The first button in `ways` that can be pressed wins, which
    // makes the order of the names a ranking.
    void PressUntil(const std::function<bool()>& isTrue, std::initializer_list<const char*> ways) {
        _game->WaitUntil(
            [&] {
                if (isTrue()) return true;
                for (const char* const way : ways)
                    if (_game->TryPress(way)) break;
                return false;
            },
            "the expected screen");
    }
    // Goes on until the server counts one chest less than before, and then takes the next. The
    // loop ends when no chest is left, and the popups of the last one are closed after it.
    void OpenChests() {
        while (const std::int64_t left = Held()["chests"])
            PressUntil([&] { return Held()["chests"] < left; },
                {"Chests", "Tap", "OpenButton", "Claim", "GoOn", "Ok", "Keep", "PutAway", "Close"});
        CloseAllPopups();
    }
    void CloseAllPopups() {
        PressUntil([] { return !Game::GetService<IPopupService>()->IsActiveAnyPopup(); },
            {"Tap", "Close", "Claim", "GoOn", "Ok", "Keep", "PutAway"});
    }
    // Being on the scene isn't enough: an object that a popup covers can't be pressed, so this is
    // false until the popup has gone.
    bool IsInFront(const char* name) {
        const stage::Object* const object = stage::Get<stage::Scene>().Find(name);
        return object && _game->CanPress(*object);
    }
    // Ten seconds let the client and the server finish what is still under way. CompareWith
    // returns an empty text if both agree, and otherwise the difference that the failed test
    // prints.
    void ExpectItemsMatchServer() {
        _game->Pass(10);
        for (const Comparison& comparison : Comparisons::All())
            EXPECT_EQ(comparison.Here().CompareWith(comparison.OnServer(_game->OnServer())), "") << comparison.Name;
    }

    // Empty until Enter is called, since each test chooses its own start time.
    std::optional<Game> _game;
};

// Power-ups, boosters and chests are paid for with the credits and gems bought earlier in this test.
TEST_F(GoodsTest, EachPackGrantsItsPromisedItems) {
    constexpr std::int64_t MostVouchers = 2000;
    // The first round pays without vouchers. The second has 2000 cents before each purchase, so
    // that packs can be paid for with them.
    for (const std::int64_t vouchers : {std::int64_t{0}, MostVouchers}) {
        Enter(Noon);
        _game->Press("Shop");
        for (const auto& [type, tab] : Tabs) {
            const auto shop = Game::GetFeature<ShopFeature>()->TryGetShopModel(type);
            ASSERT_TRUE(shop) << tab;
            for (std::size_t i = 0; i < shop->Packs.size(); ++i) {
                // Look up the pack again for each purchase: the previous one may have led to a new tier, in which packs
                // are larger.
                const auto pack = Game::GetFeature<ShopFeature>()->TryGetShopModel(type)->Packs[i];
                SCOPED_TRACE(pack->ShopPack->Hri() + ", with vouchers " + std::to_string(vouchers));
                // Sets the amount again for each pack, because the one before may have used some
                // of it up. This must happen before the wallet is read.
                SetVouchers(vouchers);
                Sums expected = Held();
                Add(expected, *pack->Items, 1);
                // These chests come on top of those among the items. A fraction is rounded to the
                // nearest whole number, with halves going up: 3 chests times 1.5 are 4.5, so 5 are
                // expected.
                expected["chests"] += std::lround(pack->ChestsInfo.Amount * pack->ChestsInfo.Multiplier);
                // Real money isn't in the wallet, so only prices in the game's own currencies are
                // taken off.
                if (!pack->ShopPack->IsRealMoney()) Add(expected, pack->ShopPack->PriceItems(), -1);
                const auto loyalty = Game::GetFeature<LoyaltyFeature>();
                // Has to be worked out before the purchase, which changes the status points
                // itself.
                int points = loyalty->StatusPoints + pack->SegmentedShopPackMetaData->lsp();
                Buy(tab, pack->ShopPack->Hri());
                if (_game->Shows("VoucherPopup")) {
                    // A pack paid for with vouchers brings no loyalty points, so the expected
                    // number goes back to the present one. The vouchers must shrink by the price:
                    // 2000 cents and a price of 499 leave 1501.
                    points = loyalty->StatusPoints;
                    _game->Press("Use");
                    _game->Pass(1);
                    EXPECT_EQ(
                        practice::Held(_game->OnServer(), "voucherCents"), vouchers - pack->ShopPack->PriceInCents());
                }
                // The server must have granted the goods before the parcel is claimed. Claiming
                // only shows them to the player.
                EXPECT_EQ(Held(), expected);
                ClaimParcel(tab);
                EXPECT_EQ(loyalty->StatusPoints, points);
            }
        }
        _game->Press("Close");
        OpenChests();
        ExpectItemsMatchServer();
        // After the restart, the client has its items from the server and no longer from the
        // purchases it followed, so the comparison is worth repeating.
        _game->StartAgain();
        _game->WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
        // Close the popups that offer to use wildcards. Until then, these wildcards are missing from the game's list of
        // unused ones, so it differs from the server's.
        _game->Pass(2);
        CloseAllPopups();
        ExpectItemsMatchServer();
    }
}

// Boosters keep their time across midnight, a happy hour and a restart.
TEST_F(GoodsTest, BoostersLastAsLongAsPromised) {
    // Fetched anew at each use, since this test restarts the client several times.
    const auto boosters = [] { return Game::GetFeature<TimedBoosterFeature>(); };
    // Tells for each booster, by its id, whether its effect can be felt now. A booster that the
    // shop sells but this map lacks makes `at` throw, so a new kind needs an entry here.
    const std::map<std::string, std::function<bool()>> effects{
        {"daub_alert", [&] { return boosters()->DaubAlert().IsAvailable(); }},
        {"double_xp", [&] { return boosters()->GameSummery().TryGetByName("DoubleXp") != nullptr; }},
        {"double_chests", [&] { return boosters()->GameSummery().HasDoubleChestsHH(); }},
        {"room_discount",
            [&] {
                const auto& rooms = Game::GetFeature<GameContentFeature>()->GameContent().c_continent_room();
                // The discount has to hold in each room, except for the tutorial rooms, which
                // don't count.
                return std::ranges::all_of(rooms, [&](const auto& room) {
                    return practice::IsTutorialRoom(room.id()) ||
                           boosters()->RoomDiscounts().TryGetActiveByRoom(room.id());
                });
            }},
    };
    Enter(BeforeMidnight);
    Give({{"bingoCredits", 1000}, {"gems", 1000}});
    // Finds the latest end among the held boosters of the same id and variant. If none is held, or
    // the held ones are over, the result is the present time, from which a new booster would run.
    const auto endOf = [&](const pellavo::ItemTimedBooster& bought) {
        practice::UtcTime end = _game->server.UtcNow();
        for (const auto& held : _game->OnServer().Recall<practice::Wallet>().boosters())
            if (held.id() == bought.id() && held.variant() == bought.variant())
                end = std::max(end, practice::UtcTime(std::chrono::milliseconds(held.expiresat())));
        return end;
    };
    // Moves the clock by what is missing until `time`, so the times given here must lie ahead and
    // grow from call to call.
    const auto startAgainAt = [&](practice::UtcTime time) {
        const std::chrono::duration<double> left = time - _game->server.UtcNow();
        stage::Get<stage::Clock>().Pass(left.count());
        _game->StartAgain();
        _game->WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    };

    std::vector<std::pair<pellavo::ItemTimedBooster, practice::UtcTime>> bought;
    _game->Press("Shop");
    for (const auto& pack : Game::GetFeature<ShopFeature>()->TryGetShopModel(ShopType::Boosters)->Packs) {
        const auto& item = pack->Items->container().timedboosters().data(0);
        SCOPED_TRACE(pack->ShopPack->Hri());
        // A new booster is added to what is left of the old one: with 30 minutes left, a pack of
        // 60 must end in 90. The check allows 5 seconds because the purchase itself takes time.
        const practice::UtcTime expected = endOf(item) + std::chrono::minutes(item.amount());
        Buy("BoostersTab", pack->ShopPack->Hri());
        EXPECT_LT(std::chrono::abs(endOf(item) - expected), 5s);
        bought.emplace_back(item, endOf(item));
    }
    startAgainAt(BeforeMidnight + 30min);
    _game->WaitFor("Half price:");
    for (auto& [item, end] : bought) {
        EXPECT_TRUE(effects.at(item.id())()) << item.id();
        // The end may not move forward in time by more than 5 minutes, and never back. The new end
        // is stored because the checks below depend on it.
        EXPECT_GE(endOf(item), end) << item.id();
        EXPECT_LE(endOf(item), end + 5min) << item.id();
        end = endOf(item);
    }
    // Counted from 23:50, these are 00:49, 01:01, 02:49 and 03:01. Each pair encloses a full
    // number of hours, one and three, and its second time leaves room for the 5 minutes that a
    // booster may have gained.
    for (const auto minutes : {59min, 71min, 179min, 191min}) {
        // Delay the next happy hour until after the check: it would have the same effects as the boosters that were
        // bought.
        const practice::UtcTime next = BeforeMidnight + minutes + 5min;
        _game->OnServer().Change<practice::Surprises>().set_nexthappyhourat(next.time_since_epoch().count());
        startAgainAt(BeforeMidnight + minutes);
        for (const auto& [item, end] : bought)
            EXPECT_EQ(effects.at(item.id())(), end > _game->server.UtcNow())
                << item.id() << " after " << minutes.count();
    }
    // Makes sure that the last check came after the end of each booster. Otherwise a booster that
    // never stops could pass this test.
    EXPECT_TRUE(
        std::ranges::all_of(bought, [&](const auto& booster) { return booster.second < _game->server.UtcNow(); }));
}

}  // namespace
}  // namespace Engine
