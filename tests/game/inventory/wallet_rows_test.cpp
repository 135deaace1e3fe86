// The rows of a reward: how large they are, how they are sorted, and how many icons fly from them.
#include "framework/core/feature_resolver.h"
#include "framework/platform/device_service.h"
#include "game/inventory/flights/currency_effect_view.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/rows/package_view_v3.h"
#include "game/inventory/rows/text_currency_view.h"
#include "stage/assets/template.h"
#include "stage/scene/scene.h"
#include "stage/screen/particles.h"
#include "tests/game/inventory/wallet_fixture.h"

namespace Engine {

namespace {

// A flight of icons that only records how many it should show, and ends immediately.
class Flight final : public CurrencyAnimationEffectController {
public:
    Flight(CurrencyAnimationEffectFeature& targets, std::vector<std::int64_t>& particles)
        : CurrencyAnimationEffectController(targets, ItemType::Coins, ""), _particles(particles) {}
    // Ends the flight before this call returns, so a test can look at the numbers without a step
    // in between.
    void StartEffect(EffectContext context) override {
        _particles.push_back(context.ParticleAmount);
        context.OnComplete();
    }

private:
    // The list belongs to the test and must outlive the flight, which has only a reference to it.
    std::vector<std::int64_t>& _particles;
};

// The texture has no content. The tests need only the size of the sprite's rectangle, which gives
// the icon its proportions.
std::shared_ptr<const stage::Sprite> Picture(int width, int height) {
    const auto texture = std::make_shared<stage::Texture>();
    return std::make_shared<stage::Sprite>(
        "picture", texture, stage::Rect{0, 0, static_cast<float>(width), static_cast<float>(height)});
}

}  // namespace

// Builds views from small templates, so that each test states the configuration and layout it
// depends on. Show fills a view through the inventory, as the game does, while some tests call
// CreateItemPair directly to choose the icon, style or effect of a row.
class RowsTest : public WalletTest {
protected:
    // The settings are put between the braces of _configuration, so they must be JSON members
    // without braces of their own. The layout becomes a member of the child "Buffer", which holds
    // the rows. A test that passes another layout also loses the spacing of 10.
    template <class TView = PackageView>
    TView& MakeView(const std::string& settings, const std::string& layout = "\"RowLayout\": { \"_spacing\": 10 }") {
        const auto view = stage::ParseTemplate(
            "{ \"" + stage::TypeInfo::Of<TView>().Name() +
                "\": { \"_buffer\": \"Buffer\", \"_separatorIcon\": \"theme:star\", \"_configuration\": {" + settings +
                "} }, \"children\": [{ \"name\": \"Buffer\", " + layout + " }] }",
            "Rewards");
        return *view->Instantiate().template Find<TView>();
    }
    // A display can finish after the call has returned, so a few steps must pass before the rows
    // can be read.
    void Show(PackageViewBase& view, std::initializer_list<Entry> entries) {
        _inventory->Display(Bundle(entries), view);
        Step(0.1, 3);
    }
    // Returns the texts from left to right, with a bar for each separator.
    static std::string Read(const stage::Object& rows) {
        std::string all;
        for (std::size_t i = 0; i < rows.ChildCount(); ++i) {
            // A child without an ItemPair is taken for a separator. Each text is followed by a
            // space, which is why the expected strings end with one.
            const auto* const pair = rows.Child(i)->template Find<ItemPair>();
            all += pair ? pair->Text()->GetText() + " " : "| ";
        }
        return all;
    }
};

TEST_F(RowsTest, RowsAreSortedAndFormatted) {
    struct Case {
        const char *what, *settings;
        // The list doesn't own its entries. They live as long as the array of cases, because the
        // array is initialized directly from the braces. Copied into a vector, the cases would
        // point to entries that are gone.
        std::initializer_list<Entry> entries;
        const char* rows;
    };
    constexpr auto Gems = ItemType::Gems, Coins = ItemType::Coins, Credits = ItemType::BingoCredits;
    // The order of the rows depends on the type: gems are given first and shown after coins and
    // credits. Two entries of one type stay two rows. Large amounts are cut and not rounded, so
    // 999,999 becomes 999.9K and not 1M. Vouchers count in cents, so 1234 becomes $12.34.
    const Case cases[] = {
        {"coins first", "", {{Gems, 3}, {Coins, 12'345}, {Coins, 5}, {Credits, 7}}, "12.3K 5 7 3 "},
        {"millions", "", {{Coins, 2'500'000}, {Gems, 999'999}}, "2.5M 999.9K "},
        {"trophies last", "", {{ItemType::Trophies, 2}, {ItemType::GoldenSpinToken, 3}, {Coins, 5}}, "5 3 2 "},
        {"separators between them", "\"displaySeparator\": true", {{Gems, 3}, {Coins, 5}, {Credits, 7}}, "5 | 7 | 3 "},
        {"with commas and a sign", "\"displayComma\": true, \"displayAmountPrefix\": true, \"amountPrefix\": \"x\"",
            {{Coins, 1'234'567}}, "x1,234,567 "},
        {"money as money", "", {{ItemType::Voucher, 1234}}, "$12.34 "},
        {"some are never shown", "", {{ItemType::AccomplishmentPoints, 5}, {ItemType::ProfilePicture, 1, "7"}}, ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        auto& view = MakeView(c.settings);
        // Show the rows twice: the second display must replace the first.
        for (int i = 0; i < 2; ++i) {
            Show(view, c.entries);
            EXPECT_EQ(Read(*view.GetObject().Child("Buffer")), c.rows);
        }
    }
}

TEST_F(RowsTest, DisplayIsReplacedByNextAndFailsWithoutView) {
    std::vector<bool> answers;
    const auto note = [&](const Result<>& result) { answers.push_back(result.Success()); };
    auto &view = MakeView(""), &gone = MakeView("");
    _inventory->Display(Bundle({{ItemType::Coins, 5}}), view, note);
    // No step has passed, so the first display is still under way when this one replaces it.
    _inventory->Display(Bundle({}), view, note);
    // There is one answer and not two, because a display that is replaced doesn't report anything.
    EXPECT_EQ(answers, std::vector{true}) << "an empty display must finish immediately";
    _inventory->Display(Bundle({{ItemType::Gems, 5}}), gone, note);
    // The view disappears while its display is still running. The callback must then get a
    // failure, as a caller that waits for it would otherwise wait forever.
    gone.DestroyView();
    Step(0.1, 3);
    EXPECT_EQ(answers, (std::vector{true, false}));
    EXPECT_TRUE(view.Pairs().empty()) << "the coins of the replaced display must not appear";
}

TEST_F(RowsTest, RowSizesMatchTheirContents) {
    auto& view = MakeView("\"iconPlacement\": \"right\"");
    ItemStyle style;
    style.IconStyle.IconScale = 1.5f;
    // This reference is used again after the next row is created, so a view must not move its rows
    // in memory when it adds one.
    const auto& pair =
        view.CreateItemPair({.Type = ItemType::Coins, .Style = style, .Icon = Picture(200, 100), .Amount = 1});
    // The icon is 100.5 high at a scale of 1.5. The picture is twice as wide as it is high, so the
    // width must be 201.
    EXPECT_EQ(pair.Icon()->GetRect()->Size(), (stage::Vector2{201, 100.5f})) << "a wide icon must keep its height";
    // A row is 17 narrower than its icon and text side by side. With a text of width 60, it would
    // be 201 + 60 - 17 = 244.
    EXPECT_FLOAT_EQ(pair.GetRect()->Width(), 201 + pair.Text()->GetRect()->Width() - 17);
    // The layout places its children from left to right, so the first child is the leftmost one.
    EXPECT_EQ(pair.GetObject().Child(0), &pair.Text()->GetObject()) << "the icon must be to the right of the text";

    // A doubled row shows both amounts, and has room for the larger one.
    const auto& doubled = view.CreateItemPair({.Type = ItemType::Coins, .Amount = 123'456'789, .Multiplier = 2});
    // The row's amount is the product: 2 * 123,456,789.
    EXPECT_EQ(doubled.Amount(), 246'913'578);
    EXPECT_GE(doubled.GetRect()->Width(), doubled.Text()->PreferredWidth());
    // The buffer gets its size here, from the rows that exist at this moment. So this call must
    // come after the last row is created.
    view.DisplayFinished();
    // The 10 is the spacing of the default layout in MakeView. It is counted once, between the two
    // rows.
    EXPECT_FLOAT_EQ(view.GetObject().Child("Buffer")->GetRect()->Width(),
        pair.GetRect()->Width() + 10 + doubled.GetRect()->Width());

    auto& grid = MakeView("",
        "\"GridLayout\": { \"_cellSize\": [100, 50], \"_spacing\": [5, 5], \"_constraint\": "
        "\"FixedColumns\", \"_constraintCount\": 2 }");
    stage::RectTransform& buffer = *grid.GetObject().Child("Buffer")->GetRect();
    // Without rows, the size must be zero. The cell size and the spacing must not leave an empty
    // frame.
    grid.DisplayFinished();
    EXPECT_EQ(buffer.Size(), stage::Vector2());
    for (int i = 0; i < 3; ++i) grid.CreateItemPair({.Type = ItemType::Gems, .Amount = 1});
    grid.DisplayFinished();
    // Three rows in two columns need a second line: 2 * 100 + 5 is the width and 2 * 50 + 5 the
    // height, although the last cell stays empty.
    EXPECT_EQ(buffer.Size(), (stage::Vector2{205, 105}));
}

TEST_F(RowsTest, WebAppShowsDiscountedPrices) {
    const auto device = Inject<DeviceService>(std::make_shared<DeviceService>());
    // The coins have a discount of 20 percent, with a stamp and a second price. The gems have -50
    // and show only the price before the discount. The stamp and the price start hidden, so the
    // test can tell whether the view turns them on.
    const auto screen = stage::ParseTemplate(R"({
        "PackageView": { "_configuration": { "displayComma": true }, "_discountDatas": [
            { "CurrencyType": "Coins", "DiscountPercent": 20, "DiscountStamp": "Stamp", "DiscountContainer": "Price", "DiscountText": "Price" },
            { "CurrencyType": "Gems", "DiscountPercent": -50, "ShowOnlyPriceBeforeDiscount": true }] },
        "children": [{ "name": "Stamp", "active": false }, { "name": "Price", "active": false, "Text": {} }] })",
        "Rewards");
    auto& view = *screen->Instantiate().Find<PackageView>();
    // The same view is used for both rounds, so the second one also shows that a discount can
    // appear on a view that was filled without it.
    for (const bool isWeb : {false, true}) {
        device->SetCurrentPlatform(isWeb ? PlatformType::WebGL : PlatformType::Android);
        WebglBaseConfig config;
        config.isWebapp = isWeb;
        _client.GetConfigResolver()->SetConfig(config);
        // The platform and the configuration must be set before this, because the prices are
        // written while the rows are shown.
        Show(view, {{ItemType::Coins, 10'000}, {ItemType::Gems, 10}});
        // These must be fetched in each round, because the next display replaces the rows. Coins
        // are sorted before gems.
        const ItemPair &coins = *view.Pairs()[0], &gems = *view.Pairs()[1];
        // The discount changes only what is shown. The amount of the row stays the same on each
        // platform.
        EXPECT_EQ(coins.Amount(), 10'000);
        // A discount of -50 percent raises the number: 10 * (100 + 50) / 100 = 15.
        EXPECT_EQ(gems.Text()->GetText(), isWeb ? "15" : "10");
        EXPECT_EQ(view.GetObject().Child("Stamp")->IsActive(), isWeb);
        // The price is a copy of the template's container, placed inside the row of the coins.
        // Without a discount there is no copy, so the pointer can be null.
        const auto* const price = coins.GetObject().Child("Price(Clone)");
        // 10,000 * (100 - 20) / 100 = 8,000, with the comma that the configuration asks for.
        EXPECT_EQ(price ? price->Find<stage::Text>()->GetText() : "", isWeb ? "8,000" : "");
    }
}

TEST_F(RowsTest, RowsScaleToFitTheirSpace) {
    const stage::Object& place =
        stage::ParseTemplate(R"({ "rect": { "size": [500, 160] }, "children": [{ "rect": "stretch",
        "FlowLayout": { "_childAlignment": "MiddleCenter" }, "PackageView": { "_scalesToFit": true } }] })",
            "Place")
            ->Instantiate();
    auto& view = *place.FindInChildren<PackageView>();
    Show(view, {{ItemType::Coins, 5}});
    // A single short row is enlarged to use the space, so the scale isn't limited to 1.
    EXPECT_GT(view.GetRect()->LocalScale().x, 1);
    pellavo::Items many;
    // Entries of the same type aren't merged, so this gives twenty rows, which are too wide for
    // the place.
    for (int i = 0; i < 20; ++i) AddEntry(many, ItemType::Coins, 5);
    _inventory->Display(many, view);
    Step(0.1, 3);
    EXPECT_LT(view.GetRect()->LocalScale().x, 1);
    // The view keeps the full width of its contents, and only the scale makes it fit. Contents of
    // width 1000 would get a scale of 0.5, which fills the 500 exactly.
    EXPECT_FLOAT_EQ(view.GetRect()->Width() * view.GetRect()->LocalScale().x, 500);
}

TEST_F(RowsTest, CurrencyTextShowsAmount) {
    _inventory->SetData(
        Bundle({{ItemType::Coins, 12'345}, {ItemType::DailyCoin, 1'500}, {ItemType::DailyBingoCredit, 7}}));
    // Builds a new text for each call and reads it without a step. So the controller must write
    // the amount while it is initialized.
    const auto read = [&](const std::string& settings) {
        const auto text = stage::ParseTemplate(
            R"({ "Text": {}, "TextCurrencyView": { "_textField": ".", )" + settings + " } }", "Coins");
        auto& view = *text->Instantiate().Find<TextCurrencyView>();
        Factory().Create<TextCurrencyViewController>()->Initialize(view);
        return view.Find<stage::Text>()->GetText();
    };
    EXPECT_EQ(read(R"("_itemType": "Coins", "_prefix": "x")"), "x12.3K");
    EXPECT_EQ(read(R"("_itemType": "Coins", "_trimValues": false)"), "12345");
    // The amount isn't shortened to 1.5K, although the settings don't turn that off as they do for
    // the coins above.
    EXPECT_EQ(read(R"("_itemType": "DailyCoin")"), "1500") << "the text must show what the next claim brings";
    EXPECT_EQ(read(R"("_itemType": "DailyBingoCredit")"), "7");
}

TEST_F(RowsTest, NumberOfFlyingIconsDependsOnAmount) {
    struct Case {
        std::int64_t asked, most;
        std::vector<std::int64_t> particles;
    };
    // With -1, the amount decides: 3, 8, 12 and 500 coins give 3, 6, 11 and 15 icons. A limit of
    // 10 cuts the last two. A number within the limit is used for each row, even 4 icons for 3
    // coins. But 25 is above the limit of 20, so it is ignored and the amount decides again.
    const Case cases[] = {
        {-1, 20, {3, 6, 11, 15}},
        {-1, 10, {3, 6, 10, 10}},
        {4, 20, {4, 4, 4, 4}},
        {25, 20, {3, 6, 11, 15}},
    };
    for (const Case& c : cases) {
        auto& view = MakeView("\"maxParticleAmount\": " + std::to_string(c.most));
        std::vector<std::int64_t> particles;
        // The numbers are recorded in the order in which the flights start, so the rows must be
        // created in the order that the cases expect.
        for (const std::int64_t amount : {3, 8, 12, 500})
            view.CreateItemPair({.Type = ItemType::Coins,
                .Amount = amount,
                .Effect = std::make_shared<Flight>(*_features->Resolve<CurrencyAnimationEffectFeature>(), particles)});
        int landed = 0;
        view.StartCurrencyAnimation({.ParticleAmount = c.asked, .OnComplete = [&] { ++landed; }});
        EXPECT_EQ(particles, c.particles);
        // Four flights end, but the caller must hear of it once, after all of them.
        EXPECT_EQ(landed, 1);
    }
}

TEST_F(RowsTest, ChestFliesWithItsOwnImage) {
    auto& view = MakeView("");
    // The flight needs a target. Without one it would end at once, and there would be no icons to
    // look at.
    const auto counter = _features->Resolve<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(
        ItemType::Chest, {.TargetTransform = view.GetRect()});
    Show(view, {{ItemType::Chest, 1, "golden"}});
    view.StartCurrencyAnimation({.ParticleAmount = 1});
    Step(0.1, 3);
    const stage::Object* const flying = stage::Get<stage::Scene>().Find("Items");
    ASSERT_TRUE(flying);
    // The flying icon must be the very sprite of the row, because a chest looks different for each
    // id.
    EXPECT_EQ(flying->Find<stage::ParticleSystem>()->Sprites().front(), view.Pairs().front()->Icon()->GetSprite());
}

TEST_F(RowsTest, EveryItemTypeHasIconAndFlightAnimation) {
    // Errors from the start of the features don't count here. The last check must see only those
    // that come from loading icons and flights.
    TakeErrors();
    const auto assets = Services().Resolve<IAssetBundlesService>();
    // The loop goes through the enumeration itself, so a new item type is tested without a change
    // here. A return or a failed ASSERT inside leaves only the lambda, and the next type still
    // gets its turn.
    stage::ForEachEnumerator<ItemType>([&](ItemType type, std::string_view name) {
        SCOPED_TRACE(name);
        if (const ItemKind* const kind = FindItemKind(type); kind && kind->Effect)
            assets->LoadAsset<CurrencyAnimationEffectView>(kind->Effect, [](const auto& view) {
                EXPECT_TRUE(view.Success());
                // Loading creates a view, which must be removed so that the views of all types
                // don't pile up in the scene.
                if (view.Data()) view.Data()->DestroyView();
            });
        // Not every type has a feature in this fixture. Without one there is no style, and so no
        // icon to check.
        const auto feature = _inventory->GetItemFeature(type);
        if (!feature) return;
        const ItemStyle* const style = feature->GetItemConfig() ? feature->GetItemConfig()->GetStyle({}) : nullptr;
        ASSERT_TRUE(style);
        // The style of a wheel has only the first part of the icon's name. The rest depends on the
        // kind of wheel, and "high" stands for one that exists.
        const std::string icon = style->IconStyle.IconAssetName + (type == ItemType::Wheel ? "high" : "");
        feature->GetCurrencySprite(icon, [&](const auto& sprite) { EXPECT_TRUE(sprite.SharedData()); });
        // The sprite may arrive later, so give it time while the trace still names the type that
        // asked for it.
        Step(0.1, 2);
    });
    EXPECT_EQ(TakeErrors(), std::vector<std::string>());
}

// The template has a prepared place for each reward: one group of places for coins and gems, and another for coins
// alone. Each reward appears when the test asks for it.
TEST_F(RowsTest, RewardsAppearOneByOneInPreparedPlaces) {
    const auto screen = stage::ParseTemplate(R"({
        "PackageViewV3": {
            "_useAppearAnim": true, "_appearAnimStartPoint": "Start",
            "_groupContainers": [
                { "_groupContainer": "Alone", "_itemContainers": [{ "Container": "Alone/Coins", "Type": "Coins" }] },
                { "_groupContainer": "Both", "_itemContainers": [{ "Container": "Both/Coins", "Type": "Coins" }, { "Container": "Both/Gems", "Type": "Gems" }] }
            ] },
        "children": [{ "name": "Start" }, { "name": "Alone", "active": false, "children": [{ "name": "Coins" }] },
                     { "name": "Both", "active": false, "children": [{ "name": "Coins" }, { "name": "Gems" }] }] })",
        "Rewards");
    auto& view = *screen->Instantiate().Find<PackageViewV3>();
    // The second display must start from the beginning, although all places were filled by the
    // first.
    for (int display = 0; display < 2; ++display) {
        Show(view, {{ItemType::Gems, 3}, {ItemType::Coins, 5}});
        std::vector<bool> answers;
        // Two rewards need three calls: the first two make one reward appear each and answer
        // false, and the third finds nothing left and answers true.
        for (int i = 0; i < 3; ++i) {
            view.TryAnimateItemAppear([&](bool isOver) { answers.push_back(isOver); });
            Step(0.1, 10);
        }
        EXPECT_EQ(answers, (std::vector{false, false, true}));
        for (const char* place : {"Both/Coins", "Both/Gems"}) {
            // Each reward must be in the place for its own type, although the gems were given
            // first.
            const auto* const row = view.GetObject().Descendant(place)->FindInChildren<ItemPair>();
            ASSERT_TRUE(row) << place;
            EXPECT_TRUE(row->GetObject().IsActiveInHierarchy());
            // The row starts at "Start" and must have arrived by now, in the middle of its place
            // and at full size.
            EXPECT_NEAR(row->GetTransform().LocalPosition().Length(), 0, 0.1);
            EXPECT_EQ(row->GetTransform().LocalScale().x, 1);
        }
    }
    // With coins alone, the view must switch to the group that has a place for coins only, and
    // hide the one from the displays before.
    Show(view, {{ItemType::Coins, 5}});
    EXPECT_TRUE(view.GetObject().Child("Alone")->IsActive());
    EXPECT_FALSE(view.GetObject().Child("Both")->IsActive());
}

}  // namespace Engine
