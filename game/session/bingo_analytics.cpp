/*
 * Forwards events to the framework's analytics service under their enum names, and drops them
 * while there is no such service.
 */
#include "game/session/bingo_analytics.h"

namespace Engine {

void BingoAnalyticsService::Emit(EventName name, EventCategory category, Fields fields) {
    if (const auto analytics = GetAnalyticsService())
        analytics->Emit(stage::EnumName(name), category, std::move(fields));
}

}  // namespace Engine
