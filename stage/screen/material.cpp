#include "stage/screen/material.h"

namespace stage {

void Material::CopySettings(const Material& from) {
    std::string shader = std::move(_shader);
    std::string name = AssetName();
    *this = from;
    _shader = std::move(shader);
    SetAssetName(std::move(name));
}

}  // namespace stage
