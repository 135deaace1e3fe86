/*
 * Turns a track's configuration into a weighted choice of props, the height of the rails, and the
 * stretch of road for each story.
 */
#include "game/sagas/road/track_configuration.h"

#include <cmath>
#include <numbers>

#include "framework/core/system_random.h"
#include "framework/logs/debugger.h"

namespace Engine {

STAGE_REGISTER(TrackConfiguration);

const std::string* PropsConfiguration::PickName(SystemRandom& random) const {
    if (SpawnData.empty()) return nullptr;
    if (SpawnData.size() == 1) return &SpawnData[0].Name;
    int total = 0;
    for (const SpawnEntry& entry : SpawnData) total += entry.SpawnWeight;
    if (total <= 0) Debugger::LogError("Total props weight cannot be " + std::to_string(total) + "!");
    // The entry that brings `left` below zero wins. With the weights 2, 1 and 3 and a draw of 3,
    // `left` becomes 1, 0 and -3, so it is the third.
    int left = random.Range(0, total);
    for (const SpawnEntry& entry : SpawnData)
        if ((left -= entry.SpawnWeight) < 0) return &entry.Name;
    return &SpawnData.back().Name;
}

float TrackConfiguration::RailHeightAt(float x) const {
    return RailRise / 2 * std::cos(2 * std::numbers::pi_v<float> * x / RailLength);
}

std::vector<StoryPlace> PlaceStories(const TrackConfiguration& track, std::span<const int> stops, float screenWidth) {
    const int perTile = static_cast<int>(track.Episodes.size());
    std::vector<StoryPlace> places;
    for (const int count : stops) {
        StoryPlace place;
        if (!places.empty()) {
            const float tiles = (places.back().End - screenWidth) / track.TileWidth;
            // Stories begin on whole tiles. With tiles and a screen of 1920, a gap of 1 and an end
            // at 4000, 1.08 + 1 + 1 is rounded up to 4, so Start is 7680.
            place.Start = track.TileWidth * std::ceil(tiles + static_cast<float>(track.TransitionTileCount) + 1);
        }
        // Needs at least one stop. With 3 places per tile, 7 stops end on tile 2, at place 0.
        place.LastTile = (count - 1) / perTile;
        place.EndPole = place.Start + track.TileWidth * static_cast<float>(place.LastTile) +
                        track.EndPoles[static_cast<std::size_t>((count - 1) % perTile)].Position.x;
        place.End = place.EndPole + track.EndPoleRightPadding;
        places.push_back(place);
    }
    return places;
}

}  // namespace Engine
