// Letters and shapes, drawn once at the size they are shown in and packed together, so that a screen needs few draw
// calls.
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
        // Pixels of the page, from its lower left corner.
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

    // Draws it unless it is there. Good until the generation changes.
    const Place& Find(Key key, const std::function<Face::Picture()>& draw);
    // The same for those that any thread can draw: while a frame is gathered, a new one is only noted, and nothing
    // stands in its place until DrawNoted.
    const Place* FindOrNote(Key key, std::function<Face::Picture()> draw);
    const Place* Letter(const Face& face, std::uint32_t index, float pixels, FaceStyle style, float shift);
    void BeginNoting() {
        _isNoting = true;
        _standIns.clear();
    }
    // Draws them with all threads together. False when there was nothing new.
    bool DrawNoted();
    // Of the sizes in which copies are kept, for one of the picture's own: what does for so many pixels of the screen.
    static float DensityFor(float pixels);
    static int SideAt(int side, float density) {
        return std::max(1, static_cast<int>(std::lround(static_cast<float>(side) * density)));
    }
    // A part of a texture, smaller when it is shown much smaller: graphics cards skip pixels instead of mixing them.
    // A large one is made by another thread, and what is there of the texture stands in for it meanwhile.
    Sprite::Piece Cut(const std::shared_ptr<const Texture>& texture, Rect part, float pixels);
    // Whether something stood in for another since the last call: it is to be asked for again.
    bool TakeProvisional() { return std::exchange(_isProvisional, false); }
    // For plain coloured surfaces.
    const Place& White();
    // Holds letters and shapes together with others.
    bool IsPage(const Texture& texture) const;
    // Shown only until a smaller copy is there.
    bool StandsIn(const Texture& texture) const { return _standIns.contains(&texture); }
    void NoteStandIn(const Texture& texture) { _standIns.insert(&texture); }
    // Nothing stood in for a better picture in the last frame. Whoever covers a new screen may uncover it.
    bool AreAllThere() const { return _standIns.empty(); }
    // A window's graphics card takes some frames for a large picture. True when it is there.
    std::function<bool(const std::shared_ptr<const Texture>& picture)> BringOntoCard;
    // It is there, and need not be brought.
    std::function<bool(const Texture& picture)> IsOnCard;
    // The card needed its place, and had the only copy.
    void Forget(const Texture& page);
    // The card has lost everything.
    void StartOver();
    // For whoever draws without a card as well: else it has the only copy of most pages.
    void KeepPixels() { _keepsPixels = true; }

    // Changes when everything had to make room.
    std::uint32_t Generation() const { return _generation; }
    // Between frames: starts over when too much has gathered.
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
    // On a page of its own.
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
    // Packed textures of which copies are shown, since this frame and since the one before.
    std::vector<std::shared_ptr<const Texture>> _copied, _copiedBefore;
    std::vector<std::pair<Key, std::function<Face::Picture()>>> _noted;
    bool _isNoting = false;
    // In this frame.
    std::unordered_set<const Texture*> _standIns;
    bool _isProvisional = false;
    std::uint32_t _generation = 1;
    // In pixels. More than there is room for, and everything starts over.
    std::size_t _held = 0;
    std::size_t _room;
    int _framesSinceStart = 0;
    bool _keepsPixels = false;
};

}  // namespace stage
