/*
 * Holds the pixels of pictures, and unpacks a picture file only when its pixels are needed.
 * DecodeWhenSeen reads just the header and keeps a function that reads the file again. Prepare
 * then unpacks the content or a smaller draft ahead of time, Content and DrawPart do so on demand,
 * and ReleaseUnused lets go of what wasn't asked for lately. Writing to a texture unpacks it for
 * good and drops its file. Sprites are parts of a texture, or vector shapes that are drawn at the
 * density in which they are shown.
 */
#include "stage/screen/texture.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <mutex>

#include <sys/mman.h>

#include <SDL.h>
#include <SDL_image.h>
#include <png.h>

#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/screen/picture_header.h"
#include "stage/screen/picture_pages.h"
#include "stage/screen/png_lines.h"
#include "stage/screen/scaling.h"
#include "stage/screen/vector_picture.h"

namespace stage {

STAGE_REGISTER(Atlas);

namespace {

using Picture = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

// With 4 bytes per pixel, the largest picture takes 64 MiB.
constexpr int LargestSide = 4096;
// Divides each side, so a sketch has about a sixteenth of the pixels: 1024 x 512 becomes 256 x
// 128.
constexpr int SketchScale = 4;
// In bytes. ExpectAll does nothing for less; 1024 x 512 pixels reach it exactly.
constexpr std::size_t LargePiece = 2 * 1024 * 1024;

// In canvas units. No canvas is smaller.
constexpr Vector2 SmallestCanvas{2048, 1024};
// An estimate of how many pixels a picture has per canvas unit. Backdrops, which cover a canvas, may have fewer.
constexpr float LeastPixels = 1.25f;

// Estimates how many pixels of the screen a pixel of the picture will cover.
float PixelsFor(Vector2 picture, Vector2 screen) {
    // Puts the longer side first, so that an upright picture or screen is compared like a wide
    // one.
    const auto turned = [](Vector2 size) { return Vector2{std::max(size.x, size.y), std::min(size.x, size.y)}; };
    const Vector2 size = turned(picture), shown = turned(screen);
    // A picture this large is taken for a backdrop, which must cover the screen, so the larger
    // ratio counts. On a screen of 2560 x 1440, a backdrop of 2048 x 1024 gets 1440 / 1024, about
    // 1.41.
    if (size.x >= SmallestCanvas.x && size.y >= SmallestCanvas.y) return std::max(shown.x / size.x, shown.y / size.y);
    // Other pictures follow the canvas, which must fit the screen, so the smaller ratio counts. On
    // the same screen that is 2560 / 2048 = 1.25, and divided by LeastPixels it gives 1.
    return std::min(shown.x / SmallestCanvas.x, shown.y / SmallestCanvas.y) / LeastPixels;
}

std::uint8_t ToByte(float channel) {
    return static_cast<std::uint8_t>(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255));
}

// Whether a header is plausible. Check this before decoding: some libraries trust the sizes in a file, and any file can
// pretend to be a picture.
bool IsFine(const PictureHeader& header) {
    const auto isFine = [](int side) { return side > 0 && side <= LargestSide; };
    return header.format && isFine(header.width) && isFine(header.height);
}

// Unpacks the file directly into its final memory: allocating more memory would take about as long as unpacking.
bool ReadPng(std::span<const std::byte> file, const PictureHeader& header, std::span<Pixel> pixels) {
    png_image picture{};
    picture.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&picture, file.data(), file.size())) return false;
    picture.format = PNG_FORMAT_RGBA;
    // Without this, libpng takes 16-bit channels for linear light if the file doesn't say
    // otherwise, and the colours would change.
    picture.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;
    // The memory was allocated for the size in our own header, but libpng writes as much as its
    // own reading of the size says. Both must agree before it writes.
    const bool hasRoom =
        picture.width == static_cast<unsigned>(header.width) && picture.height == static_cast<unsigned>(header.height);
    const bool isRead = hasRoom && png_image_finish_read(&picture, nullptr, pixels.data(), 0, nullptr) != 0;
    // Needed if the sizes differ, because then nothing else frees what libpng allocated. After a
    // finished read it has no effect.
    png_image_free(&picture);
    return isRead;
}

