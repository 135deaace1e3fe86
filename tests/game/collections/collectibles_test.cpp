// Tests how the game counts the player's collectibles, and the progress towards complete collections.
#include "content/gcMain.pb.h"
#include "framework/core/feature_resolver.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/collections/collectible_item_feature.h"
#include "game/session/login_feature.h"
#include "tests/game/inventory/wallet_fixture.h"

namespace Engine {
namespace {

constexpr auto Collectible = ItemType::Collectible;

class CollectiblesTest : public WalletTest {
protected:
    CollectiblesTest() { _features->Add<LoginFeature>(); }

    // Room 1 has a collection with three tiers: collectibles 11 and 12, then 21 and 22, then 31. Collection 2 belongs
    // to no room.
    void InstallContent(int tierLimit) {
        pellavo::GameContent content;
        for (const int id : {11, 12, 21, 22, 31, 61}) {
            auto& collectible = *content.add_c_collectible();
            collectible.set_id(id);
            // The tens digit is the tier: 11 and 12 go to group 1, 21 and 22 to group 2, 31 to
            // group 3.
            collectible.set_rolling_group_id(id / 10);
        }
        auto& collection = *content.add_c_collection();
        collection.set_id(1);
        for (const int id : {11, 12, 21, 22, 31}) collection.add_collectible_ids(id);
        auto& homeless = *content.add_c_collection();
        homeless.set_id(2);
        homeless.add_collectible_ids(61);
        auto& room = *content.add_c_continent_room();
        room.set_id(1);
        room.set_continent_id(1);
        room.set_collection_id(1);
        room.set_is_active(1);
        // The room is described in two messages with the same id. This one adds the number of open
        // tiers. The cases below show that 0 sets no limit: all five collectibles count, while a
        // limit of 1 leaves two.
        auto& newer = *content.add_rooms();
        newer.set_id(1);
        newer.set_rollinggrouplimit(tierLimit);
        content.add_c_continent()->set_id(1);
        _features->Resolve<GameContentFeature>()->Install(content);
    }

    // This is resolved after the constructor of WalletTest has run, but before the constructor's
    // body above adds LoginFeature.
    std::shared_ptr<CollectibleItemFeature> _collectibles = _features->Resolve<CollectibleItemFeature>();
};

TEST_F(CollectiblesTest, CurrentTierIsFirstIncompleteOrLastOpen) {
    struct Case {
        const char* what;
        std::vector<const char*> held;
        int limit, tier, achieved, total;
        // The progress of the whole continent. x is the number of collectibles that the player has, y is the number
        // that can be collected.
        stage::Vector2 tour;
    };
    const Case cases[] = {
        {"nothing yet", {}, 0, 1, 0, 2, {0, 5}},
        {"later tiers don't count before the first is complete", {"11", "21", "22"}, 0, 1, 1, 2, {3, 5}},
        {"the second", {"11", "12", "21"}, 0, 2, 1, 2, {3, 5}},
        {"locked tiers don't count", {"11", "12", "21"}, 1, 1, 2, 2, {2, 2}},
        {"all there is", {"11", "12", "21", "22", "31"}, 0, 3, 1, 1, {5, 5}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        InstallContent(c.limit);
        // Without this, the collectibles of the previous case would be added to those of this one.
        _inventory->Reset();
        for (const char* id : c.held) _inventory->Deposit(Bundle({{Collectible, 1, id}}));
        const CollectionTier tier = _collectibles->GetCurrentTier(1);
        EXPECT_EQ(tier.Tier, c.tier);
        EXPECT_EQ(tier.Achieved, c.achieved);
        EXPECT_EQ(tier.Total, c.total);
        EXPECT_EQ(_collectibles->CalculateContinentProgress(1), c.tour);
        // With one open tier, two of two make the continent complete, although the player also
        // holds 21 and the collection has five collectibles.
        EXPECT_EQ(_collectibles->IsContinentComplete(1), c.tour.x == c.tour.y);
    }
    // The content of the last case is still installed. Collectible 61 has a collection even though
    // no room uses it, and 62 doesn't exist.
    EXPECT_EQ(_collectibles->TryGetCollectibleCollection(61)->Id, 2);
    EXPECT_FALSE(_collectibles->TryGetCollectibleCollection(62));
    EXPECT_EQ(_collectibles->GetCurrentTier(99).Total, 0) << "an unknown collection has no tiers";
}

TEST_F(CollectiblesTest, CountsAreNeverNegativeAndOneCopyStays) {
    // Two entries for the same collectible add up, 2 + 1 = 3. The third entry has no number as its
    // id and isn't counted.
    _inventory->SetData(Bundle({{Collectible, 2, "12"}, {Collectible, 1, "12"}, {Collectible, 5, "an apple"}}));
    EXPECT_EQ(Held(Collectible), 3);
    // Of three copies, two may be withdrawn but not the third.
    EXPECT_FALSE(_inventory->CanWithdraw(Bundle({{Collectible, -3, "12"}})));
    EXPECT_TRUE(_inventory->CanWithdraw(Bundle({{Collectible, -2, "12"}})));
    int told = 0;
    const auto listening = _collectibles->OnCollectibleAdded.Subscribe([&](int id) { told = id; });
    // Deposit doesn't keep the last copy as CanWithdraw does. Taking 5 from 3 stops at 0 instead
    // of -2, and the listeners are told the id although the amount is negative.
    _inventory->Deposit(Bundle({{Collectible, -5, "12"}}));
    EXPECT_EQ(Held(Collectible), 0);
    EXPECT_EQ(told, 12);
}

}  // namespace
}  // namespace Engine
