// Something to read while the player waits with his cards: one tip after the other.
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
    // Those for every room, and those for this one alone.
    std::vector<const pellavo::Note*> TipsOfThisRoom() const;
    void ShowNextTip();

    std::vector<const pellavo::Note*> _notes;
    // Of the next one.
    std::size_t _noteIndex = 0;
};

}  // namespace Engine
