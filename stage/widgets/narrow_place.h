#pragma once

#include "stage/scene/transform.h"

namespace stage {

// Moves its object to another place while the canvas is narrow, as on an upright phone, or while it is not tall enough.
// Another object in the template marks that place, and may be inactive.
class NarrowPlace final : public Component {
public:
    void OnEnable() override { OnLateUpdate(); }
    void OnLateUpdate() override;
    // Sets another place for narrow screens. If the screen is narrow now, the object moves there immediately.
    void SetPlace(RectTransform& place);

private:
    struct Place {
        Vector2 AnchorMin, AnchorMax, Pivot, Position, SizeDelta;
        Vector3 Scale;
        STAGE_DESCRIBE(Place, (), AnchorMin, AnchorMax, Pivot, Position, SizeDelta, Scale)
    };
    static Place PlaceOf(const RectTransform& rect);
    void MoveTo(const Place& place) const;

    // The width below which a canvas counts as narrow, in canvas units. Canvases are usually at least 2048 wide, except
    // on upright screens if their CanvasScaler turns with the screen.
    float _narrowerThan = 2047;
    float _lowerThan = 0;
    Ref<RectTransform> _place;

    // The usual place. It is listed in STAGE_DESCRIBE, so that an object that is copied while the canvas is narrow can
    // return there, too.
    Place _usual;
    bool _isNarrow = false;

    STAGE_DESCRIBE(NarrowPlace, (Component), _narrowerThan, _lowerThan, _place, _usual, _isNarrow)
};

}  // namespace stage
