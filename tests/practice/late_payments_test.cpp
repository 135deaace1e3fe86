// Purchases that begin before midnight, and are delivered after it.
#include <chrono>

#include <gtest/gtest.h>

#include "practice/features/piggy_bank.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"
#include "protocol/cmdDataPurchaseIntent.pb.h"
#include "protocol/cmdDataShopPurchase.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

TEST(LatePaymentsTest, DeliverWhatWasSoldBeforeMidnight) {
    using namespace std::chrono;
    // A Sunday evening, on which a season's album ends, too.
    Server server{{.start = sys_days{January / 12 / 2025} + 23h, .seed = 1}};
    // An id of 0 is what these tests pass for a player who has no account yet; the two calls
    // before the purchases then act on this same player.
    Player& player = server.SignIn("", 0);
    LiftToLevel(player, 20);
    // Adds the given number of bingos to the piggy bank and returns the credits that the summary
    // reports. The results below fit 100 credits plus 2 for each bingo: 100 + 10 * 2 = 120, and
    // 100 + 1 * 2 = 102.
    const auto fill = [&](int bingos) {
        pellavo::GameSummaryResponse summary;
        FillPiggyBank(player, bingos, summary);
        return summary.pigbankprogress().pigbank().currentbingocredits();
    };
    Ask(player, "PigBankFetch");
    EXPECT_EQ(fill(10), 120);
    const auto albums = Ask<pellavo::GlobalCollectionsFetchResponse>(player, "GlobalCollectionsFetch");
    for (const auto& album : albums.globalcollectionalbums())
        if (album.shoppack() == "spring_tour_again")
            for (const auto& set : album.globalcollections())
                for (const auto& card : set.globalcollectibles())
                    Grant(player, {{"globalCollectibles/" + card.hri(), card.hri() == "bee_on_her_day_off" ? 4 : 1}});

    const char* const Packs[] = {"money_box", "spring_tour_again"};
    // Only the intents are sent here. They tie each pack to what it holds now, at 23:00.
    for (const std::string pack : Packs) {
        pellavo::PurchaseIntentRequest intent;
        intent.set_shoppackid(pack);
        Ask(player, "PurchaseIntent", intent);
    }
    // Poll takes seconds since the server's start, so this is 01:00 on Monday.
    server.Poll(2 * 3600);
    Ask(player, "PigBankFetch");
    // Today's bank must already differ from yesterday's when the purchase arrives. With 102
    // against 120, the sum below shows which of them was delivered.
    EXPECT_EQ(fill(1), 102);
    const std::int64_t before = Held(player, "bingoCredits");
    for (const std::string pack : Packs) {
        pellavo::ShopPurchaseRequest purchase;
        purchase.set_shoppackid(pack);
        purchase.set_payload("practice-receipt-1-pellavo." + pack);
        Ask(player, "ShopPurchase", purchase);
    }
    // The piggy bank had 120 credits. The three duplicates have four stars each, and are exchanged for 12 credits.
    EXPECT_EQ(Held(player, "bingoCredits"), before + 120 + 12);
    // Filling with 0 bingos only reads the balance: delivering yesterday's bank must not empty
    // today's.
    EXPECT_EQ(fill(0), 102);
}

}  // namespace
}  // namespace practice
