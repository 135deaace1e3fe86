// Guides for new players. Whatever happens while one is shown, the screen must react to presses again afterwards.
#include <cmath>
#include <random>

#include "framework/core/config_resolver.h"
#include "framework/states/fsm.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/garage/first_car_popup.h"
#include "game/guide/tooltip_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/round/room_feature.h"
#include "game/shop/shop_feature.h"
#include "practice/player.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/json.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "stage/system/files.h"
#include "stage/widgets/button.h"
#include "stage/widgets/input.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// Each test gets a fresh fixture, and with it a new _game that stands in the lobby with five
// guides already announced by the server. The tests ask the TooltipFeature for guides, let time
// pass, press objects by name, and then check that neither a guide nor a popup still blocks the
// screen.
class GuidesTest : public testing::Test {
protected:
    GuidesTest() {
        _game.EnterLobby();
        _game.Pass(1.5);
        Announce({"newlobby_tutorial", "newlobby_tutorial2", "newlobby_tutorial3", "newlobby_tutorial4", "buy_card"});
    }
    // Plays the server's part: one push carries the whole list, and the short wait afterwards lets
    // the game receive it. Tests that use a guide outside the constructor's list, such as "daub"
    // or "bingo", must announce it before they ask for it.
    void Announce(std::initializer_list<const char*> guides) {
        pellavo::PlayerStateChange push;
        for (const char* const guide : guides) push.mutable_guides()->add_guides(guide);
        _game.OnServer().Push(push);
        _game.Pass(0.2);
    }
    static TooltipFeature& Guides() { return *Game::GetFeature<TooltipFeature>(); }
    static IPopupService& Popups() { return *Game::GetService<IPopupService>(); }
    // Returns the first active object with this name, or an empty reference if there is none.
    // Inactive objects are passed over, so a hidden copy of a button can't be picked. Most callers
    // dereference the result at once, so they must wait until the object is on the screen.
    static stage::Ref<stage::RectTransform> Find(const std::string& name) {
        stage::Ref<stage::RectTransform> found;
        stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
            if (!found && object.Name() == name && object.IsActiveInHierarchy()) found = object.GetRect();
        });
        return found;
    }
    // Measures the button in the arrow's own coordinates, so the arrow's rotation is already
    // included. The centre must lie within 45 degrees of the arrow's local right: (100, 30)
    // passes, while (30, 100) and (-100, 0) fail.
    static void ExpectArrowPointsAt(const stage::RectTransform& button) {
        const stage::Vector2 target = button.BoundsIn(*Find("Arrow")).Center();
        EXPECT_GT(target.x, std::abs(target.y)) << "the arrow's image points to the right, so the button must be there";
    }

    Game _game;
};