bool ReadPicture(std::span<const std::byte> file, const PictureHeader& header, std::span<Pixel> pixels) {
    SDL_RWops* const source = SDL_RWFromConstMem(file.data(), static_cast<int>(file.size()));
    // The 1 makes SDL close the source, also if loading fails.
    const Picture loaded(IMG_LoadTyped_RW(source, 1, header.format), &SDL_FreeSurface);
    // This surface only wraps the caller's memory: SDL writes into it, but doesn't free it.
    const Picture picture(SDL_CreateRGBSurfaceWithFormatFrom(
                              pixels.data(), header.width, header.height, 32, header.width * 4, SDL_PIXELFORMAT_RGBA32),
        &SDL_FreeSurface);
    const bool hasRoom = loaded && picture && loaded->w == header.width && loaded->h == header.height;
    if (!hasRoom) return false;
    // Copy the pixels instead of blending them. Blended onto empty memory, a red of 200 with an
    // alpha of 128 would become about 100.
    SDL_SetSurfaceBlendMode(loaded.get(), SDL_BLENDMODE_NONE);
    return SDL_BlitSurface(loaded.get(), nullptr, picture.get(), nullptr) == 0;
}

// Asks the system to provide this memory in large pages, because usually all of it is about to be written. The system
// provides each page when it is first used, and that takes nearly as long for a small page as for a large one.
void ExpectAll(std::span<const Pixel> pixels) {
    const auto bytes = std::as_bytes(pixels);
    // madvise accepts only the beginning of a page. If the pixels begin 16 bytes after one, the
    // range begins 16 bytes earlier and is 16 bytes longer. The result is ignored, because this is
    // only a hint.
    const std::size_t beforeIt = reinterpret_cast<std::uintptr_t>(bytes.data()) % 4096;
    if (bytes.size() >= LargePiece)
        ::madvise(const_cast<std::byte*>(bytes.data()) - beforeIt, beforeIt + bytes.size(), MADV_HUGEPAGE);
}

// Frees memory on another thread, because freeing a lot of memory takes a while.
void GiveBack(auto memory) {
    // The shared pointer lets the job be copied without copying the memory. The reset frees the
    // memory while the job runs, not whenever the job itself is destroyed.
    Get<Loop>().InBackground(
        InAnyCase([memory = std::make_shared<decltype(memory)>(std::move(memory))]() mutable { memory.reset(); }));
}

}  // namespace

Pixel ToPixel(Color color) { return {ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a)}; }

// What a texture needs to get its pixels from its file again. The mutex guards content, draft and
// isWanted. The sketch is atomic instead, because ContentAtHand reads it while another thread
// holds the mutex, and DrawPart may store it without the mutex.
struct Texture::PackedFile {
    const File read;
    std::mutex mutex;
    // The whole picture, and a draft: a copy at the size at which the picture will probably be shown.
    std::shared_ptr<const Texture> content;
    std::shared_ptr<Texture> draft;
    // Set when the content is asked for or prepared, and cleared by ReleaseUnused. Pixels
    // therefore survive the first ReleaseUnused after their last use, and may go at the second.
    bool isWanted = false;
    // A small version that is shown while another thread unpacks the content again.
    std::atomic<std::shared_ptr<const Texture>> sketch;

    // The width and height are those of the whole picture, not of `of`, which may be a smaller
    // drawing of it. The sketch so has the same size whichever of them comes first.
    void KeepSketch(const Texture& of, int width, int height) {
        if (sketch.load()) return;
        const auto small =
            std::make_shared<Texture>(std::max(1, width / SketchScale), std::max(1, height / SketchScale));
        DrawScaled(of, {0, 0, of.Width(), of.Height()}, *small);
        sketch = small;
    }
};

Texture::Texture(int width, int height, Pixel fill) { Resize(width, height, fill); }

std::shared_ptr<Texture> Texture::MakePage(int size) {
    auto page = std::make_shared<Texture>(size, size);
    // The constructor has marked the whole page as changed and filled, but nothing is on it yet.
    page->_changed = page->_filled = {};
    return page;
}

const std::shared_ptr<const Texture>& Texture::White() {
    static const std::shared_ptr<const Texture> white = std::make_shared<Texture>(1, 1, Pixel{255, 255, 255, 255});
    return white;
}

