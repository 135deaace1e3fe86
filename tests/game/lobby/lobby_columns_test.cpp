// Tests the tiles to the left and right of the rooms' postcards in the lobby. Nothing may overlap, whatever the size of
// the screen.
#include <filesystem>

#include "game/lobby/lobby_tile.h"
#include "game/session/server_time_service.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "stage/system/files.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// GoogleTest builds a new fixture for each test, so each one starts with its own game in the lobby
// and without the tiles that other tests have added.
class LobbyColumnsTest : public testing::Test {
protected:
    LobbyColumnsTest() { _game.EnterLobby(1.5); }

    // Searches the whole scene and keeps the first match that is visible in the hierarchy, so a
    // hidden object with the same name is passed over. It throws if there is none, which fails the
    // test at once, so callers need no check for null.
    static stage::Object& FindObject(const std::string& name) {
        stage::Object* found = nullptr;
        stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
            if (!found && object.Name() == name && object.IsActiveInHierarchy()) found = &object;
        });
        if (!found) throw std::runtime_error("there is no " + name);
        return *found;
    }
    // Adds a tile, as a feature would.
    static LobbyTile& AddTile(const char* column, const std::string& name) {
        const auto look = stage::Get<stage::Assets>().Load<stage::Template>("lobby/Tile");
        stage::Object& tile = look->Instantiate(&FindObject(column));
        // The name must be unique among the visible objects, because FindObject returns the first
        // match.
        tile.SetName(name);
        return *tile.Find<LobbyTile>();
    }
    // The comparisons are strict, so rectangles that only touch don't overlap. For example, with x
    // from 0 to 100 and from 100 to 200, the test 100 < 100 is false.
    static bool Overlap(const stage::Rect& one, const stage::Rect& other) {
        return one.x < other.x + other.width && other.x < one.x + one.width && one.y < other.y + other.height &&
               other.y < one.y + one.height;
    }
    // Checks that no two buttons or tiles overlap.
    void ExpectNoOverlap(int left, int right) const {
        std::vector<std::string> names = {"Play", "LeftArrow", "RightArrow", "Shop", "WorldTour", "MyCar"};
        // The names must match those that the test gave to its tiles, counted from 0 on each side.
        // With left = 2, these are Left0 and Left1.
        for (int i = 0; i < left; ++i) names.push_back("Left" + std::to_string(i));
        for (int i = 0; i < right; ++i) names.push_back("Right" + std::to_string(i));
        // Since j stays below i, each pair is compared once and nothing is compared with itself.
        // Six buttons and one tile make 21 pairs.
        for (std::size_t i = 0; i < names.size(); ++i)
            for (std::size_t j = 0; j < i; ++j)
                EXPECT_FALSE(Overlap(BoundsOf(names[i]), BoundsOf(names[j]))) << names[i] << " and " << names[j];
    }
    static stage::Rect BoundsOf(const std::string& name) {
        // World corners make objects with different parents comparable. Positions relative to the
        // parents would not be.
        const auto corners = FindObject(name).GetRect()->WorldCorners();
        return stage::Rect::Around(corners);
    }

    Game _game;
};

// Three shapes of screen, each in landscape and portrait.
constexpr struct {
    int width, height;
} Screens[] = {{2400, 1080}, {1080, 2400}, {2048, 1536}, {1536, 2048}, {1920, 1080}, {1080, 1920}};

