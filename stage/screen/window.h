// The window on the player's desk: shows what the painter gathered, and passes on what keys, mouse and fingers do.
#pragma once

#include <memory>

#include "stage/core/event.h"

namespace stage {

class Stage;

class Window {
public:
    // A headless run has none. Neither has a machine without a display: the game then goes on unseen.
    explicit Window(Stage& stage);
    ~Window();

    bool IsOpen() const { return _handles != nullptr; }

    // The next run begins in the same way.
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
