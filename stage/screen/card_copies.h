// What the graphics card holds of the pictures that are shown. Large ones come onto it bit by bit.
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

class CardCopies {
public:
    // All of them go with their renderer.
    explicit CardCopies(SDL_Renderer* renderer) : _renderer(renderer) {}

    struct Copy {
        std::weak_ptr<const Texture> original;
        std::uint64_t version = 0;
        // Of a page only the filled part is copied: the card would need memory for all of it.
        int height = 0;
        SDL_Texture* texture = nullptr;
        // Of a large one, those that are on the card.
        int rows = 0;
        // Stands in for it until then.
        SDL_Texture* sketch = nullptr;
        std::uint64_t lastFrame = 0;

        bool IsWhole() const { return texture && rows == height; }
        // Nobody else has its pixels.
        bool IsOnlyOne() const;
        SDL_Texture* Shown() const { return IsWhole() ? texture : sketch; }
        void Destroy() const;
    };

    void BeginFrame();
    void EndFrame();

    // What there is of it, brought up to date.
    const Copy& Update(const std::shared_ptr<const Texture>& original);
    // A sketch stood in for a picture since the last call: the next frame shows more of it.
    bool TakeUnfinished() { return std::exchange(_isUnfinished, false); }
    // As much of a large one as there is time for in this frame. True once it is whole.
    bool Bring(const std::shared_ptr<const Texture>& original);
    bool Has(const Texture& original) const;

    // After each frame that was shown.
    void DropUnused();
    // The card has lost all that it had.
    void StartOver();

private:
    using Clock = std::chrono::steady_clock;

    Copy& FindCopy(const std::shared_ptr<const Texture>& original);
    bool Bring(Copy& copy, const Texture& original);
    // New memory is dear, and one backdrop is as large as the next: a large picture takes the place of one that has
    // gone.
    SDL_Texture* TakeTexture(int width, int height);
    SDL_Texture* MakeTexture(int width, int height) const;
    // Good enough for the first frames of a screen that fades in: soft, but without steps at its edges.
    SDL_Texture* Sketch(const Texture& original);

    SDL_Renderer* _renderer;
    std::unordered_map<const Texture*, Copy> _copies;
    std::uint64_t _frame = 0;
    // In this frame.
    Clock::time_point _endOfCopying;
    bool _hasCopied = false, _isFull = false, _isUnfinished = false;
    // When the last picture was drawn, in time at work.
    double _drawn = 0;
    // Of the sketch that is made.
    std::vector<std::uint32_t> _sketched;
};

}  // namespace stage
