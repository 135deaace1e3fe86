// Shows the room's winning patterns, one after the other.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "stage/screen/texture.h"

namespace Engine {

class PatternHintView;

class PatternHintController final : public BaseViewController<PatternHintView> {
private:
    void OnViewLoaded() override;
    void ShowNext();

    // The room's patterns, either as squares or as images: at least one of these lists is empty.
    std::vector<std::vector<bool>> _availablePatterns;
    std::vector<std::shared_ptr<const stage::Sprite>> _availableIcons;
    std::size_t _currentPatternIndex = 0;
};

}  // namespace Engine
