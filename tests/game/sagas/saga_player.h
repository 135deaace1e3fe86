// A test fixture for sagas.
#pragma once

#include <string>
#include <vector>

#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/room.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "tests/game/game.h"

namespace Engine {

// Starts a game against a practice server, brings it to the lobby with its popups closed, and
// offers short steps for the tests: open a saga, join a room, give away jigsaw pieces. The steps
// act on _game and wait until the expected state or button has appeared, so a test can continue at
// once. The static helpers look up features through Game, so they need a running game.
class SagaPlayer : public testing::Test {
protected:
    // Friday, the 5th of January 2024, 11:50: ten minutes before the weekend's saga opens, and before every track
    // changes its game.
    static constexpr practice::UtcTime FridayMorning{
        std::chrono::sys_days{std::chrono::January / 5 / 2024} + std::chrono::hours(11) + std::chrono::minutes(50)};

    // Level 14 is the lowest that opens the fairytale saga; at 13, the player only sees the
    // requirement.
    explicit SagaPlayer(int level = 14, practice::UtcTime start = FridayMorning, std::vector<std::string> options = {})
        : _game({}, "assets", {.start = start, .seed = 1, .level = level, .more = std::move(options)}) {
        _game.EnterLobby();
        CloseAll();
    }

    static std::shared_ptr<SagaFeature> Sagas() { return Game::GetFeature<SagaFeature>(); }
    // The reference belongs to the loaded content, so take it again after StartAgain. The saga and
    // the track must exist.
    static const GameContentSagaTrack& Track(const std::string& saga, std::size_t track = 0) {
        return *Sagas()->GetSagaByHri(saga)->Tracks[track];
    }
    static int RoomId() { return Game::GetFeature<RoomFeature>()->Data()->RoomId; }

    void CloseAll() {
        // The first second lets waiting popups open, so that they are closed too.
        _game.Pass(1);
        Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
        _game.Pass(1);
    }
    void WaitForState(StateId state) {
        _game.WaitUntil([state] { return IsIn(state); }, "the next state");
        _game.Pass(1);
    }
    void Show(const std::string& saga) {
        Sagas()->ShowSaga(saga);
        WaitForState(StateId::Saga);
    }
    void Join(int room) {
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(room);
        _game.WaitFor("Buy 2");
        CloseAll();
    }
    // Gives the player all pieces of these stops, as rounds do. The server reports each jigsaw that is completed.
    void GivePieces(const GameContentSagaTrack& track, int firstStop, int lastStop) {
        // Grant adds the piece on the server, and Deposit hands the result to the game, so both
        // hold the same amount.
        for (int stop = firstStop; stop <= lastStop; ++stop)
            for (const auto* const piece : *track.Collection->Collectibles.Find(stop))
                Game::GetService<InventoryBingoService>()->Deposit(
                    practice::Grant(_game.OnServer(), {{"collectibles/" + std::to_string(piece->Id), 1}}));
    }

    Game _game;
};

}  // namespace Engine
