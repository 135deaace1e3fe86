/*
 * Turns sprites and textures into quads and triangles that fit a graphic's rectangle. An image
 * without a sprite becomes a plain area, a sliced one a grid of nine quads, a radially filled one
 * a fan of triangles, and the rest a single quad. Sizes pass through three units on the way:
 * pixels of the sprite, units of the canvas, and pixels of the texture piece that is chosen for
 * the current scale. Setters report a new size request only where the preferred size depends on
 * the value, and otherwise just mark the look as changed.
 */
#include "stage/screen/image.h"

#include <numbers>

#include "stage/core/stage.h"
#include "stage/scene/transform.h"
#include "stage/screen/mesh.h"
#include "stage/screen/picture_pages.h"

namespace stage {

STAGE_REGISTER(Image);
STAGE_REGISTER(SlicedFilledImage);
STAGE_REGISTER(TextureImage);

void Image::SetSprite(std::shared_ptr<const Sprite> sprite) {
    if (_sprite == sprite) return;
    _sprite = std::move(sprite);
    MarkSizeRequestChanged();
}

void Image::SetOverrideSprite(std::shared_ptr<const Sprite> sprite) {
    if (_overrideSprite == sprite) return;
    _overrideSprite = std::move(sprite);
    MarkSizeRequestChanged();
}

// The type affects the preferred size too: a sliced image asks only for its frame, the others for
// the whole picture.
void Image::SetType(ImageType type) {
    _type = type;
    MarkSizeRequestChanged();
}

void Image::SetFillAmount(float amount) {
    // Clamp before comparing, so that setting 1.5 on a full image counts as no change.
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
    return sprite ? sprite->Size() * sprite->UnitsPerPixel() : Vector2{};
}

void Image::SetNativeSize() {
    if (RectTransform* rect = GetRect(); rect && ShownSprite()) rect->SetSize(NativeSize());
}

float Image::PreferredSize(Axis axis) const {
    Vector2 size = NativeSize();
    // A sliced picture can be stretched, so it only needs room for its frame.
    if (const auto& sprite = ShownSprite(); sprite && _type == ImageType::Sliced && !sprite->Border().IsEmpty()) {
        // With 10 pixels on the left and right and 0.5 units per pixel, the preferred width is 10
        // units, however wide the picture is.
        const Border& frame = sprite->Border();
        size = Vector2{frame.left + frame.right, frame.top + frame.bottom} * sprite->UnitsPerPixel();
    }
    return axis == Axis::Horizontal ? size.x : size.y;
}

std::uint64_t Image::ContentVersion() const { return ShownSprite() ? ShownSprite()->Version() : 0; }

void Image::Build(Mesh& mesh, float pixels) const {
    mesh.Snapping = Mesh::Snap::Corners;
    Rect rect = GetRect()->LocalRect();
    const Pixel color = ToPixel(ShownColor());
    const auto& sprite = ShownSprite();
    if (!sprite) {
        // Without a picture, draw a plain area of colour. An exception is an image that has to keep its picture's
        // proportions: it is still waiting for that picture, so draw nothing.
        if (_keepsAspect) return;
        const auto& white = Get<PicturePages>().White();
        mesh.Use(white.page);
        // Both corners of the texture area are the same point, the middle of the white part. The
        // quad thus has one colour at any size, and nothing else on the page can show at its
        // edges.
        mesh.AddQuad(rect, Rect::FromCorners(white.part.Center(), white.part.Center()), color, FilledPart(rect));
        return;
    }
    const Vector2 native = NativeSize();
    // The sizes below are divided by these, so neither may be 0.
    if (native.x <= 0 || native.y <= 0) return;
    const bool isSliced = _type == ImageType::Sliced && !sprite->Border().IsEmpty();
    if (_keepsAspect && !isSliced) {
        // The smaller scale makes the whole picture fit, and the pivot shares out the room that is
        // left. A picture of 200 x 100 in a square of 100 gets the scale 0.5 and the size 100 x
        // 50. With a pivot of 0.5, 25 units stay free above and below.
        const float scale = std::min(rect.width / native.x, rect.height / native.y);
        const Vector2 size = native * scale, min = rect.Min() + (rect.Size() - size) * GetRect()->Pivot();
        rect = Rect::FromCorners(min, min + size);
    }

    const float unit = sprite->UnitsPerPixel();
    if (isSliced) return BuildSliced(mesh, rect, unit, pixels);
    // If the picture is stretched unevenly, the direction with the larger scale decides.
    // Multiplied by `pixels` and `unit`, it gives the number of screen pixels per pixel of the
    // sprite.
    const float scale = std::max(rect.width / native.x, rect.height / native.y);
    const Sprite::Piece piece = sprite->PieceFor(pixels * scale * unit);
    if (!piece.texture || piece.texture->Width() == 0) return;
    mesh.Use(piece.texture);
    // The bleed lies outside the sprite's own size, so the quad grows by the same margin,
    // stretched like the picture. Without this, the picture itself would shrink to make room for
    // it.
    const Vector2 bleed = Vector2{rect.width / native.x, rect.height / native.y} * (sprite->Bleed() * unit);
    const Rect whole = Rect::FromCorners(rect.Min() - bleed, rect.Max() + bleed);
    if (_type == ImageType::Filled && _fillFrom == stage::FillFrom::Radial && _fillAmount < 1)
        return BuildRadial(mesh, whole, piece, color);
    // A full radial image also ends up here, because FilledPart leaves the rectangle whole for
    // Radial.
    mesh.AddQuad(whole, piece.part, color, _type == ImageType::Filled ? FilledPart(whole) : whole);
}

// Cuts the rectangle so that the chosen side stays in place. At an amount of 0.25, a width of 200
// that fills from the right leaves the part from 150 to 200.
Rect Image::FilledPart(Rect rect) const {
    const float width = rect.width * _fillAmount, height = rect.height * _fillAmount;
    switch (_fillFrom) {
        case stage::FillFrom::Left: return {rect.x, rect.y, width, rect.height};
        case stage::FillFrom::Right: return {rect.Max().x - width, rect.y, width, rect.height};
        case stage::FillFrom::Bottom: return {rect.x, rect.y, rect.width, height};
        case stage::FillFrom::Top: return {rect.x, rect.Max().y - height, rect.width, height};
        case stage::FillFrom::Radial: break;
    }
    return rect;
}

void Image::BuildSliced(Mesh& mesh, Rect rect, float unit, float pixels) const {
    const Sprite& sprite = *ShownSprite();
    // Must come before the minimum size below, which would otherwise show both ends of an empty
    // bar.
    if (_fillAmount <= 0) return;
    const Rect filled = FilledPart(rect);
    Border frame = sprite.Border();
    for (float* side : {&frame.left, &frame.right, &frame.top, &frame.bottom}) *side *= unit;
    const Vector2 ends{frame.left + frame.right, frame.top + frame.bottom};
    // If there is too little room for the frame, make all of it smaller, so that round corners stay round.
    const float shrink =
        std::min({1.0f, ends.x > 0 ? rect.width / ends.x : 1.0f, ends.y > 0 ? rect.height / ends.y : 1.0f});
    // Always show both ends of the frame, even if a progress bar is nearly empty.
    const Vector2 size{std::max(filled.width, ends.x * shrink), std::max(filled.height, ends.y * shrink)};
    // The share of the free room that goes before the bar: 0 keeps it at the left or bottom, 1
    // moves it to the right or top. If a bar of 20 fills from the right of a 100 wide rectangle,
    // it starts at 80.
    const Vector2 from{
        _fillFrom == stage::FillFrom::Right ? 1.0f : 0.0f, _fillFrom == stage::FillFrom::Top ? 1.0f : 0.0f};
    const Vector2 min = rect.Min() + (rect.Size() - size) * from;
    rect = Rect::FromCorners(min, min + size);

    const Sprite::Piece piece = sprite.PieceFor(pixels * unit * shrink);
    if (!piece.texture || piece.texture->Width() == 0) return;
    mesh.Use(piece.texture);
    const float bleed = sprite.Bleed() * unit * shrink;
    // Returns the four lines that cut one axis into frame, middle and frame. The bleed is added
    // only to the outer two, so the inner ones stay where the frame ends.
    const auto cuts = [&](float low, float high, float lowFrame, float highFrame) {
        return std::array{low - bleed, low + lowFrame * shrink, high - highFrame * shrink, high + bleed};
    };
    // Returns the matching four lines in the texture. The frame is in units here, so it is divided
    // by `unit` and multiplied by the density: a border of 10 pixels at 0.5 units each is 5 units,
    // and a density of 2 makes it 20 texture pixels. `shrink` is left out, because a smaller frame
    // still shows its whole border.
    const auto parts = [&](float low, float length, float lowFrame, float highFrame) {
        const float scale = piece.density / unit, edge = sprite.Bleed() * piece.density;
        return std::array{low, low + edge + lowFrame * scale, low + length - edge - highFrame * scale, low + length};
    };
    const auto x = cuts(rect.x, rect.Max().x, frame.left, frame.right),
               y = cuts(rect.y, rect.Max().y, frame.bottom, frame.top);
    const auto u = parts(piece.part.x, piece.part.width, frame.left, frame.right);
    const auto v = parts(piece.part.y, piece.part.height, frame.bottom, frame.top);
    const Pixel color = ToPixel(ShownColor());
    for (std::size_t row = 0; row < 3; ++row)
        for (std::size_t column = 0; column < 3; ++column)
            mesh.AddQuad(Rect::FromCorners({x[column], y[row]}, {x[column + 1], y[row + 1]}),
                Rect::FromCorners({u[column], v[row]}, {u[column + 1], v[row + 1]}), color);
}

// Draws a fan of triangles around the middle, clockwise from the top up to the fill amount.
void Image::BuildRadial(Mesh& mesh, Rect rect, const Sprite::Piece& piece, Pixel color) const {
    mesh.Snapping = Mesh::Snap::None;
    const Vector2 size = piece.texture->Size();
    const auto corner = [&](Vector2 place) {
        const Vector2 pixel = piece.part.Min() + piece.part.Size() * place;
        // The piece is measured in texture pixels, but a vertex needs fractions of the texture,
        // with the vertical one counted from the opposite end.
        return Vertex{rect.Min() + rect.Size() * place, color, {pixel.x / size.x, 1 - pixel.y / size.y}};
    };
    // Finds a point on the edge, clockwise from the middle of the top.
    const auto edge = [&](float part) {
        const float angle = part * 2 * std::numbers::pi_v<float>;
        const Vector2 way{std::sin(angle), std::cos(angle)};
        // Dividing by the longer component moves the point from a circle out to the square's edge.
        // An eighth of a turn gives two equal components, and so exactly the corner at (1, 1).
        return corner(Vector2{0.5f, 0.5f} + way * (0.5f / std::max(std::abs(way.x), std::abs(way.y))));
    };
    float from = 0;
    // The corners lie at these eighths, and a triangle that spanned one would cut it off. An
    // amount of 0.5 gives three triangles, which end at 0.125, 0.375 and 0.5. After that, `to`
    // stays below `from`, and nothing more is added.
    for (const float next : {0.125f, 0.375f, 0.625f, 0.875f, 1.0f}) {
        const float to = std::min(next, _fillAmount);
        if (to > from) mesh.AddTriangle(corner({0.5f, 0.5f}), edge(from), edge(to));
        from = next;
    }
}

void TextureImage::SetTexture(std::shared_ptr<const Texture> texture) {
    if (_texture == texture) return;
    _texture = std::move(texture);
    MarkSizeRequestChanged();
}

void TextureImage::SetNativeSize() {
    if (RectTransform* rect = GetRect(); rect && _texture) rect->SetSize(_texture->Size());
}

// A plain texture has no scale of its own, so one pixel counts as one unit.
float TextureImage::PreferredSize(Axis axis) const {
    const Vector2 size = _texture ? _texture->Size() : Vector2{};
    return axis == Axis::Horizontal ? size.x : size.y;
}

void TextureImage::Build(Mesh& mesh, float) const {
    if (!_texture || _texture->Width() == 0) return;
    mesh.Use(_texture);
    mesh.AddQuad(GetRect()->LocalRect(), Rect::FromCorners({}, _texture->Size()), ToPixel(ShownColor()));
}

STAGE_COMPILE(Image);

}  // namespace stage