// The first guide is shown at once because nothing else is waiting. The others queue up, so
// "newlobby_tutorial2" with priority 2 overtakes "newlobby_tutorial3" with priority 1, although it
// was requested later.
TEST_F(GuidesTest, GuidesAppearOnceInOrderOfPriority) {
    int answers = 0;
    // Counts successful results only. Five requests are made before the loop but three answers are
    // expected: the repeated "newlobby_tutorial2" and the guide with priority -1 must not add to
    // the count.
    const auto count = [&](const Result<>& result) { answers += result.Success(); };
    Guides().ShowTooltip({.TooltipId = "newlobby_tutorial", .OnComplete = count});
    const auto face = Find("Player");
    Guides().ShowTooltip({.TooltipId = "newlobby_tutorial3", .Priority = 1, .OnComplete = count});
    Guides().ShowTooltip({.TooltipId = "newlobby_tutorial2",
        .UseArrow = true,
        .Priority = 2,
        .HighlightedElements = {face},
        .OnComplete = count});
    Guides().ShowTooltip({.TooltipId = "newlobby_tutorial2", .Priority = 2, .OnComplete = count});
    Guides().ShowTooltip({.TooltipId = "newlobby_tutorial4", .Priority = -1, .OnComplete = count});
    for (const char* const words :
        {"guide.newlobby_tutorial", "guide.newlobby_tutorial2", "guide.newlobby_tutorial3"}) {
        _game.WaitFor(words);
        _game.Pass(0.5);
        _game.CheckScreen(words);
        EXPECT_TRUE(Popups().IsLogicallyBlocked());
        EXPECT_TRUE(_game.Shows("PopupUiBlocker(Clone)")) << "the screen must be dark behind a guide";
        EXPECT_EQ(TextAt("Hint"), "Tap to continue");
        // One side is made a std::string so that the characters are compared. Two plain const char
        // pointers would be compared by address.
        EXPECT_EQ(_game.Shows("Tail") || _game.Shows("Arrow"), words == std::string("guide.newlobby_tutorial2"))
            << "only this guide has something to point at";
        // The highlighted face must carry a Canvas of its own only during the guide that
        // highlights it. The pass for "newlobby_tutorial3" would notice a Canvas that was left
        // behind.
        EXPECT_EQ(face->GetObject().Find<stage::Canvas>() != nullptr, words == std::string("guide.newlobby_tutorial2"));
        _game.Press("GoOn");
        _game.Pass(0.5);
    }
    EXPECT_EQ(answers, 3);
    EXPECT_FALSE(Guides().IsTooltipPlaying());
    EXPECT_FALSE(Popups().IsLogicallyBlocked());
    // No time passes between this request and the check, so the callback has to run inside
    // ShowTooltip itself.
    Guides().ShowTooltip({.TooltipId = "newlobby_tutorial", .OnComplete = count});
    EXPECT_EQ(answers, 4) << "a guide that was already seen must call back immediately";
    // The server sent this list before it knew that the player had seen the guide.
    Announce({"newlobby_tutorial"});
    EXPECT_FALSE(Guides().CheckShowTooltip("newlobby_tutorial"));
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(GuidesTest, SecondTouchDoesNotBlockGuides) {
    // This touch begins and never ends, so a second finger rests near the corner for the whole
    // test while the guides are pressed away.
    stage::Get<stage::Input>().FeedTouch(2, stage::TouchPhase::Began, {5, 5});
    for (const char* const guide : {"newlobby_tutorial", "newlobby_tutorial2"})
        Guides().ShowTooltip({.TooltipId = guide});
    for (const char* const words : {"guide.newlobby_tutorial", "guide.newlobby_tutorial2"}) {
        _game.WaitFor(words);
        _game.Press("GoOn");
    }
    // The guides are gone by now. Opening the shop proves that ordinary buttons react again, even
    // with the other finger still down.
    _game.Press("Shop");
    _game.WaitFor("ShopPopup");
}

TEST_F(GuidesTest, GuideTextsFitTheirBubbles) {
    const auto wordsOf = [](const char* look) -> stage::Text& {
        const auto bubble = stage::Get<stage::Assets>().Load<stage::Template>(look);
        return *bubble->Instantiate().Descendant("Words")->Find<stage::Text>();
    };
    // Guides come in two looks with different room for text. Each text is measured in the one that
    // its guide's asset selects below.
    stage::Text &pointer = wordsOf("guide/GuidePointer"), &bubble = wordsOf("guide/GuideBubble");
    const auto guides = Client::BaseInstance()->GetConfigResolver()->GetConfig<TooltipFeatureConfig>();
    const auto texts = stage::Json::parse(stage::ReadFile("assets/texts/english.json").value_or(""));
    for (const auto& text : texts.at("LocalizedStrings")) {
        const std::string key = text.at("Key");
        if (!key.starts_with("guide.")) continue;
        // Cuts off the six characters of "guide.", so "guide.buy_card" is looked up as "buy_card".
        // A text without a guide ends the test here, whereas a text that is too long is only
        // noted, so that one run reports all of those.
        const TooltipData* const guide = guides->Find(key.substr(6));
        ASSERT_TRUE(guide) << key << " is never shown";
        stage::Text& words = guide->Asset.starts_with("TooltipCursor") ? pointer : bubble;
        words.SetText(text.at("Value"));
        EXPECT_FALSE(words.IsOverflowing()) << key;
    }
}

TEST_F(GuidesTest, PointerDoesNotBlockThePress) {
    Guides().ShowCursorGuide("buy_card", Find("RightArrow"));
    _game.WaitFor("guide.buy_card");
    _game.Pass(0.5);
    _game.CheckScreen("guide-pointer");
    stage::Object& guide = *stage::Get<stage::Scene>().Find("TooltipBuyCard(Clone)");
    const stage::RectTransform& frame = *guide.Descendant("Frame")->GetRect();
    // The button's bounds are converted to the frame's coordinates, where a centre near (0, 0)
    // means that the frame is centred on the button.
    const stage::Vector2 middle = Find("RightArrow")->BoundsIn(frame).Center();
    EXPECT_LT(std::hypot(middle.x, middle.y), 1) << "the frame must be around the button";
    // The frame must be 16 units wider than the button, which makes 8 on each side since both
    // share a centre. For a button 100 wide, a frame from 115 to 117 passes.
    EXPECT_NEAR(frame.Width() - Find("RightArrow")->BoundsIn(frame).width, 16, 1);
    ExpectArrowPointsAt(frame);
    EXPECT_FALSE(Popups().IsLogicallyBlocked());
    // The press is aimed at the button under the pointer. It must do both things at once: move the
    // lobby on to the next room and end the pointer.
    _game.Press("RightArrow");
    _game.Pass(1);
    EXPECT_TRUE(_game.Shows("Lemon Steps"));
    EXPECT_FALSE(_game.Shows("guide.buy_card"));
    EXPECT_TRUE(Guides().CheckShowTooltip("buy_card")) << "a pointer must not count as seen until its caller says so";
}

// A pointer at the button for cards must be hidden while the shop is open. Otherwise, it would point at something that
// costs money.
TEST_F(GuidesTest, PointerIsHiddenWhilePopupIsOpen) {
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    _game.WaitFor("Buy 1");
    _game.Pass(2);
    Guides().ShowCursorGuide("buy_card", Find("Buy 1"));
    _game.WaitFor("guide.buy_card");
    _game.Press("Shop");
    _game.Pass(10);
    EXPECT_FALSE(_game.Shows("guide.buy_card"));
    // The pointer is not requested again after the shop closes. The request made before the shop
    // opened must still be alive and bring it back.
    _game.Press("Close");
    _game.WaitFor("guide.buy_card");
    _game.Press("Buy 1");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("guide.buy_card"));
}

