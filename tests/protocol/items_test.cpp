/*
 * Pins down the arithmetic on bundles of items: sums, differences, products, joining and merging.
 * Bundles are written as short texts, which one helper builds by reflection and another sends
 * through the chosen operation. The main test is a table that compares each result exactly,
 * including kinds that are present but have no entries, and verifies that the left operand is
 * unchanged. The remaining tests cover joining, the test for emptiness, and bundles that have no
 * container.
 */
#include "protocol/bundles/items.h"

#include <limits>
#include <sstream>
#include <stdexcept>

#include <google/protobuf/util/message_differencer.h>
#include <gtest/gtest.h>

#include "protocol/sharedPackagesAndItems.pb.h"

namespace {

using google::protobuf::Message;
using google::protobuf::util::MessageDifferencer;
using pellavo::Items;

// Makes a bundle from a short form such as "currencies.coins=10,20 cards=c1:1". A kind with nothing after the "=" is in
// the bundle, but has no entries.
Items Bundle(const std::string& text) {
    // Supplies the container, without which the operators would throw.
    Items bundle = pellavo::CreateItems();
    std::istringstream words(text);
    for (std::string word; words >> word;) {
        const auto equals = word.find('=');
        Message* message = bundle.mutable_container();
        std::istringstream path(word.substr(0, equals));
        for (std::string name; std::getline(path, name, '.');) {
            // The lookup uses the spelling of the schema, such as "voucherCents", and not that of
            // the generated accessors. A misspelt kind throws instead of silently giving a smaller
            // bundle.
            const auto* field = message->GetDescriptor()->FindFieldByName(name);
            if (!field) throw std::invalid_argument("no kind " + name);
            // This marks each level as present, even if no entry follows. It is what makes
            // "currencies.coins=" differ from an empty text.
            message = message->GetReflection()->MutableMessage(message, field);
        }
        std::istringstream entries(word.substr(equals + 1));
        // Nothing after the "=" means that the loop does not run at all.
        for (std::string text; std::getline(entries, text, ',');) {
            const auto* data = message->GetDescriptor()->FindFieldByName("data");
            Message* entry = message->GetReflection()->AddMessage(message, data);
            const auto colon = text.find(':');
            // Sets a field only if the entry has it, as not every kind of entry has both an id and
            // an amount. The setter is a member of Reflection that must match the type of the
            // field.
            const auto set = [&](const char* name, auto setter, auto value) {
                if (const auto* field = entry->GetDescriptor()->FindFieldByName(name))
                    (entry->GetReflection()->*setter)(entry, field, value);
            };
            using R = google::protobuf::Reflection;
            // "c1:-1" gives the id "c1" and the amount -1. Without a colon the whole text is the
            // amount.
            if (colon != text.npos) set("id", &R::SetString, text.substr(0, colon));
            set("amount", &R::SetInt64, std::int64_t{std::stoll(text.substr(colon == text.npos ? 0 : colon + 1))});
        }
    }
    return bundle;
}

// The right side is a bundle for the operators and for "join", but a plain number for "* float"
// and "times". Any operation not named here, such as "merge", reaches the end and ignores the
// right side.
Items Calculate(const Items& left, const std::string& operation, const std::string& right) {
    if (operation == "+") return left + Bundle(right);
    // A kind that is absent on the left is taken from the right as it is, without a change of
    // sign: nothing minus 5 coins is 5 coins. If the kind is present but empty, the result does
    // not have it.
    if (operation == "-") return left - Bundle(right);
    // An id without a partner counts as multiplied by 0, so x:1,y:1 times y:2 is x:0,y:2.
    // Currencies without a partner keep their amount: 10,20 times 1 is 10,20.
    if (operation == "*") return left * Bundle(right);
    if (operation == "* float") return left * std::stof(right);
    if (operation == "times") return AmountMultiply(left, std::stoi(right));
    if (operation == "join") {
        // Needs a name because Join receives pointers, and the bundle must live until the call is
        // over.
        const Items other = Bundle(right);
        return pellavo::Join(std::vector{&left, &other});
    }
    // Aggregate works in place, so it gets a copy. The caller later checks that its own bundle is
    // unchanged.
    Items merged = left;
    // Currencies have no id, so each kind shrinks to one amount: 2,3 becomes 5. A total of 0
    // leaves no entry, nor does -3,1 with its total of -2, yet a single -3 stays.
    Aggregate(*merged.mutable_container()->mutable_currencies());
    // The expected order is that of a walk from the last entry to the first. For z:5,y:1,y:-1,x:2
    // this puts x first and y second; y then reaches 0, and z takes the second place, giving
    // x:2,z:5. Power-ups are added up regardless of their ids, and the last id is kept: a:1,b:2
    // becomes b:3.
    Aggregate(*merged.mutable_container()->mutable_artifacts());
    return merged;
}

TEST(RewardBundles, Arithmetic) {
    // Sums and differences wrap round at the ends of the 64-bit range: the largest amount plus 1
    // is the smallest. Multiplying by a float is limited to the 32-bit range instead.
    const std::string max = std::to_string(std::numeric_limits<std::int64_t>::max());
    const std::string min = std::to_string(std::numeric_limits<std::int64_t>::min());
    // Examples for "* float": 7 * 0.5 = 3.5 is cut to 3, and -7 gives -3, so cutting goes towards
    // zero. 16777217 has no exact float and becomes 16777216 before it is halved to 8388608.
    // 3000000000 ends at the largest 32-bit number, and a factor that is not a number gives 0. An
    // empty kind disappears here, but remains with "times".
    const struct {
        std::string left, operation, right, result;
    } cases[] = {
        // Currencies are paired by position.
        {"currencies.coins=10", "+", "currencies.coins=5 currencies.gems=3", "currencies.coins=15 currencies.gems=3"},
        {"currencies.coins=", "+", "currencies.coins=5", ""},
        {"currencies.coins=10,20", "+", "currencies.coins=1", "currencies.coins=11,20"},
        {"currencies.coins=10,20", "*", "currencies.coins=1", "currencies.coins=10,20"},
        {"currencies.coins=10", "+", "currencies.coins=1,2", "currencies.coins=11"},
        {"currencies.voucherCents=100", "+", "currencies.voucherCents=50", "currencies.voucherCents=100"},
        {"", "-", "currencies.coins=5", "currencies.coins=5"},
        {"currencies.coins=" + max, "+", "currencies.coins=1", "currencies.coins=" + min},
        {"currencies.coins=" + min, "-", "currencies.coins=1", "currencies.coins=" + max},

        // Artifacts are paired by id.
        {"artifacts.collectibles=x:1,y:1", "+", "artifacts.collectibles=y:2,z:5", "artifacts.collectibles=x:1,y:3"},
        {"artifacts.collectibles=x:1,y:1", "-", "artifacts.collectibles=y:2,z:5", "artifacts.collectibles=x:1,y:-1"},
        {"artifacts.collectibles=x:1,y:1", "*", "artifacts.collectibles=y:2,z:5", "artifacts.collectibles=x:0,y:2"},
        {"artifacts.collectibles=x:1", "*", "artifacts.collectibles=", "artifacts.collectibles=x:0"},
        {"", "-", "artifacts.wheels=w:1", "artifacts.wheels=w:1"},
        {"artifacts.wheels=", "+", "artifacts.wheels=w:1", ""},
        {"artifacts.powerups=p:1", "+", "artifacts.powerups=p:1", "artifacts.powerups=p:1"},

        // Cards are paired by id. If there are N cards on the right, only the first N cards on the left can change.
        {"cards=c1:1", "+", "cards=c1:2", "cards=c1:3"},
        {"cards=c1:1", "+", "", "cards=c1:1"},
        {"", "+", "cards=c:2", "cards=c:2"},
        {"cards=c1:1,c2:1", "+", "cards=c2:5", "cards=c1:1,c2:1"},
        {"cards=c1:1", "*", "cards=c2:5", "cards=c1:0"},

        // A sum also contains the timed boosters that only the right bundle has.
        {"timedBoosters=t:1", "+", "timedBoosters=t:2,u:5", "timedBoosters=t:3,u:5"},
        {"timedBoosters=t:1,t:1", "+", "timedBoosters=t:2", "timedBoosters=t:3,t:3"},
        {"", "+", "timedBoosters=u:1,u:2", "timedBoosters=u:1,u:2"},
        {"timedBoosters=t:1", "+", "timedBoosters=u:1,u:2", "timedBoosters=t:1,u:3"},
        {"timedBoosters=t:5,u:5", "-", "timedBoosters=u:1", "timedBoosters=t:5,u:5"},

        // Everything else stays as it is in the left bundle.
        {"unlockedChests=p:0", "+", "unlockedChests=q:0,r:0 fromBoosters=0", "unlockedChests=p:0"},

        // Amounts are multiplied in single precision, and cut to whole numbers of 32 bits.
        {"currencies.coins=7,-7,16777217", "* float", "0.5", "currencies.coins=3,-3,8388608"},
        {"currencies.coins=3 currencies.gems= cards=c:3", "* float", "0.7", "currencies.coins=2 cards=c:2"},
        {"artifacts.chests=c:3 artifacts.powerups=p:3", "* float", "0.5",
            "artifacts.chests=c:1 artifacts.powerups=p:3"},
        {"currencies.coins=3000000000,-3000000000", "* float", "1", "currencies.coins=2147483647,-2147483648"},
        {"currencies.coins=3", "* float", "nan", "currencies.coins=0"},

        {"currencies.coins=10 currencies.megaRewardTokens=1 cards=c:2", "times", "3",
            "currencies.coins=30 currencies.megaRewardTokens=1 cards=c:6"},
        {"currencies.coins=10 currencies.gems= timedBoosters=t:1", "times", "0",
            "currencies.coins=0 currencies.gems= timedBoosters=t:0"},

        // Merging adds up the amounts of each id. The last id comes first. But if an id adds up to 0, the next new id
        // takes its place.
        {"currencies.coins=2,3 currencies.gems=5,-5 currencies.xp=-3,1 currencies.aces=0 currencies.trophies=-3",
            "merge", "", "currencies.coins=5 currencies.gems= currencies.xp= currencies.aces= currencies.trophies=-3"},
        {"currencies.megaRewardTokens=1,1 artifacts.chests=x:1,x:1", "merge", "",
            "currencies.megaRewardTokens=1,1 artifacts.chests=x:1,x:1"},
        {"artifacts.collectibles=x:2,y:1,x:3 artifacts.wheels=x:2,x:-3", "merge", "",
            "artifacts.collectibles=x:5,y:1 artifacts.wheels=x:-1"},
        {"artifacts.collectibles=z:5,y:1,y:-1,x:2", "merge", "", "artifacts.collectibles=x:2,z:5"},
        {"artifacts.collectibles=d:4,c:3,b:1,a:1,w:9,a:-1,b:-1", "merge", "", "artifacts.collectibles=c:3,d:4,w:9"},
        {"artifacts.collectibles=x:0 artifacts.wheels=x:-4", "merge", "",
            "artifacts.collectibles= artifacts.wheels=x:-4"},
        {"artifacts.powerups=a:1,b:2 artifacts.powerupRanks=x:2,y:-3", "merge", "",
            "artifacts.powerups=b:3 artifacts.powerupRanks="},
    };
    for (const auto& [left, operation, right, result] : cases) {
        const Items bundle = Bundle(left);
        const Items calculated = Calculate(bundle, operation, right);
        // The comparison also sees whether a kind is present, so an empty kind and an absent one
        // are different results.
        EXPECT_TRUE(MessageDifferencer::Equals(calculated, Bundle(result)))
            << "[" << left << "] " << operation << " [" << right << "] should be [" << result << "], is\n"
            << calculated.ShortDebugString();
        // Builds the left side afresh, since comparing the bundle with itself would prove nothing.
        EXPECT_TRUE(MessageDifferencer::Equals(bundle, Bundle(left))) << left << " was changed by " << operation;
    }
}

TEST(RewardBundles, JoinKeepsEveryEntry) {
    const Items joined = Calculate(Bundle("currencies.coins=1 cards=c:1 artifacts.randomPackages=r:1"), "join",
        "currencies.coins=2 timedBoosters=t:1 fromBoosters=0 artifacts.chests=x:1");
    const auto& container = joined.container();
    // The two amounts stay separate entries, in the order of the bundles, where "+" would give a
    // single 3.
    EXPECT_EQ(container.currencies().coins().data_size(), 2);
    EXPECT_EQ(container.currencies().coins().data(1).amount(), 2);
    EXPECT_EQ(container.cards().data_size(), 1);
    EXPECT_EQ(container.timedboosters().data_size(), 1);
    EXPECT_EQ(container.artifacts().chests().data_size(), 1);
    // Neither bundle mentions gems or activated wildcards: joining creates these kinds even when
    // they stay empty.
    EXPECT_TRUE(container.currencies().has_gems() && container.has_activatedwildcards());
    // Both kinds were in the input, one on each side, and are left out of the result.
    EXPECT_FALSE(container.artifacts().has_randompackages() || container.has_fromboosters());

    // Joining no bundles at all gives the plain new bundle, not an error.
    EXPECT_TRUE(MessageDifferencer::Equals(pellavo::Join({}), pellavo::CreateItems()));
}

TEST(RewardBundles, ReportWhetherTheyAreEmpty) {
    // What counts is that there is an entry, not its amount: 0 coins are still something.
    for (const char* text : {"currencies.coins=0", "artifacts.chests=x:1", "cards=c:1", "fromBoosters=0"})
        EXPECT_TRUE(Any(Bundle(text))) << text;
    // Besides bundles without entries, this lists kinds that are ignored even when they have
    // entries.
    for (const char* text : {"", "currencies.coins=", "currencies.voucherCents=100", "artifacts.globalCollectibles=x:1",
             "artifacts.randomPackages=x:1", "chests=x:1"})
        EXPECT_FALSE(Any(Bundle(text))) << text;
    // Unlike the arithmetic, this question may be asked of a bundle without a container.
    EXPECT_FALSE(Any(Items()));
}

TEST(RewardBundles, WithoutContainerAreRefused) {
    const Items bundle = Bundle("currencies.coins=1"), none;
    // Either operand is enough for a refusal, so the missing container is tried on the right and
    // on the left.
    EXPECT_THROW(bundle + none, std::invalid_argument);
    EXPECT_THROW(none - bundle, std::invalid_argument);
    EXPECT_THROW(none * 2.0f, std::invalid_argument);
    EXPECT_THROW(AmountMultiply(none, 2), std::invalid_argument);
    EXPECT_THROW(pellavo::Join(std::vector{&bundle, &none}), std::invalid_argument);
    // A factor of 1 changes nothing and is accepted even without a container.
    EXPECT_NO_THROW(AmountMultiply(none, 1));
}

}  // namespace
