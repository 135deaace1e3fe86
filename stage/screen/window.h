// The window. Shows what the painter has gathered, and passes on input from keyboard, mouse and fingers.
#pragma once

#include <memory>

#include "stage/core/event.h"

namespace stage {

class Stage;

class Window {
public:
    // Opens the window. In a headless run, or if there is no display, the game runs without a window.
    explicit Window(Stage& stage);
    ~Window();

    bool IsOpen() const { return _handles != nullptr; }

    // Whether the window fills the screen. SetFullScreen also saves the choice for the next start of the game.
    bool IsFullScreen() const;
    void SetFullScreen(bool isFull);

private:
    struct Handles;

    void ReadEvents();
    void Draw();

    Stage& _stage;
    std::unique_ptr<Handles> _handles;
    Subscriptions _subscriptions;
    bool _isFullScreen;
};

}  // namespace stage
