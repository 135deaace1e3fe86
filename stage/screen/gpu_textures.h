// Keeps copies of the visible pictures on the graphics card. Large ones are copied in strips, over several frames.
#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <utility>
#include <vector>

#include "stage/screen/texture.h"

struct SDL_Renderer;
struct SDL_Texture;

namespace stage {

class GpuTextures {
public:
    // This class needs no destructor: the copies are destroyed together with the renderer.
    explicit GpuTextures(SDL_Renderer* renderer) : _renderer(renderer) {}

    struct Copy {
        std::weak_ptr<const Texture> original;
        std::uint64_t version = 0;
        // The number of rows in the copy. While a page of PicturePages is nearly empty, its copy has fewer rows than
        // the page, to save memory on the graphics card.
        int height = 0;
        SDL_Texture* texture = nullptr;
        // The number of rows that have been copied so far.
        int rows = 0;
        // A small version of the picture, which is shown until the copy is complete.
        SDL_Texture* sketch = nullptr;
        std::uint64_t lastFrame = 0;

        bool IsComplete() const { return texture && rows == height; }
        // Whether the picture's pixels exist only in this copy.
        bool HasOnlyPixels() const;
        SDL_Texture* Shown() const { return IsComplete() ? texture : sketch; }
        void Destroy() const;
    };

    void BeginFrame();
    void EndFrame();

    // Returns the copy of a picture, and brings it up to date as far as there is time in this frame.
    const Copy& Update(const std::shared_ptr<const Texture>& original);
    // Whether a sketch has been shown in place of a picture since the last call. The next frame should then show more
    // of the picture.
    bool TakeUnfinished() { return std::exchange(_isUnfinished, false); }
    // Copies as much of a large picture as there is time for in this frame. True once it is complete.
    bool Upload(const std::shared_ptr<const Texture>& original);
    bool Has(const Texture& original) const;

    // Removes copies that haven't been shown for a while from the graphics card, unless the pixels exist nowhere else.
    // Call this after each frame.
    void DropUnused();
    // Call this when the graphics card has lost its textures.
    void StartOver();

private:
    using Clock = std::chrono::steady_clock;

    Copy& FindCopy(const std::shared_ptr<const Texture>& original);
    bool Upload(Copy& copy, const Texture& original);
    // Reuses the texture of a picture of this size that is no longer shown, or creates a new one. Allocating a new one
    // takes a long time, and most backdrops have the same size.
    SDL_Texture* TakeTexture(int width, int height);
    SDL_Texture* MakeTexture(int width, int height) const;
    // Makes a small version for the first frames of a screen that fades in. It is blurred, but has no jagged edges.
    SDL_Texture* Sketch(const Texture& original);

    SDL_Renderer* _renderer;
    std::unordered_map<const Texture*, Copy> _copies;
    std::uint64_t _frame = 0;
    // The state of the current frame, including the time at which copying has to stop.
    Clock::time_point _endOfCopying;
    bool _hasCopied = false, _isFull = false, _isUnfinished = false;
    // The value of MainThreadCpuSeconds at the end of the last frame.
    double _drawn = 0;
    // The pixels of the sketch that is being made.
    std::vector<std::uint32_t> _sketched;
};

}  // namespace stage
