// Pictures in memory, and the pieces of them that screens show.
#pragma once

#include <cstdint>
#include <cstdlib>
#include <functional>
#include <memory>
#include <new>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "stage/assets/asset.h"
#include "stage/core/describe.h"
#include "stage/core/geometry.h"

namespace stage {

struct Pixel {
    std::uint8_t r = 0, g = 0, b = 0, a = 0;
    bool operator==(const Pixel&) const = default;
};
Pixel ToPixel(Color color);

namespace detail {

// An allocator for memory that is filled with zeros. It doesn't write to the memory itself, so the system has to
// provide only the parts that are used.
template <class T>
struct ClearMemory {
    using value_type = T;
    T* allocate(std::size_t count) {
        if (void* memory = std::calloc(count, sizeof(T))) return static_cast<T*>(memory);
        throw std::bad_alloc();
    }
    void deallocate(T* memory, std::size_t) { std::free(memory); }
    template <class... Args>
    void construct(T* place, Args&&... args) {
        if constexpr (sizeof...(Args) > 0) new (place) T(std::forward<Args>(args)...);
    }
    bool operator==(const ClearMemory&) const = default;
};

}  // namespace detail

class Texture final : public Asset, public std::enable_shared_from_this<Texture> {
public:
    Texture() = default;
    Texture(int width, int height, Pixel fill = {});
    // Makes an empty page, on which many pictures are drawn later.
    static std::shared_ptr<Texture> MakePage(int size);
    // A texture with one white pixel.
    static const std::shared_ptr<const Texture>& White();

    int Width() const { return _width; }
    int Height() const { return _height; }
    Vector2 Size() const { return {static_cast<float>(_width), static_cast<float>(_height)}; }

    // Reads a picture from the bytes of a file: PNG, JPEG or WebP, up to 4,096 pixels wide and high. If this fails, the
    // texture stays as it is.
    bool Decode(std::span<const std::byte> file);
    // Reads only the size from the file. When the pixels are needed, `again` is called to read the file once more.
    using File = std::function<std::string()>;
    bool DecodeWhenSeen(std::span<const std::byte> file, File again);
    // Returns the unpacked picture if this texture was read with DecodeWhenSeen, otherwise the texture itself. The
    // picture stays in memory while it is in use. May be called from any thread.
    std::shared_ptr<const Texture> Content() const;
    // Returns the unpacked picture without waiting. If the file has to be unpacked first, returns a smaller copy, or
    // null if there is none.
    std::shared_ptr<const Texture> ContentAtHand() const;
    // Unpacks the picture before it is seen, at the size at which it will probably be shown on a screen of this size.
    // May be called from any thread.
    void Prepare(Vector2 screen) const;
    // Hands over the prepared picture if it has exactly this size. Otherwise returns null.
    std::shared_ptr<Texture> TakePrepared(int width, int height) const;
    void ReleaseUnused() const override;
    std::vector<std::byte> EncodePng() const;

    // The pixels, row by row from the top.
    std::span<const Pixel> Pixels() const {
        Unpack();
        return _pixels;
    }
    // Returns the pixels for writing. Changes are visible in the next frame.
    std::span<Pixel> Write() { return Write(0, 0, _width, _height); }
    // Returns all pixels for writing, if only this part of them will change. The part is measured from the upper left
    // corner.
    std::span<Pixel> Write(int x, int y, int width, int height);
    void Resize(int width, int height, Pixel fill = {});
    // Scales the whole picture to another size.
    void Scale(int width, int height);

    // Frees the memory immediately, even if the texture is in use. It then draws nothing.
    void Unload() { Resize(0, 0); }

    // Changes whenever the pixels change. Two different pictures never have the same version.
    std::uint64_t Version() const { return _version; }
    struct Area {
        int x = 0, y = 0, width = 0, height = 0;
        // Makes the area large enough to contain another one too.
        void Add(const Area& other);
    };
    // Returns the area that has been written since this function was last called.
    Area TakeChanges() const { return std::exchange(_changed, {}); }
    // The area that has been written so far. The rest of the texture is empty.
    Area Filled() const { return _filled; }
    // Draws a part of the picture, scaled to the size of `to`. May be called from any thread.
    void DrawPart(const Area& part, Texture& to) const;

    // Call this when nothing more will be written, and only the graphics card needs the pixels.
    void Finish() { _isFinished = true; }
    // Frees the pixels of a finished texture. Called when the graphics card has a copy.
    void FreeUploadedPixels() const;
    bool IsOnlyOnGpu() const { return _isFinished && _pixels.empty(); }

private:
    struct PackedFile;
    void Unpack() const;
    bool DrawFile(Texture& to) const;

