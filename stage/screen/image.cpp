#include "stage/screen/image.h"

#include "stage/scene/transform.h"
#include "stage/screen/mesh.h"

namespace stage {

STAGE_REGISTER(Image);
STAGE_REGISTER(TextureImage);

void Image::SetSprite(std::shared_ptr<const Sprite> sprite) {
    if (_sprite == sprite) return;
    _sprite = std::move(sprite);
    MarkWishChanged();
}

void Image::SetOverrideSprite(std::shared_ptr<const Sprite> sprite) {
    if (_overrideSprite == sprite) return;
    _overrideSprite = std::move(sprite);
    MarkWishChanged();
}

void Image::SetType(ImageType type) {
    _type = type;
    MarkWishChanged();
}

void Image::SetFillAmount(float amount) {
    amount = std::clamp(amount, 0.0f, 1.0f);
    if (_fillAmount == amount) return;
    _fillAmount = amount;
    MarkChanged();
}

void Image::SetFillFrom(stage::FillFrom side) {
    _fillFrom = side;
    MarkChanged();
}

void Image::SetKeepsAspect(bool keeps) {
    _keepsAspect = keeps;
    MarkChanged();
}

Vector2 Image::NativeSize() const {
    const auto& sprite = ShownSprite();
    return sprite ? sprite->Size() * (100 / sprite->PixelsPerUnit()) : Vector2{};
}

void Image::SetNativeSize() {
    if (RectTransform* rect = GetRect(); rect && ShownSprite()) rect->SetSize(NativeSize());
}

float Image::PreferredSize(Axis axis) const {
    const Vector2 size = NativeSize();
    return axis == Axis::Horizontal ? size.x : size.y;
}

void Image::Build(Mesh&, float) const {}

void TextureImage::SetTexture(std::shared_ptr<const Texture> texture) {
    if (_texture == texture) return;
    _texture = std::move(texture);
    MarkWishChanged();
}

void TextureImage::SetPart(Rect part) {
    _part = part;
    MarkChanged();
}

void TextureImage::SetNativeSize() {
    if (RectTransform* rect = GetRect(); rect && _texture) rect->SetSize(_texture->Size() * _part.Size());
}

float TextureImage::PreferredSize(Axis axis) const {
    const Vector2 size = _texture ? _texture->Size() * _part.Size() : Vector2{};
    return axis == Axis::Horizontal ? size.x : size.y;
}

void TextureImage::Build(Mesh& mesh, float) const {
    if (!_texture || _texture->Width() == 0) return;
    const Vector2 size = _texture->Size();
    mesh.Use(_texture);
    mesh.AddQuad(GetRect()->LocalRect(), {_part.x * size.x, _part.y * size.y, _part.width * size.x, _part.height * size.y},
                 ToPixel(ShownColor()));
}

}  // namespace stage
