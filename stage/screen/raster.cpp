/*
 * Draws batches of textured, coloured triangles into a texture on the processor. Batches are
 * painted in order, each over the result of the ones before. For each batch, a Triangles object
 * holds the pixel pointers and the clipped range, then fills each triangle row by row: it finds
 * where the edges cross the middle of the row, and samples and blends the pixels between them.
 */
#include "stage/screen/raster.h"

#include <bit>

namespace stage {

namespace {

// Red, green, blue and alpha. The processor computes all four at the same time.
using Shade = float __attribute__((vector_size(16)));
using FourBytes = std::uint8_t __attribute__((vector_size(4)));

Shade ToShade(Pixel pixel) { return __builtin_convertvector(std::bit_cast<FourBytes>(pixel), Shade); }

// Returns the first pixel whose centre is on this edge or beyond it. The result is at least `first` and at most `end`.
int PixelAfter(float edge, int first, int end) {
    // The centre of pixel 2 is at 2.5, so an edge at 2.5 gives 2 and an edge at 2.6 gives 3.
    const float pixel = std::ceil(edge - 0.5f);
    // Compares as floats before converting, because converting an infinite or huge float to int is
    // undefined. The negated comparison also sends NaN to `first`.
    return !(pixel > static_cast<float>(first)) ? first
           : pixel < static_cast<float>(end)    ? static_cast<int>(pixel)
                                                : end;
}

// Mixes the four nearest pixels.
Shade Sample(const Pixel* pixels, int width, int height, float u, float v) {
    const float w = static_cast<float>(width), h = static_cast<float>(height);
    // Pixel centres lie at halves, hence the 0.5: in a texture 4 wide, u = 0.5 gives x = 1.5, an
    // equal mix of pixels 1 and 2. The limits keep the conversion to int in range, and with -1 as
    // the first argument of std::max, NaN becomes -1.
    const float x = std::min(std::max(-1.0f, u * w - 0.5f), w), y = std::min(std::max(-1.0f, v * h - 0.5f), h);
    // This does the same as std::floor for numbers from -1 up, but without a function call.
    const int left = static_cast<int>(x + 1) - 1, top = static_cast<int>(y + 1) - 1;
    const float dx = x - static_cast<float>(left), dy = y - static_cast<float>(top);
    // Beyond the border, the edge pixel is repeated.
    const int x0 = std::clamp(left, 0, width - 1), x1 = std::clamp(left + 1, 0, width - 1);
    const int y0 = std::clamp(top, 0, height - 1), y1 = std::clamp(top + 1, 0, height - 1);
    const auto at = [&](int px, int py) { return pixels[py * width + px]; };
    // Skip the mixing: most pictures are drawn exactly on whole pixels.
    if (dx < 0.002f && dy < 0.002f) return ToShade(at(x0, y0));
    return (ToShade(at(x0, y0)) * (1 - dx) + ToShade(at(x1, y0)) * dx) * (1 - dy) +
           (ToShade(at(x0, y1)) * (1 - dx) + ToShade(at(x1, y1)) * dx) * dy;
}

class Triangles {
public:
    Triangles(Texture& target, const Painter::Batch& batch, const Rect& area)
        : _pixels(target.Write().data()),
          _width(target.Width()),
          _texture(batch.texture->Pixels().data()),
          _textureWidth(batch.texture->Width()),
          _textureHeight(batch.texture->Height()) {
        // The limits are whole pixels within the target, so Draw can write without checking each
        // pixel.
        const Rect clip = batch.clip ? Overlap(*batch.clip, area) : area;
        _left = std::max(0, static_cast<int>(clip.x));
        _top = std::max(0, static_cast<int>(clip.y));
        _right = std::min(target.Width(), static_cast<int>(clip.Max().x));
        _bottom = std::min(target.Height(), static_cast<int>(clip.Max().y));
    }

