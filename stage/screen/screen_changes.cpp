#include "stage/screen/screen_changes.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <ranges>

#include "stage/core/stage.h"
#include "stage/screen/picture_pages.h"

namespace stage {

namespace {

// An unchanged piece is still recognized if it has moved by up to this many places in the list.
constexpr std::size_t LookAround = 32;

class Checksum {
public:
    void Add(std::uint64_t value) { _sum = std::rotl((_sum ^ value) * Prime, 23); }
    template <class T>
    void AddAll(std::span<const T> values) {
        const auto bytes = std::as_bytes(values);
        std::uint64_t word = 0;
        for (std::size_t at = 0; at < bytes.size(); at += sizeof(word), word = 0) {
            std::memcpy(&word, &bytes[at], std::min(sizeof(word), bytes.size() - at));
            Add(word);
        }
    }
    std::uint64_t Get() const { return _sum; }

private:
    static constexpr std::uint64_t Prime = 0x100000001b3;
    std::uint64_t _sum = Prime;
};

}  // namespace

std::span<const Rect> ScreenChanges::Compare(std::span<const Painter::Batch> frame, Vector2 screen) {
    std::swap(_pieces, _before);
    Gather(frame);
    _areas.clear();
    if (!std::exchange(_isKnown, true)) {
        _areas.assign(1, {0, 0, screen.x, screen.y});
        return _areas;
    }
    // Find the pieces that look the same in both frames: they needn't be drawn again. Their indices may differ. If a
    // picture was added, for example, all pieces after it have moved up.
    std::size_t next = 0, expected = 0;
    for (const Piece& piece : _pieces) {
        const std::size_t first = std::max(next, expected - std::min(expected, LookAround));
        const std::size_t end = std::min(expected + LookAround, _before.size());
        std::size_t same = first;
        while (same < end && _before[same].look != piece.look) ++same;
        ++expected;
        if (same >= end) {
            Add(piece.place);
            continue;
        }
        for (; next < same; ++next) Add(_before[next].place);
        expected = ++next;
    }
    for (; next < _before.size(); ++next) Add(_before[next].place);
    return _areas;
}

void ScreenChanges::Gather(std::span<const Painter::Batch> frame) {
    const auto& pages = stage::Get<PicturePages>();
    _pieces.clear();
    for (const Painter::Batch& batch : frame) {
        Checksum source;
        source.Add(reinterpret_cast<std::uintptr_t>(batch.texture.get()));
        // Don't use the version of a page: it changes when a letter is added, but everything else on the page stays the
        // same.
        source.Add(pages.IsPage(*batch.texture) ? pages.Generation() : batch.texture->Version());
        if (batch.clip) source.AddAll(std::span<const Rect>(&*batch.clip, 1));
        for (std::size_t i = 0; i < batch.pieces.size(); ++i) {
            const Painter::Piece& piece = batch.pieces[i];
            const bool isLast = i + 1 == batch.pieces.size();
            const std::size_t endVertex = isLast ? batch.vertices.size() : batch.pieces[i + 1].firstVertex;
            const std::size_t endIndex = isLast ? batch.indices.size() : batch.pieces[i + 1].firstIndex;
            Checksum look = source;
            look.AddAll(std::span(batch.vertices).subspan(piece.firstVertex, endVertex - piece.firstVertex));
            for (const std::uint32_t index :
                std::span(batch.indices).subspan(piece.firstIndex, endIndex - piece.firstIndex))
                look.Add(index - piece.firstVertex);
            _pieces.push_back({look.Get(), piece.place});
        }
    }
}

void ScreenChanges::Add(Rect place) {
    // Add a pixel on each side, because smooth edges reach a little beyond the picture.
    const Rect area = Rect::FromCorners({std::floor(place.x) - 1, std::floor(place.y) - 1},
        {std::ceil(place.Max().x) + 1, std::ceil(place.Max().y) + 1});
    for (Rect& other : _areas)
        if (Touches(other, area)) return void(other = Around(other, area));
    _areas.push_back(area);
}

}  // namespace stage
