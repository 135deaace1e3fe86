// A colour that many pictures and texts share. It is multiplied by the colour of each of them.
//
//     { "class": "Material", "_color": "gold" }
#pragma once

#include "stage/assets/asset.h"
#include "stage/core/describe.h"
#include "stage/core/geometry.h"

namespace stage {

class Material final : public Asset {
public:
    Color GetColor() const { return _color; }

private:
    Color _color;
    STAGE_DESCRIBE(Material, (), _color)
};

}  // namespace stage
