// Opens the showroom. Tests find texts on its screen and press them, as a player would.
#pragma once

#include <gtest/gtest.h>

#include "framework/logs/debugger.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/picture.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "stage/widgets/input.h"
#include "stage/widgets/pointer.h"
#include "tests/framework/showroom.h"

namespace Showroom {

class ShowroomTest : public testing::Test {
protected:
    // Builds the stage and then the client, and lets one second pass so that the hall can open. A
    // derived fixture can pass another asset folder.
    explicit ShowroomTest(const std::filesystem::path& assets = "assets")
        : _stage{{.drivenClocks = true, .width = 1280, .height = 640, .assets = assets}} {
        // Subscribed before the client is built, so that lines logged while it starts are in
        // `_log`, too.
        _listening = stage::OnLogLine().Subscribe([this](const stage::LogLine& line) { _log += line.text + "\n"; });
        _client = std::make_unique<Client>();
        Foundation::Debugger::SetEnableLogs(true);
        // The result is not needed. The call makes sure that the pointers exist before a test
        // feeds the first input.
        stage::Get<stage::Pointers>();
        Wait(1);
    }

    // Advances the driven clock in steps of 0.05 seconds and rounds up to whole steps: 0.05 takes
    // one step, 0.12 takes three, and zero takes none.
    void Wait(double seconds) {
        for (double time = 0; time < seconds; time += 0.05) stage::Get<stage::Loop>().Step(0.05);
    }
    // Returns the visible text with these words, even if something covers it. Null if there is none.
    stage::Text* Find(const std::string& words) {
        // The words must be the whole visible text, not a part of it. If several texts match, the
        // first in the order of the search is returned.
        for (auto* text : stage::Get<stage::Scene>().Root().FindAllInChildren<stage::Text>())
            if (text->IsEnabledAndActive() && text->VisibleText() == words) return text;
        return nullptr;
    }
    bool Sees(const std::string& words) { return Find(words) != nullptr; }

    void PressAt(stage::Vector2 pixels, double waitAfter = 1) {
        auto& input = stage::Get<stage::Input>();
        input.FeedMouseMove(pixels);
        // The pointer gets a step of its own before the button goes down, and pressing and
        // releasing happen in separate steps. Within a single step, the widgets might see only the
        // final state.
        Wait(0.05);
        for (const bool isDown : {true, false}) {
            input.FeedMouseButton(stage::MouseButton::Left, isDown);
            Wait(0.05);
        }
        Wait(waitAfter);
    }
    // Presses the screen at the centre of the text, so the press lands on whatever lies in front
    // there. A missing text fails the test and leaves this method, but the test itself goes on.
    void Press(const std::string& words, double waitAfter = 1) {
        const stage::Text* text = Find(words);
        ASSERT_TRUE(text) << words;
        const stage::Vector2 middle = text->GetRect()->LocalRect().Center();
        PressAt(stage::Camera::WorldToScreen(text->GetTransform().PointToWorld({middle.x, middle.y, 0})), waitAfter);
    }
    // Saves images of the screen to build/pictures, if the environment variable PICTURES is set.
    void SavePictures(const std::string& name) {
        if (!std::getenv("PICTURES")) return;
        stage::SavePicture("build/pictures/showroom-" + name + "-phone.png", 2400, 1080);
        stage::SavePicture("build/pictures/showroom-" + name + "-upright.png", 1080, 2400);
        Wait(0.05);
    }
    void PressBack() {
        auto& input = stage::Get<stage::Input>();
        for (const bool isDown : {true, false}) {
            input.FeedKey(stage::Key::Escape, isDown);
            Wait(0.05);
        }
        Wait(1);
    }

    // The order of these members matters, because they are destroyed in reverse: first the client,
    // then the subscription, then the log that it writes to, and at the end the stage that they
    // all use.
    stage::Stage _stage;
    std::string _log;
    stage::Subscription _listening;
    std::unique_ptr<Client> _client;
};

}  // namespace Showroom
