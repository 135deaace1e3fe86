/*
 * Opens many chests under a fixed random seed and checks the variety, duplicates, wildcard offers
 * and average value of the loot. The fixture signs in a player at level 12 who has fetched the
 * album. OpenChest only returns loot. A test that wants later chests to see a changed inventory
 * must pass that loot to Grant, while the tests that measure averages leave Grant out. LookOf and
 * WorthInRounds reduce loot to a string and a number, which are then compared from chest to chest.
 */
#include "practice/features/chests.h"

#include <map>
#include <set>

#include <gtest/gtest.h>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

template <class TList>
double Sum(const TList& list) {
    // A double, so that the divisions in WorthInRounds keep their fractions: 2 credits are worth
    // 0.4 rounds, not 0.
    double sum = 0;
    for (const auto& entry : list.data()) sum += static_cast<double>(entry.amount());
    return sum;
}

class ChestTest : public testing::Test {
protected:
    // Also runs as the initializer of _player, so it may use only members declared before that
    // one, namely _server.
    Player& AddPlayer() {
        Player& player = _server.SignIn("", 0);
        LiftToLevel(player, 12);
        OpenAlbum(player);
        return player;
    }
    // AddPlayer makes this request and drops the answer. Other tests read card ranks and chest
    // prices from it.
    static pellavo::GlobalCollectionsFetchResponse OpenAlbum(Player& player) {
        return Ask<pellavo::GlobalCollectionsFetchResponse>(player, "GlobalCollectionsFetch");
    }

    // Returns how many rounds the coins, credits, gems and power-ups are worth. Album cards and car parts don't count.
    double WorthInRounds(const pellavo::Items& loot) {
        // One round equals 1000 coins times the level tier, 5 credits, 1 gem or 5 power-ups. In
        // tier 2, 3000 coins and 2 gems make 1.5 + 2 = 3.5 rounds.
        const auto& money = loot.container().currencies();
        return Sum(money.coins()) / 1000 / LevelTierOf(_player) + Sum(money.bingocredits()) / 5 + Sum(money.gems()) +
               Sum(loot.container().artifacts().powerups()) / 5;
    }
    // What the player sees in the chest, such as "coins " or "cards ".
    static std::string LookOf(const pellavo::Items& loot) {
        // Each kind of prize adds one word that ends in a space, so the number of spaces is the
        // number of kinds.
        const auto& money = loot.container().currencies();
        const auto& things = loot.container().artifacts();
        std::string look;
        if (Sum(money.coins()) > 0) look += "coins ";
        if (Sum(money.bingocredits()) > 0) look += "credits ";
        if (Sum(money.gems()) > 0) look += "gems ";
        if (Sum(things.powerups()) > 0) look += "power-ups ";
        if (things.caraddons().data_size() > 0) look += "paint ";
        // One card and several cards are different looks, so one may directly follow the other.
        if (const double cards = Sum(things.globalcollectibles()); cards > 0) look += cards > 1 ? "cards " : "card ";
        if (things.wildcards().data_size() > 0) look += "wildcard ";
        return look;
    }

    // Must stay above _player, whose initializer signs in on this server.
    Server _server{{.seed = 1}};
    Player& _player = AddPlayer();
};

TEST_F(ChestTest, PlainChestHoldsAnotherPrizeEachTime) {
    std::string last, beginning;
    std::set<std::string> looks;
    for (int i = 0; i < 300; ++i) {
        const pellavo::Items loot = OpenChest(_player, "oak");
        const std::string look = LookOf(loot);
        // A single space means a single kind of prize.
        EXPECT_EQ(std::ranges::count(look, ' '), 1) << look;
        EXPECT_NE(look, last) << "chest " << i + 1;
        // These four looks are prizes that WorthInRounds ignores. They would count as 0 rounds and
        // fail the minimum below.
        const bool isMoney = look != "cards " && look != "card " && look != "paint " && look != "wildcard ";
        // For example, 4 credits (0.8 rounds) are enough, but 3 (0.6) are not.
        EXPECT_TRUE(!isMoney || WorthInRounds(loot) >= 0.75) << look;
        if (i < 3) beginning += look;
        Grant(_player, loot);
        looks.insert(last = look);
    }
    EXPECT_EQ(beginning, "cards coins paint ");
    // The eight are coins, credits, gems, power-ups, paint, a wildcard, one card and several
    // cards.
    EXPECT_EQ(looks.size(), 8u) << "300 chests must bring every kind of prize";
}

TEST_F(ChestTest, AlbumCardsAreNotAllDuplicatesWhileManyAreMissing) {
    constexpr int Players = 30, CardsOfOpenSets = 27, Much = 6;
    for (int i = 0; i < Players; ++i) {
        Player& player = AddPlayer();
        std::set<std::string> has;
        // Stops at 27 - 6 = 21 different cards, so at least 6 cards of the open sets are still
        // missing whenever a chest is opened.
        while (std::ssize(has) < CardsOfOpenSets - Much) {
            const pellavo::Items loot = OpenChest(player, "oak");
            const auto& cards = loot.container().artifacts().globalcollectibles().data();
            const std::size_t before = has.size();
            for (const auto& card : cards) has.insert(card.id());
            // A lone card may be a duplicate, but among two or more at least one must be new.
            EXPECT_TRUE(cards.size() < 2 || has.size() > before) << "after " << before;
            Grant(player, loot);
        }
    }
}

