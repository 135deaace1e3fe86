// A label on the second version of the bottom bar, about the prizes for complete sets of souvenirs. It fades in as
// `_tracker` scrolls to the left of `_target`.
#include <algorithm>

#include "framework/core/mono_service.h"
#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"

namespace Engine {

class LobbyBottomBonusLabelTrackerView final : public BaseView<> {
    void OnEnable() override {
        Track();
        _updates = GetMonoService()->OnSlowUpdate.Subscribe([this](double) { Track(); });
    }
    void OnDisable() override { _updates.End(); }

    void Track() {
        const float passed = _target->Position().x - _tracker->Position().x;
        _canvasGroup->SetAlpha(passed > 0 ? std::min(passed / _distance, 1.0f) : 0);
    }

    stage::Ref<stage::Transform> _target, _tracker;
    // The distance, in world units, at which the label is fully visible.
    float _distance = 1;
    stage::Ref<stage::CanvasGroup> _canvasGroup;
    stage::Subscription _updates;

    STAGE_DESCRIBE(LobbyBottomBonusLabelTrackerView, (BaseView<>), _target, _tracker, _distance, _canvasGroup)
};
STAGE_REGISTER(LobbyBottomBonusLabelTrackerView);

}  // namespace Engine
