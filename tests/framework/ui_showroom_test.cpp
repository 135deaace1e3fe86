// A walk through the showroom, as a player takes it: by looking and pressing.
#include "framework/states/fsm.h"
#include "tests/framework/showroom_fixture.h"

namespace Showroom {

TEST_F(ShowroomTest, PlacesChangeAndPopupsTakeTurns) {
    Press("Garden");
    EXPECT_FALSE(Sees("Gifts"));
    Press("Hint");
    EXPECT_TRUE(Sees("The way back is to the left"));
    Press("Hall");
    Press("Gifts");
    EXPECT_TRUE(Sees("A gift from Ann"));
    EXPECT_FALSE(Sees("A gift from Bob")) << "his turn comes";

    Press("Another");
    EXPECT_TRUE(Sees("A gift from Ann's friend"));
    EXPECT_FALSE(Sees("A gift from Ann"));
    Press("Thanks");
    EXPECT_TRUE(Sees("A gift from Ann"));
    Press("Thanks");
    EXPECT_TRUE(Sees("A gift from Bob"));
    PressBack();
    EXPECT_TRUE(Sees("A gift from Cid"));
    PressAt({20, 20});
    EXPECT_FALSE(Sees("Thanks"));

    Press("Gifts");
    _client->GetServiceResolver()->Resolve<Foundation::ClientFSM>()->PerformTransition(Way::ToGarden);
    Wait(2);
    EXPECT_TRUE(Sees("Hall"));
    EXPECT_FALSE(Sees("Thanks")) << "no popup comes along, nor after it";
}

TEST_F(ShowroomTest, WhatLiesAboveKeepsTouchesFromWhatLiesBelow) {
    Press("Alert");
    EXPECT_TRUE(Sees("The garden closes at ten"));
    Press("Garden");
    EXPECT_TRUE(Sees("The garden closes at ten"));
    Press("Thank you");
    EXPECT_FALSE(Sees("The garden closes at ten"));

    Press("Note");
    EXPECT_TRUE(Sees("Ann is in the garden"));
    Press("Loading");
    Press("Garden");
    EXPECT_TRUE(Sees("Gifts")) << "still loading";
    Wait(2);
    Press("Garden");
    EXPECT_FALSE(Sees("Gifts"));
    Wait(3);
    EXPECT_FALSE(Sees("Ann is in the garden"));
}

}  // namespace Showroom
