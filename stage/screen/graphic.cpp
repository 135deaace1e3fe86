/*
 * Keeps the state that visible things share and finds the ones under the pointer. Changes of
 * colour or material only raise a counter, which tells that the last mesh is out of date. Changes
 * that may affect the preferred size also raise an event for the layouts. Drawing runs a
 * subclass's Build first and then the effects on the same object.
 */
#include "stage/screen/graphic.h"

#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/draw_list.h"
#include "stage/screen/effects.h"
#include "stage/screen/surface.h"

namespace stage {

STAGE_REGISTER(Material);

void Graphic::SetColor(Color color) {
    if (_color == color) return;
    _color = color;
    MarkChanged();
}

void Graphic::SetTint(Color tint) {
    if (_tint == tint) return;
    _tint = tint;
    MarkChanged();
}

Color Graphic::ShownColor() const {
    const Color color = _color * _tint;
    return _material ? color * _material->GetColor() : color;
}

void Graphic::SetMaterial(std::shared_ptr<const Material> material) {
    _material = std::move(material);
    MarkChanged();
}

bool Graphic::IsHit(Vector3 world) const {
    const RectTransform* rect = GetRect();
    if (!rect) return false;
    // A graphic that is scaled to a line or a point can't be hit. Without this check, points far away from it could
    // count as hits.
    constexpr float Smallest = 1e-10f;
    // This is the factor by which the rectangle's area grows in the world. A width scaled to 0
    // makes it 0, whatever the height is.
    const Matrix& place = rect->ToWorld();
    if (std::abs(place.x.x * place.y.y - place.x.y * place.y.x) < Smallest) return false;
    return rect->LocalRect().Contains(rect->PointToLocal(world).XY());
}

void Graphic::OnEnable() { MarkSizeRequestChanged(); }

void Graphic::OnDisable() {
    // Release the textures, so that pictures of hidden screens can be unloaded.
    if (_drawn) _drawn->mesh.Clear();
    // Raised directly, because MarkSizeRequestChanged raises it only while the graphic is enabled
    // and active.
    Get<LayoutEvents>().OnSizeRequestChanged.Raise(*this);
}

Graphic::Drawn& Graphic::DrawnNow() const {
    if (!_drawn) _drawn = std::make_unique<Drawn>();
    return *_drawn;
}

// Effects run in the order of the object's components, so each one works on the mesh that the
// earlier ones left.
void Graphic::BuildWithEffects(Mesh& mesh, float pixels) const {
    Build(mesh, pixels);
    for (const auto& component : GetObject().Components())
        if (const auto* effect = dynamic_cast<const MeshEffect*>(component.get());
            effect && effect->IsEnabledAndActive())
            effect->Apply(mesh);
}

void Graphic::MarkSizeRequestChanged() {
    MarkChanged();
    if (IsEnabledAndActive()) Get<LayoutEvents>().OnSizeRequestChanged.Raise(*this);
}

std::vector<Graphic*> GraphicsAt(Vector2 pixels) {
    const Vector3 world = Camera::ScreenToWorld(pixels);
    const auto items = Get<DrawList>().Items();
    std::vector<Graphic*> hits;
    // Goes backwards, because later items lie on top and the topmost hit has to come first.
    for (auto item = items.rbegin(); item != items.rend(); ++item) {
        if (!item->catchesPointer || !item->graphic->CatchesPointer()) continue;
        if (item->clip && !item->clip->Contains(world.XY())) continue;
        if (item->graphic->IsHit(world)) hits.push_back(item->graphic);
    }
    return hits;
}

STAGE_COMPILE(Graphic);

}  // namespace stage