// While a finger presses the button, the next guide waits for up to a second. Otherwise, it would cover the button.
TEST_F(GuidesTest, SlowPressOnHighlightedButtonCounts) {
    const auto button = Find("RightArrow");
    bool isPressed = false;
    const auto pressed = button->GetObject().Find<stage::Button>()->OnClick.Subscribe([&] { isPressed = true; });
    Guides().ShowCursorGuide("buy_card", button);
    _game.WaitFor("guide.buy_card");
    _game.Pass(0.5);
    // Requested while the pointer is still up, so this guide is ready to take over at the moment
    // when the finger goes down.
    Guides().ShowTooltip({.TooltipId = "newlobby_tutorial"});
    const stage::Vector2 place = stage::Camera::WorldToScreen(button->Position());
    auto& input = stage::Get<stage::Input>();
    // The touch is fed in two halves with half a second between them, which is shorter than the
    // second that the guide is willing to wait. If the guide appeared in between, the release
    // would land on it and OnClick would not fire.
    input.FeedTouch(1, stage::TouchPhase::Began, place);
    _game.Pass(0.5);
    input.FeedTouch(1, stage::TouchPhase::Ended, place);
    _game.WaitFor("guide.newlobby_tutorial");
    EXPECT_TRUE(isPressed);
}

// The finger touches the screen and leaves it within one frame, as on a slow phone.
TEST_F(GuidesTest, QuickTapEndsGuideIfButtonMoves) {
    const auto button = Find("RightArrow");
    const stage::Vector2 place = stage::Camera::WorldToScreen(button->Position());
    // The button jumps 300 units away inside its own click. Whatever looks at the touched place
    // after the click no longer finds the button there, yet the guide must understand that its
    // button was pressed.
    const auto moved = button->GetObject().Find<stage::Button>()->OnClick.Subscribe([&] {
        button->SetAnchoredPosition(button->AnchoredPosition() + stage::Vector2{0, 300});
    });
    Guides().ShowCursorGuide("buy_card", button);
    _game.WaitFor("guide.buy_card");
    _game.Pass(0.5);
    auto& input = stage::Get<stage::Input>();
    // Both phases are fed without a Pass between them, so the game meets the beginning and the end
    // of the touch together.
    input.FeedTouch(1, stage::TouchPhase::Began, place);
    input.FeedTouch(1, stage::TouchPhase::Ended, place);
    _game.Pass(1);
    EXPECT_FALSE(Guides().IsTooltipPlaying());
}

TEST_F(GuidesTest, GuideEndsIfButtonIsDisabledWhileLoading) {
    Announce({"garage_mycars_tab"});
    const auto pressed = Find("RightArrow");
    Guides().ShowTooltip({.TooltipId = "garage_mycars_tab", .HighlightedElements = {pressed}});
    // The guide counts as playing from the moment of the request, before any frame has passed. The
    // button is therefore disabled while the guide is still on its way to the screen.
    EXPECT_TRUE(Guides().IsTooltipPlaying());
    pressed->GetObject().Find<stage::Button>()->SetInteractable(false);
    _game.Pass(1);
    // A guide that waited for a press on a disabled button could not be ended by the player, so it
    // must give up by itself and release the screen.
    EXPECT_FALSE(Guides().IsTooltipPlaying());
    EXPECT_FALSE(Popups().IsLogicallyBlocked());
}

