// Pictures on a canvas.
#pragma once

#include "stage/screen/graphic.h"
#include "stage/screen/texture.h"

namespace stage {

enum class ImageType { Simple, Sliced, Filled };
BOOST_DESCRIBE_ENUM(ImageType, Simple, Sliced, Filled)

// The side from which a partly filled image grows. Radial fills it clockwise from the top, and works only with
// ImageType::Filled.
enum class FillFrom { Left, Right, Bottom, Top, Radial };
BOOST_DESCRIBE_ENUM(FillFrom, Left, Right, Bottom, Top, Radial)

class Image : public Graphic {
public:
    const std::shared_ptr<const Sprite>& GetSprite() const { return _sprite; }
    void SetSprite(std::shared_ptr<const Sprite> sprite);
    // Sets a sprite that is shown in place of the usual one. Null shows the usual one again.
    void SetOverrideSprite(std::shared_ptr<const Sprite> sprite);
    const std::shared_ptr<const Sprite>& ShownSprite() const { return _overrideSprite ? _overrideSprite : _sprite; }

    ImageType Type() const { return _type; }
    void SetType(ImageType type);
    // How much of the image is shown, from 0 to 1, as in a progress bar. A simple picture is always shown in full. A
    // sliced one always shows both ends of its frame, except at 0, where it is invisible.
    float FillAmount() const { return _fillAmount; }
    void SetFillAmount(float amount);
    stage::FillFrom FillFrom() const { return _fillFrom; }
    void SetFillFrom(stage::FillFrom side);
    void SetKeepsAspect(bool keeps);

    // Makes the rectangle as large as the picture.
    void SetNativeSize();

    float PreferredSize(Axis axis) const override;
    void Build(Mesh& mesh, float pixels) const override;

protected:
    std::uint64_t ContentVersion() const override;

private:
    Vector2 NativeSize() const;
    Rect FilledPart(Rect rect) const;
    void BuildSliced(Mesh& mesh, Rect rect, float unit, float pixels) const;
    void BuildRadial(Mesh& mesh, Rect rect, const Sprite::Piece& piece, Pixel color) const;

    std::shared_ptr<const Sprite> _sprite;
    std::shared_ptr<const Sprite> _overrideSprite;
    ImageType _type = ImageType::Simple;
    float _fillAmount = 1;
    stage::FillFrom _fillFrom = stage::FillFrom::Left;
    bool _keepsAspect = false;

    STAGE_DESCRIBE(Image, (Graphic), SetSprite, SetOverrideSprite, SetFillAmount, SetNativeSize, _sprite, _type,
        _fillAmount, _fillFrom, _keepsAspect)
};

// The part of a progress bar that grows.
class SlicedFilledImage final : public Image {
public:
    SlicedFilledImage() { SetType(ImageType::Sliced); }
    STAGE_DESCRIBE(SlicedFilledImage, (Image))
};

// An image that shows a plain texture, such as a downloaded picture or a video.
class TextureImage final : public Graphic {
public:
    void SetTexture(std::shared_ptr<const Texture> texture);
    void SetNativeSize();

    float PreferredSize(Axis axis) const override;
    void Build(Mesh& mesh, float pixels) const override;

protected:
    std::uint64_t ContentVersion() const override { return _texture ? _texture->Version() : 0; }

private:
    std::shared_ptr<const Texture> _texture;

    STAGE_DESCRIBE(TextureImage, (Graphic), SetTexture, SetNativeSize, _texture)
};

STAGE_COMPILED_ONCE(Image);

}  // namespace stage