TEST_F(LobbyColumnsTest, TilesNeverOverlapOnAnyScreen) {
    int left = 0, right = 0;
    // The numbers are additions, not totals. The columns grow to 1 and 0, 3 and 1, 4 and 1, 5 and
    // 2, and at last 6 and 4 tiles, and every step is checked on every screen.
    for (const auto& [moreLeft, moreRight] : {std::pair(1, 0), {2, 1}, {1, 0}, {1, 1}, {1, 2}}) {
        for (int i = 0; i < moreLeft; ++i) AddTile("LeftColumn", "Left" + std::to_string(left++)).SetPlate("7 of 10");
        for (int i = 0; i < moreRight; ++i) AddTile("RightColumn", "Right" + std::to_string(right++)).SetPlate("3d 4h");
        const std::string count = std::to_string(left) + "-and-" + std::to_string(right);
        SCOPED_TRACE(count);
        _game.CheckScreen("lobby-tiles-" + count);
        for (const auto& screen : Screens) {
            SCOPED_TRACE(std::to_string(screen.width) + " wide");
            stage::Get<stage::Surface>().Resize(screen.width, screen.height);
            // The layout needs time to follow the new size before the bounds are measured.
            _game.Pass(0.1);
            ExpectNoOverlap(left, right);
        }
    }
}

// The arrows must be beside the rooms, and not cover their locks.
TEST_F(LobbyColumnsTest, BarArrowsDoNotCoverRooms) {
    _game.Press("NewRooms");
    for (const auto& screen : Screens) {
        SCOPED_TRACE(std::to_string(screen.width) + " wide");
        stage::Get<stage::Surface>().Resize(screen.width, screen.height);
        _game.Pass(1);
        for (const std::string arrow : {"Next", "Back"}) {
            for (const char* const other : {"Strip", "CloseCategory"})
                EXPECT_FALSE(Overlap(BoundsOf(arrow), BoundsOf(other))) << arrow << " and " << other;
            // The press comes after the measurement, so Next is measured before the strip has been
            // moved on this screen, and Back after Next has been pressed.
            _game.Press(arrow);
            _game.Pass(0.5);
        }
    }
}

TEST_F(LobbyColumnsTest, OnlyMostImportantTileIsHighlighted) {
    LobbyTile& keys = AddTile("RightColumn", "Keys");
    LobbyTile& daily = AddTile("LeftColumn", "Daily");
    LobbyTile& box = AddTile("LeftColumn", "Box");
    // Joins the names of all highlighted tiles, so a second highlighted tile would change the text
    // and fail the comparison. The space after a name is part of the expected text, as in "keys ".
    const auto heard = [&] {
        _game.Pass(0.1);
        return std::string(keys.IsHighlighted() ? "keys " : "") + (daily.IsHighlighted() ? "daily " : "") +
               (box.IsHighlighted() ? "box" : "");
    };
    EXPECT_EQ(heard(), "");
    keys.RequestAttention(AttentionReason::Keys);
    EXPECT_EQ(heard(), "keys ");
    // The piggy bank asks before the daily claim, yet the daily claim wins, so the reason decides
    // and not the order of the requests.
    box.RequestAttention(AttentionReason::FullPiggyBank);
    daily.RequestAttention(AttentionReason::DailyClaim);
    EXPECT_EQ(heard(), "daily ");
    // Hiding a tile must pass the highlight on, although the tile's request was never cancelled.
    // The box is next, and the keys follow when the box cancels.
    daily.SetShown(false);
    EXPECT_EQ(heard(), "box");
    box.CancelAttention();
    EXPECT_EQ(heard(), "keys ");
    stage::Object& column = FindObject("RightColumn");
    for (std::size_t i = 0; i < column.ChildCount(); ++i) column.Child(i)->Hide();
    _game.Pass(0.1);
    EXPECT_FALSE(column.Find<stage::Image>()->IsEnabled()) << "an empty column needs no plate";
}

