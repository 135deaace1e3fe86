// Where screens are drawn: sizes in canvas units, and what lies above what.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "stage/core/geometry.h"
#include "stage/scene/component.h"
#include "stage/screen/surface.h"

namespace stage {

// Bottom to top.
const std::vector<std::string>& SortingLayers();

enum class RenderMode { ScreenOverlay, ScreenCamera, World };
BOOST_DESCRIBE_ENUM(RenderMode, ScreenOverlay, ScreenCamera, World)

enum class ScaleMode { ConstantPixelSize, ScaleWithScreenSize };
BOOST_DESCRIBE_ENUM(ScaleMode, ConstantPixelSize, ScaleWithScreenSize)

enum class ScreenMatchMode { MatchWidthOrHeight, Expand, Shrink };
BOOST_DESCRIBE_ENUM(ScreenMatchMode, MatchWidthOrHeight, Expand, Shrink)

// Everything below a canvas is drawn together. The outermost one covers the screen and sizes its rectangle itself; an
// inner one matters only with its own sorting.
class Canvas final : public Component {
public:
    void SetRenderMode(RenderMode mode);
    Ref<Camera> GetCamera() const { return _camera; }
    void SetCamera(Ref<Camera> camera) { _camera = camera; }

    // Drawn by layer, then order, then place in the tree. Inner canvases that do not override follow the outer one.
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

    // Pixels of the screen in one canvas unit.
    float ScaleFactor() const;

    // Takes the size of the screen. Happens by itself.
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

// How large a canvas unit is. An outermost canvas without a scaler follows the defaults below.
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
    // On an upright screen the reference is upright too. For screens that fit into either.
    bool _turnsWithScreen = false;
    ScreenMatchMode _screenMatchMode = ScreenMatchMode::Expand;
    // 0 follows the width, 1 the height.
    float _matchWidthOrHeight = 0.5f;
    float _scaleFactor = 1;

    STAGE_DESCRIBE(CanvasScaler, (Component), _scaleMode, _referenceSize, _turnsWithScreen, _screenMatchMode,
        _matchWidthOrHeight, _scaleFactor)
};

// Fades and blocks a whole subtree. One that is invisible still catches the pointer.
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

// What the groups above an object and on it say together.
struct GroupState {
    float alpha = 1;
    bool isInteractable = true;
    bool catchesPointer = true;
};
GroupState GroupStateOf(const Object& object);

// An inner canvas with its own sorting is out of the pointer's reach until it has one of these.
class PointerCatcher final : public Component {
    STAGE_DESCRIBE(PointerCatcher, (Component))
};

// Hides what its children draw outside its rectangle, and keeps the pointer from it.
class Mask final : public Component {
public:
    // Inwards from each side.
    float Padding() const { return _padding; }
    void SetPadding(float padding) { _padding = padding; }

private:
    float _padding = 0;

    STAGE_DESCRIBE(Mask, (Component), _padding)
};

STAGE_COMPILED_ONCE(Canvas);
STAGE_COMPILED_ONCE(CanvasGroup);

}  // namespace stage
