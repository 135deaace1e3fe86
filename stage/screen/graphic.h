// The base of everything visible: pictures, texts, particles.
#pragma once

#include <memory>
#include <vector>

#include "stage/core/geometry.h"
#include "stage/scene/component.h"
#include "stage/screen/layout_part.h"
#include "stage/screen/material.h"
#include "stage/screen/mesh.h"

namespace stage {

class Graphic : public Component, public LayoutPart {
public:
    Color GetColor() const { return _color; }
    void SetColor(Color color);
    void SetAlpha(float alpha) { SetColor(_color.WithAlpha(alpha)); }
    // A second colour, which is multiplied by the first one. Widgets use it to show that they are hovered, pressed or
    // disabled.
    Color Tint() const { return _tint; }
    void SetTint(Color tint);
    Color ShownColor() const;

    void SetMaterial(std::shared_ptr<const Material> material);

    bool CatchesPointer() const { return _catchesPointer; }
    void SetCatchesPointer(bool catches) { _catchesPointer = catches; }
    // Whether this point is inside the graphic's rectangle, even if nothing is drawn there. Ignores masks and groups.
    virtual bool IsHit(Vector3 world) const;

    void OnEnable() override;
    void OnDisable() override;
    void OnRectResized() override { MarkChanged(); }

    // Draws the graphic in the space of its own rectangle. `pixels` is the number of screen pixels per unit.
    virtual void Build(Mesh& mesh, float pixels) const = 0;
    // Increases when the look of the graphic changes. If only the content of its picture changes, ContentVersion
    // changes instead.
    std::uint32_t Look() const { return _look; }

    void MarkChanged() { ++_look; }

protected:
    // The version of the picture that the graphic shows. Override this if that picture may change by itself.
    virtual std::uint64_t ContentVersion() const { return 0; }
    // Call this if the preferred size may have changed too. The layouts around the graphic are then updated.
    void MarkSizeRequestChanged();

private:
    friend class Painter;

    // What was drawn last, and the state at that time.
    struct Drawn {
        Mesh mesh;
        Rect bounds;
        std::uint32_t look = UINT32_MAX;
        std::uint64_t content = 0;
        std::uint32_t generation = 0;
        std::uint32_t place = 0;
        float pixels = 0;
    };
    Drawn& DrawnNow() const;
    void BuildWithEffects(Mesh& mesh, float pixels) const;

    mutable std::unique_ptr<Drawn> _drawn;
    Color _color;
    Color _tint;
    std::shared_ptr<const Material> _material;
    std::uint32_t _look = 0;
    bool _catchesPointer = false;

    STAGE_DESCRIBE(Graphic, (Component), SetColor, SetAlpha, SetMaterial, _color, _material, _catchesPointer)
};

// Returns all graphics that catch the pointer at this pixel, topmost first. Masks and groups can keep the pointer from
// a graphic.
std::vector<Graphic*> GraphicsAt(Vector2 pixels);

STAGE_COMPILED_ONCE(Graphic);

}  // namespace stage