// A pointer at the Bingo button must appear immediately, even if it has to replace another pointer.
TEST_F(GuidesTest, UrgentPointerReplacesAnother) {
    Announce({"buy_card", "daub", "bingo"});
    Guides().ShowCursorGuide("buy_card", Find("RightArrow"));
    _game.WaitFor("guide.buy_card");
    // "daub" has to queue behind "buy_card", while "bingo" goes past both. The name "card1"
    // belongs to the urgent pointer, and StopCursorGuide uses it below to end that one alone, so
    // that "daub" gets its turn.
    Guides().ShowCursorGuide("daub", Find("LeftArrow"));
    Guides().ShowCursorGuide("bingo", Find("Player"), "card1", true, true);
    _game.Pass(0.5);
    EXPECT_TRUE(_game.Shows("guide.bingo"));
    EXPECT_FALSE(_game.Shows("guide.buy_card"));
    Guides().StopCursorGuide("card1");
    _game.WaitFor("guide.daub");
    _game.skipsIdleFrames = true;
    _game.Pass(16);
    EXPECT_FALSE(_game.Shows("guide.daub")) << "the pointer must disappear if the player ignores it";
}

TEST_F(GuidesTest, PointerTextDoesNotCoverItsButton) {
    Announce({"bingo"});
    Guides().ShowCursorGuide("bingo", Find("Settings"));
    _game.WaitFor("guide.bingo");
    _game.Pass(0.5);
    // Both rectangles are in the button's coordinates, with y growing upwards. If the button spans
    // -40 to 40 both ways, a note with its right edge at -50 and its top at 10 passes, and one
    // whose top is at -50 lies below the button and fails.
    const stage::Rect button = Find("Settings")->LocalRect(), note = Find("Note")->BoundsIn(*Find("Settings"));
    EXPECT_LT(note.Max().x, button.x);
    EXPECT_GT(note.Max().y, button.y) << "the text must be beside the button, not below it";
    ExpectArrowPointsAt(*Find("Settings"));
    _game.CheckScreen("guide-pointer-corner");
}

TEST_F(GuidesTest, PointerTextIsAboveArrowInPortrait) {
    // The screen is turned upright before the pointer is requested, so the pointer is laid out for
    // this shape from the start.
    stage::Get<stage::Surface>().Resize(1080, 2400);
    Guides().ShowCursorGuide("buy_card", Find("RightArrow"));
    _game.WaitFor("guide.buy_card");
    _game.Pass(0.5);
    const stage::RectTransform& screen = *Find("Note")->GetObject().Parent()->GetRect();
    // The note's lower edge must not be below the arrow's upper edge. Both are measured in the
    // note's parent, because bounds can be compared only within one coordinate system.
    EXPECT_GE(Find("Note")->BoundsIn(screen).y, Find("Arrow")->BoundsIn(screen).Max().y);
    EXPECT_TRUE(screen.LocalRect().Contains(Find("Note")->BoundsIn(screen).Min()));

    // On an upright screen, the arrow at a power-up is beside the button.
    Announce({"powerup"});
    // The two buttons need arrows that point in different directions. Each pass first stops the
    // pointer of the step before, which is "buy_card" at first and then "powerup" at the other
    // button, so that a new one is built.
    for (const char* const button : {"LeftArrow", "RightArrow"}) {
        Guides().StopCursorGuide();
        Guides().ShowCursorGuide("powerup", Find(button));
        _game.WaitFor("guide.powerup");
        _game.Pass(0.5);
        ExpectArrowPointsAt(*Find(button));
    }
}

TEST_F(GuidesTest, ShopTabGuideAppearsWhenOpenedDirectly) {
    Announce({"gc_shop_chests"});
    // Opens the popup on its chests without a press on a tab, so the guide can't depend on that
    // press.
    Game::GetFeature<ShopFeature>()->ShowShopPopup(ShopType::Chests);
    _game.WaitFor("guide.gc_shop_chests");
}

TEST_F(GuidesTest, GuidesWaitDuringReconnection) {
    Guides().ShowTooltip({.TooltipId = "newlobby_tutorial"});
    _game.WaitFor("guide.newlobby_tutorial");
    _game.Pass(0.5);
    _game.network->Restart();
    _game.WaitFor("Reconnecting");
    // TryPress reports whether the press was possible. It must not be while the game reconnects,
    // because the message lies above the guide.
    EXPECT_FALSE(_game.TryPress("GoOn"));
    _game.TakePicture("guide-reconnecting");
    // The guide that was open before the connection broke must still be there, and its button must
    // work again.
    _game.Press("GoOn");
}

