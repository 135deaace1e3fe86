// A short note on the screen about the progress of a quest. Its bar moves from the old progress to the new one.
#pragma once

#include <cstdint>

#include "framework/engine.h"

namespace Foundation {
class ToasterService;
}

namespace Engine {

struct QuestModel;

// Shows the quest's progress in a note. If the quest is done, a second note says so.
void ShowQuestProgress(ToasterService& toasters, const QuestModel& quest, std::int64_t oldProgress);

}  // namespace Engine
