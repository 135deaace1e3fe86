// Lies below something modal and keeps touches from everything underneath. The blocker itself is its close button.
#pragma once

#include "framework/ui/canvas_settings.h"
#include "framework/ui/view_controller.h"

namespace Foundation {

class IControllerFactory;
class UiBlockerView;

struct UiBlockerData {
    // Of what it protects: the blocker lies one below.
    CanvasSettings Settings;
    // Invisible; it keeps touches away all the same.
    bool IsTransparent = false;
    // Another popup lies below: it is shaded so far that nobody reads or presses two at once.
    bool IsAbovePopup = false;
};

class UiBlockerController final : public BaseViewController<UiBlockerView, UiBlockerData> {
public:
    static constexpr const char* Asset = "PopupUiBlocker";

    static std::shared_ptr<UiBlockerController> CreateUiBlocker(IControllerFactory& factory, const UiBlockerData& data,
        const std::string& name = {}, stage::Object* parent = nullptr);

    void EnableBlocker(bool enable);
    // It stays when another scene is loaded.
    void SetNoDestroy();
    // Where the player pressed the blocker.
    stage::Event<>& OnClick();

private:
    void OnViewLoaded() override;
    bool AllowInAndOutManyTimes() const override { return true; }
};

}  // namespace Foundation
