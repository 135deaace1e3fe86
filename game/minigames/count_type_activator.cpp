/*
 * Checks a count against a list of rules. A rule applies if its item type is the same and its
 * comparison holds, and then it hides and shows its objects.
 */
#include "game/minigames/count_type_activator.h"

namespace Engine {

STAGE_REGISTER(CountTypeActivator);

bool CountTypeActivator::Activator::Matches(std::int64_t count) const {
    // The count passed in is the left operand: More with a _count of 3 matches from 4 upwards.
    switch (_intComparator) {
        case IntComparator::Equal: return count == _count;
        case IntComparator::NotEqual: return count != _count;
        case IntComparator::More: return count > _count;
        case IntComparator::MoreEqual: return count >= _count;
        case IntComparator::Less: return count < _count;
        case IntComparator::LessEqual: return count <= _count;
    }
    return false;
}

void CountTypeActivator::Execute(std::int64_t count, MinigameItemType type) {
    for (const Activator& activator : _activators) {
        if (activator._type != type || !activator.Matches(count)) continue;
        // Hiding comes first, so an object in both lists ends up shown.
        for (const auto& object : activator._disables)
            if (object) object->Hide();
        for (const auto& object : activator._enables)
            if (object) object->Show();
    }
}

}  // namespace Engine
