// Notices what a screen should have filled in, but hasn't. Every test with a Game checks this on each screen that it
// shows.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "stage/core/stage.h"
#include "stage/scene/object.h"

namespace Engine {

// When a test loads a template, each text and bar that is a field of a view gets a mark. If a part still has its mark
// after a moment on the screen, the code never sets it.
class Unfilled {
public:
    explicit Unfilled(const stage::Stage& stage);

    // Looks at everything that the player can see, unless it did so less than half a second ago. Returns each fault
    // once, if the look before found it, too.
    std::vector<std::string> Look();

private:
    void LookAt(const stage::Object& object);

    // Tests with their own assets leave out some that the screens need.
    const bool _hasAllAssets;
    double _lastLook = 0;
    // The faults that this look has found, and the parts that may stay as they are in the template.
    std::map<const stage::Component*, std::string> _found;
    std::vector<const stage::Component*> _mayStay;
    std::set<std::string> _before, _told;
};

}  // namespace Engine