void Texture::Resize(int width, int height, Pixel fill) {
    _width = std::max(0, width);
    _height = std::max(0, height);
    // Drop the file before Write, which would otherwise unpack it if the new size has no pixels.
    _packed.reset();
    // Create a new vector: assign would keep the old memory.
    const std::size_t count = static_cast<std::size_t>(_width) * static_cast<std::size_t>(_height);
    _pixels = fill == Pixel{} ? decltype(_pixels)(count) : decltype(_pixels)(count, fill);
    ExpectAll(_pixels);
    // The old areas were measured in the old size.
    _changed = _filled = {};
    Write();
}

// Grows this area to the smallest one around both: {10, 10, 5, 5} and {20, 0, 10, 8} give {10, 0,
// 20, 15}. A width of 0 means that nothing is in it yet; its corner must not count, or the result
// would reach to 0, 0.
void Texture::Area::Add(const Area& other) {
    if (width == 0) return void(*this = other);
    const int right = std::max(x + width, other.x + other.width), bottom = std::max(y + height, other.y + other.height);
    x = std::min(x, other.x);
    y = std::min(y, other.y);
    width = right - x;
    height = bottom - y;
}

void Texture::Scale(int width, int height) {
    width = std::max(1, width);
    height = std::max(1, height);
    Unpack();
    if (_pixels.empty() || (width == _width && height == _height)) return;
    Texture scaled(width, height);
    DrawScaled(*this, {0, 0, _width, _height}, scaled);
    _width = width;
    _height = height;
    // Now that there are pixels, Write doesn't unpack the file. It only drops it, as it still has
    // the old size.
    _pixels = std::move(scaled._pixels);
    _changed = _filled = {};
    Write();
}

// Returns all pixels, not only those of the area, so the caller must keep to the area it has
// named. The order matters: the pixels must come out of the file before the file is dropped. It is
// dropped because it no longer matches what is written.
std::span<Pixel> Texture::Write(int x, int y, int width, int height) {
    Unpack();
    _packed.reset();
    // One counter for all textures: no two writes get the same version, even if they are to
    // different textures.
    static std::atomic<std::uint64_t> lastVersion = 0;
    _version = ++lastVersion;
    for (Area* area : {&_changed, &_filled}) area->Add({x, y, width, height});
    return _pixels;
}

bool Texture::DecodeWhenSeen(std::span<const std::byte> file, File again) {
    const PictureHeader header = ReadPictureHeader(file);
    if (!IsFine(header)) return false;
    Unload();
    _width = header.width;
    _height = header.height;
    Write();
    // Set this only after Write, which would unpack the file at once and then drop it.
    _packed = std::make_shared<PackedFile>(std::move(again));
    return true;
}

// Returns the texture itself if there is no file, so it must be owned by a shared pointer.
// Otherwise the lock is held during the whole unpacking: other threads that need the content wait
// for it and then share the result.
std::shared_ptr<const Texture> Texture::Content() const {
    if (!_packed) return shared_from_this();
    const std::lock_guard lock(_packed->mutex);
    _packed->isWanted = true;
    if (_packed->content) return _packed->content;
    const auto content = std::make_shared<Texture>();
    const std::string file = _packed->read();
    // The file is read anew and may have changed since its header was read. Others already rely on
    // the size from then.
    if (!content->Decode(std::as_bytes(std::span(file))) || content->Size() != Size()) {
        LogError("[Stage][Picture] " + AssetName() + " is damaged and stays empty");
        // Keeping an empty picture as the content also means that a damaged file isn't read again
        // at each call.
        content->Resize(_width, _height);
    }
    _packed->KeepSketch(*content, _width, _height);
    _packed->draft.reset();
    return _packed->content = content;
}

void Texture::Prepare(Vector2 screen) const {
    if (!_packed) return;
    const float density = PicturePages::DensityFor(PixelsFor(Size(), screen));
    // Below 1, the picture will be shown smaller than it is, so a draft is enough.
    if (density < 1) {
        const std::lock_guard lock(_packed->mutex);
        _packed->isWanted = true;
        if (_packed->content || _packed->draft) return;
        const auto draft =
            std::make_shared<Texture>(PicturePages::SideAt(_width, density), PicturePages::SideAt(_height, density));
        if (DrawFile(*draft)) return void(_packed->draft = draft);
    }
    // Reached for a density of 1 or more, or if the file can't be drawn line by line. The lock
    // above has ended with its block, and it must: Content locks the same mutex.
    Content();
}

