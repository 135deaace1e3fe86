/*
 * Loads the houses, lamps and sky for the continent of the round just played, and counts down the
 * parts that are left. Whoever asks to be told waits until the count reaches 0. A missing house or
 * lamp image is counted too, so it doesn't hold them up.
 */
#include "game/round_end/ride/street_scenery.h"

#include <utility>

#include "game/catalogue/room.h"
#include "game/round/end_game_summary_feature.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"

namespace Engine {

STAGE_REGISTER(StreetScenery);

void StreetScenery::WhenLoaded(std::function<void()> onLoaded) {
    LoadImages();
    // Without any continents nothing is loaded, the count stays 0 and the caller is answered at
    // once.
    if (_partsLeft == 0) return onLoaded();
    _waiting.push_back(std::move(onLoaded));
}

void StreetScenery::LoadImages() {
    if (_continents.empty() || std::exchange(_hasBegun, true)) return;
    const auto summary = GetFeature<EndGameSummaryFeature>();
    const GameContentRoom* const room = summary ? summary->Data().Room : nullptr;
    const int continent = room ? room->ContinentId : 1;
    // With 3 continents, the id 5 gives 4 % 3 = 1, the second name. Ids below 1 give the first.
    const auto index = static_cast<std::size_t>(std::max(continent - 1, 0)) % _continents.size();
    const std::string street = "ride/" + _continents[index];
    // Set before the loads start, so that a part that is ready at once is counted too.
    _partsLeft = 3;
    LoadEach(_houses, street + "-houses");
    LoadEach(_lamps, street + "-lamps");
    const auto onSky = [self = stage::Ref<StreetScenery>(this)] {
        if (self) self->OnPartLoaded();
    };
    _sky ? _sky->Show(street + "-sky", onSky) : onSky();
}

void StreetScenery::LoadEach(const Pictures& pictures, const std::string& name) {
    stage::Get<stage::Assets>().LoadLater<stage::Sprite>(
        name, WhileAlive([this, &pictures](const std::shared_ptr<const stage::Sprite>& sprite) {
            for (const auto& picture : pictures) {
                if (!picture || !sprite) continue;
                picture->SetSprite(sprite);
                picture->SetAlpha(1);
            }
            OnPartLoaded();
        }));
}

void StreetScenery::OnPartLoaded() {
    if (--_partsLeft > 0) return;
    for (const auto& onLoaded : std::exchange(_waiting, {})) onLoaded();
}

}  // namespace Engine
