// Checks the content that ships with the game: rows may refer only to rows that exist, and must be as the code and the
// screens expect them.
#include <set>

#include <gtest/gtest.h>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"

namespace practice {
namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

// Turns one field value into text, so that ids of different types can be compared: the number 12
// and the string "12" are equal here. For a single field, `index` is ignored. What is neither a
// string nor an int64 is read as an int32, and protobuf's reflection ends the process if the type
// is another one. A key of type bool or enum thus needs its own branch before it can be used in a
// path.
std::string ToText(const Message& message, const FieldDescriptor* field, int index) {
    const auto& reflection = *message.GetReflection();
    const bool isRepeated = field->is_repeated();
    if (field->cpp_type() == FieldDescriptor::CPPTYPE_STRING)
        return isRepeated ? reflection.GetRepeatedString(message, field, index) : reflection.GetString(message, field);
    if (field->cpp_type() == FieldDescriptor::CPPTYPE_INT64) return std::to_string(reflection.GetInt64(message, field));
    return std::to_string(
        isRepeated ? reflection.GetRepeatedInt32(message, field, index) : reflection.GetInt32(message, field));
}

// All values of a field such as "c_collection.collectible_ids". Rows without this field are left out.
std::vector<std::string> ValuesAt(const Message& message, std::string_view path) {
    // Each call handles one step of the path and leaves the rest to a recursive call.
    // "cardMinigames.stops.package" gives "cardMinigames" here and passes on "stops.package".
    // Without a dot, `find` returns npos, and `substr` takes the whole path as the last step.
    const std::size_t dot = path.find('.');
    const auto& reflection = *message.GetReflection();
    const auto* const field = message.GetDescriptor()->FindFieldByName(std::string(path.substr(0, dot)));
    // Names must match the schema exactly, including capitals, although the generated accessors
    // are in lower case. Throwing makes a misspelt or renamed field fail the test, where an empty
    // list would let every check on it pass.
    if (!field) throw std::invalid_argument("no field at " + std::string(path));
    // `HasField` yields 0 or 1, so an unset field adds nothing to the result. This is why a row
    // may leave an optional reference blank. In a field that doesn't track presence, a default
    // value such as 0 counts as unset, too.
    const int count = field->is_repeated() ? reflection.FieldSize(message, field) : reflection.HasField(message, field);
    std::vector<std::string> values;
    for (int i = 0; i < count; ++i) {
        if (dot == std::string_view::npos) {
            values.push_back(ToText(message, field, i));
            continue;
        }
        // A map field counts as a repeated message here, whose entries have the fields `key` and
        // `value`. A path can therefore end in ".value" to get what a map contains.
        const Message& inner = field->is_repeated() ? reflection.GetRepeatedMessage(message, field, i)
                                                    : reflection.GetMessage(message, field);
        // The values of all rows end up in one flat list. Duplicates must stay in it, because
        // KeysAreUnique looks for them.
        for (auto& value : ValuesAt(inner, path.substr(dot + 1))) values.push_back(std::move(value));
    }
    return values;
}

// Calls `visit` for every bundle in the message, however deep it is.
void VisitBundles(const Message& message, const std::function<void(const pellavo::Items&)>& visit) {
    // The search ends at a bundle: `visit` gets it whole, and nothing inside it is searched for
    // further bundles.
    if (const auto* const items = dynamic_cast<const pellavo::Items*>(&message)) return visit(*items);
    const auto& reflection = *message.GetReflection();
    std::vector<const FieldDescriptor*> fields;
    // `ListFields` returns only fields that are set and lists that aren't empty. That is why a
    // single field can count as 1 below without a call to `HasField`.
    reflection.ListFields(message, &fields);
    for (const auto* field : fields) {
        if (field->cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE) continue;
        const int count = field->is_repeated() ? reflection.FieldSize(message, field) : 1;
        for (int i = 0; i < count; ++i)
            VisitBundles(field->is_repeated() ? reflection.GetRepeatedMessage(message, field, i)
                                              : reflection.GetMessage(message, field),
                visit);
    }
}

class CatalogueTest : public testing::Test {
protected:
    // The values of one column as a set, for quick lookups. Duplicates vanish here, so they have
    // to be found by KeysAreUnique.
    std::set<std::string> Known(std::string_view place) const {
        const auto values = ValuesAt(_content, place);
        return {values.begin(), values.end()};
    }

