#include "game/race/screens/race_clock.h"

#include "game/race/card_minigame_model.h"
#include "game/session/server_countdown.h"
#include "game/session/server_time_service.h"

namespace Engine {

STAGE_REGISTER(RaceClock);

void RaceClock::Show(const CardMinigameModel& race) {
    const auto end = [this] {
        _finished->Show();
        _onEnd.Raise();
    };
    const auto& hours = race.Config->Recurrence;
    // Check the start as well: when a race is over, the server sends the next one, which may not have begun yet.
    const bool isOpen = GetService<ServerTimeService>()->IsTimeSpanCurrentlyActive(hours.StartTime(), hours.EndTime());
    _finished->Hide();
    CountDownTo(_time, isOpen ? hours.EndTime() : 0, end);
    if (!isOpen) end();
}

}  // namespace Engine
