/*
 * Builds a table of scripted routes, each leading from the lobby of a new game to a popup or
 * screen whose buttons are hard to reach. An entry pairs a level and game options with a function
 * that drives the game by pressing buttons, calling features directly or acting on the practice
 * server. The helpers hold steps that are shared or too long for the table. Because a route is
 * replayed in a fresh game for each tap, it has to set up what it needs itself and can't build on
 * another entry.
 */
#include "tests/game/quick_errands.h"

#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/room.h"
#include "game/collections/achieved_collectible_popup.h"
#include "game/collections/collection_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/profile/passport/passport_feature.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_data.h"
#include "game/sagas/saga_feature.h"
#include "practice/company.h"
#include "practice/deeds.h"
#include "practice/features/friends.h"
#include "practice/features/mail.h"
#include "practice/features/maintenance.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/widgets/input.h"
#include "tests/game/room_player.h"

namespace Engine {

namespace {

// The returned function owns the list, because it runs long after this call has ended, and more
// than once. Time passes only after the last press, so Press alone has to be able to reach each
// following button.
std::function<void(Game&)> Along(std::vector<std::string> buttons) {
    return [buttons = std::move(buttons)](Game& game) {
        for (const std::string& button : buttons) game.Press(button);
        game.Pass(2);
    };
}

// Joins without going through the lobby's buttons. The wait has to come before RoomPlayer, which
// acts inside the open room.
void PlayIn(Game& game, int room) {
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(room);
    game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    RoomPlayer(game, 1).Buy(1);
}

// Opens the garage, with a car that the player has just bought, and money for its parts.
void OpenGarage(Game& game) {
    // The grant is made on the server and its result goes into the client's inventory, so both
    // sides know of the money before anything is bought.
    Game::GetService<InventoryBingoService>()->Deposit(
        practice::Grant(game.OnServer(), {{"gems", 500}, {"bingoCredits", 500}}));
    for (const char* const button : {"MyCar", "Pack velvet_comet", "Buy", "DriveHome"}) game.Press(button);
    game.Pass(2);
}

// Ends at the current episode of the given line, which must have a current track and episode, as
// both are dereferenced directly.
void GetOffAt(Game& game, const std::string& line) {
    const auto sagas = Game::GetFeature<SagaFeature>();
    sagas->ShowSaga(line);
    game.WaitUntil([] { return IsIn(StateId::Saga); }, "the saga to open");
    // The button is named after the episode, so its name is looked up once the saga is open.
    game.Press(sagas->TryGetCurrentEpisode(*sagas->CurrentTrack())->Name);
    game.Pass(2);
}

// Opens the bonus chest of the island, leaves the island, and waits until it has disappeared.
void SinkIsland(Game& game) {
    // The wait at the end can take up to an hour of game time.
    game.skipsIdleFrames = true;
    game.Press("Island");
    game.WaitUntil([] { return IsIn(StateId::TreasureIsland); }, "the island to open");
    game.Pass(1);
    // Close the rules of the island.
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    game.Pass(1);
    // The condition itself plays the island: each check tries all eight buttons and gives every
    // successful press two seconds. TryPress passes over buttons that can't be pressed now, so the
    // route needn't know which level or chest comes next.
    game.WaitUntil(
        [&] {
            for (const char* const button :
                {"ClaimLevel", "GoOn", "Chest1", "Chest2", "Chest3", "Chest4", "Chest5", "Chest6"})
                if (game.TryPress(button)) game.Pass(2);
            return game.Shows("BonusOpened");
        },
        "the bonus chest");
    for (const char* const button : {"GoOn", "Leave"}) game.Press(button);
    game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to open");
    // Ends as soon as the island has gone, or quietly after 60 rounds of 60 seconds, which is 3600
    // seconds.
    for (int minute = 0; minute < 60 && !game.Shows("IslandHasGone"); ++minute) {
        // Press a key now and then, or the game disconnects the player.
        for (const bool isDown : {true, false}) stage::Get<stage::Input>().FeedKey(stage::Key::A, isDown);
        game.Pass(60);
    }
    game.Pass(2);
}

// Presses nothing: the letter is sent from the server, and the film is expected to open by itself.
void SendFilm(Game& game) {
    pellavo::MailboxMessage letter;
    letter.set_type("bulletin");
    letter.set_displaytarget("video");
    practice::SendMail(game.OnServer(), letter);
    game.WaitFor("Film");
}

}  // namespace

// A route has to end outside the lobby: there the test picks no button and takes the errand as
// finished.
std::vector<Errand> Errands() {
    return {
        {25, {},
            [](Game& game) {
                // Raises the count on the server, so no round has to be played to bring up the
                // bulletin.
                practice::Count(game.OnServer(), "rounds");
                game.WaitFor("BulletinPopup");
            }},
        {25, {}, SendFilm},
        {25, {},
            [](Game& game) {
                game.server.Part<practice::Maintenance>().Announce();
                game.Pass(5);
            }},
        // The practice server turns this popup off with a flag, so open it directly.
        {25, {},
            [](Game&) {
                // Needs at least one collection with a collectible in tier 1.
                const auto& collection = *Game::GetFeature<CollectionFeature>()->Collections().front();
                Game::GetService<IPopupService>()->Show(
                    Game::GetService<IControllerFactory>()->Create<AchievedCollectiblePopupController>(
                        *collection.Collectibles.Find(1)->front()));
            }},
        {40, {}, Along({"Player", "Edit"})},
        {40, {}, Along({"Albums", "Stamp(Clone)"})},
        {40, {}, Along({"Settings", "SignIn", "Facebook"})},
        {40, {}, Along({"Settings", "SignIn", "Facebook", "OldFriend"})},
        {40, {"--race race"}, Along({"Race"})},
        {40, {},
            [](Game& game) {
                const int friendId = practice::RegularId(0);
                practice::Befriend(game.OnServer(), friendId);
                // Gives the client time to learn of the new friend before the passport is opened.
                game.Pass(2);
                Game::GetFeature<PassportFeature>()->ShowFriendPassport(friendId);
                game.Pass(3);
            }},
        {12, {},
            [](Game& game) {
                OpenGarage(game);
                // Buys a part with the money left from OpenGarage. A later entry stops at the same
                // tab without buying, which leaves the part unowned.
                for (const char* const button : {"ExtrasTab", "wheels_gilded", "BuyParts"}) game.Press(button);
                game.Pass(2);
            }},
        {12, {}, OpenGarage},
        {12, {},
            [](Game& game) {
                OpenGarage(game);
                game.Press("ExtrasTab");
                game.Pass(1);
            }},
        // Only portrait screens have a popup for the parts that fit a car.
        {12, {},
            [](Game& game) {
                // The size is changed before the garage opens, so that its views are built for a
                // screen higher than it is wide.
                stage::Get<stage::Surface>().Resize(1080, 2400);
                game.Pass(1);
                for (const char* const step : {"MyCar", "MyCarsTab", "ExtrasTab", "WheelsMarker"}) game.Press(step);
                game.Pass(1);
            }},
        {60, {},
            [](Game& game) {
                // Buys first, so that Back is pressed by a player who already takes part in the
                // round.
                PlayIn(game, 1);
                game.Press("Back");
                game.Pass(2);
            }},
        // This room explains its pattern in a popup.
        {60, {}, [](Game& game) { PlayIn(game, 10); }},
        {60, {}, [](Game& game) { GetOffAt(game, "fairytalesaga"); }},
        {60, {}, [](Game& game) { GetOffAt(game, "fairytalesaga^2"); }},
        {60, {}, [](Game& game) { GetOffAt(game, "fairytalesaga^3"); }},
        {60, {},
            [](Game& game) {
                Game::GetFeature<SagaFeature>()->ShowSaga("fairytalesaga");
                game.Press("Book");
                game.Pass(2);
            }},
        {60, {},
            [](Game& game) {
                const auto sagas = Game::GetFeature<SagaFeature>();
                // Takes the room from the saga's first track instead of a fixed number, and joins
                // it without opening the saga screen.
                Game::GetFeature<RoomFeature>()->ForceJoinRoom(
                    sagas->GetSagaByHri("fairytalesaga")->Tracks.front()->Room->Id);
                // Wait for the popup that says which game is played in the room.
                game.WaitFor("All aboard");
                for (const char* const button : {"Play", "Labels"}) game.Press(button);
                game.Pass(2);
            }},
        {40, {"--island"}, SinkIsland},
    };
}

}  // namespace Engine
