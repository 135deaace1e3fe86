// Tests that one, three and eight rewards fit into their view, with the icons on any side of the amounts.
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/rows/package_view.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/assets/template.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// Shows the first one, three and eight of these rewards in three views of one dialog, and measures
// whether each row stays inside its view. This is repeated for the four places that an icon can
// have beside its amount, with a new dialog each time. The inventory fills the views, the game
// runs for a second, and then the rows are measured and the screen is checked.
constexpr struct {
    ItemType type;
    std::int64_t amount;
    const char* id;
} EightKinds[] = {{ItemType::Coins, 1'234'567, ""}, {ItemType::BingoCredits, 40, ""}, {ItemType::Gems, 6, ""},
    {ItemType::PowerUp, 3, "1"}, {ItemType::Chest, 2, "golden"}, {ItemType::CarAvatar, 1, "tin_runabout"},
    {ItemType::Voucher, 1999, ""}, {ItemType::Collectible, 1, "101203"}};

TEST(RewardLooksTest, RewardsFitWithIconsOnEachSide) {
    Game game;
    game.EnterLobby();
    game.Pass(1);
    for (const char* const side : {"left", "right", "top", "bottom"}) {
        // This fragment follows a comma in the template and ends without one, so the same text can
        // be put into all three views.
        const std::string settings =
            R"("PackageView": { "_configuration": { "iconPlacement": ")" + std::string(side) + "\" } }";
        const auto screen = stage::ParseTemplate(
            R"({ "rect": "stretch", "Canvas": {}, "CanvasExtension": { "_settings": { "SortingOrder": 200 } }, "children": [
                { "rect": "stretch", "Image": { "_sprite": "theme:backdrop" } },
                { "rect": { "size": [1500, 900] }, "Image": { "_sprite": "theme:dialog", "_type": "Sliced" }, "ColumnLayout": { "_spacing": 24, "_padding": { "Left": 48, "Right": 48 }, "_childAlignment": "MiddleCenter", "_controlsChildWidth": true, "_controlsChildHeight": true, "_expandsChildWidth": true }, "children": [
                    { "name": "One", "template": "plain/PackageView", )" +
                settings + R"( },
                    { "name": "Three", "template": "plain/PackageView", )" +
                settings + R"( },
                    { "name": "Eight", "template": "plain/PackageView", )" +
                settings + " }] }] }",
            "Rewards");
        stage::Object& rewards = screen->Instantiate();
        for (const auto& [name, count] : {std::pair{"One", 1}, {"Three", 3}, {"Eight", 8}}) {
            pellavo::Items items;
            for (int i = 0; i < count; ++i) AddEntry(items, EightKinds[i].type, EightKinds[i].amount, EightKinds[i].id);
            const auto view = rewards.Descendant(name)->Find<PackageView>();
            Game::GetService<InventoryBingoService>()->Display(items, *view);
            game.Pass(1);
            // Stop here if rows are missing: the loop below would pass without a single check if
            // there were none.
            ASSERT_EQ(view->Pairs().size(), static_cast<std::size_t>(count));
            const stage::Rect place = view->GetRect()->LocalRect();
            for (const auto& pair : view->Pairs()) {
                const stage::Vector3 middle = pair->GetTransform().LocalPosition();
                // Positions are measured from the middle, so half of the row's width is added. A
                // row of width 200 at x = -250 reaches 350 to the left, and needs a view at least
                // 700 wide.
                EXPECT_LE(std::abs(middle.x) + pair->GetRect()->Width() / 2, place.width / 2) << side << " " << name;
                EXPECT_LE(std::abs(middle.y) + pair->GetRect()->Height() / 2, place.height / 2) << side << " " << name;
            }
        }
        game.CheckScreen("rewards-" + std::string(side));
        // Remove the dialog before the next side is built, or the next picture would have both
        // dialogs on top of each other.
        rewards.Destroy();
        game.Pass(0.1);
    }
}

}  // namespace
}  // namespace Engine
