// The lobby's screen. What is on it depends on its template: each button there has its own controller.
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

// Groups the buttons below it, so that they appear and disappear together.
class EmptySubViewController final : public BaseViewController<EmptySubView> {
    void OnViewLoaded() override {}
};

// Returns the name of the lobby's music on this continent.
std::string LobbyMusicName(int continentId);

}  // namespace Engine
