// The places of stops, signposts and scenery on the road of a track. The road consists of equal tiles.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "stage/assets/asset.h"
#include "stage/core/describe.h"

namespace Foundation {
class SystemRandom;
}

namespace Engine {

struct AssetConfiguration {
    // The place within the tile.
    stage::Vector2 Position;
    stage::Vector3 Scale{1, 1, 1};
    STAGE_DESCRIBE(AssetConfiguration, (), Position, Scale)
};

struct PropsConfiguration : AssetConfiguration {
    struct SpawnEntry {
        // The name of one of the road's props.
        std::string Name;
        int SpawnWeight = 1;
        STAGE_DESCRIBE(SpawnEntry, (), Name, SpawnWeight)
    };

    // The layer of the road in which the prop is placed.
    int RootId = 0;
    std::vector<SpawnEntry> SpawnData;

    // Picks a prop at random, by weight. Null if there is none. If there is only one, `random` isn't used.
    const std::string* PickName(SystemRandom& random) const;

    STAGE_DESCRIBE(PropsConfiguration, (AssetConfiguration), RootId, SpawnData)
};

class TrackConfiguration final : public stage::Asset {
public:
    float TileWidth = 1920;
    // The distance from the signpost at the end to the end of the story.
    float EndPoleRightPadding = 420;
    // The smallest gap between two stories, in tiles, if the screen is one tile wide. On a wider screen, the gap can be
    // smaller.
    int TransitionTileCount = 1;
    // Seconds from one stop to the next.
    float TransitionTime = 1;
    AssetConfiguration StartPole;
    // The places for the signpost at the end of a story. If the last stop is at Episodes[2], the signpost is at
    // EndPoles[2].
    std::vector<AssetConfiguration> EndPoles;
    // The places for stops on every tile.
    std::vector<AssetConfiguration> Episodes;
    // The places for props on every tile.
    std::vector<PropsConfiguration> Props;

    // How high the waves of the rails are, and how long. The rails begin on a crest.
    float RailRise = 70;
    float RailLength = 480;
    float RailHeightAt(float x) const;
    // Where the locomotive waits, relative to a stop.
    AssetConfiguration Engine;

    STAGE_DESCRIBE(TrackConfiguration, (stage::Asset), TileWidth, EndPoleRightPadding, TransitionTileCount,
        TransitionTime, StartPole, EndPoles, Episodes, Props, RailRise, RailLength, Engine)
};

// The place of a story on the road.
struct StoryPlace {
    float Start = 0;
    int LastTile = 0;
    // The x of the signpost at the end, and the x where the story ends.
    float EndPole = 0;
    float End = 0;
};

// Places the stories on the road one after the other. The gap between them depends on the width of the screen. `stops`:
// how many stops each story has.
std::vector<StoryPlace> PlaceStories(const TrackConfiguration& track, std::span<const int> stops, float screenWidth);

}  // namespace Engine
