// The lobby's screen, with the tiles on both sides of the deck. Its template lists the tiles, and each tile has its own
// controller.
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

// Belongs to a column of tiles. It does nothing itself, because each tile has its own controller.
class EmptySubViewController final : public BaseViewController<EmptySubView> {
    void OnViewLoaded() override {}
};

// Returns the name of the lobby's music on this continent.
std::string LobbyMusicName(int continentId);

}  // namespace Engine
