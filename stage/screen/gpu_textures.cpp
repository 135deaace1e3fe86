#include "stage/screen/gpu_textures.h"

#include <algorithm>
#include <bit>
#include <utility>

#include <SDL.h>

#include "stage/core/main_thread.h"
#include "stage/core/stage.h"
#include "stage/screen/picture_pages.h"

namespace stage {

namespace {

// The copy of a picture is removed from the graphics card when it hasn't been shown for this many frames, unless the
// pixels exist only there.
constexpr std::uint64_t FramesUntilRemoval = 300;
// When a copy hasn't been shown for this many frames, another picture may take over its texture.
constexpr std::uint64_t FramesUntilReuse = 30;
// In pixels. Larger pictures are copied in strips, as many in each frame as there is time for.
constexpr int LargestAtOnce = 160 * 160;
constexpr int StripPixels = 256 * 1024;
constexpr auto TimeForStrips = std::chrono::milliseconds(3);
// Seconds. If a frame has already taken this long, copying strips has to wait for the next frame.
constexpr double FullFrame = 0.006;
// A sketch is a small version of a picture, which is shown for a few frames until the copy is complete. One pixel of
// the sketch replaces this many pixels of the picture in each direction. Sketches are finer for smaller pictures.
constexpr int SketchStep = 2, LargeSketchStep = 4;
constexpr int LargestFineSketch = 512 * 512;
constexpr int SketchedAtOnce = 16 * 1024;

// Averages all four channels of two colours in one step.
std::uint32_t Mix(std::uint32_t a, std::uint32_t b) { return (a & b) + (((a ^ b) >> 1) & 0x7f7f7f7f); }
std::uint32_t Mix(Pixel a, Pixel b) { return Mix(std::bit_cast<std::uint32_t>(a), std::bit_cast<std::uint32_t>(b)); }

bool IsLarge(const Texture& original) {
    return original.Width() * original.Height() > LargestAtOnce && !Get<PicturePages>().IsPage(original);
}

}  // namespace

bool GpuTextures::Copy::HasOnlyPixels() const {
    const auto page = original.lock();
    return page && page->IsOnlyOnGpu();
}

void GpuTextures::Copy::Destroy() const {
    for (SDL_Texture* const one : {texture, sketch})
        if (one) SDL_DestroyTexture(one);
}

void GpuTextures::BeginFrame() {
    // Copy strips at least every second frame, even if all frames take too long.
    _isFull = !_isFull && MainThreadCpuSeconds() - _drawn > FullFrame;
    _hasCopied = false;
    _endOfCopying = Clock::now() + TimeForStrips;
}

void GpuTextures::EndFrame() { _drawn = MainThreadCpuSeconds(); }

const GpuTextures::Copy& GpuTextures::Update(const std::shared_ptr<const Texture>& original) {
    Copy& copy = FindCopy(original);
    const bool hasChanged = copy.version != original->Version();
    // Copy a changed picture as a whole, not in strips: a video would change again before the last strip.
    if (IsLarge(*original) && !hasChanged) {
        const bool standsIn = Get<PicturePages>().IsStandIn(*original);
        if (copy.IsComplete() || (!standsIn && Upload(copy, *original))) return copy;
        if (!copy.sketch) copy.sketch = Sketch(*original);
        Get<PicturePages>().AddStandIn(*original);
        if (!standsIn) _isUnfinished = true;
        return copy;
    }
    const Texture::Area content = original->Filled();
    // A page that many pictures share is filled little by little. At first, its copy has only a quarter of the page's
    // height. When that isn't enough, the copy gets the full height. Smaller steps would take more time, because each
    // step copies everything again.
    const int begun = original->Height() / 4;
    const int height = content.y + content.height > begun ? original->Height() : begun;
    int width = 0;
    if (copy.texture) SDL_QueryTexture(copy.texture, nullptr, nullptr, &width, nullptr);
    Texture::Area changed = original->TakeChanges();
    if (!copy.IsComplete() || width != original->Width() || copy.height != height) {
        copy.Destroy();
        copy = {.original = original,
            .height = height,
            .texture = MakeTexture(original->Width(), height),
            .rows = height,
            .lastFrame = _frame};
        if (!copy.texture) return copy;
        changed = content;
    } else if (!hasChanged) {
        return copy;
    }
    const SDL_Rect area{changed.x, changed.y, changed.width, changed.height};
    SDL_UpdateTexture(copy.texture, &area,
        &original->Pixels()[static_cast<std::size_t>(area.y * original->Width() + area.x)], original->Width() * 4);
    copy.version = original->Version();
    return copy;
}

bool GpuTextures::Upload(const std::shared_ptr<const Texture>& original) {
    if (!IsLarge(*original)) return true;
    Copy& copy = FindCopy(original);
    return copy.version != original->Version() || Upload(copy, *original);
}

bool GpuTextures::Has(const Texture& original) const {
    const auto copy = _copies.find(&original);
    return copy != _copies.end() && copy->second.IsComplete();
}

void GpuTextures::DropUnused() {
    ++_frame;
    std::erase_if(_copies, [this](auto& entry) {
        const bool isNew = !entry.second.original.expired() && entry.second.lastFrame + FramesUntilRemoval > _frame;
        if (isNew || entry.second.HasOnlyPixels()) return false;
        entry.second.Destroy();
        return true;
    });
}

void GpuTextures::StartOver() {
    for (const auto& [original, copy] : _copies) copy.Destroy();
    _copies.clear();
}

GpuTextures::Copy& GpuTextures::FindCopy(const std::shared_ptr<const Texture>& original) {
    Copy& copy = _copies[original.get()];
    copy.lastFrame = _frame;
    if (copy.original.lock() == original) return copy;
    copy.Destroy();
    original->TakeChanges();
    return copy = {
               .original = original, .version = original->Version(), .height = original->Height(), .lastFrame = _frame};
}

bool GpuTextures::Upload(Copy& copy, const Texture& original) {
    const int most = std::max(1, StripPixels / original.Width());
    while (!copy.IsComplete()) {
        if (_isFull || (std::exchange(_hasCopied, true) && Clock::now() > _endOfCopying)) return false;
        if (!copy.texture) {
            copy.texture = TakeTexture(original.Width(), original.Height());
            if (!copy.texture) return true;
            continue;
        }
        const SDL_Rect strip{0, copy.rows, original.Width(), std::min(most, copy.height - copy.rows)};
        SDL_UpdateTexture(copy.texture, &strip,
            &original.Pixels()[static_cast<std::size_t>(strip.y * original.Width())], original.Width() * 4);
        copy.rows += strip.h;
    }
    if (copy.sketch) SDL_DestroyTexture(std::exchange(copy.sketch, nullptr));
    return true;
}

SDL_Texture* GpuTextures::TakeTexture(int width, int height) {
    for (auto& [original, copy] : _copies) {
        if (copy.lastFrame + FramesUntilReuse > _frame || copy.height != height || !copy.IsComplete()) continue;
        if (copy.HasOnlyPixels() && copy.original.use_count() > 1) continue;
        int itsWidth = 0;
        SDL_QueryTexture(copy.texture, nullptr, nullptr, &itsWidth, nullptr);
        if (itsWidth != width) continue;
        copy.rows = 0;
        if (copy.HasOnlyPixels()) Get<PicturePages>().Forget(*original);
        return std::exchange(copy.texture, nullptr);
    }
    return MakeTexture(width, height);
}

SDL_Texture* GpuTextures::MakeTexture(int width, int height) const {
    SDL_Texture* const texture =
        SDL_CreateTexture(_renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width, height);
    if (!texture) return nullptr;
    SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
    SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
    return texture;
}

SDL_Texture* GpuTextures::Sketch(const Texture& original) {
    const auto pixels = original.Pixels();
    const std::size_t width = original.Width();
    const int step = original.Width() * original.Height() > LargestFineSketch ? LargeSketchStep : SketchStep;
    const SDL_Rect whole{0, 0, original.Width() / step, original.Height() / step};
    SDL_Texture* const texture = MakeTexture(whole.w, whole.h);
    if (!texture) return nullptr;
    // Convert a few lines at a time, and reuse their memory: allocating memory for the whole sketch would take longer
    // than making it.
    const std::size_t right = step / 2, below = right * width;
    for (SDL_Rect lines = whole; lines.y < whole.h; lines.y += lines.h) {
        lines.h = std::min(std::max(1, SketchedAtOnce / whole.w), whole.h - lines.y);
        _sketched.clear();
        for (int y = lines.y; y < lines.y + lines.h; ++y) {
            const Pixel* from = &pixels[y * step * width];
            for (int x = 0; x < whole.w; ++x, from += step)
                _sketched.push_back(Mix(Mix(from[0], from[below + right]), Mix(from[right], from[below])));
        }
        SDL_UpdateTexture(texture, &lines, _sketched.data(), lines.w * static_cast<int>(sizeof(Pixel)));
    }
    return texture;
}

}  // namespace stage
