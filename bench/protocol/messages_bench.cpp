// Decodes the content catalogue, for which the player has to wait before the lobby opens, and adds up bundles of items,
// which the game does for each reward.
#include <benchmark/benchmark.h>

#include "content/gcMain.pb.h"
#include "protocol/bundles/items.h"

namespace {

using pellavo::GameContent;
using pellavo::Items;

// Hri("room", 7) returns "room_of_the_northern_lights_7".
std::string Hri(const char* kind, int i) { return std::string(kind) + "_of_the_northern_lights_" + std::to_string(i); }

// Returns two currencies and three lists with `kinds` entries each. Reward(2) puts the ids 10000
// and 10001, with the amounts 1 and 2, into each list, which makes six artifacts.
Items Reward(int kinds) {
    Items items = pellavo::CreateItems();
    auto& currencies = *items.mutable_container()->mutable_currencies();
    currencies.mutable_coins()->add_data()->set_amount(25'000);
    currencies.mutable_bingocredits()->add_data()->set_amount(40);
    auto& artifacts = *items.mutable_container()->mutable_artifacts();
    for (int i = 0; i < kinds; ++i) {
        for (auto* list :
            {artifacts.mutable_collectibles(), artifacts.mutable_chests(), artifacts.mutable_powerups()}) {
            auto& item = *list->add_data();
            item.set_id(std::to_string(10'000 + i));
            item.set_amount(i + 1);
        }
    }
    return items;
}

// Builds the same content each time, so that results of different runs can be compared. The ids
// refer to each other as described below, so a change to one count may need a change to another.
GameContent Catalogue() {
    GameContent content;
    for (int i = 0; i < 100; ++i) {
        auto& place = *content.add_c_continent_room();
        place.set_id(i);
        // Eight rooms share a continent: rooms 0 to 7 are on continent 0, and the last four, 96 to
        // 99, on continent 12.
        place.set_continent_id(i / 8);
        place.set_name(Hri("room", i));
        place.set_collection_id(i);
        place.set_card_price_currency_id(1);
        place.set_unlock_level_id(i / 2);
        place.set_card_texture(Hri("card", i));
        auto& room = *content.add_rooms();
        room.set_id(i);
        room.set_hri(Hri("room", i));
        room.set_asset(Hri("asset", i));
        room.set_patterngroup(Hri("patterns", i % 10));
        room.set_intermissioninms(30'000);
        room.set_delaybetweenballsinms(3'500);
        auto& collection = *content.add_c_collection();
        collection.set_id(i);
        collection.set_name(Hri("collection", i));
        // Collection i gets the ids from 20 * i to 20 * i + 19. The 100 collections thus cover 0
        // to 1999, exactly the collectibles created below, each of them once.
        for (int k = 0; k < 20; ++k) collection.add_collectible_ids(i * 20 + k);
    }
    for (int i = 0; i < 2'000; ++i) {
        auto& collectible = *content.add_c_collectible();
        collectible.set_id(i);
        collectible.set_name(Hri("collectible", i));
        collectible.set_texture(Hri("texture", i));
        collectible.set_rank(i % 5);
        // Ranks run from 0 to 4, but group ids from 1 to 4.
        collectible.set_rolling_group_id(i % 4 + 1);
    }
    for (int i = 0; i < 1'000; ++i) {
        auto& package = *content.add_packages();
        package.set_id(std::to_string(i));
        package.set_hri(Hri("package", i));
        *package.mutable_items() = Reward(2);
    }
    for (int i = 0; i < 300; ++i) {
        auto& pack = *content.add_shoppacks();
        pack.set_id(std::to_string(i));
        pack.set_hri(Hri("pack", i));
        // There are fewer packs than packages, so the package with the same number exists for each
        // pack.
        pack.set_package(std::to_string(i));
        pack.mutable_pricetag()->set_playstore(Hri("store", i));
        pack.mutable_pricetag()->set_priceincents(499);
    }
    return content;
}

// The catalogue is built and encoded once, outside the measured loop. Each round decodes into a
// new message, so the time includes allocating and freeing all its parts, which a reused message
// would partly avoid.
void DecodeCatalogue(benchmark::State& state) {
    const std::string bytes = Catalogue().SerializeAsString();
    for (auto _ : state) {
        GameContent content;
        // ParseFromString returns false for malformed bytes. Without the check, a decoder that
        // gives up early would look fast.
        if (!content.ParseFromString(bytes)) state.SkipWithError("the catalogue does not decode");
        benchmark::DoNotOptimize(content);
    }
    // Takes the total over all iterations, from which the library derives the throughput.
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * bytes.size()));
    state.SetLabel(std::to_string(bytes.size() / 1024) + " KiB");
}
BENCHMARK(DecodeCatalogue)->Unit(benchmark::kMillisecond);

void AddAndSubtractBundles(benchmark::State& state) {
    // The argument is the number of kinds per list, so 3 means 9 artifacts and 300 means 900.
    const Items reward = Reward(static_cast<int>(state.range(0)));
    Items balance = reward;
    for (auto _ : state) {
        balance = balance + reward;
        // Takes away what was just added, so that the balance doesn't grow with the number of
        // rounds and each round has the same work.
        balance = balance - reward;
    }
    benchmark::DoNotOptimize(balance);
}
BENCHMARK(AddAndSubtractBundles)->Arg(3)->Arg(300)->Unit(benchmark::kMicrosecond);

// Merges equal items in a large inventory, as the game does before it shows them.
void AggregateCollectibles(benchmark::State& state) {
    const Items inventory = Reward(2'000);
    for (auto _ : state) {
        // Aggregate changes what it gets, so each round needs a fresh copy of the inventory. The
        // time for copying is part of the result.
        Items merged = inventory;
        Aggregate(*merged.mutable_container()->mutable_artifacts());
        benchmark::DoNotOptimize(merged);
    }
}
BENCHMARK(AggregateCollectibles)->Unit(benchmark::kMicrosecond);

}  // namespace
