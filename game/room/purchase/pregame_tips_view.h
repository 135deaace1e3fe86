/*
 * Displays one tip, as a heading and its words, and holds the time that each tip stays. Either
 * text may be absent from the layout, and ShowTip then fills only the other.
 */
#pragma once

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/screen/text.h"

namespace Engine {

class PregameTipView final : public BaseView<> {
public:
    // Seconds for each tip.
    float ChangeTimeDelay = 10;

    void ShowTip(const std::string& number, const std::string& words) {
        if (_tipNumberText) _tipNumberText->SetText(number);
        if (_tipText) _tipText->SetText(words);
    }

private:
    stage::Ref<stage::Text> _tipNumberText, _tipText;
    STAGE_DESCRIBE(PregameTipView, (BaseView<>), ChangeTimeDelay, _tipNumberText, _tipText)
};

}  // namespace Engine
