/*
 * Keeps the list of screens in the order of registration and searches it from the front, so the
 * first of several matches wins.
 */
#include "framework/ui/screen_registry.h"

namespace Foundation {

namespace {

// REGISTER_SCREEN adds screens while static objects are constructed, in no fixed order between
// source files. A local static exists from its first use, so the list is ready for each of them.
std::vector<ScreenRegistry::Screen>& Screens() {
    static std::vector<ScreenRegistry::Screen> screens;
    return screens;
}

template <class Matches>
const ScreenRegistry::Screen* FindFirst(Matches matches) {
    const auto found = std::find_if(Screens().begin(), Screens().end(), matches);
    return found == Screens().end() ? nullptr : &*found;
}

}  // namespace

void ScreenRegistry::Add(const Screen& screen) { Screens().push_back(screen); }

const std::vector<ScreenRegistry::Screen>& ScreenRegistry::All() { return Screens(); }

const ScreenRegistry::Screen* ScreenRegistry::FindForView(const stage::TypeInfo& view) {
    return FindFirst([&](const Screen& screen) { return &screen.View() == &view; });
}

const ScreenRegistry::Screen* ScreenRegistry::FindForController(std::type_index controller) {
    return FindFirst([&](const Screen& screen) { return screen.Controller == controller; });
}

}  // namespace Foundation
