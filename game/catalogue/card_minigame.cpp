/*
 * Reads an event's row in two steps: the constructor takes its settings, and InitCourses groups
 * the flat list of stops into tiers and courses. The second step reads the stops through Source,
 * so the row must still exist then. The courses point to the items of the packages, which must
 * therefore outlive them.
 */
#include "game/catalogue/card_minigame.h"

#include <stdexcept>

#include "framework/engine.h"
#include "framework/logs/debugger.h"
#include "game/catalogue/package.h"
#include "protocol/gcCardMinigame.pb.h"

namespace Engine {

namespace {

const pellavo::Recurrence& FindRecurrence(const pellavo::CardMinigame& row) {
    // Without this check, protobuf would return a default recurrence with empty values.
    if (!row.has_recurrence()) throw std::runtime_error("cardMinigames: " + row.id() + " has no recurrence");
    return row.recurrence();
}

}  // namespace

GameContentCardMinigame::GameContentCardMinigame(const pellavo::CardMinigame& row)
    : Id(row.id()),
      Hri(row.hri()),
      AssetName(row.assetname()),
      Recurrence(FindRecurrence(row).startsat(), row.recurrence().endsat(), row.recurrence().duration(),
          row.recurrence().interval()),
      ResetToCourse(row.resettocourse()),
      UnlockLevel(row.unlocklevel()),
      CardMinigameToken(row.minigametoken()),
      DiscardRemainingTokens(row.discardremainingtokens()),
      Tournament(row.tournament()),
      IsFinite(row.isfinite()),
      Source(row) {}

void GameContentCardMinigame::InitCourses(const ContentTable<std::string_view, GameContentPackage>& packages) {
    std::vector<CardMinigameTierModel> tiers;
    std::vector<CardMinigameStopModel> stops;
    int previousProgress = 0;
    for (const auto& stop : Source.stops()) {
        const auto type = stage::ParseEnum<CardMinigameStopType>(stop.type());
        if (!type) return Debugger::LogError("[Feature][GameContent] Unknown stop type for card minigame ", Hri);
        const GameContentPackage* const package = packages.Find(stop.package());
        if (!package) return Debugger::LogError("[Feature][GameContent] Package missing for card minigame stop ", Hri);
        const GameContentPackage* const bonus = packages.Find(stop.bonuspackage());
        stops.push_back({.Type = *type,
            .ProgressRequired = stop.progressrequired(),
            .Items = &package->Items,
            .BonusPackage = bonus ? &bonus->Items : nullptr});
        // A milestone only joins the current tier, while the other two types also close it.
        if (type == CardMinigameStopType::milestone) continue;

        // With stops at 10 (milestone), 30 (tierEnd) and 60 (courseEnd), the tiers begin at 0 and
        // 30. The next course begins at 60, because the progress carries over from course to
        // course.
        tiers.emplace_back(static_cast<int>(tiers.size()), std::exchange(stops, {}), previousProgress);
        previousProgress = stop.progressrequired();
        if (type == CardMinigameStopType::courseEnd)
            Courses.push_back({.Index = static_cast<int>(Courses.size()), .Tiers = std::exchange(tiers, {})});
    }
}

}  // namespace Engine