    int _width = 0, _height = 0;
    mutable std::vector<Pixel, detail::ClearMemory<Pixel>> _pixels;
    std::shared_ptr<PackedFile> _packed;
    std::uint64_t _version = 0;
    mutable Area _changed;
    Area _filled;
    bool _isFinished = false;
};

// The width of a frame on each side. When a sliced picture is stretched, its frame keeps this width.
struct Border {
    float left = 0, right = 0, top = 0, bottom = 0;
    bool IsEmpty() const { return left == 0 && right == 0 && top == 0 && bottom == 0; }
    bool operator==(const Border&) const = default;
    STAGE_DESCRIBE(Border, (), left, right, top, bottom)
};

class VectorPicture;

// A part of a texture, or a shape that is drawn at the size at which it is shown.
class Sprite final : public Asset {
public:
    // These constructors make a sprite of the whole texture, or of a rectangle of its pixels that is measured from the
    // lower left corner.
    explicit Sprite(std::shared_ptr<const stage::Texture> texture);
    Sprite(std::string name, std::shared_ptr<const stage::Texture> texture, stage::Rect pixels,
        Vector2 pivot = {0.5f, 0.5f}, float pixelsPerUnit = 100, stage::Border border = {});
    Sprite(std::string name, std::shared_ptr<const VectorPicture> shape);

    // The texture that contains the sprite. A vector shape is drawn into a new texture, at its original size.
    const std::shared_ptr<const stage::Texture>& Texture() const;
    // The rectangle of the sprite in its texture. The sprite of a whole texture always covers all of it.
    stage::Rect Rect() const { return _isWhole && _texture ? stage::Rect::FromCorners({}, _texture->Size()) : _rect; }
    Vector2 Size() const { return Rect().Size(); }
    // Changes when the content of the texture changes.
    std::uint64_t Version() const { return _texture ? _texture->Version() : 0; }
    Vector2 Pivot() const { return _pivot; }
    float PixelsPerUnit() const { return _pixelsPerUnit; }
    // The size of one of the sprite's pixels, in canvas units.
    float UnitsPerPixel() const { return 100 / _pixelsPerUnit; }
    const stage::Border& Border() const { return _border; }
    // How far the picture reaches beyond the rectangle that it fills.
    float Bleed() const { return _bleed; }

    struct Piece {
        std::shared_ptr<const stage::Texture> texture;
        // The part to draw, in pixels of the texture. It includes the bleed.
        stage::Rect part;
        // The number of the texture's pixels per pixel of the sprite.
        float density = 1;
    };
    // Returns what to draw if a pixel of the sprite covers this many pixels of the screen.
    Piece PieceFor(float pixels) const;

    void ReleaseUnused() const override;

private:
    mutable std::shared_ptr<const stage::Texture> _texture;
    std::shared_ptr<const VectorPicture> _shape;
    bool _isWhole = false;
    stage::Rect _rect;
    Vector2 _pivot{0.5f, 0.5f};
    float _pixelsPerUnit = 100;
    stage::Border _border;
    float _bleed = 0;
};

// Many sprites in one texture. The file of the atlas lists them:
//
//     { "class": "Atlas", "_texture": "rooms/icons", "_pieces": [{ "Name": "coin", "Rect": [0, 0, 64, 64] }] }
//
// If that file is rooms/atlas.json, "rooms/atlas:coin" is the name of this sprite.
class Atlas final : public Asset {
public:
    void Add(std::shared_ptr<const Sprite> sprite);
    const std::vector<std::shared_ptr<const Sprite>>& Sprites() const { return _sprites; }
    // Finds a sprite by its name in the file, such as "coin". Null if there is none.
    std::shared_ptr<const Sprite> Find(std::string_view name) const;

    std::vector<std::shared_ptr<const Asset>> SubAssets() const override;
    void OnAfterDeserialize();

private:
    struct Piece {
        std::string Name;
        stage::Rect Rect;
        Vector2 Pivot{0.5f, 0.5f};
        float PixelsPerUnit = 100;
        // Left, right, top and bottom frame of a nine-slice.
        stage::Border Border;
        STAGE_DESCRIBE(Piece, (), Name, Rect, Pivot, PixelsPerUnit, Border)
    };

    std::shared_ptr<const Texture> _texture;
    std::vector<Piece> _pieces;
    std::vector<std::shared_ptr<const Sprite>> _sprites;

    STAGE_DESCRIBE(Atlas, (), _texture, _pieces)
};

STAGE_COMPILED_ONCE(Sprite);

}  // namespace stage
