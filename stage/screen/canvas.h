// Canvases, on which screens are drawn. They decide how large a unit is, and what covers what.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "stage/core/geometry.h"
#include "stage/scene/component.h"
#include "stage/screen/surface.h"

namespace stage {

// The names of all sorting layers, from bottom to top.
const std::vector<std::string>& SortingLayers();

enum class RenderMode { ScreenOverlay, ScreenCamera, World };
BOOST_DESCRIBE_ENUM(RenderMode, ScreenOverlay, ScreenCamera, World)

enum class ScaleMode { ConstantPixelSize, ScaleWithScreenSize };
BOOST_DESCRIBE_ENUM(ScaleMode, ConstantPixelSize, ScaleWithScreenSize)

enum class ScreenMatchMode { MatchWidthOrHeight, Expand, Shrink };
BOOST_DESCRIBE_ENUM(ScreenMatchMode, MatchWidthOrHeight, Expand, Shrink)

// The root of graphics that are drawn together. An outermost canvas covers the screen and sets its own size, except in
// the mode World. An inner canvas has no effect unless it overrides the sorting.
class Canvas final : public Component {
public:
    void SetRenderMode(RenderMode mode);
    Ref<Camera> GetCamera() const { return _camera; }
    void SetCamera(Ref<Camera> camera) { _camera = camera; }

    // Canvases are drawn by layer, then by order, then by their place in the tree. An inner canvas that doesn't
    // override the sorting is drawn with the outer one.
    const std::string& SortingLayer() const { return _sortingLayer; }
    void SetSortingLayer(std::string_view name);
    int SortingOrder() const { return _sortingOrder; }
    void SetSortingOrder(int order) { _sortingOrder = order; }
    bool OverridesSorting() const { return _overridesSorting; }
    void SetOverridesSorting(bool overrides);
    int PlaneDistance() const { return _planeDistance; }
    void SetPlaneDistance(int distance) { _planeDistance = distance; }

    bool IsOutermost() const;
    bool HasOwnSorting() const { return _overridesSorting || IsOutermost(); }

    // The number of screen pixels in one canvas unit.
    float ScaleFactor() const;

    // Makes the canvas as large as the screen. Called automatically.
    void Fit();

    void OnEnable() override { Fit(); }

private:
    RenderMode _renderMode = RenderMode::ScreenCamera;
    Ref<Camera> _camera;
    std::string _sortingLayer = "Default";
    int _sortingOrder = 0;
    int _planeDistance = 0;
    bool _overridesSorting = false;

    STAGE_DESCRIBE(
        Canvas, (Component), _renderMode, _camera, _sortingLayer, _sortingOrder, _planeDistance, _overridesSorting)
};

// A component that sets the size of a unit on an outermost canvas. A canvas without a scaler uses the defaults below.
class CanvasScaler final : public Component {
public:
    void SetScaleMode(ScaleMode mode);
    void SetReferenceSize(Vector2 size);
    void SetScreenMatchMode(ScreenMatchMode mode);

    float ScaleFor(Vector2 screen) const;

    void OnEnable() override { Apply(); }
    void OnDisable() override { Apply(); }

private:
    void Apply();

    ScaleMode _scaleMode = ScaleMode::ScaleWithScreenSize;
    Vector2 _referenceSize{2048, 1024};
    // Whether the reference size turns with the screen: 2048 x 1024 becomes 1024 x 2048 on an upright screen. Set this
    // for screens whose layout suits both shapes.
    bool _turnsWithScreen = false;
    ScreenMatchMode _screenMatchMode = ScreenMatchMode::Expand;
    // With MatchWidthOrHeight, whether the scale follows the width (0), the height (1), or something in between.
    float _matchWidthOrHeight = 0.5f;
    float _scaleFactor = 1;

    STAGE_DESCRIBE(CanvasScaler, (Component), _scaleMode, _referenceSize, _turnsWithScreen, _screenMatchMode,
        _matchWidthOrHeight, _scaleFactor)
};

// A group that fades or disables everything below it. An invisible group still catches the pointer, unless
// SetCatchesPointer(false) is called.
class CanvasGroup final : public Component {
public:
    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha) { _alpha = alpha; }
    bool IsInteractable() const { return _isInteractable; }
    void SetInteractable(bool interactable) { _isInteractable = interactable; }
    bool CatchesPointer() const { return _catchesPointer; }
    void SetCatchesPointer(bool catches) { _catchesPointer = catches; }

private:
    float _alpha = 1;
    bool _isInteractable = true;
    bool _catchesPointer = true;

    STAGE_DESCRIBE(CanvasGroup, (Component), SetAlpha, SetInteractable, SetCatchesPointer, _alpha, _isInteractable,
        _catchesPointer)
};

// The combined effect of the groups on an object and on its parents.
struct GroupState {
    float alpha = 1;
    bool isInteractable = true;
    bool catchesPointer = true;
};
GroupState GroupStateOf(const Object& object);

// Lets the pointer reach an inner canvas with its own sorting. Add it to the object of that canvas.
class PointerCatcher final : public Component {
    STAGE_DESCRIBE(PointerCatcher, (Component))
};

// A rectangle that hides what its children draw outside of it. The pointer can't reach those parts either.
class Mask final : public Component {
public:
    // The distance from each side of the rectangle to the visible area.
    float Padding() const { return _padding; }
    void SetPadding(float padding) { _padding = padding; }

private:
    float _padding = 0;

    STAGE_DESCRIBE(Mask, (Component), _padding)
};

STAGE_COMPILED_ONCE(Canvas);
STAGE_COMPILED_ONCE(CanvasGroup);

}  // namespace stage
