#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/screen/image.h"
#include "stage/widgets/button.h"

namespace Engine {

class PatternHintView final : public BaseView<> {
public:
    // Shows dots if `enabled` is true, for a pattern that consists of squares. Otherwise shows an image.
    void EnableDots(bool enabled);
    // Shows a dot for each square of the pattern. `pattern` contains all squares of the card, row by row.
    void SetDotsPattern(const std::vector<bool>& pattern);
    void SetIconPattern(const std::shared_ptr<const stage::Sprite>& icon);

    // Seconds for each pattern.
    float TimeStep() const { return _timeStep; }
    void SetRefreshRate(float seconds) { _timeStep = seconds; }

    // Makes the panel a button that opens the explanation of the room.
    void SetAsInfoButton();
    const stage::Ref<stage::Button>& InfoButton() const { return _infoButton; }

private:
    std::vector<stage::Ref<stage::Image>> _dots;
    stage::Ref<stage::Object> _dotsParent, _imageParent;
    stage::Ref<stage::Image> _iconImage;
    float _timeStep = 2;
    stage::Ref<stage::Button> _infoButton;
    stage::Ref<stage::Object> _infoButtonImage;

    STAGE_DESCRIBE(PatternHintView, (BaseView<>), _dots, _dotsParent, _imageParent, _iconImage, _timeStep, _infoButton,
        _infoButtonImage)
};

}  // namespace Engine
