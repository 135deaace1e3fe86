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
    // What a widget makes of the colour while it is hovered, pressed or switched off.
    Color Tint() const { return _tint; }
    void SetTint(Color tint);
    Color ShownColor() const;

    void SetMaterial(std::shared_ptr<const Material> material);

    bool CatchesPointer() const { return _catchesPointer; }
    void SetCatchesPointer(bool catches) { _catchesPointer = catches; }
    // By its rectangle, whatever is drawn there. Masks and groups are the canvas's business.
    virtual bool IsHit(Vector3 world) const;

    void OnEnable() override;
    void OnDisable() override;
    void OnRectResized() override { MarkChanged(); }

    // Draws into the rectangle's own space. `pixels` is how many of the screen's lie along one of its units.
    virtual void Build(Mesh& mesh, float pixels) const = 0;
    // Grows whenever Build would draw something else.
    std::uint32_t Look() const { return _look; }

    void MarkChanged() { ++_look; }

protected:
    // Of a picture that may change by itself.
    virtual std::uint64_t ContentVersion() const { return 0; }
    // Also tells the layouts around it.
    void MarkWishChanged();

private:
    friend class Painter;

    // As it was drawn last.
    struct Drawn {
        Mesh mesh;
        // What it covers.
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

// Topmost first: whatever catches the pointer at this pixel, hidden by no mask and switched off by no group.
std::vector<Graphic*> GraphicsAt(Vector2 pixels);

STAGE_COMPILED_ONCE(Graphic);

}  // namespace stage
