// Measures a content catalogue that is as large as it may get within a few years: 30,000 collectibles, 8,000 packages,
// 6 MB.
#include <benchmark/benchmark.h>

#include <thread>

#include "content/gcMain.pb.h"
#include "framework/core/client.h"
#include "framework/core/feature_resolver.h"
#include "framework/net/feature_cache.h"
#include "framework/net/proto_serializer.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_parser.h"
#include "game/session/bingo_analytics.h"
#include "protocol/bundles/items.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "stage/system/preferences.h"

namespace Engine {
namespace {

// Builds the catalogue on the first call and keeps it, so all benchmarks in this file decode the
// same bytes.
const std::string& Bytes() {
    static const std::string bytes = [] {
        pellavo::GameContent content;
        // The game refuses a catalogue without rooms.
        content.add_c_continent_room()->set_id(1);
        // Counting starts at 1, so the ids run up to 30,000, and the last one can later prove that
        // the whole catalogue arrived.
        for (int i = 1; i <= 30'000; ++i) {
            auto& collectible = *content.add_c_collectible();
            collectible.set_id(i);
            collectible.set_name("A keepsake from an evening in the hall, number " + std::to_string(i));
            collectible.set_texture("collectibles/keepsake_" + std::to_string(i));
            // The group and the rank go from 1 to 5 and repeat: 4 gives 5, and 5 gives 1.
            collectible.set_rolling_group_id(i % 5 + 1);
            collectible.set_rank(i % 5 + 1);
            // Every thirtieth collectible opens a new collection: 1 opens collection 1, 31 opens
            // collection 2, and 29,971 opens the last one, 1000. The very first pass has to open
            // one, because the next line adds to the last collection and there must be one.
            if (i % 30 == 1) content.add_c_collection()->set_id(i / 30 + 1);
            content.mutable_c_collection()->rbegin()->add_collectible_ids(i);
        }
        for (int i = 1; i <= 8'000; ++i) {
            auto& package = *content.add_packages();
            package.set_id("package_of_the_house_" + std::to_string(i));
            package.set_hri("a_readable_name_for_package_" + std::to_string(i));
            *package.mutable_items() = pellavo::CreateItems();
            auto& container = *package.mutable_items()->mutable_container();
            container.mutable_currencies()->mutable_coins()->add_data()->set_amount(i * 1000);
            // Eight chests in each of the 8,000 packages make 64,000 small nested messages, which
            // the decoder has to create one by one.
            for (int chest = 0; chest < 8; ++chest) {
                auto& item = *container.mutable_artifacts()->mutable_chests()->add_data();
                item.set_id("chest_with_a_velvet_lining_" + std::to_string(chest));
                item.set_amount(1);
            }
        }
        return content.SerializeAsString();
    }();
    return bytes;
}

void DecodeCatalogue(benchmark::State& state) {
    for (auto _ : state) {
        pellavo::GameContent content;
        // The message is new in each pass, so the figure includes allocating and freeing all its
        // parts.
        benchmark::DoNotOptimize(content.ParseFromString(Bytes()));
    }
    state.counters["MB"] = static_cast<double>(Bytes().size()) / 1e6;
}
BENCHMARK(DecodeCatalogue)->Unit(benchmark::kMillisecond);

// Must take at most twice as long as decoding alone.
void DecodeAndModelCatalogue(benchmark::State& state) {
    // Decodes again in each pass, so the difference from DecodeCatalogue is the cost of building
    // the model.
    for (auto _ : state) {
        pellavo::GameContent content;
        content.ParseFromString(Bytes());
        benchmark::DoNotOptimize(GameContentParser::ParseGameContent(content, {}).Rooms.Size());
    }
}
BENCHMARK(DecodeAndModelCatalogue)->Unit(benchmark::kMillisecond);

// No frame may take more than 16 ms.
void LongestFrameWhileCatalogueLoads(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    stage::SetConsoleLog(false);
    // `drivenClocks` stays off, so background work runs on other threads as it does in the game
    // and does not count as time of the main thread.
    stage::Stage stage;
    // Stores the catalogue as if an earlier start had downloaded it. The stored version equals the
    // address passed to DownloadGameContent below, so no server is needed. Both have to be in
    // place before the feature is asked for the content.
    stage::WriteFile(stage::Get<stage::Folders>().Data() / "gameContent.bin", Bytes());
    stage::Get<stage::Preferences>().SetString("gameContentVersion", "http://house/content");

    Client client;
    auto& services = *client.GetServiceResolver();
    services.Inject<IProtoSerializer>(std::make_shared<ProtoSerializer>());
    services.Inject<FeatureCacheService>(std::make_shared<FeatureCacheService>());
    services.Inject<BingoAnalyticsService>(std::make_shared<BingoAnalyticsService>());
    // The features come after the services: the resolver is itself a service, and it gets the
    // content feature once all services are initialized.
    const auto features = services.Inject<FeatureResolver>(std::make_shared<FeatureResolver>());
    services.InitializeServices();
    const auto content = std::make_shared<GameContentFeature>();
    features->Inject(content);
    features->InitFeatures();

    double longest = 0;
    for (auto _ : state) {
        bool isLoaded = false;
        content->DownloadGameContent("http://house/content", [&](const auto&) { isLoaded = true; });
        // The callback arrives during one of these steps, so the loop has to keep running until
        // then.
        while (!isLoaded) {
            const auto begin = Clock::now();
            stage::Get<stage::Loop>().Step();
            // Only the step is measured. The sleep after it gives the background threads time to
            // work and does not count. The longest frame is kept across all passes, so a single
            // slow one shows in the result.
            longest = std::max(longest, std::chrono::duration<double, std::milli>(Clock::now() - begin).count());
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        // Looks for the collectible with the highest id. Without this check, a load that failed
        // quickly would look like a very good result.
        if (!content->GetGameContentModel().Collectibles.Find(30'000))
            state.SkipWithError("the catalogue was not loaded");
    }
    state.counters["longest_ms"] = longest;
}
BENCHMARK(LongestFrameWhileCatalogueLoads)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace Engine
