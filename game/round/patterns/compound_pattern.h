// Several small shapes on each card, in groups. The card wins when each group has enough complete shapes.
#pragma once

#include <map>
#include <string>

#include "game/round/patterns/pattern.h"
#include "stage/core/ordered_map.h"

namespace Engine {

struct CompoundPatternGroupInstance {
    int InstanceId = 0;
    std::vector<int> Positions;
    bool Achieved = false;
};

struct CompoundPatternGroup {
    std::string GroupId;
    int RequiredInstances = 0;
    stage::OrderedMap<int, CompoundPatternGroupInstance> Instances;
    // Results of the last check.
    int CurrentInstances = 0;
    std::vector<int> AchievedPositions;

    bool Achieved() const { return CurrentInstances >= RequiredInstances; }
};

class CompoundPattern final : public BasePattern {
public:
    using Groups = stage::OrderedMap<std::string, CompoundPatternGroup>;

    void CreateData(const BoardData& board, const pellavo::GameContent& content) override;
    PatternsGroupResult Check(const CardData& card) override;
    // Updates `Achieved` for every shape on the card. Check() doesn't: it stops once a group has enough shapes.
    void CheckAllGroups(const CardData& card);

    // The groups of each card, by card position.
    const std::map<int, Groups>& Cards() const { return _cards; }
    struct Shape {
        const CompoundPatternGroup* Group = nullptr;
        const CompoundPatternGroupInstance* Instance = nullptr;
    };
    // The shape that contains this position. Both pointers are null if there is none.
    Shape FindShape(int cardPosition, int position) const;

private:
    std::map<int, Groups> _cards;
};

}  // namespace Engine