std::shared_ptr<Texture> Texture::TakePrepared(int width, int height) const {
    if (!_packed) return nullptr;
    const std::unique_lock lock(_packed->mutex, std::try_to_lock);
    if (!lock) return nullptr;
    // Take the draft only if no other thread is drawing from it.
    const auto& draft = _packed->draft;
    // `draft` is a reference, so that it doesn't add to the count itself. Without a draft the
    // count is 0, and the sizes aren't read.
    const bool isFree = draft.use_count() == 1 && draft->Width() == width && draft->Height() == height;
    return isFree ? std::exchange(_packed->draft, nullptr) : nullptr;
}

void Texture::DrawPart(const Area& part, Texture& to) const {
    const bool isWhole = part.width == _width && part.height == _height;
    if (_packed && isWhole) {
        std::unique_lock lock(_packed->mutex);
        const bool isUnpacked = _packed->content != nullptr;
        // This copy keeps the draft alive after unlocking. It also raises the count, so that
        // TakePrepared and ReleaseUnused leave the draft alone while it is drawn.
        const auto draft = _packed->draft;
        lock.unlock();
        // A smaller draft would have to be enlarged and would look blurred.
        if (draft && draft->Width() >= to.Width() && draft->Height() >= to.Height())
            return DrawScaled(*draft, {0, 0, draft->Width(), draft->Height()}, to);
        // Drawing straight from the file saves the memory for the whole picture. If the content is
        // there already, it is used instead.
        if (!isUnpacked && DrawFile(to)) return;
    }
    DrawScaled(*Content(), part, to);
}

// Draws the file at the size of `to`, without unpacking it as a whole. False if that isn't possible.
bool Texture::DrawFile(Texture& to) const {
    const std::string file = _packed->read();
    PngLines lines(std::as_bytes(std::span(file)));
    if (!lines.IsGood() || lines.Size() != Size()) return false;
    DrawScaled([&](int y) { return lines.At(y); }, {0, 0, _width, _height}, to);
    // Ask again, because damage may show only in a later line. `to` may then be partly drawn:
    // Prepare discards it, and DrawPart draws over it.
    if (lines.IsGood()) _packed->KeepSketch(to, _width, _height);
    return lines.IsGood();
}

std::shared_ptr<const Texture> Texture::ContentAtHand() const {
    if (!_packed) return shared_from_this();
    // Don't wait: another thread may be unpacking the picture.
    const std::unique_lock lock(_packed->mutex, std::try_to_lock);
    // The sketch may be null, if nothing has been unpacked or drawn yet.
    if (!lock || (!_packed->content && !_packed->draft)) return _packed->sketch;
    _packed->isWanted = true;
    return _packed->content ? _packed->content : _packed->draft;
}

void Texture::ReleaseUnused() const {
    if (!_packed) return;
    const std::unique_lock lock(_packed->mutex, std::try_to_lock);
    if (!lock || std::exchange(_packed->isWanted, false)) return;
    // A count of 1 means that only the packed file holds it. Pixels in use elsewhere stay for a
    // later call, and so does the sketch.
    if (_packed->content.use_count() == 1) GiveBack(std::move(_packed->content));
    if (_packed->draft.use_count() == 1) GiveBack(std::move(_packed->draft));
}

void Texture::FreeUploadedPixels() const {
    // The size stays. If the texture still has a file, Unpack can fill the pixels again.
    if (_isFinished && !_pixels.empty()) GiveBack(std::exchange(_pixels, {}));
}

void Texture::Unpack() const {
    // Copies the pixels, because others may share the content and must not see later writes.
    if (_packed && _pixels.empty()) _pixels = Content()->_pixels;
}

bool Texture::Decode(std::span<const std::byte> file) {
    const PictureHeader header = ReadPictureHeader(file);
    if (!IsFine(header)) return false;
    const std::size_t count = static_cast<std::size_t>(header.width) * static_cast<std::size_t>(header.height);
    // Decode into new memory, so that the texture stays as it was if the file is damaged.
    decltype(_pixels) pixels(count);
    ExpectAll(pixels);
    const bool isPng = std::string_view(header.format) == "PNG";
    if (!(isPng ? ReadPng(file, header, pixels) : ReadPicture(file, header, pixels))) return false;
    // Drops the old pixels, areas and file. Write below must not find a file that belongs to the
    // old picture.
    Resize(0, 0);
    _width = header.width;
    _height = header.height;
    _pixels = std::move(pixels);
    Write();
    return true;
}

