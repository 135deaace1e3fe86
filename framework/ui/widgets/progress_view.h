// Shows progress with a bar that fills, and a text.
#pragma once

#include <string>

#include "framework/ui/view.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Foundation {

// Callers use SetProgress alone, and a subclass can override UpdateText to change the wording but
// keep the bar.
class ImageProgressView : public BaseView<> {
public:
    // The text: " 45% " or " 3 / 10 ".
    enum class ProgressType { Percent, Relative };

    virtual void SetProgress(float current, float maximum);

protected:
    virtual void UpdateText(float current, float maximum);

private:
    // If null, only the bar is updated.
    stage::Ref<stage::Text> _progressTxt;
    stage::Ref<stage::Image> _image;
    ProgressType _progressType = ProgressType::Percent;
    // Used only by Relative, just as `_percentSuffix` is used only by Percent.
    std::string _delimiter = " / ";
    std::string _percentSuffix = "%";
    // Follows the progress after a space: the prefix "Level" and the suffix "done" give "Level 45%
    // done".
    std::string _progressSuffix;
    std::string _progressPrefix;

    STAGE_DESCRIBE(ImageProgressView, (BaseView<>), _progressTxt, _image, _progressType, _delimiter, _percentSuffix,
        _progressSuffix, _progressPrefix)
    BOOST_DESCRIBE_NESTED_ENUM(ProgressType, Percent, Relative)
};

}  // namespace Foundation

namespace stage {
STAGE_COMPILED_ONCE(Foundation::ImageProgressView);
}
