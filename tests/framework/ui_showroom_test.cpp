// A walk through the showroom, as a player takes it: by looking and pressing.
#include <gtest/gtest.h>

#include "framework/core/fsm.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "stage/widgets/input.h"
#include "stage/widgets/pointer.h"
#include "tests/framework/showroom.h"

namespace Showroom {

class ShowroomTest : public testing::Test {
protected:
    ShowroomTest() {
        stage::Get<stage::Pointers>();
        Wait(1);
    }

    void Wait(double seconds) {
        for (double time = 0; time < seconds; time += 0.05) stage::Get<stage::Loop>().Step(0.05);
    }
    // What stands there to be read, whether something lies above it or not.
    stage::Text* Find(const std::string& words) {
        for (auto* text : stage::Get<stage::Scene>().Root().FindAllInChildren<stage::Text>())
            if (text->IsEnabledAndActive() && text->VisibleText() == words) return text;
        return nullptr;
    }
    bool Sees(const std::string& words) { return Find(words) != nullptr; }

    void PressAt(stage::Vector2 pixels) {
        auto& input = stage::Get<stage::Input>();
        input.FeedMouseMove(pixels);
        Wait(0.05);
        for (const bool isDown : {true, false}) {
            input.FeedMouseButton(stage::MouseButton::Left, isDown);
            Wait(0.05);
        }
        Wait(1);
    }
    void Press(const std::string& words) {
        const stage::Text* text = Find(words);
        ASSERT_TRUE(text) << words;
        const stage::Vector2 middle = text->GetRect()->LocalRect().Center();
        PressAt(stage::Camera::WorldToScreen(text->GetTransform().PointToWorld({middle.x, middle.y, 0})));
    }
    void PressBack() {
        auto& input = stage::Get<stage::Input>();
        for (const bool isDown : {true, false}) {
            input.FeedKey(stage::Key::Escape, isDown);
            Wait(0.05);
        }
        Wait(1);
    }

    stage::Stage _stage{{.drivenClocks = true, .width = 1280, .height = 640}};
    Client _client;
};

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
    _client.GetServiceResolver()->Resolve<Foundation::ClientFSM>()->PerformTransition(Way::ToGarden);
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
