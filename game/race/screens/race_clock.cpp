#include "game/race/screens/race_clock.h"

#include "game/race/card_minigame_model.h"
#include "game/session/server_countdown.h"

namespace Engine {

STAGE_REGISTER(RaceClock);

void RaceClock::Show(const CardMinigameModel& race, std::function<void()> onEnd) {
    _finished->Hide();
    CountDownTo(_time, race.Config->Recurrence.EndTime(), [finished = _finished, onEnd = std::move(onEnd)] {
        finished->Show();
        if (onEnd) onEnd();
    });
}

}  // namespace Engine
