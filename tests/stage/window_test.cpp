#include "stage/screen/window.h"

#include <cstdlib>

#include <SDL.h>
#include <gtest/gtest.h>

#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace {

using namespace stage;

// A window on a display that nobody sees.
class WindowTest : public testing::Test {
protected:
    WindowTest() {
        _subscriptions += _loop.OnFocus.Subscribe([this](bool on) { _told += on ? "focus " : "no focus "; });
        _subscriptions += _loop.OnPause.Subscribe([this](bool on) { _told += on ? "pause " : "no pause "; });
        _subscriptions += _loop.OnQuit.Subscribe([this] { _told += "quit "; });
        _subscriptions += _loop.At(Phase::Draw).Subscribe([this] { _told += "drawn "; });
        _loop.Step();
    }
    // What is told in the frame in which it arrives.
    std::string After(SDL_EventType type, SDL_WindowEventID what = SDL_WINDOWEVENT_NONE) {
        SDL_Event event{};
        event.type = type;
        if (type == SDL_WINDOWEVENT) event.window.event = static_cast<Uint8>(what);
        SDL_PushEvent(&event);
        return NextFrame();
    }
    std::string NextFrame() {
        _told.clear();
        _loop.Step();
        return _told;
    }

    const int _display = setenv("SDL_VIDEODRIVER", "dummy", 1);
    Stage _stage{{.headless = false, .drivenClocks = true}};
    Loop& _loop = Get<Loop>();
    Window& _window = Get<Window>();
    std::string _told;
    Subscriptions _subscriptions;
};

TEST_F(WindowTest, OnlyAHiddenGameRests) {
    ASSERT_TRUE(_window.IsOpen());
    EXPECT_EQ(After(SDL_WINDOWEVENT, SDL_WINDOWEVENT_FOCUS_LOST), "drawn ") << "others may have the keyboard";
    EXPECT_EQ(After(SDL_WINDOWEVENT, SDL_WINDOWEVENT_MINIMIZED), "no focus pause drawn ");
    EXPECT_EQ(After(SDL_WINDOWEVENT, SDL_WINDOWEVENT_RESTORED), "no pause focus drawn ");
}

TEST_F(WindowTest, ClosingItEndsTheGameBetweenFrames) {
    EXPECT_EQ(After(SDL_QUIT), "drawn ");
    EXPECT_EQ(NextFrame(), "quit drawn ");
    EXPECT_EQ(After(SDL_QUIT), "drawn ") << "once";
}

}  // namespace
