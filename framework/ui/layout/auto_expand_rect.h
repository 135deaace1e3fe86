// Makes a panel grow with its content, towards the sides that may move. The panel doesn't get smaller than it is in the
// template, unless a side allows that.
#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "stage/core/event.h"
#include "stage/screen/layout_part.h"

namespace Foundation {

class AutoExpandRect final : public BaseEngineBehaviour {
public:
    struct SideSettings {
        bool Expand = false;
        // How far the side can move outwards. 0 for no limit.
        float MaxExpand = 0;
        // Keeps the side from moving further inwards than it is in the template.
        bool ShrinkBackToDefault = true;
        // Space between the content and a side that expands.
        float Padding = 0;
        STAGE_DESCRIBE(SideSettings, (), Expand, MaxExpand, ShrinkBackToDefault, Padding)
    };

    // Updates the size at the end of the frame. This happens only once, no matter how often this function is called.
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
    // Updates the size in every frame. Needed if the content includes texts, because this component doesn't notice when
    // a text changes.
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
