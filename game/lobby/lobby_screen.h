// The lobby's own screen. What stands on it is up to its template: each button brings a controller of its own.
#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class EmptySubView;
class LobbyView;

class LobbyController final : public BaseViewController<LobbyView> {
    std::string DefaultAssetName() const override { return "LobbyView"; }
    void OnViewLoaded() override;
};

// Lets a part of a screen be one block: the buttons in it come and go together.
class EmptySubViewController final : public BaseViewController<EmptySubView> {
    void OnViewLoaded() override {}
};

// The lobby sounds like the continent that it shows.
std::string LobbyMusicName(int continentId);

}  // namespace Engine
