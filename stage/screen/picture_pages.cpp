#include "stage/screen/picture_pages.h"

#include <array>
#include <atomic>
#include <thread>

#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/main_thread.h"
#include "stage/core/stage.h"

namespace stage {

namespace {

constexpr int PageSize = 1024;
// In pixels. Larger pictures get a page of their own: they are rarely drawn together with others, and would leave large
// gaps on a shared page.
constexpr int LargestTogether = 200 * 200;
constexpr std::size_t FirstCapacity = 20 * PageSize * PageSize;
// If the pages are full again within this many frames after they were cleared, their limit is doubled.
constexpr int SoonFrames = 600;
// Pixels between the pictures of a page. The edge of each picture is repeated in this gap. Otherwise, when a picture is
// drawn between whole pixels, the colours of its neighbours would be mixed into it.
constexpr int PictureGap = 2;
constexpr int LargestShared = 512;
constexpr std::size_t MostHelpers = 3;
// In pixels. Larger pictures are made by another thread, because they would delay the frame.
constexpr int LargestPicture = 150 * 150;
constexpr std::array Densities{1.0f, 0.75f, 0.5f, 0.375f, 0.25f, 0.125f};
// A picture can be stretched by up to this factor before players see that it is blurred.
constexpr float Stretch = 1.02f;

// Returns the key for a copy of a part of a texture, at one of the densities above.
PicturePages::Key KeyOf(const Texture& texture, const Texture::Area& part, float density) {
    const auto bits = [](int value, int shift) { return static_cast<std::uint64_t>(value) << shift; };
    return {std::uint64_t{1} << 62 | texture.Version(), bits(part.x, 0) | bits(part.y, 15) | bits(part.width, 30) |
                                                            bits(part.height, 45) |
                                                            bits(static_cast<int>(density * 8), 60)};
}

// Calls `work` with each number below `count`. Uses several threads if `count` is more than 1.
void WithHelpers(std::size_t count, const std::function<void(std::size_t)>& work) {
    std::atomic<std::size_t> next = 0;
    const auto help = [&] {
        for (std::size_t mine = next++; mine < count; mine = next++) {
            try {
                work(mine);
            } catch (...) {
                LogCurrentException("[Stage][Picture] drawing a letter or picture");
            }
        }
    };
    std::vector<std::jthread> helpers;
    while (helpers.size() < MostHelpers && helpers.size() + 1 < count)
        helpers.emplace_back([&] {
            NameThread("picture helper");
            help();
        });
    help();
}

// Copies a picture to a page and repeats its edge around it. `corner` is the place of its first pixel.
void CopyWithEdge(const Texture& picture, Pixel* corner) {
    const int width = picture.Width(), height = picture.Height();
    const auto from = picture.Pixels();
    for (int row = -1; row <= height; ++row) {
        const Pixel* in = &from[static_cast<std::size_t>(std::clamp(row, 0, height - 1) * width)];
        Pixel* out = corner + row * PageSize;
        out[-1] = in[0];
        std::copy_n(in, width, out);
        out[width] = in[width - 1];
    }
}

std::size_t PixelCount(const Texture& page) { return static_cast<std::size_t>(page.Width() * page.Height()); }

}  // namespace

PicturePages::PicturePages(Stage&) : _capacity(FirstCapacity) {}

const PicturePages::Place& PicturePages::Find(Key key, const std::function<Face::Picture()>& draw) {
    const auto [entry, isNew] = _places.try_emplace(key);
    if (isNew) entry->second = Put(draw());
    return entry->second;
}

const PicturePages::Place* PicturePages::FindOrQueue(Key key, std::function<Face::Picture()> draw) {
    if (!_isQueuing || _places.contains(key)) return &Find(key, draw);
    if (_pending.insert(key).second) _queued.emplace_back(key, std::move(draw));
    _isIncomplete = true;
    return nullptr;
}

bool PicturePages::DrawQueued() {
    _isQueuing = false;
    if (_queued.empty()) return false;
    std::vector<Face::Picture> pictures(_queued.size());
    WithHelpers(pictures.size(), [&](std::size_t i) { pictures[i] = _queued[i].second(); });
    for (std::size_t i = 0; i < _queued.size(); ++i) {
        _pending.erase(_queued[i].first);
        _places.insert_or_assign(_queued[i].first, Put(std::move(pictures[i])));
    }
    _queued.clear();
    return true;
}

const PicturePages::Place* PicturePages::Letter(
    const Face& face, std::uint32_t index, float pixels, FaceStyle style, float shift) {
    // Sizes and shifts are rounded to a quarter of a pixel: finer steps can't be seen.
    const auto steps = [](float value, float unit) { return static_cast<std::uint64_t>(std::lround(value * unit)); };
    const std::uint64_t look =
        steps(pixels, 4) | steps(style.weight, 1000) << 20 | steps(style.slant, 100) << 36 | steps(shift, 4) << 52;
    return FindOrQueue({std::uint64_t{1} << 63 | static_cast<std::uint64_t>(face.Id()) << 32 | index, look},
        [&face, index, pixels, style, shift] { return face.Draw(index, pixels, style, shift); });
}

const PicturePages::Place& PicturePages::White() {
    const Place& place = Find({}, [] { return Face::Picture{Texture(4, 4, {255, 255, 255, 255}), {}}; });
    return place;
}

bool PicturePages::IsPage(const Texture& texture) const {
    return std::ranges::any_of(_pages, [&](const Page& page) { return page.texture.get() == &texture; });
}

float PicturePages::DensityFor(float pixels) {
    float density = 1;
    for (const float smaller : Densities)
        if (pixels <= smaller * Stretch) density = smaller;
    return density;
}

Sprite::Piece PicturePages::ScaledPart(const std::shared_ptr<const Texture>& texture, Rect part, float pixels) {
    const float density = DensityFor(pixels);
    if (part == Rect::FromCorners({}, texture->Size())) KeepPrepared(*texture, density);
    const auto atHand = texture->ContentAtHand();
    const bool isUnpacked = atHand && atHand->Size() == texture->Size();
    const bool needsNoCopy = density == 1 && (part.width > LargestShared || part.height > LargestShared);
    if (needsNoCopy && isUnpacked) return {atHand, part, 1};
    const int x = static_cast<int>(part.x), width = static_cast<int>(part.width);
    const int y = static_cast<int>(part.y), height = static_cast<int>(part.height);
    const bool isInside =
        x >= 0 && y >= 0 && width > 0 && height > 0 && x + width <= texture->Width() && y + height <= texture->Height();
    if (!isInside || Rect{static_cast<float>(x), static_cast<float>(y), static_cast<float>(width),
                         static_cast<float>(height)} != part)
        return {texture, part, 1};

    const auto keyAt = [&](float density) { return KeyOf(*texture, {x, y, width, height}, density); };
    const auto cut = [texture, x, y, width, height, density, needsNoCopy] {
        // This texture is shown at its own size, so it doesn't need a copy. It only has to be unpacked.
        if (needsNoCopy) {
            texture->Content();
            return Face::Picture{};
        }
        Texture picture(SideAt(width, density), SideAt(height, density));
        texture->DrawPart({x, texture->Height() - y - height, width, height}, picture);
        return Face::Picture{std::move(picture), {}};
    };
    const Key key = keyAt(density);
    const auto isMissing = [&] {
        const auto copy = _places.find(key);
        if (copy == _places.end()) DrawInBackground(key, cut);
        if (copy == _places.end()) return true;
        // The copy may not be on the graphics card yet. Until it is, show the original texture if the card already has
        // that.
        return isUnpacked && IsOnGpu && IsOnGpu(*atHand) && copy->second.page && !UploadToGpu(copy->second.page);
    };
    if ((needsNoCopy || width * height > LargestPicture) && isMissing()) {
        _isIncomplete = true;
        if (isUnpacked) {
            _standIns.insert(atHand.get());
            return {atHand, part, 1};
        }
        _standIns.insert(texture.get());
        // Until the copy is ready, show one of another size or, if there is none, a sketch.
        for (const float other : Densities)
            if (const auto found = _places.find(keyAt(other)); found != _places.end())
                return {found->second.page, found->second.part, other};
        if (!atHand) return {};
        _standIns.insert(atHand.get());
        const float scale = atHand->Size().x / texture->Size().x;
        return {atHand, Rect::FromCorners(part.Min() * scale, part.Max() * scale), scale};
    }
    if (atHand != texture) _copied.push_back(texture);
    const Place* const place = FindOrQueue(key, cut);
    return place ? Sprite::Piece{place->page, place->part, density} : Sprite::Piece{};
}

// Checks whether the texture has prepared a picture of exactly the size at which it is shown. If so, uses that picture,
// and no copy is needed.
void PicturePages::KeepPrepared(const Texture& texture, float density) {
    const Key key = KeyOf(texture, {0, 0, texture.Width(), texture.Height()}, density);
    if (_places.contains(key)) return;
    if (auto page = texture.TakePrepared(SideAt(texture.Width(), density), SideAt(texture.Height(), density)))
        _places.emplace(key, PutOnOwnPage(std::move(page)));
}

void PicturePages::DrawInBackground(Key key, std::function<Face::Picture()> draw) {
    if (!_pending.insert(key).second) return;
    const auto picture = std::make_shared<Face::Picture>();
    Get<Loop>().InBackground(
        InAnyCase([picture, draw = std::move(draw)] { *picture = draw(); }), InAnyCase([this, key, picture] {
            _pending.erase(key);
            // Give the picture a page of its own. On a shared page, it would save a draw call, but copying it there
            // takes longer than that call.
            if (picture->texture.Width() > 0) _places.insert_or_assign(key, PutOnOwnPage(std::move(*picture)));
        }));
}

// Unloads textures that were unpacked to make a copy, unless they are needed again in the next frame. When a screen
// opens, its pictures would otherwise be in memory twice.
void PicturePages::UnloadCopied() {
    for (const auto* textures : {&_copiedBefore, &_copied})
        for (const auto& texture : *textures) texture->ReleaseUnused();
    _copiedBefore = std::exchange(_copied, {});
}

void PicturePages::Tidy() {
    UnloadCopied();
    ++_framesSinceStart;
    if (_usedPixels <= _capacity) return;
    // First remove pictures that have a page of their own and are no longer shown. They take up most of the space, and
    // removing them doesn't move any other picture.
    std::erase_if(_places, [this](const auto& entry) {
        const auto& page = entry.second.page;
        const bool isLeft = page && entry.second.part.Size() == page->Size() && page.use_count() == 1;
        if (isLeft) _usedPixels -= PixelCount(*page);
        return isLeft;
    });
    if (_usedPixels <= _capacity) return;
    if (_framesSinceStart < SoonFrames) _capacity *= 2;
    _framesSinceStart = 0;
    _usedPixels = 0;
    _pages.clear();
    // Keep large pictures that are being shown: they would be missing until they are made again.
    std::erase_if(_places, [this](const auto& entry) {
        const auto& [page, part, corner, hasColors] = entry.second;
        const bool stays = page && part.Size() == page->Size() && page.use_count() > 1;
        if (stays) _usedPixels += PixelCount(*page);
        return !stays;
    });
    ++_generation;
}

void PicturePages::Forget(const Texture& page) {
    const std::size_t room = PixelCount(page);
    _usedPixels -= room * std::erase_if(_places, [&](const auto& entry) { return entry.second.page.get() == &page; });
}

void PicturePages::StartOver() {
    _pages.clear();
    _places.clear();
    _usedPixels = 0;
    ++_generation;
}

PicturePages::Place PicturePages::Put(Face::Picture picture) {
    const int width = picture.texture.Width(), height = picture.texture.Height();
    if (width == 0 || height == 0 || width * height > LargestTogether ||
        std::max(width, height) + 2 * PictureGap > PageSize)
        return PutOnOwnPage(std::move(picture));

    const auto fits = [&](Page& page) {
        if (page.shelfWidth + width + PictureGap > PageSize) {
            page.shelfTop += page.shelfHeight + PictureGap;
            page.shelfWidth = PictureGap;
            page.shelfHeight = 0;
        }
        return page.shelfTop + height + PictureGap <= PageSize;
    };
    if (_pages.empty() || !fits(_pages.back())) {
        _usedPixels += PageSize * PageSize;
        if (!_pages.empty()) Finish(*_pages.back().texture);
        _pages.push_back({Texture::MakePage(PageSize), PictureGap, 0, PictureGap});
    }
    Page& page = _pages.back();
    const int x = page.shelfWidth, y = page.shelfTop;
    page.shelfWidth += width + PictureGap;
    page.shelfHeight = std::max(page.shelfHeight, height);

    const auto pixels = page.texture->Write(x - 1, y - 1, width + 2, height + 2);
    CopyWithEdge(picture.texture, &pixels[static_cast<std::size_t>(y * PageSize + x)]);
    return {page.texture,
        {static_cast<float>(x), static_cast<float>(PageSize - y - height), static_cast<float>(width),
            static_cast<float>(height)},
        picture.corner, picture.hasColors};
}

PicturePages::Place PicturePages::PutOnOwnPage(Face::Picture picture) {
    Place place;
    if (picture.texture.Width() > 0) place = PutOnOwnPage(std::make_shared<Texture>(std::move(picture.texture)));
    place.corner = picture.corner;
    place.hasColors = picture.hasColors;
    return place;
}

PicturePages::Place PicturePages::PutOnOwnPage(std::shared_ptr<Texture> page) {
    _usedPixels += PixelCount(*page);
    Finish(*page);
    const Rect all = Rect::FromCorners({}, page->Size());
    return {.page = std::move(page), .part = all};
}

}  // namespace stage
