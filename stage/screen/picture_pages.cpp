#include "stage/screen/picture_pages.h"

namespace stage {

namespace {

constexpr int PageSize = 2048;
constexpr std::size_t MaxPages = 4;
// Keeps neighbours from showing at the edges when a picture is drawn between pixels.
constexpr int Gap = 1;

}  // namespace

PicturePages::PicturePages(Stage&) {}

const PicturePages::Place& PicturePages::Find(Key key, const std::function<Face::Picture()>& draw) {
    const auto [entry, isNew] = _places.try_emplace(key);
    if (isNew) entry->second = Put(draw());
    return entry->second;
}

const PicturePages::Place& PicturePages::Letter(const Face& face, std::uint32_t index, float pixels, FaceStyle style,
                                                float shift) {
    // A quarter of a pixel is as fine as anybody sees.
    const auto steps = [](float value, float unit) { return static_cast<std::uint64_t>(std::lround(value * unit)); };
    const std::uint64_t look =
        steps(pixels, 4) | steps(style.weight, 1000) << 20 | steps(style.slant, 100) << 36 | steps(shift, 4) << 52;
    return Find({std::uint64_t{1} << 63 | static_cast<std::uint64_t>(face.Id()) << 32 | index, look},
                [&] { return face.Draw(index, pixels, style, shift); });
}

const PicturePages::Place& PicturePages::White() {
    const Place& place = Find({}, [] { return Face::Picture{Texture(4, 4, {255, 255, 255, 255}), {}}; });
    return place;
}

void PicturePages::Tidy() {
    if (_pages.size() < MaxPages) return;
    _pages.clear();
    _places.clear();
    ++_generation;
}

PicturePages::Place PicturePages::Put(const Face::Picture& picture) {
    const int width = picture.texture.Width(), height = picture.texture.Height();
    Place place{nullptr, {}, picture.corner, picture.hasColors};
    if (width == 0 || height == 0) return place;
    if (width + 2 * Gap > PageSize || height + 2 * Gap > PageSize) {
        // Too large to share.
        place.page = std::make_shared<Texture>(picture.texture);
        place.part = {0, 0, static_cast<float>(width), static_cast<float>(height)};
        return place;
    }

    const auto fits = [&](Page& page) {
        if (page.shelfWidth + width + Gap > PageSize) {
            page.shelfTop += page.shelfHeight + Gap;
            page.shelfWidth = Gap;
            page.shelfHeight = 0;
        }
        return page.shelfTop + height + Gap <= PageSize;
    };
    if (_pages.empty() || !fits(_pages.back()))
        _pages.push_back({std::make_shared<Texture>(PageSize, PageSize), Gap, 0, Gap});
    Page& page = _pages.back();
    const int x = page.shelfWidth, y = page.shelfTop;
    page.shelfWidth += width + Gap;
    page.shelfHeight = std::max(page.shelfHeight, height);

    const auto from = picture.texture.Pixels();
    const auto to = page.texture->Write(x, y, width, height);
    for (int row = 0; row < height; ++row)
        std::copy_n(&from[static_cast<std::size_t>(row * width)], width,
                    &to[static_cast<std::size_t>((y + row) * PageSize + x)]);
    place.page = page.texture;
    place.part = {static_cast<float>(x), static_cast<float>(PageSize - y - height), static_cast<float>(width),
                  static_cast<float>(height)};
    return place;
}

}  // namespace stage
