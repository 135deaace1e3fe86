/*
 * Works out how large a canvas unit is and fits outermost canvases to the screen. Enabling a
 * canvas, changing its render mode or changing its scaler leads to Canvas::Fit, which gets the
 * factor from ScaleFactor and, through it, from CanvasScaler::ScaleFor. GroupStateOf is separate:
 * it combines the groups above an object afresh on each call, so changes to a group need no
 * notification.
 */
#include "stage/screen/canvas.h"

#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/draw_list.h"

namespace stage {

STAGE_REGISTER(Canvas);
STAGE_REGISTER(CanvasScaler);
STAGE_REGISTER(CanvasGroup);
STAGE_REGISTER(PointerCatcher);
STAGE_REGISTER(Mask);

const std::vector<std::string>& SortingLayers() {
    // The last layer is for what must cover everything else: transition blockers, alerts, tooltips.
    static const std::vector<std::string> layers{"Default", "Popups", "System", "Top"};
    return layers;
}

void Canvas::SetRenderMode(RenderMode mode) {
    if (_renderMode == mode) return;
    _renderMode = mode;
    // Has no effect when the new mode is World, so the canvas then keeps its last size and scale.
    Fit();
}

void Canvas::SetSortingLayer(std::string_view name) {
    const auto& layers = SortingLayers();
    if (std::find(layers.begin(), layers.end(), name) == layers.end())
        return LogError("[Stage][Canvas] there is no sorting layer \"" + std::string(name) + "\"; " +
                        GetObject().Path() + " stays in \"" + _sortingLayer + "\"");
    _sortingLayer = name;
}

void Canvas::SetOverridesSorting(bool overrides) {
    if (_overridesSorting == overrides) return;
    _overridesSorting = overrides;
    if (IsEnabledAndActive()) Get<DrawList>().Regroup();
}

bool Canvas::IsOutermost() const {
    const Object* parent = GetObject().Parent();
    // The search starts at the parent, because FindInParents would otherwise find this canvas
    // itself. Disabled canvases count too.
    return !parent || !parent->FindInParents<Canvas>();
}

float Canvas::ScaleFactor() const {
    const Object* outermost = &GetObject();
    // The last match on the way up wins, so an inner canvas reports the factor of the outermost
    // one.
    for (const Object* object = outermost; object; object = object->Parent())
        if (object->Find<Canvas>()) outermost = object;
    const CanvasScaler* scaler = outermost->Find<CanvasScaler>();
    static const CanvasScaler defaults;
    return (scaler && scaler->IsEnabled() ? *scaler : defaults).ScaleFor(Get<Surface>().Size());
}

void Canvas::Fit() {
    RectTransform* rect = GetRect();
    if (!rect || _renderMode == RenderMode::World || !IsOutermost()) return;
    const float factor = ScaleFactor();
    // The canvas is Size().y / factor units high, so this scale makes it 2 * HalfHeight high in
    // the world, whatever the factor.
    const float scale = factor * 2 * Camera::HalfHeight / Get<Surface>().Size().y;
    // The anchors must come together before SetSize, which computes the delta for the current
    // anchors. Moving them afterwards could change the size again.
    rect->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    rect->SetPivot({0.5f, 0.5f});
    rect->SetSize(Get<Surface>().Size() * (1 / factor));
    rect->SetLocalScale({scale, scale, scale});
    rect->SetLocalRotation({});
    rect->SetPosition({});
}

float CanvasScaler::ScaleFor(Vector2 screen) const {
    if (_scaleMode == ScaleMode::ConstantPixelSize) return _scaleFactor;
    // True if one of the two is upright and the other isn't. A square counts as not upright.
    const bool isTurned = _turnsWithScreen && (screen.x < screen.y) != (_referenceSize.x < _referenceSize.y);
    const Vector2 reference = isTurned ? Vector2{_referenceSize.y, _referenceSize.x} : _referenceSize;
    const Vector2 ratio{screen.x / reference.x, screen.y / reference.y};
    switch (_screenMatchMode) {
        // The smaller ratio keeps the whole reference area visible: a 1920 x 1080 screen with
        // reference 2048 x 1024 gives 0.9375, a canvas of 2048 x 1152. Shrink takes the larger
        // ratio, so the canvas exceeds the reference on neither side.
        case ScreenMatchMode::Expand: return std::min(ratio.x, ratio.y);
        case ScreenMatchMode::Shrink: return std::max(ratio.x, ratio.y);
        case ScreenMatchMode::MatchWidthOrHeight: break;
    }
    // Blends logarithms so that doubling and halving cancel out: ratios 2 and 0.5 at 0.5 give 1,
    // where a plain average would give 1.25.
    return std::exp2(Lerp(std::log2(ratio.x), std::log2(ratio.y), _matchWidthOrHeight));
}

void CanvasScaler::SetScaleMode(ScaleMode mode) {
    _scaleMode = mode;
    Apply();
}

void CanvasScaler::SetReferenceSize(Vector2 size) {
    // Written as a negation so that NaN is rejected too. ScaleFor divides by both sides.
    if (!(size.x > 0 && size.y > 0))
        return LogError("[Stage][Canvas] the reference size " + std::to_string(size.x) + " x " +
                        std::to_string(size.y) + " is ignored: both sides must be above 0");
    _referenceSize = size;
    Apply();
}

void CanvasScaler::SetScreenMatchMode(ScreenMatchMode mode) {
    _screenMatchMode = mode;
    Apply();
}

void CanvasScaler::Apply() {
    if (Canvas* canvas = Find<Canvas>()) canvas->Fit();
}

GroupState GroupStateOf(const Object& object) {
    GroupState state;
    for (const Object* at = &object; at; at = at->Parent()) {
        const CanvasGroup* group = at->Find<CanvasGroup>();
        if (!group || !group->IsEnabled()) continue;
        // Alphas multiply, so two nested groups at 0.5 give 0.25. The flags only ever turn off: no
        // inner group can undo what an outer one forbids.
        state.alpha *= group->Alpha();
        state.isInteractable &= group->IsInteractable();
        state.catchesPointer &= group->CatchesPointer();
    }
    return state;
}

STAGE_COMPILE(Canvas);
STAGE_COMPILE(CanvasGroup);

}  // namespace stage
