// A blocker is a dark or transparent area behind a popup or an alert. It catches presses, so that nothing behind it can
// be pressed. A popup may close when the player presses its blocker.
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
    // Makes the blocker darker, so that the player doesn't try to use another popup behind it.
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
    stage::Event<>& OnClick();

private:
    void OnViewLoaded() override;
    bool AllowInAndOutManyTimes() const override { return true; }
};

}  // namespace Foundation