// Returns an empty vector if encoding fails. SDL writes through a stream of its own kind, whose
// functions append to the vector.
std::vector<std::byte> Texture::EncodePng() const {
    std::vector<std::byte> file;
    const Picture picture(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<Pixel*>(Pixels().data()), _width, _height, 32,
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
        // SDL expects the number of items, not of bytes. Less than `count` would mean an error.
        return count;
    };
    writer->close = [](SDL_RWops* self) -> int {
        SDL_FreeRW(self);
        return 0;
    };
    // The 1 closes the writer, which frees itself in `close`. A file that was only partly written
    // is thrown away.
    if (IMG_SavePNG_RW(picture.get(), writer, 1) != 0) file.clear();
    return file;
}

Sprite::Sprite(std::shared_ptr<const stage::Texture> texture) : _texture(std::move(texture)), _isWhole(true) {}

Sprite::Sprite(std::string name, std::shared_ptr<const stage::Texture> texture, stage::Rect pixels, Vector2 pivot,
    float pixelsPerUnit, stage::Border border)
    : _texture(std::move(texture)), _rect(pixels), _pivot(pivot), _pixelsPerUnit(pixelsPerUnit), _border(border) {
    SetAssetName(std::move(name));
}

// Reads from _shape because `shape` has been moved from, so _shape must be declared before _border
// and _bleed. The bleed is on all sides and doesn't belong to the rectangle: 104 x 54 with a bleed
// of 2 gives 100 x 50.
Sprite::Sprite(std::string name, std::shared_ptr<const VectorPicture> shape)
    : _shape(std::move(shape)), _border(_shape->Frame()), _bleed(_shape->Bleed()) {
    _rect = {0, 0, _shape->Size().x - 2 * _bleed, _shape->Size().y - 2 * _bleed};
    SetAssetName(std::move(name));
}

// A shape is drawn at density 1 on the first call and then kept. Null if the sprite has neither a
// texture nor a shape.
const std::shared_ptr<const Texture>& Sprite::Texture() const {
    if (!_texture && _shape) _texture = std::make_shared<stage::Texture>(_shape->Draw(1));
    return _texture;
}

Sprite::Piece Sprite::PieceFor(float pixels) const {
    if (!_shape) return _texture ? Get<PicturePages>().ScaledPart(_texture, Rect(), pixels) : Piece{};
    // Round the density, so that a growing picture isn't drawn again in every frame.
    const auto step = static_cast<std::uint64_t>(std::clamp(std::lround(pixels * 32), 1l, 1024l));
    // 1.26 pixels become step 40 and so 1.25. The steps go from 1/32 to 32.
    const float density = _shape->DensityFor(static_cast<float>(step) / 32);
    // The function holds the shape itself, so it doesn't need this sprite to exist when it runs.
    const auto* const place = Get<PicturePages>().FindOrQueue({_shape->Id(), step}, [shape = _shape, density] {
        return Face::Picture{shape->Draw(density), {}};
    });
    // Callers must expect an empty piece as long as there is no place for the picture.
    return place ? Piece{place->page, place->part, density} : Piece{};
}

void Sprite::ReleaseUnused() const {
    if (_texture) _texture->ReleaseUnused();
}

// The sprite must not be null, because Find reads the name of each one.
void Atlas::Add(std::shared_ptr<const Sprite> sprite) { _sprites.push_back(std::move(sprite)); }

std::vector<std::shared_ptr<const Asset>> Atlas::SubAssets() const { return {_sprites.begin(), _sprites.end()}; }

void Atlas::OnAfterDeserialize() {
    // Without this, reading the atlas a second time would double its sprites. Those from Add go
    // too.
    _sprites.clear();
    for (const Piece& piece : _pieces)
        _sprites.push_back(
            std::make_shared<Sprite>(piece.Name, _texture, piece.Rect, piece.Pivot, piece.PixelsPerUnit, piece.Border));
}

// Upper and lower case matter. If several sprites have the same name, the first one is returned.
std::shared_ptr<const Sprite> Atlas::Find(std::string_view name) const {
    for (const auto& sprite : _sprites)
        if (sprite->AssetName() == name) return sprite;
    return nullptr;
}

}  // namespace stage
