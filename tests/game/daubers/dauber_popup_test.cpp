/*
 * Drives the dauber popup through its widgets and compares what the screen, the client's
 * DauberFeature and the practice server say afterwards. The fixture enters the lobby first; a test
 * then opens the popup and presses a button in the row of a named dauber. One test follows a
 * purchase and a colour choice through a restart. The other refuses, delays or drops server
 * answers and checks which dauber both sides end up with. A server fault has to be set up before
 * the presses it is meant to hit.
 */
#include "framework/core/action_service.h"
#include "game/daubers/customize_daub_popup_view.h"
#include "game/daubers/dauber_feature.h"
#include "game/session/bingo_actions.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/scene/scene.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

class DauberPopupTest : public testing::Test {
protected:
    DauberPopupTest() {
        _game.EnterLobby();
        _game.Pass(1);
    }
    void Open() {
        Game::GetService<IActionService>()->RunAction(BingoActions::ShowDauberSelectionPopup);
        _game.WaitFor("CustomizeDaubPopup");
        _game.Pass(1);
    }
    // Inactive rows are skipped, so a hidden element with the same name is never pressed. FAIL
    // leaves just this helper; the calling test carries on after it.
    void Press(const std::string& dauber, const char* button) {
        for (const auto* const element :
            stage::Get<stage::Scene>().Root().FindAllInChildren<PassportDauberElementView>())
            if (element->GetObject().IsActiveInHierarchy() && element->Data()->Name == dauber)
                return _game.Press(*element->GetObject().Child(button));
        FAIL() << "there is no " << dauber;
    }
    // Returns the colours that have a check mark.
    static std::string ChosenColor() {
        // Relies on a colour's icon line being read before its check mark. "Icon daubers/moss"
        // sets color to "moss", and a following line ending in "check" adds it to the result. Two
        // checked colours would be joined into one string, so comparing with a single name also
        // proves that nothing else is checked.
        std::string chosen, color;
        for (const std::string& line : ReadWidgets(*stage::Get<stage::Scene>().Find("Colors"))) {
            if (line.find("Icon daubers/") != line.npos) color = line.substr(line.rfind('/') + 1);
            if (line.ends_with("check")) chosen += color;
        }
        return chosen;
    }
    // Searches the current list on every call, so checks made after a purchase or a restart don't
    // use an old model. The name must exist in the list.
    static const DauberModel& Dauber(const std::string& name) {
        return *std::ranges::find(Game::GetFeature<DauberFeature>()->Daubers(), name, &DauberModel::Name);
    }

    Game _game;
};

TEST_F(DauberPopupTest, BoughtDauberAndColorSurviveRestart) {
    Open();
    _game.CheckScreen("daubers");
    // Five of the seven daubers are for sale and one is in use. The remaining one, Little Star, is
    // already owned.
    EXPECT_EQ(
        CompareWithScreen({{"Dauber(Clone)/Name",
                               "Classic Dot|Little Star|Lemon Slice|Ticket Punch|Snowflake|Lantern|Golden Seal"},
            {"Dauber(Clone)/Icon",
                "daubers/classic|daubers/star|daubers/lemon|daubers/ticket|daubers/snowflake|daubers/lantern|daubers/seal"},
            {"PriceRow/InventoryItemPair/InventoryItemPair text", "5000|12K|40|60|30"},
            {"Dauber(Clone)/Buy", "button-gold|button-gold|button-gold|button-gold|button-gold"},
            {"Dauber(Clone)/Used", "In use"}, {"Preview/Daub", "daubers/classic"}}),
        "");
    // Taken before the refused purchase, so the later check for exactly 5000 less also catches
    // coins lost to the refusal.
    const std::int64_t before = Game::Held(ItemType::Coins);

    // If the purchase is refused, the dauber stays for sale.
    _game.server.RefuseNext("ShopPurchaseDauber", 1);
    Press("Lemon Slice", "Buy");
    _game.Pass(1);
    EXPECT_FALSE(Dauber("Lemon Slice").Owned);

    // Several presses buy the dauber only once.
    _game.server.DelayNext("ShopPurchaseDauber", 1);
    for (int press = 0; press < 3; ++press) Press("Lemon Slice", "Buy");
    // Checked before the delayed answer has been given time to arrive: the button must be disabled
    // while the purchase is pending.
    EXPECT_EQ(CompareWithScreen({{"Dauber(Clone)/Buy", "button-gold-disabled disabled"}}), "");
    _game.Pass(2);
    EXPECT_EQ(Game::Held(ItemType::Coins), before - 5000);
    EXPECT_TRUE(Dauber("Lemon Slice").Selected);
    // Buying also puts the dauber in use, so Classic Dot joins Little Star under "Use": two to
    // use, one in use and four for sale make seven.
    EXPECT_EQ(CompareWithScreen({{"PriceRow/InventoryItemPair/InventoryItemPair text", "12K|40|60|30"},
                  {"Dauber(Clone)/Use", "button-white|button-white"}, {"Dauber(Clone)/Used", "In use"},
                  {"Dauber(Clone)/Buy", "button-gold|button-gold|button-gold|button-gold"}}),
        "");

    const auto& moss = Game::GetFeature<DauberFeature>()->Colors()[3];
    const stage::Object* mossButton = nullptr;
    for (const auto* const color : stage::Get<stage::Scene>().Root().FindAllInChildren<PassportDauberColorView>())
        if (color->GetObject().IsActiveInHierarchy() && color->Data()->Id == moss.Id) mossButton = &color->GetObject();
    _game.Press(*mossButton);
    EXPECT_EQ(Game::GetFeature<DauberFeature>()->GetCurrentDaubColor(), moss.Color);
    const stage::Object& preview = *stage::Get<stage::Scene>().Find("Preview")->Child("Daub");
    EXPECT_EQ(preview.Find<stage::Image>()->GetColor(), moss.Color);
    EXPECT_EQ(CompareWithScreen({{"Preview/Daub", "daubers/lemon"}}), "");
    // The chosen colour tints the icon of every visible dauber, not just the one in use.
    for (const auto* const dauber : stage::Get<stage::Scene>().Root().FindAllInChildren<PassportDauberElementView>())
        if (dauber->GetObject().IsActiveInHierarchy()) {
            EXPECT_EQ(dauber->GetObject().Descendant("Icon")->Find<stage::Image>()->GetColor(), moss.Color);
        }
    EXPECT_EQ(ChosenColor(), "moss");
    // The number on a daub is white or dark, whichever is easier to read.
    const auto lightness = [](const stage::Color& color) { return (color.r + color.g + color.b) / 3; };
    const auto& number = *stage::Get<stage::Scene>().Find("Preview")->Descendant("Number")->Find<stage::Text>();
    for (const auto* const color : stage::Get<stage::Scene>().Root().FindAllInChildren<PassportDauberColorView>()) {
        if (!color->GetObject().IsActiveInHierarchy()) continue;
        _game.Press(color->GetObject());
        EXPECT_GT(std::abs(lightness(number.GetColor()) - lightness(color->Data()->Color)), 0.3) << color->Data()->Name;
    }
    // The loop above left the last visible colour chosen, so moss has to be pressed again before
    // closing.
    _game.Press(*mossButton);
    _game.Press("Close");
    _game.Pass(2);

    _game.StartAgain();
    _game.WaitFor("WorldTour");
    _game.Pass(1);
    Open();
    EXPECT_TRUE(Dauber("Lemon Slice").Selected);
    // Looked up again by index, because moss refers to the list from before the restart.
    EXPECT_TRUE(Game::GetFeature<DauberFeature>()->Colors()[3].Selected);
    EXPECT_EQ(ChosenColor(), "moss");
}

