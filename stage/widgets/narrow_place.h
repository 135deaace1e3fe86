#pragma once

#include "stage/scene/transform.h"

namespace stage {

// Where something stands when its canvas is narrow, as on a phone held upright, or low: where another object of the
// template is. That one need not be active.
class NarrowPlace final : public Component {
public:
    void OnEnable() override { OnLateUpdate(); }
    void OnLateUpdate() override;

private:
    struct Place {
        Vector2 AnchorMin, AnchorMax, Pivot, Position, SizeDelta;
        Vector3 Scale;
        STAGE_DESCRIBE(Place, (), AnchorMin, AnchorMax, Pivot, Position, SizeDelta, Scale)
    };
    static Place PlaceOf(const RectTransform& rect);

    // Units. A canvas that turns with its screen is 2048 wide, and less where that is upright.
    float _narrowerThan = 2047;
    float _lowerThan = 0;
    Ref<RectTransform> _place;

    // Copies that are made meanwhile go back there, too.
    Place _usual;
    bool _isNarrow = false;

    STAGE_DESCRIBE(NarrowPlace, (Component), _narrowerThan, _lowerThan, _place, _usual, _isNarrow)
};

}  // namespace stage