    void Draw(const Vertex& a, const Vertex& b, const Vertex& c) const {
        const Vector2 ab = b.position - a.position, ac = c.position - a.position;
        const float area = ab.x * ac.y - ab.y * ac.x;
        // This is twice the area, with a sign that depends on the winding. The sign cancels out in
        // the divisions below, so both windings are drawn. Triangles with almost no area are
        // skipped, as they would divide by nearly zero.
        if (std::abs(area) < 1e-6f) return;
        const float top = std::min({a.position.y, b.position.y, c.position.y});
        const float bottom = std::max({a.position.y, b.position.y, c.position.y});
        const bool isPlain = a.color == b.color && a.color == c.color;
        const int firstRow = PixelAfter(top, _top, _bottom), endRow = PixelAfter(bottom, _top, _bottom);
        for (int row = firstRow; row < endRow; ++row) {
            const float y = static_cast<float>(row) + 0.5f;
            // If no edge crosses the row, these values give an empty range and the row is skipped.
            float left = INFINITY, right = -INFINITY;
            for (const auto& [from, to] : {std::pair(&a, &b), std::pair(&b, &c), std::pair(&c, &a)})
                Cross(*from, *to, y, left, right);
            const int first = PixelAfter(left, _left, _right), end = PixelAfter(right, _left, _right);
            if (first >= end) continue;
            // Along a row, colours and texture coordinates change in equal steps.
            const auto share = [&](float x) {
                // Returns the shares of b and c at this point; a has the rest. With a = (0, 0), b
                // = (4, 0) and c = (0, 4), the point (1, 2) gives 4 / 16 = 0.25 for b and 8 / 16 =
                // 0.5 for c.
                const Vector2 p = Vector2{x, y} - a.position;
                return Vector2{(p.x * ac.y - p.y * ac.x) / area, (ab.x * p.y - ab.y * p.x) / area};
            };
            const Vector2 start = share(static_cast<float>(first) + 0.5f), step{ac.y / area, -ab.y / area};
            Vector2 uv = a.texture + (b.texture - a.texture) * start.x + (c.texture - a.texture) * start.y;
            const Vector2 uvStep = (b.texture - a.texture) * step.x + (c.texture - a.texture) * step.y;
            Shade color = ToShade(a.color) / 255, colorStep{};
            if (!isPlain) {
                // Both differences need the colour of a, so they are taken before `color` moves to
                // the first pixel.
                const Shade toB = ToShade(b.color) / 255 - color, toC = ToShade(c.color) / 255 - color;
                color = color + toB * start.x + toC * start.y;
                colorStep = toB * step.x + toC * step.y;
            }
            Pixel* out = _pixels + row * _width + first;
            for (int x = first; x < end; ++x, ++out) {
                Blend(*out, Sample(_texture, _textureWidth, _textureHeight, uv.x, uv.y), color);
                uv += uvStep;
                if (!isPlain) color = color + colorStep;
            }
        }
    }

private:
    // Finds where an edge crosses a row. Neighbouring triangles compute their common edge in the same way, so no pixel
    // is drawn twice or left out.
    static void Cross(const Vertex& a, const Vertex& b, float y, float& left, float& right) {
        const bool isOrdered =
            a.position.y < b.position.y || (a.position.y == b.position.y && a.position.x < b.position.x);
        const Vector2 from = isOrdered ? a.position : b.position, to = isOrdered ? b.position : a.position;
        // The upper end belongs to the edge and the lower end doesn't, so a row through a corner
        // between two edges counts it once. This also drops level edges, which would divide by
        // zero below.
        if (y < from.y || y >= to.y) return;
        const float x = from.x + (to.x - from.x) * ((y - from.y) / (to.y - from.y));
        left = std::min(left, x);
        right = std::max(right, x);
    }

    static void Blend(Pixel& to, Shade from, Shade color) {
        // The texture's alpha goes up to 255 and the colour's up to 1, so the product is scaled to
        // at most 1.
        const float alpha = from[3] * color[3] * (1 / 255.0f);
        if (alpha <= 0.001f) return;
        Shade top = from * color;
        // With 255 here, the target's alpha is mixed like a colour: half alpha over an empty pixel
        // gives 127.5, and an opaque target stays opaque. The 0.5 added below rounds, because the
        // conversion to bytes cuts off fractions.
        top[3] = 255;
        const Shade mixed = top * alpha + ToShade(to) * (1 - alpha) + 0.5f;
        to = std::bit_cast<Pixel>(__builtin_convertvector(mixed, FourBytes));
    }

    Pixel* _pixels;
    int _width;
    const Pixel* _texture;
    int _textureWidth, _textureHeight;
    int _left, _top, _right, _bottom;
};

}  // namespace

void Rasterize(std::span<const Painter::Batch> batches, Texture& target) {
    Rasterize(batches, target, {0, 0, target.Size().x, target.Size().y});
}

void Rasterize(std::span<const Painter::Batch> batches, Texture& target, const Rect& area) {
    for (const Painter::Batch& batch : batches) {
        // A texture without width has no pixel that Sample could clamp to.
        if (batch.texture->Width() == 0 || batch.texture->IsOnlyOnGpu() || !Touches(batch.bounds, area)) continue;
        const Triangles triangles(target, batch, area);
        // Three indices make a triangle. Leftover ones are ignored: 7 indices give two triangles.
        for (std::size_t i = 0; i + 2 < batch.indices.size(); i += 3)
            triangles.Draw(batch.vertices[batch.indices[i]], batch.vertices[batch.indices[i + 1]],
                batch.vertices[batch.indices[i + 2]]);
    }
}

}  // namespace stage
