/*
 * Switches an image between its usual colour and `_bright` while the component is enabled. OnWake
 * has to run before the first Apply, because it saves the colour that Apply gives back in themes
 * other than "Light".
 */
#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "game/room/room_screen_feature.h"
#include "stage/screen/image.h"

namespace Engine {

// Gives an image another colour in the light theme.
class RoomTint final : public BaseEngineBehaviour {
public:
    void OnWake() override {
        if (const auto* const image = Find<stage::Image>()) _usual = image->GetColor();
    }
    void OnEnable() override {
        const auto screen = GetFeature<RoomScreenFeature>();
        if (!screen) return;
        _themeChanged = screen->OnRoomThemeChanged.Subscribe([this] { Apply(); });
        // Apply the theme at once, because it may have changed while the component was disabled
        // and had no subscription.
        Apply();
    }
    void OnDisable() override { _themeChanged.End(); }

private:
    void Apply() {
        const bool isBright = GetFeature<RoomScreenFeature>()->ChosenRoomTheme() == "Light";
        if (auto* const image = Find<stage::Image>()) image->SetColor(isBright ? _bright : _usual);
    }

    stage::Color _usual, _bright;
    stage::Subscription _themeChanged;

    STAGE_DESCRIBE(RoomTint, (BaseEngineBehaviour), _bright)
};

}  // namespace Engine

namespace stage {
STAGE_REGISTER(Engine::RoomTint);
}  // namespace stage
