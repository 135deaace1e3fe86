// Walks through the showroom as a player would, by pressing what is on the screen.
#include "framework/states/fsm.h"
#include "tests/framework/showroom_fixture.h"

namespace Showroom {

TEST_F(ShowroomTest, PopupsAppearOneAtATime) {
    // Pictures are saved at points where the screen has settled.
    SavePictures("hall");
    Press("Garden");
    // "Gifts" is a button of the hall, so its absence shows that the hall has really been left.
    // Other tests use it in the same way.
    EXPECT_FALSE(Sees("Gifts"));
    Press("Hint");
    EXPECT_TRUE(Sees("The way back is to the left"));
    Press("Hall");
    Press("Gifts");
    EXPECT_TRUE(Sees("A gift from Ann"));
    EXPECT_FALSE(Sees("A gift from Bob")) << "Bob's gift must wait";
    SavePictures("gift");

    // A popup opened from another one goes in front of it, not to the end of the queue. When it
    // closes, Ann's gift returns first, and only then is it Bob's turn.
    Press("Another");
    EXPECT_TRUE(Sees("A gift from Ann's friend"));
    // The friend's text begins with the same words, so this check relies on Sees comparing whole
    // texts.
    EXPECT_FALSE(Sees("A gift from Ann"));
    Press("Thanks");
    EXPECT_TRUE(Sees("A gift from Ann"));
    Press("Thanks");
    EXPECT_TRUE(Sees("A gift from Bob"));
    // The remaining gifts are closed in two other ways, by the back key and by a press near the
    // corner, beside the popup.
    PressBack();
    EXPECT_TRUE(Sees("A gift from Cid"));
    PressAt({20, 20});
    EXPECT_FALSE(Sees("Thanks"));

    Press("Gifts");
    // The place is changed through the state machine and not by a press, as a popup is open. The
    // button "Hall" then shows that the garden was reached.
    _client->GetServiceResolver()->Resolve<Foundation::ClientFSM>()->PerformTransition(Way::ToGarden);
    Wait(2);
    EXPECT_TRUE(Sees("Hall"));
    EXPECT_FALSE(Sees("Thanks")) << "all popups close with their place";
}

TEST_F(ShowroomTest, TabsSwitchTheContent) {
    Press("Examples");
    Press("Friends");
    SavePictures("friends");
    EXPECT_TRUE(Sees("Ball 1"));
    Press("Invitations");
    SavePictures("invitations");
    // The content of the previous tab must be gone and not just covered by the new one.
    EXPECT_FALSE(Sees("Ball 1"));
    EXPECT_TRUE(Sees("Nobody has invited you yet."));
    Press("Playing");
    EXPECT_TRUE(Sees("Ball 2"));
    PressBack();
    EXPECT_FALSE(Sees("Ball 2"));
}

TEST_F(ShowroomTest, StripExamplesWork) {
    Press("Examples");
    Press("Lists");
    SavePictures("lists");
    // Each variant replaces the list, and each must begin with its first row. The name of the
    // variant is added to the message, since the loop checks the same text every time.
    for (const char* way : {"Few", "Endless", "Many", "To press"}) {
        Press(way);
        EXPECT_TRUE(Sees("Room 0")) << way;
    }
    Press("Room 1");
    EXPECT_TRUE(Sees("1"));
    SavePictures("lists-pressed");
    PressBack();
}

TEST_F(ShowroomTest, OverlaysBlockTouchesBelow) {
    Press("Alert");
    EXPECT_TRUE(Sees("The garden closes at ten"));
    // This press lands on the alert, which must neither close nor let it through to the button
    // below.
    Press("Garden");
    EXPECT_TRUE(Sees("The garden closes at ten"));
    Press("Thank you");
    EXPECT_FALSE(Sees("The garden closes at ten"));

    Press("Parts");
    SavePictures("parts");
    PressBack();

    Press("Note");
    EXPECT_TRUE(Sees("Ann is in the garden"));
    // The note is still visible here, but unlike the alert it must let presses pass.
    Press("Loading");
    Press("Garden");
    EXPECT_TRUE(Sees("Gifts")) << "the loading screen still covers the button";
    // After this wait the loading screen has gone, and the same press now leads to the garden.
    Wait(2);
    Press("Garden");
    EXPECT_FALSE(Sees("Gifts"));
    Wait(3);
    EXPECT_FALSE(Sees("Ann is in the garden"));
}

TEST_F(ShowroomTest, PopupListsStayWithinTheScreen) {
    Press("Parts");
    auto& surface = stage::Get<stage::Surface>();
    // The checks below keep 10 more than the notches of 100 and 40 free, on both sides. On a
    // screen of 1688 x 780, corners must lie between 110 and 1578 across and between 50 and 730
    // down.
    surface.SetNotches(100, 0, 0, 40);
    for (const stage::Vector2 screen : {stage::Vector2{1688, 780}, {1024, 768}, {780, 1688}}) {
        surface.Resize(static_cast<int>(screen.x), static_cast<int>(screen.y));
        // The layout needs a frame to follow the new size before it is measured.
        Wait(0.1);
        // "Guests" is a text inside the list, so its parent is the rectangle to measure.
        const stage::Transform& place = Find("Guests")->GetObject().Parent()->GetTransform();
        const stage::RectTransform& list = *place.GetObject().GetRect();
        // Two opposite corners are enough for an upright rectangle. They go through world space to
        // the screen, so that the canvas's scale is included.
        for (const auto corner : {list.LocalRect().Min(), list.LocalRect().Max()}) {
            const stage::Vector2 seen = stage::Camera::WorldToScreen(place.PointToWorld({corner.x, corner.y, 0}));
            EXPECT_GT(seen.x, 110) << screen.x;
            EXPECT_LT(seen.x, screen.x - 110);
            EXPECT_GT(seen.y, 50) << screen.x;
            EXPECT_LT(seen.y, screen.y - 50);
        }
    }
}

// The templates in assets/showroom/ must work unchanged.
TEST_F(ShowroomTest, ExamplePagesWork) {
    Press("Examples");
    Press("Reactions");
    Press("Open");
    Wait(2);
    EXPECT_TRUE(Sees("500 coins"));
    PressBack();

    Press("Lists");
    EXPECT_TRUE(Sees("Room 1") && Sees("Guest 10000"));
    PressBack();

    Press("Chat");
    // The field must be pressed first, because the text is fed to the input as a whole and not to
    // a certain field.
    Press("Say something");
    stage::Get<stage::Input>().FeedText("good evening");
    Wait(0.1);
    Press("Send");
    EXPECT_TRUE(Sees("You: good evening"));
    PressBack();

    Press("Moves");
    SavePictures("moves");
    // The short wait of 0.2 seconds starts moves while earlier ones may still be running. The
    // longer wait after the loop lets them finish.
    for (const char* const move :
        {"Right", "Pale", "Wide", "Tilt", "Some of it", "On top", "Wait", "To the star", "Go away", "Everything"})
        Press(move, 0.2);
    Wait(2);
    EXPECT_TRUE(Sees("1") && !Sees("2"));
    EXPECT_TRUE(Sees("On a phone"));
    SavePictures("moves-made");
    PressBack();

    Press("Odds");
    SavePictures("odds");
    EXPECT_TRUE(Sees("Line 1000: good evening"));
    Press("Leave");
    EXPECT_FALSE(Sees("Odds and ends"));

    // Only the first pair names its type; the others take it from there. Going back at the end of
    // each round makes the next page's button reachable again.
    for (const auto& [page, words] :
        {std::pair{"Layout", "Write, and it grows"}, {"Widgets", "Lights"}, {"Film", "Pause"}}) {
        Press(page);
        EXPECT_TRUE(Sees(words)) << page;
        PressBack();
    }
}

}  // namespace Showroom
