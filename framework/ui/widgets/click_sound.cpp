// Plays the usual click sound for widgets that aren't an ExtendedButton, such as tabs and switches.
//
//     { "name": "Music", "Toggle": { "_mark": "On" }, "ClickSound": {} }
#include "framework/core/base_engine_behaviour.h"
#include "framework/ui/sound_service.h"
#include "stage/widgets/selectable.h"

namespace Foundation {

class ClickSound final : public BaseEngineBehaviour, public stage::PointerDownHandler {
    void OnPointerDown(const stage::PointerEvent&) override {
        const auto* const widget = Find<stage::Selectable>();
        const auto sounds = GetSoundService();
        if (sounds && (!widget || widget->CanBeUsed())) sounds->PlaySoundClip(sounds->DefaultButtonClickSound());
    }

    STAGE_DESCRIBE(ClickSound, (BaseEngineBehaviour))
};
STAGE_REGISTER(ClickSound);

}  // namespace Foundation
