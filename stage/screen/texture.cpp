#include "stage/screen/texture.h"

#include <cstring>

#include <SDL.h>
#include <SDL_image.h>

namespace stage {

namespace {

using Picture = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

std::uint8_t ToByte(float channel) { return static_cast<std::uint8_t>(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255)); }

}  // namespace

Pixel ToPixel(Color color) { return {ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a)}; }

Texture::Texture(int width, int height, Pixel fill) { Resize(width, height, fill); }

const std::shared_ptr<const Texture>& Texture::White() {
    static const std::shared_ptr<const Texture> white = std::make_shared<Texture>(1, 1, Pixel{255, 255, 255, 255});
    return white;
}

void Texture::Resize(int width, int height, Pixel fill) {
    _width = std::max(0, width);
    _height = std::max(0, height);
    // Gives the old memory back, which assign would keep.
    _pixels = std::vector<Pixel>(static_cast<std::size_t>(_width) * static_cast<std::size_t>(_height), fill);
    ++_version;
}

std::span<Pixel> Texture::Write() {
    ++_version;
    return _pixels;
}

bool Texture::Decode(std::span<const std::byte> file) {
    const Picture loaded(IMG_Load_RW(SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())), 1), &SDL_FreeSurface);
    if (!loaded) return false;
    const Picture picture(SDL_ConvertSurfaceFormat(loaded.get(), SDL_PIXELFORMAT_RGBA32, 0), &SDL_FreeSurface);
    if (!picture) return false;
    Resize(picture->w, picture->h);
    for (int y = 0; y < _height; ++y)
        std::memcpy(&_pixels[static_cast<std::size_t>(y * _width)],
                    static_cast<const std::byte*>(picture->pixels) + y * picture->pitch, static_cast<std::size_t>(_width) * 4);
    return true;
}

std::vector<std::byte> Texture::EncodePng() const {
    std::vector<std::byte> file;
    const Picture picture(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<Pixel*>(_pixels.data()), _width, _height, 32,
                                                             _width * 4, SDL_PIXELFORMAT_RGBA32),
                          &SDL_FreeSurface);
    if (!picture) return file;
    SDL_RWops* writer = SDL_AllocRW();
    writer->hidden.unknown.data1 = &file;
    writer->size = [](SDL_RWops*) -> Sint64 { return -1; };
    writer->seek = [](SDL_RWops*, Sint64, int) -> Sint64 { return -1; };
    writer->read = [](SDL_RWops*, void*, size_t, size_t) -> size_t { return 0; };
    writer->write = [](SDL_RWops* self, const void* data, size_t size, size_t count) -> size_t {
        auto& out = *static_cast<std::vector<std::byte>*>(self->hidden.unknown.data1);
        const auto* bytes = static_cast<const std::byte*>(data);
        out.insert(out.end(), bytes, bytes + size * count);
        return count;
    };
    writer->close = [](SDL_RWops* self) -> int {
        SDL_FreeRW(self);
        return 0;
    };
    if (IMG_SavePNG_RW(picture.get(), writer, 1) != 0) file.clear();
    return file;
}

Sprite::Sprite(std::shared_ptr<const stage::Texture> texture) : _texture(std::move(texture)) {
    if (_texture) _rect = {0, 0, _texture->Size().x, _texture->Size().y};
}

Sprite::Sprite(std::string name, std::shared_ptr<const stage::Texture> texture, stage::Rect pixels, Vector2 pivot,
               float pixelsPerUnit, stage::Border border)
    : _texture(std::move(texture)), _rect(pixels), _pivot(pivot), _pixelsPerUnit(pixelsPerUnit), _border(border) {
    SetAssetName(std::move(name));
}

std::shared_ptr<const Sprite> Atlas::Find(std::string_view name) const {
    for (const auto& sprite : _sprites)
        if (sprite->AssetName() == name) return sprite;
    return nullptr;
}

}  // namespace stage
