// The railway as a player travels it: from the lobby to a road, into a room whose game changes, and back.
#include "tests/game/sagas/saga_player.h"

namespace Engine {
namespace {

using SagasTest = SagaPlayer;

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
    GivePieces(train, 1, 1);
    _game.StartAgain();
    _game.WaitFor("World tour");
    const GameContentSagaTrack& again = Track("fairytalesaga");
    EXPECT_TRUE(Sagas()->IsEpisodeCompleted(again.Stories[0].Levels[0]));
    EXPECT_EQ(Sagas()->TryGetCurrentEpisode(again), &again.Stories[0].Levels[1]);
}

}  // namespace
}  // namespace Engine