TEST_F(DauberPopupTest, ClientAndServerAgreeAfterFailedChange) {
    const auto onServer = [&] {
        return _game.OnServer().Recall<pellavo::UserStateGetBeforeResponse>().base_info().dauber_id();
    };
    Open();
    const int first = Dauber("Classic Dot").Id, second = Dauber("Little Star").Id;
    const auto choose = [&](const char* dauber) {
        // A dauber already in use shows "In use" in place of the "Use" button, so there is nothing
        // to press. The popup must be open on entry and is closed on return.
        if (!Dauber(dauber).Selected) Press(dauber, "Use");
        _game.Press("Close");
        _game.Pass(1);
    };
    choose("Classic Dot");
    _game.server.RefuseNext("PassportUpdateDaub", 1);
    Open();
    choose("Little Star");
    // After a refusal the client goes back to the previous dauber and tells the player with a
    // toaster.
    EXPECT_TRUE(Dauber("Classic Dot").Selected);
    EXPECT_TRUE(_game.Shows("DefaultToaster"));
    EXPECT_EQ(onServer(), first);

    // The server refuses the player's choice, but its answer is late. Before it arrives, the player chooses the same
    // dauber again.
    _game.server.DelayNext("PassportUpdateDaub", 2);
    _game.server.RefuseNext("PassportUpdateDaub", 1);
    Open();
    choose("Little Star");
    Open();
    choose("Little Star");
    _game.Pass(15);
    // Either dauber may win here; what matters is that both sides agree. If the server holds
    // second, Little Star must be selected and Classic Dot must not be, and the reverse for first.
    EXPECT_EQ(Dauber("Little Star").Selected, onServer() == second);
    EXPECT_EQ(Dauber("Classic Dot").Selected, onServer() == first);

    // The player changes the dauber twice. The first change is delayed, and reaches the server after the second one.
    Open();
    // The previous step may have ended with either dauber. This reset comes before the delay is
    // set, so that the delay falls on the change to Little Star.
    choose("Classic Dot");
    _game.server.DelayNext("PassportUpdateDaub", 5);
    Open();
    choose("Little Star");
    Open();
    choose("Classic Dot");
    _game.Pass(15);
    // The late request for Little Star must not overwrite the newer choice on either side.
    EXPECT_TRUE(Dauber("Classic Dot").Selected);
    EXPECT_EQ(onServer(), first);

    _game.server.DropNextAnswer("PassportUpdateDaub");
    Open();
    choose("Little Star");
    _game.Pass(15);
    // A missing answer is not a refusal: the client must keep Little Star, which the server has
    // stored.
    EXPECT_TRUE(Dauber("Little Star").Selected);
    EXPECT_EQ(onServer(), second);
}

}  // namespace
}  // namespace Engine