TEST_F(LobbyColumnsTest, TileCountdownEndsOnceAtServerTime) {
    LobbyTile& tile = AddTile("RightColumn", "Sale");
    // Gives the moment that lies this far from the server's present time, in milliseconds since
    // the epoch. A negative duration gives a moment in the past.
    const auto in = [](stage::Ticks time) {
        const stage::Ticks now = Game::GetService<ServerTimeService>()->GetUtcTime().time_since_epoch();
        return std::chrono::duration_cast<std::chrono::milliseconds>(now + time).count();
    };
    // Kept from the start, because the later checks read the plate while its object is inactive.
    const stage::Ref<stage::Image> plate = tile.Time()->Find<stage::Image>();
    int ends = 0;
    // The second call replaces this countdown of 61 minutes with one that ended five seconds ago.
    // If both called back, or the past one were ignored, `ends` would not be 1.
    tile.CountDownTo(in(std::chrono::minutes(61)), [&] { ++ends; });
    tile.CountDownTo(in(std::chrono::seconds(-5)), [&] { ++ends; });
    EXPECT_EQ(ends, 0) << "the callback must not run inside CountDownTo";
    _game.Pass(3);
    EXPECT_EQ(ends, 1) << "only the latest countdown must call back, even if its time has passed";
    EXPECT_FALSE(plate->GetObject().IsActive());
    // Zero stands for no countdown, so the plate must stay hidden.
    tile.CountDownTo(0);
    EXPECT_FALSE(plate->GetObject().IsActive());
    tile.SetPlate("7 of 10");
    EXPECT_TRUE(_game.Shows("7 of 10"));
    tile.SetShown(false);
    LobbyTile& bank = *FindObject("PiggyBank").Find<LobbyTile>();
    // The text is set after the countdown has begun, and the wait is longer than a second, so a
    // countdown that still wrote its remaining time would have replaced the text by then.
    bank.CountDownTo(in(std::chrono::minutes(61)));
    bank.SetPlate("8 of 10");
    _game.Pass(1.5);
    EXPECT_TRUE(_game.Shows("8 of 10")) << "the countdown must not replace the text";
}

// Tests the complete example from tests/game/showroom_prizes.cpp: a line in the lobby's template, a popup, and three
// prizes.
TEST(LobbyTileTest, TileOpensPopupWithClaimablePrizes) {
    namespace fs = std::filesystem;
    // The process number keeps test runs that happen at the same time apart. The test works on a
    // copy because it edits the lobby's template.
    const fs::path assets = fs::temp_directory_path() / ("pellavo-tile-" + std::to_string(::getpid()));
    fs::copy("assets", assets, fs::copy_options::recursive);
    const fs::path lobby = assets / "lobby/LobbyView.json";
    std::string text = stage::ReadFile(lobby).value();
    const std::string place = R"({ "name": "ChangeJar", "template": "offers/JarTile" })";
    // Without this, a changed template would make `replace` throw for a position that doesn't
    // exist, which says less about the cause.
    ASSERT_NE(text.find(place), text.npos);
    text.replace(text.find(place), place.size(), R"({ "name": "Jar", "template": "showroom/PrizesTile" })");
    stage::WriteFile(lobby, text);
    {
        // The inner block ends the game before its assets are deleted below.
        Game game({}, assets);
        game.EnterLobby(1);
        const auto amount = [](ItemType type) { return Game::Held(type); };
        const std::int64_t coins = amount(ItemType::Coins), gems = amount(ItemType::Gems);
        game.Press("Jar");
        for (const char* const title : {"A handful", "For the next round", "Something green"}) {
            game.WaitFor(title);
            game.Press("ClaimPrize");
            // The first claim of this prize ends in an alert, and the second must succeed. The
            // title is a plain pointer, so it is compared as a string to compare its characters.
            if (title == std::string("Something green")) {
                game.WaitFor("DefaultSystemAlert");
                game.Press("Ok");
                game.Pass(1);
                game.Press("ClaimPrize");
            }
            game.WaitUntil([&] { return !game.Shows(title); }, "the row to disappear");
            game.Pass(0.5);
        }
        EXPECT_TRUE(game.Shows("All yours"));
        // The button was pressed four times for three prizes, so the exact sums also show that the
        // failed claim added nothing.
        EXPECT_EQ(amount(ItemType::Coins), coins + 500);
        EXPECT_EQ(amount(ItemType::Gems), gems + 3);
    }
    fs::remove_all(assets);
}

}  // namespace
}  // namespace Engine
