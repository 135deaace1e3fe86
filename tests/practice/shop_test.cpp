/*
 * Checks the shop's prices and the piggy bank against what a player is really offered. The packs
 * on a shelf must give more for a cent from one to the next, which needs the contents from the
 * catalogue and the price from the seller.
 */
#include <gtest/gtest.h>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/features/seller.h"
#include "practice/piggy_bank.pb.h"
#include "practice/player.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "protocol/cmdDataPigBankFetch.pb.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

// Adds up coins, credits and gems alike, so the sum makes sense for packs that hold one kind of
// money.
double AmountIn(const std::string& pack) {
    const auto& money = PackageItems(RowOf(Catalogue().shoppacks(), pack).package()).container().currencies();
    double sum = 0;
    for (const auto* const list : {&money.coins(), &money.bingocredits(), &money.gems()})
        for (const auto& entry : list->data()) sum += static_cast<double>(entry.amount());
    return sum;
}

TEST(ShopTest, LargerPacksAreBetterValue) {
    Server server{{.seed = 1}};
    const auto shop = Ask<pellavo::ShopGetResponse>(server.SignIn("", 0), "ShopGet");
    for (const auto* const shelf : {&shop.coins(), &shop.bingocredits(), &shop.gems()}) {
        // The comparison starts anew on each shelf, as a cent buys different amounts of different
        // currencies.
        double before = 0;
        for (const auto& offer : shelf->segment().items()) {
            const double forACent = AmountIn(offer.shoppack()) / PriceInCents(offer.shoppack());
            EXPECT_GT(forACent, before) << offer.shoppack();
            before = forACent;
            // Compares addresses, not contents, to recognize the last offer.
            const bool isLargest = &offer == &*shelf->segment().items().rbegin();
            EXPECT_EQ(offer.displayprops().ribbon() == "bestValue", isLargest) << offer.shoppack();
        }
    }
}

TEST(ShopTest, OldPiggyBankHoldsAtLeastAsMuchAsANewOne) {
    Server server{{.seed = 1}};
    Player& player = server.SignIn("", 0);
    const auto credits = [&] {
        return Ask<pellavo::PigBankFetchResponse>(player, "PigBankFetch").pigbank().currentbingocredits();
    };
    const auto atFirst = credits();
    // Stands for a box saved with fewer credits. Fetching it must raise it to the amount of a new
    // one.
    player.Change<MoneyBox>().set_credits(20);
    EXPECT_EQ(credits(), atFirst);
}

}  // namespace
}  // namespace practice
