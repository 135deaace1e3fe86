#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "game/round/room_feature.h"
#include "stage/screen/image.h"

namespace Engine {

// Has another colour for whoever likes his rooms bright.
class RoomTint final : public BaseEngineBehaviour {
public:
    void OnWake() override {
        if (const auto* const image = Find<stage::Image>()) _usual = image->GetColor();
    }
    void OnEnable() override {
        const auto room = GetFeature<RoomFeature>();
        if (!room) return;
        _themeChanged = room->OnRoomThemeChanged.Subscribe([this] { Apply(); });
        Apply();
    }
    void OnDisable() override { _themeChanged.End(); }

private:
    void Apply() {
        const bool isBright = GetFeature<RoomFeature>()->ChosenRoomTheme() == "Light";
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
