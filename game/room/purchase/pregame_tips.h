// Tips to read while the player waits for the round, one after the other.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace pellavo {
class Note;
}

namespace Engine {

class PregameTipView;

class PregameTipController final : public BaseViewController<PregameTipView> {
    void OnViewLoaded() override;
    // Returns the tips that are shown in every room, and those that are shown only in this room.
    std::vector<const pellavo::Note*> TipsOfThisRoom() const;
    void ShowNextTip();

    std::vector<const pellavo::Note*> _notes;
    // The index of the next tip.
    std::size_t _noteIndex = 0;
};

}  // namespace Engine
