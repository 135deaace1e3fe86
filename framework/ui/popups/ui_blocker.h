// A blocker is a dark or transparent area below a popup or an alert. It keeps presses from everything behind it. It is
// also a button, with which the player can close what is in front.
#pragma once

#include "framework/ui/canvas_settings.h"
#include "framework/ui/view_controller.h"

namespace Foundation {

class IControllerFactory;
class UiBlockerView;

struct UiBlockerData {
    // The canvas settings of the popup or alert. The blocker is directly behind it.
    CanvasSettings Settings;
    // Makes the blocker invisible. It still catches presses.
    bool IsTransparent = false;
    // Whether there is another popup behind the blocker. That popup is then darkened so much that the player won't read
    // or press it.
    bool IsAbovePopup = false;
};

class UiBlockerController final : public BaseViewController<UiBlockerView, UiBlockerData> {
public:
    static constexpr const char* Asset = "PopupUiBlocker";

    static std::shared_ptr<UiBlockerController> CreateUiBlocker(IControllerFactory& factory, const UiBlockerData& data,
        const std::string& name = {}, stage::Object* parent = nullptr);

    void EnableBlocker(bool enable);
    // Keeps the blocker when another scene is loaded.
    void SetNoDestroy();
    // Raised when the player presses the blocker.
    stage::Event<>& OnClick();

private:
    void OnViewLoaded() override;
    bool AllowInAndOutManyTimes() const override { return true; }
};

}  // namespace Foundation
