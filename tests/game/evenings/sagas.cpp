// The player travels along the sagas: looks at stops, reads the story, and gets off to play.
#include "game/catalogue/collection.h"
#include "game/sagas/saga_data.h"
#include "game/sagas/saga_feature.h"
#include "practice/features/mail.h"
#include "practice/wallet.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

void BoardTrain(Evening& evening) {
    evening.Press("Events") && evening.Press(evening.Sometimes(0.7) ? "NightTrain" : "WeekendExpress");
}

void Read(Evening& evening) {
    if (!evening.Press("Book")) return;
    for (int i = evening.Between(0, 3); i > 0; --i) evening.Press(evening.Sometimes(0.5) ? "PageOn" : "Before");
    if (evening.Sometimes(0.8)) evening.Press("Close");
}

void GetOff(Evening& evening) {
    const auto sagas = Game::GetFeature<SagaFeature>();
    const auto* const stop = sagas->CurrentTrack() ? sagas->TryGetCurrentEpisode(*sagas->CurrentTrack()) : nullptr;
    if (!stop || !evening.Press(stop->Name)) return;
    if (evening.Sometimes(0.3)) evening.Press(evening.Sometimes(0.5) ? "Before" : "After");
    if (evening.Sometimes(0.2)) evening.Press("Close");
    else evening.Press("Play");
}

// Sends the player a letter with all souvenirs of a saga's first track, since the last stop of this track is seldom
// reached in one evening.
void SendSagaSouvenirs(Evening& evening) {
    const auto* const saga = Game::GetFeature<SagaFeature>()->GetSagaByHri("fairytalesaga");
    if (!saga || saga->Tracks.empty()) return;
    pellavo::MailboxMessage letter;
    letter.set_type("deposit");
    for (const auto& [stop, pieces] : saga->Tracks.front()->Collection->Collectibles)
        for (const auto* const piece : pieces)
            letter.mutable_package()->mutable_items()->MergeFrom(
                practice::MakeItems({{"collectibles/" + std::to_string(piece->Id), 1}}));
    practice::SendMail(evening.game.OnServer(), letter);
}

const Activities activities{
    {"inherits the souvenirs of a saga", 0.1, StateId::Lobby, SendSagaSouvenirs},
    {"boards a train", 0.3, StateId::Lobby, BoardTrain},
    {"reads on the train", 2, StateId::Saga, Read},
    {"looks out of the window", 2, StateId::Saga, [](Evening& evening) { evening.game.Pass(evening.Between(5, 40)); }},
    {"gets off at a stop", 8, StateId::Saga, GetOff},
    {"changes the train", 1, StateId::Saga,
        [](Evening& evening) { evening.Press(evening.Sometimes(0.5) ? "The Last Stop" : "The Night Train"); }},
    {"goes home by train", 5, StateId::Saga, [](Evening& evening) { evening.Press("Back"); }},
};

}  // namespace
}  // namespace Engine