// Throws random requests, presses and popups at the game, then clears up as a player would and
// checks that nothing remains blocked or highlighted. The seeds share one game, so a later seed
// starts from whatever the earlier ones left.
TEST_F(GuidesTest, ScreenIsUsableAfterRandomGuides) {
    static constexpr const char* Ids[] = {
        "newlobby_tutorial", "newlobby_tutorial2", "newlobby_tutorial3", "newlobby_tutorial4", "unknown guide"};
    static constexpr const char* Elements[] = {"Player", "Shop", "Play", "LeftArrow"};
    // The environment variable sets how many seeds are played. Without it there are three.
    const char* const many = std::getenv("PELLAVO_LOBBIES");
    for (int seed = 1; seed <= (many ? std::atoi(many) : 3); ++seed) {
        // The generator's sequence is fixed by the standard and is used with a plain remainder, so
        // a seed draws the same numbers everywhere.
        std::mt19937 random(seed);
        std::string story = "seed " + std::to_string(seed) + ":";
        // The story in a failure message consists of indices into this array. Adding, removing or
        // reordering events changes what each seed does, and so does an extra draw inside an
        // event.
        const std::function<void()> Events[] = {
            [&] {
                // Can be empty, because a popup or another screen may have hidden the element. The
                // guide is then requested with an empty reference.
                const stage::Ref<stage::RectTransform> element = Find(Elements[random() % std::size(Elements)]);
                TooltipQueueData guide{.TooltipId = Ids[random() % std::size(Ids)],
                    .UseArrow = random() % 2 == 0,
                    .Priority = static_cast<int>(random() % 3),
                    .OverrideAsset = random() % 8 == 0 ? "there is no such screen" : "",
                    .DisplayOnPopup = random() % 2 == 0,
                    .GhostGuide = true};
                if (random() % 2) guide.HighlightedElements = {element};
                Guides().ShowTooltip(std::move(guide));
            },
            [&] { Guides().ShowCursorGuide("buy_card", Find(Elements[random() % std::size(Elements)])); },
            [&] { Guides().StopCursorGuide({}, random() % 2); },
            [&] { Guides().ForcefullyStop(); },
            [&] { Guides().ForcefullyStop({Ids[random() % std::size(Ids)]}); },
            [&] { Popups().Show(Game::GetService<IControllerFactory>()->Create<FirstCarPopupController>()); },
            [&] { Popups().CloseAllPopups(PopupCloseCommand::Close); },
            [&] {
                const int continent = 1 + static_cast<int>(random() % 5);
                Game::GetFeature<LobbyRoomFeature>()->SetContinentActionButton(continent);
            },
            [&] { _game.TryPress("GoOn"); },
            [&] { _game.TryPress("Play"); },
            [&] { Game::GetFeature<LobbyRoomFeature>()->GoToLobby(); },
        };
        // Sixty events with pauses of 0 to 0.7 seconds. With a pause of 0, two events meet before
        // the game has had time to react to the first.
        for (int i = 0; i < 60; ++i) {
            const auto event = random() % std::size(Events);
            story += " " + std::to_string(event);
            Events[event]();
            _game.Pass(static_cast<double>(random() % 8) / 10);
        }
        SCOPED_TRACE(story);
        // The events may have ended in a room or on another continent. Both are set back, with
        // time to settle, so that the elements checked below can be on the screen.
        Game::GetFeature<LobbyRoomFeature>()->GoToLobby();
        _game.Pass(4);
        Game::GetFeature<LobbyRoomFeature>()->SetContinentActionButton(1);
        _game.Pass(2);
        // Guides and popups may still be queued, so up to 80 are dismissed, one per second. "Ok"
        // is tried only if "GoOn" could not be pressed.
        for (int i = 0; i < 80 && (Guides().IsTooltipPlaying() || Popups().IsActiveAnyPopup()); ++i) {
            _game.TryPress("GoOn") || _game.TryPress("Ok");
            _game.Pass(1);
        }
        EXPECT_FALSE(Guides().IsTooltipPlaying());
        EXPECT_FALSE(Popups().IsLogicallyBlocked());
        for (const char* const name : Elements) {
            const auto element = Find(name);
            EXPECT_FALSE(element && element->GetObject().Find<stage::Canvas>()) << name;
        }
        _game.Press("Shop");
        _game.WaitFor("ShopPopup");
        _game.Press("Close");
        // Stops at the first seed that fails, since the next ones would start from the broken
        // state and bury the useful message.
        if (HasFailure()) return;
    }
}

}  // namespace
}  // namespace Engine
