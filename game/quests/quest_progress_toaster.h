// A short note for a quest that has moved: its bar goes from where it was to where it is.
#pragma once

#include <cstdint>

#include "framework/engine.h"

namespace Foundation {
class ToasterService;
}

namespace Engine {

struct QuestModel;

// And another one when it is done.
void ShowQuestProgress(ToasterService& toasters, const QuestModel& quest, std::int64_t oldProgress);

}  // namespace Engine
