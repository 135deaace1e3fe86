// Shows and hides parts of a minigame, depending on how much of an item the player has won in it.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "game/minigames/minigame_item_type.h"

namespace Engine {

class CountTypeActivator : public Foundation::BaseEngineBehaviour {
public:
    // Applies the rules in their order, so that a later one can undo an earlier one.
    virtual void Execute(std::int64_t count, MinigameItemType type);

private:
    enum class IntComparator : std::uint8_t { Equal, NotEqual, More, MoreEqual, Less, LessEqual };
    struct Activator {
        std::vector<stage::Ref<stage::Object>> _enables;
        std::vector<stage::Ref<stage::Object>> _disables;
        std::int64_t _count = 0;
        MinigameItemType _type = MinigameItemType::None;
        IntComparator _intComparator = IntComparator::Equal;

        bool Matches(std::int64_t count) const;
        STAGE_DESCRIBE(Activator, (), _enables, _disables, _count, _type, _intComparator)
    };

    std::vector<Activator> _activators;
    STAGE_DESCRIBE(CountTypeActivator, (Foundation::BaseEngineBehaviour), _activators)
    BOOST_DESCRIBE_NESTED_ENUM(IntComparator, Equal, NotEqual, More, MoreEqual, Less, LessEqual)
};

}  // namespace Engine
