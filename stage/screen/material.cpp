#include "stage/screen/material.h"

namespace stage {

void Material::CopySettings(const Material& from) {
    std::string shader = std::move(_shader);
    std::string name = AssetName();
    const std::uint32_t version = _version;
    *this = from;
    _shader = std::move(shader);
    SetAssetName(std::move(name));
    _version = version + 1;
}

}  // namespace stage
