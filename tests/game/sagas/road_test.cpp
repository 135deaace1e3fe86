// The road of a saga, as the player sees it and rides along it.
#include "game/sagas/road/track_configuration.h"
#include "tests/game/sagas/saga_player.h"

namespace Engine {
namespace {

class RoadTest : public SagaPlayer {
protected:
    RoadTest() : SagaPlayer(23) {}
    void Look(const std::string& name) { EXPECT_EQ(_game.LookAtAllSizes(name), std::vector<std::string>()) << name; }
    void Ride(const std::string& stop) {
        _game.WaitUntil([&] { return Sagas()->SelectedEpisode()->Name == stop && !Sagas()->NextCelebration(); }, stop);
        _game.Pass(5);
        CloseAll();
    }
};

TEST_F(RoadTest, EachLooksLikeItsLine) {
    for (const char* const name : {"fairytalesaga", "fairytalesaga^2", "fairytalesaga^3"}) {
        Show(name);
        _game.Pass(2);
        Look("saga-road-" + Sagas()->CurrentTrack()->AssetName);
    }
}

TEST_F(RoadTest, AFinishedStopGivesItsChestAndLeadsOn) {
    const GameContentSagaTrack& train = Track("fairytalesaga");
    Show("fairytalesaga");
    GivePieces(train, 1, 2);
    CloseAll();
    Ride("Compartment seven");
    const auto chests = [this] { return practice::Held(OnServer(), "chests/copper"); };
    const auto before = chests();
    GivePieces(train, 3, 3);
    EXPECT_GT(chests(), before);
    CloseAll();
    for (int i = 0; i < 60 && std::getenv("PICTURES"); ++i) {
        _game.TakePicture("saga-ride-" + std::to_string(100 + i));
        _game.Pass(0.1);
    }
    Ride("Tunnel song");
    Look("saga-road-middle");
    GivePieces(train, 4, 5);
    CloseAll();
    Ride("Blank page");
    Look("saga-road-next-story");
}

}  // namespace
}  // namespace Engine
