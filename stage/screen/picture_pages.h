// Draws letters and shapes once, at the size at which they are shown, and packs them together into pages. A screen then
// needs only a few draw calls.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "stage/core/geometry.h"
#include "stage/screen/face.h"
#include "stage/screen/texture.h"

namespace stage {

class Stage;

class PicturePages {
public:
    explicit PicturePages(Stage& stage);

    struct Place {
        std::shared_ptr<const Texture> page;
        // The picture's place on the page, in pixels from the lower left corner.
        Rect part;
        // The distance from the picture's origin to its upper left corner.
        Vector2 corner;
        bool hasColors = false;
    };
    struct Key {
        std::uint64_t source = 0;
        std::uint64_t look = 0;
        bool operator==(const Key&) const = default;
    };

    // Finds a picture, or draws it if there is none yet. The result is valid until Generation changes.
    const Place& Find(Key key, const std::function<Face::Picture()>& draw);
    // Finds a picture that any thread can draw. Between BeginQueuing and DrawQueued, a missing picture is only queued,
    // and the result is null.
    const Place* FindOrQueue(Key key, std::function<Face::Picture()> draw);
    const Place* Letter(const Face& face, std::uint32_t index, float pixels, FaceStyle style, float shift);
    void BeginQueuing() {
        _isQueuing = true;
        _standIns.clear();
    }
    // Draws all queued pictures, on several threads. False if there are none.
    bool DrawQueued();
    // Copies of pictures are kept at a few densities. Returns the lowest one that looks sharp if a pixel of the
    // original covers this many pixels of the screen.
    static float DensityFor(float pixels);
    static int SideAt(int side, float density) {
        return std::max(1, static_cast<int>(std::lround(static_cast<float>(side) * density)));
    }
    // Returns a part of a texture. If the part is shown much smaller than its own size, returns a scaled copy, because
    // graphics cards skip pixels when they shrink a picture. Another thread makes large copies. Until a copy is ready,
    // returns a copy of another size, the texture itself or a sketch.
    Sprite::Piece ScaledPart(const std::shared_ptr<const Texture>& texture, Rect part, float pixels);
    // Whether ScaledPart or FindOrQueue has returned null or a temporary replacement since the last call of this
    // function. The caller then has to request the picture again.
    bool TakeIncomplete() { return std::exchange(_isIncomplete, false); }
    // A white area, for plain coloured surfaces.
    const Place& White();
    // Whether this is a page that many letters and shapes share.
    bool IsPage(const Texture& texture) const;
    // Whether this texture is shown only until a better copy exists.
    bool IsStandIn(const Texture& texture) const { return _standIns.contains(&texture); }
    void AddStandIn(const Texture& texture) { _standIns.insert(&texture); }
    // Whether all pictures of the last frame were complete. New screens wait for this before they appear.
    bool ArePicturesComplete() const { return _standIns.empty(); }
    // Copies a large picture to the graphics card, which may take some frames. Returns true when all of it has been
    // copied. Set by the window.
    std::function<bool(const std::shared_ptr<const Texture>& picture)> UploadToGpu;
    // Whether the graphics card has this picture already. Set by the window.
    std::function<bool(const Texture& picture)> IsOnGpu;
    // Called when the graphics card has reused the texture of a page. The pixels of that page existed only there, so
    // its pictures have to be drawn again.
    void Forget(const Texture& page);
    // Called when the graphics card has lost its textures.
    void StartOver();
    // Keeps the pixels of all pages in memory, for drawing without the graphics card, as for screenshots. By default,
    // most pages exist only on the card.
    void KeepPixels() { _keepsPixels = true; }

    // Changes when the places that were returned before are no longer valid.
    std::uint32_t Generation() const { return _generation; }
    // Clears the pages if there is too much on them. Called before each frame is painted.
    void Tidy();

private:
    struct Hash {
        std::size_t operator()(const Key& key) const {
            return key.source * 0x9E3779B97F4A7C15u ^ (key.look + (key.look >> 29));
        }
    };
    struct Page {
        std::shared_ptr<Texture> texture;
        int shelfTop = 0, shelfHeight = 0, shelfWidth = 0;
    };
    Place Put(Face::Picture picture);
    // Gives a picture a page of its own.
    Place PutOnOwnPage(Face::Picture picture);
    Place PutOnOwnPage(std::shared_ptr<Texture> page);
    void DrawInBackground(Key key, std::function<Face::Picture()> draw);
    void KeepPrepared(const Texture& texture, float density);
    void UnloadCopied();
    void Finish(Texture& page) const {
        if (!_keepsPixels) page.Finish();
    }

    std::vector<Page> _pages;
    std::unordered_map<Key, Place, Hash> _places;
    std::unordered_set<Key, Hash> _pending;
    // Packed textures that were unpacked to make a copy, in this frame and in the one before.
    std::vector<std::shared_ptr<const Texture>> _copied, _copiedBefore;
    std::vector<std::pair<Key, std::function<Face::Picture()>>> _queued;
    bool _isQueuing = false;
    // Textures that are shown in this frame because a better copy is missing.
    std::unordered_set<const Texture*> _standIns;
    bool _isIncomplete = false;
    std::uint32_t _generation = 1;
    // The total size of all pages in pixels, and its limit. If the limit is exceeded, the pages are cleared.
    std::size_t _usedPixels = 0;
    std::size_t _capacity;
    int _framesSinceStart = 0;
    bool _keepsPixels = false;
};

}  // namespace stage
