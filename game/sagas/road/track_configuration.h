// Where stops, signposts and scenery stand on the road of a track. The road is made of equal tiles.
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
    // Within its tile.
    stage::Vector2 Position;
    stage::Vector3 Scale{1, 1, 1};
    STAGE_DESCRIBE(AssetConfiguration, (), Position, Scale)
};

struct PropsConfiguration : AssetConfiguration {
    struct SpawnEntry {
        // Of the road's props.
        std::string Name;
        int SpawnWeight = 1;
        STAGE_DESCRIBE(SpawnEntry, (), Name, SpawnWeight)
    };

    // Which layer of the road it stands in.
    int RootId = 0;
    std::vector<SpawnEntry> SpawnData;

    // By their weights. A single one uses up no number; nothing where there are none.
    const std::string* PickName(SystemRandom& random) const;

    STAGE_DESCRIBE(PropsConfiguration, (AssetConfiguration), RootId, SpawnData)
};

class TrackConfiguration final : public stage::Asset {
public:
    float TileWidth = 1920;
    // From the end pole to the end of the story.
    float EndPoleRightPadding = 420;
    // Between two stories.
    int TransitionTileCount = 1;
    // Seconds, for the way from one stop to the next.
    float TransitionTime = 1;
    AssetConfiguration StartPole;
    // By the place of a story's last stop within its tile.
    std::vector<AssetConfiguration> EndPoles;
    // As many as a tile has.
    std::vector<AssetConfiguration> Episodes;
    // On every tile.
    std::vector<PropsConfiguration> Props;

    // The rails go up and down by so much, within such a length. They begin on a crest.
    float RailRise = 70;
    float RailLength = 480;
    float RailHeightAt(float x) const;
    // Where the player's engine waits, seen from a stop.
    AssetConfiguration Engine;

    STAGE_DESCRIBE(TrackConfiguration, (stage::Asset), TileWidth, EndPoleRightPadding, TransitionTileCount,
        TransitionTime, StartPole, EndPoles, Episodes, Props, RailRise, RailLength, Engine)
};

// Where a story stands on the road.
struct StoryPlace {
    float Start = 0;
    int LastTile = 0;
    // The x of its end pole, and where it ends.
    float EndPole = 0;
    float End = 0;
};

// For stories with so many stops, seen through a screen of this width.
std::vector<StoryPlace> PlaceStories(const TrackConfiguration& track, std::span<const int> stops, float screenWidth);

}  // namespace Engine
