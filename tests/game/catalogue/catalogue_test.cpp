// How the rows of a catalogue become the game's content model.
#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

#include "content/gcMain.pb.h"
#include "game/catalogue/car.h"
#include "game/catalogue/car_avatar_cosmetics.h"
#include "game/catalogue/card_minigame.h"
#include "game/catalogue/chest.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_parser.h"
#include "game/catalogue/package.h"
#include "game/catalogue/room.h"
#include "game/catalogue/shop_pack.h"
#include "game/sagas/saga.h"
#include "protocol/cmdDataSagasFetch.pb.h"
#include "protocol/sharedCosmetics.pb.h"

namespace Engine {
namespace {

// Keeps the catalogue alive, because the model's records refer to it.
struct Content {
    // Fills the catalogue from protobuf text format, then parses the model from it. Malformed text
    // throws std::invalid_argument, which is not a std::runtime_error, so a typo in a test's text
    // can't be mistaken for a catalogue that the parser rejects.
    explicit Content(const std::string& text) {
        if (!google::protobuf::TextFormat::ParseFromString(text, &catalogue)) throw std::invalid_argument(text);
        // The parser takes the current time as an argument. Here it is 1000 ms after the epoch, so
        // an endsAt of 999 is over and one of 2000 is still to come.
        model = GameContentParser::ParseGameContent(catalogue, stage::UtcTime(std::chrono::milliseconds(1000)));
    }
    // Declared before the model so that it is destroyed after it.
    pellavo::GameContent catalogue;
    GameContentModel model;
};

// Lists the ids in the table's own order without sorting, so comparing the result also checks the
// order of the records.
template <class Table>
std::vector<int> Ids(const Table& records) {
    std::vector<int> ids;
    for (const auto* record : records) ids.push_back(record->Id);
    return ids;
}

TEST(CatalogueTest, RoomsAndCollectionsKeepCatalogueOrder) {
    const Content content(R"(
        c_collectible { id: 11 rolling_group_id: 1 } c_collectible { id: 12 rolling_group_id: 1 }
        c_collectible { id: 13 rolling_group_id: 1 } c_collectible { id: 21 rolling_group_id: 2 sendable: 2 }
        c_collection { id: 5 name: "old" collectible_ids: [21] }
        c_collection { id: 5 name: "new" collectible_ids: [11, 12, 21, 13]
            rolling_groups_completion_achievement_ids { key: "10" value: "3" }
            rolling_groups_completion_achievement_ids { key: "2" value: "4" } }
        c_continent { id: 2 continent_group_id: 11 collection_id: 5 } c_continent { id: 1 continent_group_id: 1 }
        c_continent_group { id: 1 }
        c_continent_room { id: 60000 continent_id: 1 } c_continent_room { id: 59999 continent_id: 2 }
        c_continent_room { id: 3 continent_id: 1 collection_id: 5 is_high_rollers_room: 1 shadowCollectibles: [99, 12] }
        rooms { id: 3 hri: "three" isHighRollersRoom: "Yes" maxClientVersion: "412" patternGroup: "g" }
        rooms { id: 59999 isHighRollersRoom: "yes" maxClientVersion: "12a" }
        patternGroups { id: "g" patterns: ["p", "missing", "p"] } patterns { id: "p" })");
    const GameContentModel& model = content.model;
    // Continent 2 names group 11 but is expected in group 1, ahead of continent 1 because its row
    // comes first.
    EXPECT_EQ(Ids(model.ContinentGroups.Find(1)->RoomGroups), (std::vector{2, 1}));
    // Row order again, not id order: 60000 stands before 3.
    EXPECT_EQ(Ids(model.Continents.Find(1)->Rooms), (std::vector{60000, 3}));

    // Room 3 is described by a row in each of two tables, and the record combines them: the high
    // roller flag comes from c_continent_room, the version and patterns from rooms.
    const GameContentRoom& room = *model.Rooms.Find(3);
    EXPECT_TRUE(room.IsHighRollersRoom) << "an invalid value must not replace the older one";
    EXPECT_EQ(room.MaxClientVersion, 412);
    // The group lists p, missing and p. The unknown pattern is dropped without an error, while the
    // repeated one counts twice.
    EXPECT_EQ(room.AdditionalPatterns.size(), 2u);
    // The unknown 99 is skipped here, whereas an unknown id in a collection's collectible_ids
    // rejects the whole catalogue.
    EXPECT_EQ(Ids(room.ShadowCollectibles), std::vector{12});
    EXPECT_FALSE(model.Rooms.Find(59999)->IsSagaRoom);
    // Text that is not entirely a number, such as "12a", gives 0 and not 12.
    EXPECT_EQ(model.Rooms.Find(59999)->MaxClientVersion, 0);
    EXPECT_TRUE(model.Rooms.Find(60000)->IsSagaRoom);
    EXPECT_EQ(model.Rooms.Find(60000)->Hri, "") << "this room has no row in the newer table";
    EXPECT_FALSE(model.Rooms.Find(4));

    // Both rows with id 5 stay in the list. Only the lookup by id has to choose between them.
    ASSERT_EQ(model.Collections.size(), 2u);
    const GameContentCollection& collection = *model.CollectionsById.Find(5);
    EXPECT_EQ(&collection, model.Collections[1]) << "the later row must win";
    EXPECT_EQ(collection.Room, &room);
    // The continent is the one whose own row names the collection. Room 3 names it too, but lies
    // in continent 1.
    EXPECT_EQ(collection.Continent, model.Continents.Find(2));
    EXPECT_EQ(collection.Collectibles.begin()->first, 1);
    // Collectibles are grouped by rolling group, so 21 of group 2 drops out from between 12 and
    // 13, and the others keep their order.
    EXPECT_EQ(Ids(*collection.Collectibles.Find(1)), (std::vector{11, 12, 13}));
    // Keys are ordered as numbers: as plain strings "10" would come before "2", and a protobuf map
    // promises no order at all.
    EXPECT_EQ(collection.RollingGroupsCompletionAchievementIds.begin()->first, "2");
    EXPECT_FALSE(model.Collectibles.Find(21)->IsExclusive);
}

TEST(CatalogueTest, PacksChestsAndCarsResolveTheirContents) {
    const Content content(R"(
        c_collectible { id: 1 rank: 3 } c_collectible { id: 2 rank: 2 }
        packages { id: "1" hri: "coins" } packages { id: "2" hri: "price" }
        shopPacks { id: "a" hri: "same" package: "gone" priceTag { playStore: "store.a" } }
        shopPacks { id: "b" hri: "same" package: "2" pricePackage: "2" }
        chests { hri: "old" version: 1 texture: "chest3" }
        chests { hri: "new" version: 2 asset { name: "chest4" } loot { min: 9 collectibles: 1 chance: true }
            loot { min: 1 collectibles: 2 } loot { min: 2 collectibles: 1 } loot { min: 5 collectibles: 1 } }
        carAddons { hri: "red" type: "global" shopPack: "same" } carAddons { hri: "blue" type: "Global" }
        carAvatars { hri: "first" slots { id: "skin" carAddons: ["blue"] } }
        carAvatars { hri: "second" slots { id: "wheels" } slots { id: "skin" carAddons: ["gone", "blue"] }
            slots { id: "flag" carAddons: ["red", "blue"] } }
        cardMinigames { id: "over" rooms: 1 recurrence { endsAt: 999 } }
        cardMinigames { id: "nowhere" recurrence { endsAt: 2000 } }
        cardMinigames { id: "race" rooms: 1 recurrence { endsAt: 2000 }
            stops { type: "milestone" progressRequired: 10 package: "1" }
            stops { type: "tierEnd" progressRequired: 20 package: "1" bonusPackage: "2" }
            stops { type: "milestone" progressRequired: 30 package: "1" }
            stops { type: "courseEnd" progressRequired: 40 package: "1" }
            stops { type: "TierEnd" progressRequired: 50 package: "1" } })");
    const GameContentModel& model = content.model;
    const GameContentShopPack& forMoney = *model.ShopPacks.Find("a");
    EXPECT_TRUE(forMoney.IsRealMoney());
    EXPECT_EQ(forMoney.Package, model.PackagesByHri.Find("coins"))
        << "a pack without a package of its own must use the first one";
    EXPECT_EQ(forMoney.GetPricePointForProvider(PurchaseProvider::google), "store.a");
    EXPECT_EQ(forMoney.GetPricePointForProvider(PurchaseProvider::virtualCurrency), "");
    // Packs a and b share the name "same". Pack b has a price package, so it is paid for with game
    // items and not with money.
    EXPECT_FALSE(model.ShopPacksByHri.Find("same")->IsRealMoney()) << "the later row must win";

    // A version 1 chest is left out quietly, even though it has no asset. For version 2 a missing
    // asset is an error.
    EXPECT_FALSE(model.ChestsByHri.Find("old"));
    const GameContentChest& chest = *model.ChestsByHri.Find("new");
    EXPECT_EQ(chest.SubType, ChestSubType::Legendary);
    // Collectible 1 has the highest rank, 3, and its loot has minimums 9, 2 and 5. The 9 is only a
    // chance and doesn't count, and of the other two the result is 2, not their sum of 7.
    EXPECT_EQ(std::pair(chest.MaxLootRank, chest.MinimumAmountOfMaxLootRank), std::pair(3, 2));

    const GameContentCarAvatar& car = *model.CarAvatars.Find("second");
    EXPECT_EQ(car.GetSlot("skin")->Index, 1);
    // The slots are wheels, skin and flag, yet skin and flag both have index 1. An index is thus
    // neither the position in the row nor unique within a car.
    EXPECT_EQ(car.GetSlot("flag")->Index, 1);
    EXPECT_EQ(car.GetAttachmentSlots(), std::vector{car.GetSlot("wheels")})
        << "flags don't count as attachments, since they fit every car";
    // The skin slot lists "gone" first. Since no such addon exists, the next one becomes the
    // default.
    EXPECT_EQ(car.DefaultSkin(), model.CarAddons.Find("blue"));
    // Both cars list blue as a skin, and the later car becomes its parent.
    EXPECT_EQ(car.DefaultSkin()->ParentCarAvatar, &car);

    // "over" ended at 999, before the current time, and "nowhere" has no rooms. Both are skipped
    // without an error, so only "race" remains.
    EXPECT_EQ(model.CardMinigames.Size(), 1u);
    const auto& courses = model.CardMinigames.Find("race")->Courses;
    ASSERT_EQ(courses.size(), 1u);
    // The stop at 20 closes the first tier, and the courseEnd at 40 closes the second tier
    // together with the course. The stop at 50 adds neither a tier nor a course.
    ASSERT_EQ(courses[0].Tiers.size(), 2u);
    // Progress is measured within the tier, which runs from 20 to 40, so the milestone at 30 gives
    // (30 - 20) / (40 - 20) = 0.5.
    EXPECT_FLOAT_EQ(courses[0].Tiers[1].FirstMilestone().NormalizedProgressRequired, 0.5f);
    // The stop that ends a tier is also its last milestone, and carries the bonus.
    EXPECT_TRUE(courses[0].Tiers[0].LastMilestone().BonusPackage);
}

TEST(CatalogueTest, CarsKeepTheOrderOfTheirParts) {
    const Content content(R"(
        carAddons { hri: "red" } carAddons { hri: "blue" } carAddons { hri: "laurel" isTrophy: true }
        carAvatars { hri: "tin" slots { id: "skin" carAddons: "red" } })");
    const auto addon = [&](const char* hri) { return content.model.CarAddons.Find(hri); };
    // The new cosmetics already wear the avatar's default skin, which is why skin leads the first
    // hash.
    CarAvatarCosmetics car = content.model.CarAvatars.Find("tin")->GenerateCarAvatarCosmetics();
    car.SetAddon("flag", addon("blue"));
    car.SetAddon("wheels", addon("red"));
    // The hash joins slot id and addon name for each part in the order they were added, so the
    // same parts in another order give another hash.
    EXPECT_EQ(car.GenerateHash(), "skinredflagbluewheelsred");
    // Taking a part off leaves its place free, and the others don't move up. The hash leaves the
    // gap out. Replacing the flag afterwards keeps the flag's place.
    car.SetAddon("skin", nullptr);
    car.SetAddon("flag", addon("laurel"));
    EXPECT_TRUE(car.IsTrophy());
    EXPECT_EQ(car.GenerateHash(), "flaglaurelwheelsred");
    car.SetAddon("particles", addon("blue"));
    EXPECT_EQ(car.GenerateHash(), "particlesblueflaglaurelwheelsred") << "the new part must take the free place";
    // The message sent to others keeps the same order as the hash.
    EXPECT_EQ(car.ToSharedCosmetics().slots(0).id(), "particles");
}

TEST(CatalogueTest, SagaLevelsUseTheCurrentRoom) {
    const Content content("c_continent_room { id: 60001 } c_continent_room { id: 60002 } c_collection { id: 7 }");
    pellavo::SagasFetchResponse::Saga message;
    google::protobuf::TextFormat::ParseFromString(
        R"(tracks { collectionId: 7 stories { name: "empty" } stories { name: "told" levels { rollingGroupId: 2 } } })",
        &message);
    const GameContentSaga saga(message, content.model);
    // Tracks holds pointers, so the track can be changed although the saga is const.
    GameContentSagaTrack& track = *saga.Tracks[0];
    EXPECT_EQ(track.Collection, content.model.CollectionsById.Find(7));
    // The story without levels is dropped, which moves "told" to index 0.
    ASSERT_EQ(track.Stories.size(), 1u);
    EXPECT_FALSE(track.Stories[0].Levels[0].Room());
    // The first two rooms exist and replace one another; 1 is unknown and changes nothing.
    for (const int room : {60001, 60002, 1}) track.SetCurrentRoom(room);
    EXPECT_EQ(Ids(track.Rooms), std::vector{60002}) << "an unknown room must not replace the current one";
    // The same level had no room above. It looks up the track's room when asked, so a later change
    // of room reaches it without rebuilding the saga.
    EXPECT_EQ(track.Stories[0].Levels[0].Room(), track.Room);
}

TEST(CatalogueTest, ContradictoryCatalogueIsRejected) {
    // Each text breaks one rule, and the message must name the table, and for a broken reference
    // also the column. The map is keyed by text, so two cases can't share one, and they run in
    // sorted order.
    for (const auto& [text, problem] : std::map<std::string, std::string>{
             {"c_continent_room { id: 1 } c_continent_room { id: 1 }", "c_continent_room: 1 is there twice"},
             {R"(timeRanges { id: "May" } timeRanges { id: "May" })", "timeRanges: May is there twice"},
             {"c_collection { collectible_ids: 7 }", "c_collection.collectible_ids: there is no 7"},
             {"c_continent_room { pregame_products: 3 }", "c_continent_room.pregame_products: there is no 3"},
             {R"(packages { id: "1" } shopPacks { pricePackage: "2" })", "shopPacks.pricePackage: there is no 2"},
             {R"(shopPacks { package: "2" })", "shopPacks: there are no packages to sell"},
             {R"(chests { hri: "oak" version: 2 })", "chests: oak has no asset"},
             {R"(cardMinigames { id: "race" rooms: 1 })", "cardMinigames: race has no recurrence"}}) {
        SCOPED_TRACE(text);
        try {
            Content content(text);
            // Reached only if the parser didn't throw. ADD_FAILURE records the failure and lets
            // the remaining cases run.
            ADD_FAILURE() << "the contradictory catalogue was accepted";
        } catch (const std::runtime_error& error) {
            EXPECT_EQ(error.what(), problem);
        }
    }
    // An empty catalogue contradicts nothing, so no table is required.
    EXPECT_TRUE(Content("").model.Rooms.IsEmpty());
}

}  // namespace
}  // namespace Engine
