#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "stage/scene/transform.h"

namespace Engine {

// What slides in from the right, beside a main part that makes room for it. Where there is no room for both, it covers
// that.
class SidePanel final : public BaseEngineBehaviour {
public:
    void Open();
    void Close() { _isOpen = false; }
    bool IsCovering() const { return _isOpen && !HasRoomForBoth(); }

    void OnWake() override;
    void OnUpdate() override;

private:
    bool HasRoomForBoth() const;

    stage::Ref<stage::RectTransform> _main, _panel;
    // Of the whole width.
    float _share = 0.45f;
    float _gap = 24;
    float _leastWidthForBoth = 2000;
    float _seconds = 0.25f;
    bool _isOpen = false;
    float _openness = 0;

    STAGE_DESCRIBE(SidePanel, (BaseEngineBehaviour), _main, _panel, _share, _gap, _leastWidthForBoth, _seconds)
};

}  // namespace Engine
