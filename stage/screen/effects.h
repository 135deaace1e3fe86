// Shadows and outlines. They apply to the picture or label on the same object.
#pragma once

#include "stage/core/geometry.h"
#include "stage/scene/component.h"
#include "stage/screen/mesh.h"

namespace stage {

class MeshEffect : public Component {
public:
    void OnEnable() override { MarkChanged(); }
    void OnDisable() override { MarkChanged(); }

    virtual void Apply(Mesh& mesh) const = 0;

protected:
    void MarkChanged();

    STAGE_DESCRIBE(MeshEffect, (Component))
};

class Shadow : public MeshEffect {
public:
    Color GetColor() const { return _color; }
    void SetColor(Color color);
    Vector2 Distance() const { return _distance; }
    void SetDistance(Vector2 distance);

    void Apply(Mesh& mesh) const override { AddCopies(mesh, {_distance}); }

protected:
    // Adds one copy of the image per offset, behind the image. The first copy is at the very back.
    void AddCopies(Mesh& mesh, const std::vector<Vector2>& offsets) const;

private:
    Color _color{0, 0, 0, 0.5f};
    Vector2 _distance{1, -1};

    STAGE_DESCRIBE(Shadow, (MeshEffect), SetColor, _color, _distance)
};

// A line around the picture. With the distance (1, -1), it is 1 unit wide.
class Outline final : public Shadow {
public:
    void Apply(Mesh& mesh) const override;
    STAGE_DESCRIBE(Outline, (Shadow))
};

}  // namespace stage
