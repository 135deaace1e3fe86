#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "stage/scene/transform.h"

namespace Engine {

// A panel that slides in from the right, beside a main part that makes room for it. If there isn't enough room for
// both, the panel covers the main part.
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
    // The panel's share of the whole width.
    float _share = 0.45f;
    float _gap = 24;
    float _leastWidthForBoth = 2000;
    float _seconds = 0.25f;
    bool _isOpen = false;
    float _openness = 0;

    STAGE_DESCRIBE(SidePanel, (BaseEngineBehaviour), _main, _panel, _share, _gap, _leastWidthForBoth, _seconds)
};

}  // namespace Engine
