// A note about the progress of a quest: its bar moves from the old progress to the new one.
#pragma once

#include <cstdint>

#include "framework/engine.h"

namespace Foundation {
class ToasterService;
}

namespace Engine {

struct QuestModel;

// Shows the note, and another one if the quest is done.
void ShowQuestProgress(ToasterService& toasters, const QuestModel& quest, std::int64_t oldProgress);

}  // namespace Engine