    const pellavo::GameContent& _content = Catalogue();
};

TEST_F(CatalogueTest, AllReferencesExist) {
    // Each pair names a column and the column in which all its values must occur. Some tables are
    // referred to by `id` and others by `hri`, so a new pair must name the key that the column
    // really contains. `rooms.id` and `c_continent_room.id` are listed in both directions, so
    // these two tables must have exactly the same ids.
    constexpr std::pair<const char*, const char*> references[]{
        {"c_achievement.reward_prize_package_id", "c_prize_package.id"},
        {"c_collection.collectible_ids", "c_collectible.id"},
        {"c_collection.rolling_groups_completion_achievement_ids.value", "c_achievement.id"},
        {"c_continent.collection_id", "c_collection.id"},
        {"c_continent.continent_group_id", "c_continent_group.id"},
        {"c_continent_room.collection_id", "c_collection.id"},
        {"c_continent_room.continent_id", "c_continent.id"},
        {"c_continent_room.id", "rooms.id"},
        {"c_continent_room.pregame_products", "c_continent_room_pregame_product.id"},
        {"c_continent_room.unlock_achievement_id", "c_achievement.id"},
        {"c_continent_room.unlock_level_id", "c_level.id"},
        {"c_dauber.unlock_level_id", "c_level.id"},
        {"c_note.for_room_id", "c_continent_room.id"},
        {"cardMinigames.minigameToken", "minigameTokens.id"},
        {"cardMinigames.rooms", "c_continent_room.id"},
        {"cardMinigames.stops.bonusPackage", "packages.id"},
        {"cardMinigames.stops.package", "packages.id"},
        {"cardMinigames.tournament", "tournaments.id"},
        {"cards.collectibleId", "c_collectible.id"},
        {"carAddons.shopPack", "shopPacks.hri"},
        {"carAvatars.slots.carAddons", "carAddons.hri"},
        {"chests.loot.collectibles", "c_collectible.id"},
        {"dailyClaim.dailySpinBonuses.levelTierToBonusAmountPct.levelTier", "levelTiers.id"},
        {"garage.ftueShopPack", "shopPacks.hri"},
        {"mailbox.emailVerified.package", "packages.id"},
        {"patternGroups.patterns", "patterns.id"},
        {"profilePictures.purchasable.shopPack", "shopPacks.id"},
        {"randomPackages.hri", "packages.hri"},
        {"riskMinigames.tiers.pack", "packages.id"},
        {"riskMinigames.tokens.token", "minigameTokens.id"},
        {"roomDiscounts.rooms", "c_continent_room.id"},
        {"rooms.id", "c_continent_room.id"},
        {"rooms.patternGroup", "patternGroups.id"},
        {"rpgSequences.steps.bonusRewards.minigameToken", "minigameTokens.id"},
        {"rpgSequences.steps.bonusRewards.tiers.package", "packages.id"},
        {"rpgSequences.steps.failConditions.minigameToken", "minigameTokens.id"},
        {"rpgSequences.steps.jackpotConditions.minigameToken", "minigameTokens.id"},
        {"rpgSequences.steps.numRolls.minigameToken", "minigameTokens.id"},
        {"rpgSequences.steps.rpg", "packages.hri"},
        {"riskMinigames.rpg", "packages.hri"},
        {"shopPacks.chests.hri", "chests.hri"},
        {"shopPacks.package", "packages.id"},
        {"shopPacks.pricePackage", "packages.id"},
        {"sagas.tracks.leadingRoomId", "c_continent_room.id"},
        {"squareMinigames.rewards.packages.package", "packages.id"},
        {"squareMinigames.rewards.price.token", "minigameTokens.id"},
        {"squareMinigames.rewards.riskMinigame", "riskMinigames.id"},
        {"squareMinigames.rewards.rpg", "packages.hri"},
        {"squareMinigames.rewards.rpgSequence", "rpgSequences.id"},
        {"squareMinigames.roomIds", "c_continent_room.id"},
        {"squareMinigames.timeRange", "timeRanges.id"},
        {"tournaments.rewards.groups.players.package", "packages.id"},
        {"tutorialRooms.room", "c_continent_room.id"},
    };
    for (const auto& [place, target] : references) {
        const auto known = Known(target);
        for (const auto& value : ValuesAt(_content, place))
            EXPECT_TRUE(known.contains(value)) << place << ": there is no " << value << " in " << target;
    }
}

TEST_F(CatalogueTest, BundlesContainOnlyExistingItems) {
    // The keys are the field names of `artifacts`, because the lookup below uses the name from the
    // descriptor. The ids of powerups and their ranks are written out, not read from the content:
    // a twelfth powerup fails until it is added here.
    const std::map<std::string, std::set<std::string>> known{
        {"carAddons", Known("carAddons.hri")},
        {"carAvatars", Known("carAvatars.hri")},
        {"chests", Known("chests.hri")},
        {"collectibles", Known("c_collectible.id")},
        {"minigameTokens", Known("minigameTokens.id")},
        {"profilePictures", Known("profilePictures.id")},
        {"powerups", {"1", "2", "3", "4", "5", "6", "7", "8", "9", "10", "11"}},
        {"powerupRanks", {"1", "2", "3"}},
    };
    const auto boosters = Known("timedBoosters.id"), discounts = Known("roomDiscounts.hri");
    VisitBundles(_content, [&](const pellavo::Items& items) {
        const auto& artifacts = items.container().artifacts();
        std::vector<const FieldDescriptor*> kinds;
        artifacts.GetReflection()->ListFields(artifacts, &kinds);
        for (const auto* kind : kinds) {
            const auto things = known.find(kind->name());
            // A kind of item that isn't in `known` fails instead of being skipped, so new kinds
            // have to be added above. The assertion leaves only the lambda: the other bundles are
            // still visited.
            ASSERT_NE(things, known.end()) << kind->name();
            for (const auto& id : ValuesAt(artifacts, kind->name() + ".data.id"))
                EXPECT_TRUE(things->second.contains(id))
                    << "a bundle contains the unknown item " << kind->name() << "/" << id;
        }
        for (const auto& id : ValuesAt(items, "container.timedBoosters.data.id"))
            EXPECT_TRUE(boosters.contains(id)) << id;
        // This works in both directions. A "room_discount" must have a variant that is the `hri`
        // of a discount, and no other booster may have such a variant.
        for (const auto& booster : items.container().timedboosters().data())
            EXPECT_EQ(booster.id() == "room_discount", discounts.contains(booster.variant())) << booster.variant();
    });
}

TEST_F(CatalogueTest, KeysAreUnique) {
    // A key is compared across the whole content, not within its parent row. As
    // "squareMinigames.roomIds" is a list in each row, a room can belong to only one square
    // minigame.
    for (const char* key : {"badges.id", "c_achievement.id", "c_collectible.id", "c_collection.id", "c_continent.id",
             "c_continent_group.id", "c_continent_room.id", "c_continent_room_pregame_product.id", "c_country.id",
             "c_country.code", "c_dauber.id", "c_dauber_color.id", "c_level.id", "c_note.id", "c_prize_package.id",
             "c_wheel_high_stakes.slice", "c_wheel_low_stakes.slice", "carAddons.hri", "carAvatars.hri",
             "cardMinigames.id", "cards.collectibleId", "chests.hri", "levelTiers.id", "minigameTokens.id",
             "minigameTokens.hri", "packages.id", "packages.hri", "patternGroups.id", "patterns.id",
             "profilePictures.id", "randomPackages.hri", "riskMinigames.id", "roomDiscounts.hri", "rooms.id",
             "rpgSequences.id", "sagas.hri", "sagas.tracks.asset.name", "shopPacks.id", "shopPacks.hri",
             "squareMinigames.id", "squareMinigames.roomIds", "timeRanges.id", "timedBoosters.id", "tournaments.id",
             "tutorialRooms.id", "wildcards.hri"}) {
        std::set<std::string> seen;
        // Without any values, the loop below would pass without having checked anything.
        EXPECT_FALSE(ValuesAt(_content, key).empty()) << key << " has no rows";
        for (const auto& value : ValuesAt(_content, key))
            EXPECT_TRUE(seen.insert(value).second) << key << ": " << value << " occurs twice";
    }
}

// The game and the server rely on these conditions.
TEST_F(CatalogueTest, RowsAreConsistent) {
    // Rows count from 0 and levels from 1, so row i is level i + 1. Equal thresholds fail as well.
    for (int i = 1; i < _content.c_level_size(); ++i)
        EXPECT_GT(_content.c_level(i).min_xp(), _content.c_level(i - 1).min_xp()) << "level " << i + 1;
    // This is the row before the last one, as the last level is only an upper bound that nobody
    // should reach.
    EXPECT_GT(_content.c_level(_content.c_level_size() - 2).min_xp(), 100'000'000)
        << "more experience than ten years of two hours a day bring";
    EXPECT_EQ(_content.c_level().rbegin()->min_xp(), 2'000'000'000) << "the last level must be out of reach";
    for (int i = 1; i < _content.leveltiers_size(); ++i) {
        EXPECT_GT(_content.leveltiers(i).minlevel(), _content.leveltiers(i - 1).minlevel());
        EXPECT_EQ(_content.leveltiers(i).id(), i + 1) << "tier ids must be consecutive";
    }
    // The unlock level of the latest room in each continent. `exchange` stores the level of this
    // room and returns the one before, or 0 for the first room. Levels 5, 5, 8 pass as 0 <= 5, 5
    // <= 5 and 5 <= 8, but 5, 3 fails. Rooms of different continents may be mixed.
    std::map<int, int> levels;
    for (const auto& room : _content.c_continent_room())
        EXPECT_LE(std::exchange(levels[room.continent_id()], room.unlock_level_id()), room.unlock_level_id())
            << room.name() << " comes after a room that unlocks later";
    std::map<int, std::string> patterns;
    for (const auto& room : _content.rooms()) patterns[room.id()] = room.patterngroup();
    for (const auto& room : _content.c_continent_room())
        EXPECT_EQ(room.intermission_show_pattern() > 0, patterns.at(room.id()) != "classic")
            << room.name() << " must say whether its patterns are special";
    // The position of a row must equal its slice number, so both wheels need their first eight
    // rows in order.
    for (int slice = 0; slice < 8; ++slice) {
        EXPECT_EQ(_content.c_wheel_low_stakes(slice).slice(), slice);
        EXPECT_EQ(_content.c_wheel_high_stakes(slice).slice(), slice);
    }

    for (const auto& collection : _content.c_collection()) {
        std::set<std::string> tiers;
        for (const auto& collectible : _content.c_collectible())
            if (std::count(collection.collectible_ids().begin(), collection.collectible_ids().end(), collectible.id()))
                tiers.insert(std::to_string(collectible.rolling_group_id()));
        std::set<std::string> rewarded;
        for (const auto& [tier, achievement] : collection.rolling_groups_completion_achievement_ids())
            rewarded.insert(tier);
        // Comparing whole sets finds both mistakes: a tier without a reward, and a reward for a
        // tier that no card belongs to. Cards in groups 1, 1 and 2 need exactly the keys "1" and
        // "2". The group ids become text above because the map has strings as keys.
        EXPECT_EQ(tiers, rewarded) << collection.name();
    }
    // Patterns of type "static" must list their data, and all others must have none.
    for (const auto& pattern : _content.patterns())
        EXPECT_EQ(pattern.type() == "static", !pattern.data().empty()) << pattern.id();
    for (const auto& car : _content.caravatars())
        EXPECT_TRUE(std::any_of(car.slots().begin(), car.slots().end(), [](const auto& slot) {
            return slot.id() == "skin" && !slot.caraddons().empty();
        })) << car.name();
    for (const auto& pack : _content.shoppacks()) {
        EXPECT_TRUE(pack.has_pricetag()) << pack.id();
        // Exactly one of the two prices must be set: a package that the player pays with, or a
        // Play Store entry. The price tag itself is needed in both cases.
        EXPECT_EQ(pack.pricepackage().empty(), !pack.pricetag().playstore().empty()) << pack.id();
    }
    // A dauber is either free or sold in a shop pack, never both and never neither.
    for (const auto& dauber : _content.c_dauber()) EXPECT_NE(dauber.is_free(), dauber.has_shoppack()) << dauber.name();
    for (const auto& minigame : _content.cardminigames()) {
        EXPECT_EQ(minigame.stops().rbegin()->type(), "courseEnd") << minigame.id();
        // Between two races, there must be enough time for the treasure island and the parcel train, which last as long
        // as a race.
        EXPECT_LE(3 * minigame.recurrence().duration(), minigame.recurrence().interval()) << minigame.id();
    }
    for (const auto& tournament : _content.tournaments()) {
        EXPECT_TRUE(tournament.has_recurrence() && !tournament.rewards().groups().empty()) << tournament.id();
        for (const auto& group : tournament.rewards().groups()) {
            // The ranks of a group must start at 1 and have no gaps or overlaps. With 1 to 1, 2 to
            // 3 and 4 to 10, `next` goes from 1 to 2, 4 and 11. It continues from the row's own
            // end, so one wrong row doesn't make all later ones fail.
            int next = 1;
            for (const auto& player : group.players()) {
                EXPECT_EQ(player.ranks().from(), next) << tournament.id();
                next = player.ranks().to() + 1;
            }
        }
    }
    EXPECT_EQ(_content.loyaltyprogram().tiers_size(), 9);
    // The last milestone must lie beyond every tier, so reaching the highest tier still leaves a
    // milestone ahead.
    for (const auto& tier : _content.loyaltyprogram().tiers())
        EXPECT_LT(tier.lsp(), _content.loyaltyprogram().milestones().rbegin()->lsp()) << tier.displayname();
    EXPECT_FALSE(_content.clientconfig().loyaltyprogramfaq().questions().empty());
}

}  // namespace
}  // namespace practice
