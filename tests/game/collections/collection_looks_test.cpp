// Checks that every kind of collection fits on all screens when it is half complete. Also checks an empty one and some
// complete ones. With PICTURES=1, saves screenshots in build/pictures.
#include "game/catalogue/collection.h"
#include "game/collections/collection_feature.h"
#include "tests/game/collections/sample_collections.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

TEST(CollectionLooksTest, AllCollectionTypesFitAllScreens) {
    Game game;
    game.EnterLobby(1);
    InstallSampleCollections(*Game::GetFeature<GameContentFeature>());
    const auto collections = Game::GetFeature<CollectionFeature>();
    const auto look = [&](const SampleCollection& sample, SampleHoldings holdings, bool isMine) {
        const GameContentCollection& collection = *collections->TryGetCollection(sample.Id);
        collections->ShowCollectionPopup(collection, HoldingsOf(collection, holdings), isMine);
        game.WaitFor(collection.Name);
        game.Pass(1);
        const std::string name = "kind-" + std::to_string(sample.Id) + "-" + stage::EnumName(holdings);
        game.CheckScreen(isMine ? name : name + "-guest");
        if (sample.Things > 0) {
            EXPECT_EQ(CompareWithScreen({{"Paper/Tiers/Object", ""},
                          {"Paper/Rule", "With four of the same, trade three for the next."}}),
                "")
                << "there is only one set";
        }
        // The third set isn't open yet.
        if (sample.Kind == CollectionDisplayType::Balls) {
            EXPECT_EQ(CompareWithScreen({{"Disc/Idle", "B1|I2"}}), "");
        }
        game.Press("Close");
        game.Pass(0.5);
    };
    for (const SampleCollection& sample : SampleCollections) look(sample, SampleHoldings::Half, true);
    look(SampleCollections[0], SampleHoldings::Nothing, true);
    look(SampleCollections[0], SampleHoldings::Half, false);
    for (const int id : {2, 7}) look(SampleCollections[id], SampleHoldings::Everything, false);
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

TEST(CollectionLooksTest, TermsOfTradesFitOnTheirButton) {
    Game game;
    game.EnterLobby(1);
    const auto collections = Game::GetFeature<CollectionFeature>();
    // A souvenir that can be traded, and the last piece of a jigsaw, which can't.
    for (const auto& [collection, souvenir, place, terms] :
        {std::tuple(101, 101203, "TradeAll/Ratio", "keep one, trade three for the next on the shelf"),
            {201, 201204, "Closed/Needed", "needs four of another"}}) {
        CollectibleDictionary held;
        held.Set(souvenir, 4);
        collections->ShowCollectionPopup(*collections->TryGetCollection(collection), held, true);
        game.WaitFor("Set 2");
        game.Pass(0.5);
        game.Press("Set 2");
        game.Pass(1);
        EXPECT_EQ(CompareWithScreen({{place, terms}}), "");
        game.CheckScreen("terms-" + std::to_string(collection));
        game.Press("Close");
        game.Pass(0.5);
    }
}

}  // namespace
}  // namespace Engine
