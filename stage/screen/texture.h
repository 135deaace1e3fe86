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

// Memory that is clear without being touched, so that the system need not provide it yet.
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
    // A page for many pictures. Only what was written of it is ever shown, and costs memory.
    static std::shared_ptr<Texture> MakePage(int size);
    // One white pixel.
    static const std::shared_ptr<const Texture>& White();

    int Width() const { return _width; }
    int Height() const { return _height; }
    Vector2 Size() const { return {static_cast<float>(_width), static_cast<float>(_height)}; }

    // Takes the picture and its size from a file's bytes (PNG, JPEG or WebP, up to 4,096 pixels wide and high). False
    // leaves it as it is.
    bool Decode(std::span<const std::byte> file);
    // Takes only the size now, and reads the file again when somebody asks for pixels.
    using File = std::function<std::string()>;
    bool DecodeWhenSeen(std::span<const std::byte> file, File again);
    // What such a file holds, for as long as somebody wants it; any other texture is its own content. Any thread may
    // ask.
    std::shared_ptr<const Texture> Content() const;
    // Does not wait: where it has to be unpacked first, a smaller copy, or nothing if it never was.
    std::shared_ptr<const Texture> ContentAtHand() const;
    // Has it at hand before it is seen, as large as a screen of this size is likely to show it. Any thread may ask.
    void Prepare(Vector2 screen) const;
    // What waits there in just this size, for whoever keeps it from now on.
    std::shared_ptr<Texture> TakePrepared(int width, int height) const;
    void Rest() const override;
    std::vector<std::byte> EncodePng() const;

    // Row by row from the top.
    std::span<const Pixel> Pixels() const {
        Unpack();
        return _pixels;
    }
    // For writing. Everybody who shows it sees the change in the next frame.
    std::span<Pixel> Write() { return Write(0, 0, _width, _height); }
    // The same, when only this part will change; from the upper left corner.
    std::span<Pixel> Write(int x, int y, int width, int height);
    void Resize(int width, int height, Pixel fill = {});
    // Draws the whole picture anew at another size.
    void Scale(int width, int height);

    // Gives its memory back at once, whoever still holds it. Draws nothing from then on.
    void Unload() { Resize(0, 0); }

    // No two different pictures ever have the same.
    std::uint64_t Version() const { return _version; }
    struct Area {
        int x = 0, y = 0, width = 0, height = 0;
        // Grows until it holds the other one too.
        void Add(const Area& other);
    };
    // What was written since the window last asked.
    Area TakeChanges() const { return std::exchange(_changed, {}); }
    // All that may be shown.
    Area Filled() const { return _filled; }
    // As large as `to`. Of a file no more is unpacked than this needs. Any thread may ask.
    void DrawPart(const Area& part, Texture& to) const;

    // Nobody will write to it any more, and nobody needs its pixels but a graphics card.
    void Finish() { _isFinished = true; }
    // The card has them all, and they need not be here as well.
    void LeaveToCard() const;
    bool IsLeftToCard() const { return _isFinished && _pixels.empty(); }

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

// Space kept free at each side: the frame of a nine-slice.
struct Border {
    float left = 0, right = 0, top = 0, bottom = 0;
    bool IsEmpty() const { return left == 0 && right == 0 && top == 0 && bottom == 0; }
    bool operator==(const Border&) const = default;
    STAGE_DESCRIBE(Border, (), left, right, top, bottom)
};

class VectorPicture;

// A piece of a texture, or a shape that is drawn as large as it is shown.
class Sprite final : public Asset {
public:
    // The whole texture, or a rectangle of its pixels, measured from the lower left corner.
    explicit Sprite(std::shared_ptr<const stage::Texture> texture);
    Sprite(std::string name, std::shared_ptr<const stage::Texture> texture, stage::Rect pixels,
        Vector2 pivot = {0.5f, 0.5f}, float pixelsPerUnit = 100, stage::Border border = {});
    Sprite(std::string name, std::shared_ptr<const VectorPicture> shape);

    // Of a shape: drawn at its own size.
    const std::shared_ptr<const stage::Texture>& Texture() const;
    // A whole texture's sprite grows and shrinks with it.
    stage::Rect Rect() const { return _isWhole && _texture ? stage::Rect::FromCorners({}, _texture->Size()) : _rect; }
    Vector2 Size() const { return Rect().Size(); }
    // Changes with the texture's content.
    std::uint64_t Version() const { return _texture ? _texture->Version() : 0; }
    Vector2 Pivot() const { return _pivot; }
    float PixelsPerUnit() const { return _pixelsPerUnit; }
    // How large one of its pixels is on a canvas.
    float UnitsPerPixel() const { return 100 / _pixelsPerUnit; }
    const stage::Border& Border() const { return _border; }
    // How far it reaches beyond the rectangle it fills.
    float Bleed() const { return _bleed; }

    struct Piece {
        std::shared_ptr<const stage::Texture> texture;
        // In pixels of the texture, bleed included.
        stage::Rect part;
        // Its pixels for one of the sprite's.
        float density = 1;
    };
    // For drawing it with this many pixels of the screen to one of its own.
    Piece PieceFor(float pixels) const;

    void Rest() const override;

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

// Many sprites in one texture. Its file lists them:
//
//     { "class": "Atlas", "_texture": "rooms/icons", "_pieces": [{ "Name": "coin", "Rect": [0, 0, 64, 64] }] }
//
// and "rooms/atlas:coin" names one of them.
class Atlas final : public Asset {
public:
    void Add(std::shared_ptr<const Sprite> sprite);
    const std::vector<std::shared_ptr<const Sprite>>& Sprites() const { return _sprites; }
    // Nothing when there is none of this name.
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
