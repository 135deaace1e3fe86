// Restarts the client when the server is about to restart. Before that, players can finish what they have paid for, and
// a popup explains the restart. Afterwards they return to the room or saga that they were in.
#pragma once

#include <optional>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "game/session/state_ids.h"

namespace Engine {

class SwapConfirmController;

class ReloadFeature final : public BaseFeature {
public:
    // Return the room or the saga that the player was in before the restart, but only on the first call. nullopt if the
    // player was somewhere else.
    std::optional<int> TryRecoverReloadRoomState();
    std::optional<std::string> TryRecoverReloadSagaState();
    // Whether the player was in a room or a saga before the restart, and hasn't been taken back yet.
    bool IsReturnPending() const;

    // Whether a restart in this state would cost the player something: a round, its prizes, a minigame, or bingo cards
    // for a round that is about to begin.
    bool IsForbiddenReloadState(StateId state) const;

private:
    void Initialize() override;

    // Restarts the client if a trade got no answer, because only the server knows what the player has paid and
    // received. Waits until no round is being played and there is a connection. Afterwards the player is back where
    // they were.
    void OnTradeAnswered(int errorCode);
    // If a restart is due, and the player wouldn't lose anything now, restarts the client or asks the player to
    // confirm. Called again whenever the state of the game or of the room changes.
    void TryReload();
    void TryRestartAfterLostTrade(StateId state);
    void LeaveRoom();
    void ShowConfirmationPopup();
    void SaveReloadState() const;
    bool IsRecoverable(StateId state) const;

    bool _isAnnounced = false;
    bool _isAnswerMissing = false;
    std::shared_ptr<SwapConfirmController> _confirmation;
};

}  // namespace Engine
