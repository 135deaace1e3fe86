/*
 * Turns a current value and a maximum into the fill of a bar and a line of text. SetProgress
 * updates the text first, then the bar, and either may be absent.
 */
#include "framework/ui/widgets/progress_view.h"

#include "stage/system/format.h"
#include "stage/system/numbers.h"

namespace Foundation {

STAGE_REGISTER(ImageProgressView);

namespace {

// Returns "2.5", "4200", "12500" and so on.
std::string InWords(float number) { return stage::FormatValue(number).Text(""); }

}  // namespace

void ImageProgressView::SetProgress(float current, float maximum) {
    UpdateText(current, maximum);
    // If the maximum is 0, the bar is empty.
    if (_image) _image->SetFillAmount(maximum > 0 ? current / maximum : 0);
}

void ImageProgressView::UpdateText(float current, float maximum) {
    if (!_progressTxt) return;
    // 1 of 4 gives 25. Nothing is capped here, so 12 of 10 gives 120, and a maximum of 0 or less
    // gives 0.
    const int percent = maximum > 0 ? stage::ToInteger<int>(current / maximum * 100) : 0;
    const std::string progress = _progressType == ProgressType::Percent
                                     ? std::to_string(percent) + _percentSuffix
                                     : InWords(current) + _delimiter + InWords(maximum);
    // The spaces stay even if the prefix and suffix are empty.
    _progressTxt->SetText(_progressPrefix + " " + progress + " " + _progressSuffix);
}

}  // namespace Foundation

namespace stage {
STAGE_COMPILE(Foundation::ImageProgressView);
}
