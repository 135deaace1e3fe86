// A panel that grows with what is in it, towards the sides that may move. Its authored size is the smallest, unless a
// side may shrink.
#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "stage/core/event.h"
#include "stage/screen/layout_part.h"

namespace Foundation {

class AutoExpandRect final : public BaseEngineBehaviour {
public:
    struct SideSettings {
        bool Expand = false;
        // The most it moves outwards; 0 is no limit.
        float MaxExpand = 0;
        // Never moves inwards past its authored place.
        bool ShrinkBackToDefault = true;
        // Room between the content and a side that expands.
        float Padding = 0;
        STAGE_DESCRIBE(SideSettings, (), Expand, MaxExpand, ShrinkBackToDefault, Padding)
    };

    // Once, at the end of the frame.
    void RequestRefresh();
    void RefreshImmediate();

    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;
    void OnChildrenChanged() override;
    void OnRectResized() override;

private:
    void Fit(stage::Axis axis, const SideSettings& near, const SideSettings& far, float required);
    void ReturnToAuthored();

    SideSettings _up{.Expand = true};
    SideSettings _down;
    SideSettings _left;
    SideSettings _right;
    bool _refreshOnChildAddedOrRemoved = true;
    bool _refreshOnTransformChange = false;
    // Each frame: for texts that change without telling.
    bool _refreshOnMonoServiceUpdate = false;

    struct Place {
        stage::Vector2 position, sizeDelta;
    };
    std::optional<Place> _authored;
    bool _isApplying = false;
    stage::Subscription _refresh;

    STAGE_DESCRIBE(AutoExpandRect, (BaseEngineBehaviour), RequestRefresh, _up, _down, _left, _right,
        _refreshOnChildAddedOrRemoved, _refreshOnTransformChange, _refreshOnMonoServiceUpdate)
};

}  // namespace Foundation