TEST_F(ChestTest, CarPartsFromTheShopCanBeFound) {
    std::set<std::string> found;
    for (int i = 0; i < 500; ++i) {
        const pellavo::Items loot = OpenChest(_player, "oak");
        for (const auto& part : loot.container().artifacts().caraddons().data()) found.insert(part.id());
        Grant(_player, loot);
    }
    // Comparing whole sets catches an unexpected part as well as one that never appears.
    EXPECT_EQ(found, (std::set<std::string>{"tin_runabout_skin2", "wheels_whitewall", "confetti_trail"}));
}

TEST_F(ChestTest, WildcardOffersNoCardFromItsChest) {
    // BetterChestIsWorthMore checks that the catalogue lists chests by rising worth, so the last
    // one is the finest.
    const std::string finest = Catalogue().chests(Catalogue().chests_size() - 1).hri();
    int offers = 0;
    for (int i = 0; i < 1000; ++i) {
        const pellavo::Items loot = OpenChest(_player, finest);
        std::set<std::string> beside;
        for (const auto& card : loot.container().artifacts().globalcollectibles().data()) beside.insert(card.id());
        for (const auto& wildcard : loot.container().activatedwildcards().data())
            for (const std::string& offered : wildcard.globalcollectibles()) {
                ++offers;
                // The set starts with the chest's own cards and grows with each offer. The
                // insertion therefore fails for a card that lies in the chest and also for one
                // that was offered twice.
                EXPECT_TRUE(beside.insert(offered).second) << offered;
            }
    }
    // Without enough offers, the loop above would prove nothing.
    EXPECT_GT(offers, 100);
}

TEST_F(ChestTest, UnusedWildcardsOfferDifferentCards) {
    std::set<std::string> offered;
    std::size_t waiting = 0;
    // The limit of 100 chests ends the loop even if wildcards stop coming.
    for (int i = 0; i < 100 && waiting < 3; ++i) {
        const pellavo::Items loot = OpenChest(_player, Catalogue().chests(Catalogue().chests_size() - 1).hri());
        // Only the wildcards are granted. The other loot would change the player's collection, and
        // with it the cards worth offering.
        pellavo::Items wildcards;
        *wildcards.mutable_container()->mutable_activatedwildcards() = loot.container().activatedwildcards();
        Grant(_player, wildcards);
        for (const auto& wildcard : loot.container().activatedwildcards().data()) {
            ++waiting;
            for (const std::string& card : wildcard.globalcollectibles())
                EXPECT_TRUE(offered.insert(card).second) << card << " is offered twice";
        }
    }
    // The loop checks its limit between chests, so a chest that raises the number from 2 to 4
    // fails here.
    EXPECT_EQ(waiting, 3);
}

TEST_F(ChestTest, BetterWildcardOffersRarerCards) {
    const auto album = OpenAlbum(_player);
    // Maps the ID of each card in the first album to its rank. The lookup with at() below throws
    // if a wildcard offers a card from elsewhere.
    std::map<std::string, int> ranks;
    for (const auto& set : album.globalcollectionalbums(0).globalcollections())
        for (const auto& card : set.globalcollectibles()) ranks[card.hri()] = card.rank();
    double before = 0;
    for (const char* const chest : {"silver", "golden", "velvet"}) {
        double sum = 0, offers = 0;
        for (int i = 0; i < 1000; ++i) {
            const pellavo::Items loot = OpenChest(_player, chest);
            for (const auto& wildcard : loot.container().activatedwildcards().data())
                for (const std::string& offered : wildcard.globalcollectibles()) sum += ranks.at(offered), ++offers;
        }
        // Compares average ranks: after 2.0 for one chest, the next needs more than 2.3. A chest
        // without offers gives 0 / 0, which is NaN and fails too.
        EXPECT_GT(sum / offers, before + 0.3) << chest;
        before = sum / offers;
    }
}

TEST_F(ChestTest, BetterChestIsWorthMore) {
    double before = 0;
    for (const auto& chest : Catalogue().chests()) {
        constexpr int Chests = 2000;
        double worth = 0, cards = 0;
        for (int i = 0; i < Chests; ++i) {
            const pellavo::Items loot = OpenChest(_player, chest.hri());
            worth += WorthInRounds(loot) / Chests;
            cards += Sum(loot.container().artifacts().globalcollectibles()) / Chests;
        }
        std::printf("%s: %.2f rounds, %.1f album cards\n", chest.hri().c_str(), worth, cards);
        // Each chest must be worth over one and a half times the one before it in the catalogue.
        // The first only needs to be worth something.
        EXPECT_GT(worth, before * 1.5) << chest.hri();
        before = worth;
    }
}

TEST_F(ChestTest, SavingStarsIsWorthwhile) {
    const auto album = OpenAlbum(_player);
    double before = 0;
    for (const auto& trade : album.tradeshop().chests()) {
        constexpr int Chests = 2000;
        double worth = 0;
        // Divides by the price, so the result is the average number of rounds for each duplicate
        // rank spent.
        for (int i = 0; i < Chests; ++i)
            worth += WorthInRounds(OpenChest(_player, trade.chest())) / Chests / trade.priceinduplicateranks();
        // A chest may return up to a tenth less per rank than the previous one. The comparison is
        // with that neighbour only, not with the best so far.
        EXPECT_GT(worth, before * 0.9) << trade.chest();
        before = worth;
    }
}

}  // namespace
}  // namespace practice
