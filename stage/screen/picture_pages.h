// Draws letters and shapes once, at the size in which they are shown, and packs them together into pages. A screen then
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
        // From the picture's origin to its upper left corner.
        Vector2 corner;
        bool hasColors = false;
    };
    struct Key {
        std::uint64_t source = 0;
        std::uint64_t look = 0;
        bool operator==(const Key&) const = default;
    };

    // Finds a picture, or draws it if there is none yet. Valid until the generation changes.
    const Place& Find(Key key, const std::function<Face::Picture()>& draw);
    // Finds a picture that any thread can draw. Between BeginNoting and DrawNoted, a missing picture is only noted, and
    // the result is null.
    const Place* FindOrNote(Key key, std::function<Face::Picture()> draw);
    const Place* Letter(const Face& face, std::uint32_t index, float pixels, FaceStyle style, float shift);
    void BeginNoting() {
        _isNoting = true;
        _standIns.clear();
    }
    // Draws all noted pictures, on several threads. False if there are none.
    bool DrawNoted();
    // Copies of pictures are kept at a few densities. Returns the lowest one that looks sharp if a pixel of the
    // original covers this many pixels of the screen.
    static float DensityFor(float pixels);
    static int SideAt(int side, float density) {
        return std::max(1, static_cast<int>(std::lround(static_cast<float>(side) * density)));
    }
    // Returns a part of a texture, as a smaller copy if it is shown much smaller: graphics cards skip pixels instead of
    // mixing them. Large copies are made by another thread. Until a copy is ready, a copy of another size, the texture
    // itself or a sketch is returned.
    Sprite::Piece Cut(const std::shared_ptr<const Texture>& texture, Rect part, float pixels);
    // Whether Cut or FindOrNote has returned null or a stand-in since the last call. The caller then has to ask for the
    // picture again.
    bool TakeProvisional() { return std::exchange(_isProvisional, false); }
    // A white area, for plain coloured surfaces.
    const Place& White();
    // Whether this is a page that many letters and shapes share.
    bool IsPage(const Texture& texture) const;
    // Whether this texture is shown only until a better copy exists.
    bool StandsIn(const Texture& texture) const { return _standIns.contains(&texture); }
    void NoteStandIn(const Texture& texture) { _standIns.insert(&texture); }
    // Whether all pictures of the last frame were complete. If so, a new screen can be uncovered.
    bool AreAllThere() const { return _standIns.empty(); }
    // Copies a large picture to the graphics card, which may take some frames. Returns true when all of it has been
    // copied. Set by the window.
    std::function<bool(const std::shared_ptr<const Texture>& picture)> BringOntoCard;
    // Whether the graphics card has this picture already. Set by the window.
    std::function<bool(const Texture& picture)> IsOnCard;
    // Called when the graphics card has reused the texture of a page that existed only there.
    void Forget(const Texture& page);
    // Called when the graphics card has lost its textures.
    void StartOver();
    // Keeps the pixels of all pages in memory, for drawing without the graphics card, as for screenshots. By default,
    // most pages exist only on the card.
    void KeepPixels() { _keepsPixels = true; }

    // Changes when the places that were returned before are no longer valid.
    std::uint32_t Generation() const { return _generation; }
    // Clears the pages if there is too much on them. Called between frames.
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
    Place Alone(Face::Picture picture);
    Place Alone(std::shared_ptr<Texture> page);
    void MakeLater(Key key, std::function<Face::Picture()> draw);
    void KeepPrepared(const Texture& texture, float density);
    void LetCopiedRest();
    void Finish(Texture& page) const {
        if (!_keepsPixels) page.Finish();
    }

    std::vector<Page> _pages;
    std::unordered_map<Key, Place, Hash> _places;
    std::unordered_set<Key, Hash> _coming;
    // Packed textures that were unpacked to make a copy, in this frame and in the one before.
    std::vector<std::shared_ptr<const Texture>> _copied, _copiedBefore;
    std::vector<std::pair<Key, std::function<Face::Picture()>>> _noted;
    bool _isNoting = false;
    // Textures that stand in for a better copy in this frame.
    std::unordered_set<const Texture*> _standIns;
    bool _isProvisional = false;
    std::uint32_t _generation = 1;
    // In pixels. If the pages hold more than there is room for, they are cleared.
    std::size_t _held = 0;
    std::size_t _room;
    int _framesSinceStart = 0;
    bool _keepsPixels = false;
};

}  // namespace stage
