#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "framework/ui/into_image.h"
#include "framework/ui/layout/painted_scenery.h"
#include "game/catalogue/room.h"
#include "game/round_end/end_game_summary_feature.h"

namespace Engine {

// The street after a round, in the continent where it was played: its sky, its houses, its lamps.
class StreetScenery final : public BaseEngineBehaviour {
public:
    void OnEnable() override {
        const auto summary = GetFeature<EndGameSummaryFeature>();
        const GameContentRoom* const room = summary ? summary->Data().Room : nullptr;
        const int continent = room ? room->ContinentId : 1;
        if (_continents.empty()) return;
        const auto index = static_cast<std::size_t>(std::max(continent - 1, 0)) % _continents.size();
        const std::string street = "ride/" + _continents[index];
        if (_sky) _sky->Show(street + "-sky");
        for (const auto& houses : _houses) ShowSoon(houses, street + "-houses");
        for (const auto& lamps : _lamps) ShowSoon(lamps, street + "-lamps");
    }

private:
    // By number.
    std::vector<std::string> _continents;
    stage::Ref<PaintedScenery> _sky;
    std::vector<stage::Ref<stage::Image>> _houses, _lamps;

    STAGE_DESCRIBE(StreetScenery, (BaseEngineBehaviour), _continents, _sky, _houses, _lamps)
};

STAGE_REGISTER(StreetScenery);

}  // namespace Engine
