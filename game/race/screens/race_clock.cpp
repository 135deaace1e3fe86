#include "game/race/screens/race_clock.h"

#include "game/race/card_minigame_model.h"
#include "game/session/server_countdown.h"

namespace Engine {

STAGE_REGISTER(RaceClock);

void RaceClock::Show(const CardMinigameModel& race) {
    _finished->Hide();
    CountDownTo(_time, race.Config->Recurrence.EndTime(), [this] {
        _finished->Show();
        _onEnd.Raise();
    });
}

}  // namespace Engine
