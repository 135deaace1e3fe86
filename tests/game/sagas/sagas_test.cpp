// The railway as a player travels it: from the lobby to a road, into a room whose game changes, and back.
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/room.h"
#include "game/player/user_state_feature.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/sagas/saga_track_room_rotation_controller.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

using std::chrono::minutes;

// Friday, the 5th of January 2024, 11:50: ten minutes before the weekend's line opens, and the night train's game
// changes.
constexpr practice::UtcTime FridayMorning{std::chrono::sys_days{std::chrono::January / 5 / 2024} +
                                          std::chrono::hours(11) + minutes(50)};

class SagasTest : public testing::Test {
protected:
    explicit SagasTest(int level = 14, practice::UtcTime start = FridayMorning)
        : _game({}, "assets", {.start = start, .seed = 1, .level = level}) {
        _game.EnterLobby();
        CloseAll();
    }

    static std::shared_ptr<SagaFeature> Sagas() { return Game::GetFeature<SagaFeature>(); }
    static const GameContentSagaTrack& Track(const std::string& saga, std::size_t track = 0) {
        return *Sagas()->GetSagaByHri(saga)->Tracks[track];
    }
    practice::Player& OnServer() { return *_game.server.FindPlayer(Game::GetFeature<UserStateFeature>()->GetUserId()); }

    void CloseAll() {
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
    static int RoomId() { return Game::GetFeature<RoomFeature>()->Data()->RoomId; }

    Game _game;
};

TEST_F(SagasTest, NamesLeadToTheirTracks) {
    for (const auto& [name, track] : std::map<std::string, std::size_t>{
             {"fairytalesaga", 0}, {"fairytalesaga^2", 1}, {"fairytalesaga^9", 2}, {"fairytalesaga^x", 0}}) {
        Show(name);
        EXPECT_EQ(Sagas()->CurrentTrack(), &Track("fairytalesaga", track)) << name;
        EXPECT_TRUE(Sagas()->IsSaga());
    }
    int answers = 0;
    Sagas()->ShowSaga("nosaga", [&](const Result<>& shown) { answers += shown.Failed(); });
    EXPECT_EQ(answers, 1);
    Sagas()->GoToLobbyState({});
    WaitForState(StateId::Lobby);
    EXPECT_FALSE(Sagas()->IsSaga());
    // The weekend has not begun yet.
    Sagas()->ShowSaga("weekendsaga");
    _game.Pass(2);
    EXPECT_TRUE(IsIn(StateId::Lobby));
}

TEST_F(SagasTest, TellsWhenItRuns) {
    const GameContentSaga* const weekend = Sagas()->GetSagaByHri("weekendsaga");
    std::vector<const GameContentSaga*> changed;
    const auto changes =
        Sagas()->OnSagaStateChanged.Subscribe([&](const GameContentSaga& saga) { changed.push_back(&saga); });
    EXPECT_EQ(Sagas()->GetSagaState(weekend), SagaState::StartSoon);
    EXPECT_EQ(Sagas()->GetSagaState(Sagas()->GetSagaByHri("fairytalesaga")), SagaState::Active);
    EXPECT_EQ(Sagas()->GetSagaState(nullptr), SagaState::InActive);
    _game.Pass(11 * 60);
    EXPECT_EQ(changed, std::vector{weekend});
    EXPECT_EQ(Sagas()->GetSagaState(weekend), SagaState::EndSoon);
}

// From anywhere: his own line is the current one then.
TEST_F(SagasTest, WhoeverJoinsARoomIsOnItsLine) {
    const GameContentSagaTrack& train = Track("fairytalesaga");
    ASSERT_TRUE(train.Room);
    EXPECT_FALSE(Sagas()->IsSaga());
    Join(train.Room->Id);
    EXPECT_TRUE(Sagas()->IsSaga());
    EXPECT_EQ(Sagas()->CurrentTrack(), &train);
    EXPECT_EQ(Sagas()->SelectedEpisode()->Name, "Departure");
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    WaitForState(StateId::Saga);
    Join(1);
    EXPECT_FALSE(Sagas()->IsSaga()) << "an ordinary room";
}

// Stops follow from what he owns.
TEST_F(SagasTest, AStopIsDoneWhenItsPiecesAreThere) {
    const GameContentSagaTrack& train = Track("fairytalesaga");
    const SagaEpisode& first = train.Stories[0].Levels[0];
    EXPECT_EQ(Sagas()->TryGetCurrentEpisode(train), &first);
    for (const auto* const piece : *train.Collection->Collectibles.Find(first.RollingGroup))
        practice::Grant(OnServer(), {{"collectibles/" + std::to_string(piece->Id), 1}});
    _game.StartAgain();
    _game.WaitFor("World tour");
    const GameContentSagaTrack& again = Track("fairytalesaga");
    EXPECT_TRUE(Sagas()->IsEpisodeCompleted(again.Stories[0].Levels[0]));
    EXPECT_EQ(Sagas()->TryGetCurrentEpisode(again), &again.Stories[0].Levels[1]);
}

}  // namespace
}  // namespace Engine
