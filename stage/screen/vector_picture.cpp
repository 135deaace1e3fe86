/*
 * Turns the text of an SVG file into a picture that can be drawn at many sizes. Parse reads the
 * size, frame, bleed, shadow and limit of detail from the <svg> tag, then replaces the colour
 * tokens in the text and keeps the result. Draw has SDL_image render that text into a new texture
 * and, if there is a shadow, blends it in below the picture. Colours are settled in Parse, so
 * their names must be known by then.
 */
#include "stage/screen/vector_picture.h"

#include <sstream>

#include <SDL.h>
#include <SDL_image.h>

#include "stage/core/describe.h"
#include "stage/core/log.h"

namespace stage {

namespace {

// In pixels. The upper limit for the longer side of a drawn picture, and its limit if the file
// sets no data-detail.
constexpr float LongestSide = 2048;

// Returns the value of an attribute in the <svg> tag, or an empty string.
std::string Attribute(const std::string& svg, const std::string& name) {
    const std::size_t end = svg.find('>', svg.find("<svg"));
    // The space in front keeps a name from matching the end of a longer one, such as "border" in
    // "data-border". It also means that an attribute must follow a space, not a line break, and
    // its value must be in double quotes.
    const std::size_t at = svg.find(" " + name + "=\"");
    if (at >= end) return {};
    const std::size_t begin = at + name.size() + 3;
    return svg.substr(begin, svg.find('"', begin) - begin);
}

// Stops at the first text that isn't a number. Only white space may separate the numbers:
// "0,0,64,64" gives just one, so Parse would reject it as a viewBox.
std::vector<float> Numbers(const std::string& text) {
    std::istringstream stream(text);
    std::vector<float> numbers;
    for (float number; stream >> number;) numbers.push_back(number);
    return numbers;
}

// Replaces each $ and the letters, digits and hyphens after it with a colour code. The token is
// looked up in `colors` first, and what is found there may itself be a name: with "fill" set to
// "gold", $fill becomes the code of gold. A token that isn't listed is parsed as a colour
// directly. Only the first seven characters of a code are kept, as many as "#RRGGBB" has.
std::string WithColors(const std::string& svg, const VectorPicture::Colors& colors, const std::string& name) {
    std::string result;
    for (std::size_t at = 0; at < svg.size();) {
        if (svg[at] != '$') {
            result += svg[at++];
            continue;
        }
        std::size_t end = at + 1;
        while (end < svg.size() && (std::isalnum(static_cast<unsigned char>(svg[end])) || svg[end] == '-')) ++end;
        const std::string token = svg.substr(at + 1, end - at - 1);
        const auto own = colors.find(token);
        const auto color = ParseColor(own == colors.end() ? token : own->second);
        if (!color)
            LogError("[Stage][Picture] " + name + ": there is no colour \"" + token + "\"; magenta replaces it");
        result += ColorCode(color.value_or(Color{1, 0, 1, 1})).substr(0, 7);
        at = end;
    }
    return result;
}

// Three passes of a moving average look like a real blur.
void Blur(std::vector<float>& values, int width, int height, float radius) {
    // The average covers 2 * reach + 1 values: a radius of 8 gives a reach of 4 and a window of 9.
    // Below a radius of 1, nothing is blurred.
    const int reach = static_cast<int>(std::lround(radius / 2));
    if (reach < 1) return;
    std::vector<float> line;
    // Averages one row or column, whose values lie `step` apart. Values beyond the ends count as
    // 0, so the shadow fades out there. The sum slides along, adding one value and dropping
    // another, so the time doesn't grow with the radius. Results go to `line` first, because the
    // sum still needs the old values.
    const auto pass = [&](std::size_t start, std::size_t step, int count) {
        line.assign(static_cast<std::size_t>(count), 0);
        const auto at = [&](int i) {
            return i < 0 || i >= count ? 0.0f : values[start + static_cast<std::size_t>(i) * step];
        };
        float sum = 0;
        for (int i = -reach; i <= reach; ++i) sum += at(i);
        for (int i = 0; i < count; ++i) {
            line[static_cast<std::size_t>(i)] = sum / static_cast<float>(2 * reach + 1);
            sum += at(i + reach + 1) - at(i - reach);
        }
        for (int i = 0; i < count; ++i)
            values[start + static_cast<std::size_t>(i) * step] = line[static_cast<std::size_t>(i)];
    };
    for (int round = 0; round < 3; ++round) {
        for (int y = 0; y < height; ++y) pass(static_cast<std::size_t>(y * width), 1, width);
        for (int x = 0; x < width; ++x) pass(static_cast<std::size_t>(x), static_cast<std::size_t>(width), height);
    }
}

}  // namespace

std::shared_ptr<const VectorPicture> VectorPicture::Parse(
    std::string svg, const Colors& colors, const std::string& name) {
    static std::uint32_t lastId = 0;
    const auto box = Numbers(Attribute(svg, "viewBox"));
    if (box.size() != 4 || box[2] <= 0 || box[3] <= 0) {
        LogError("[Stage][Picture] " + name + " has no valid viewBox; it is left out");
        return nullptr;
    }
    auto picture = std::make_shared<VectorPicture>();
    picture->_id = ++lastId;
    picture->_size = {box[2], box[3]};
    // One number sets all four sides. Any other count except four is ignored.
    if (const auto frame = Numbers(Attribute(svg, "data-border")); frame.size() == 4)
        picture->_frame = {frame[0], frame[1], frame[2], frame[3]};
    else if (frame.size() == 1) picture->_frame = {frame[0], frame[0], frame[0], frame[0]};
    if (const auto bleed = Numbers(Attribute(svg, "data-bleed")); !bleed.empty()) picture->_bleed = bleed[0];
    // Offset to the right, offset down, blur and strength in percent, the first three in units of
    // the viewBox: "0 4 12 40" is a shadow 4 units lower, with a blur of 12 and a strength of 0.4.
    // The limits keep offset and blur within the size of the picture.
    if (const auto shadow = Numbers(Attribute(svg, "data-shadow")); shadow.size() == 4)
        picture->_shadow = {{std::clamp(shadow[0], -box[2], box[2]), std::clamp(shadow[1], -box[3], box[3])},
            std::clamp(shadow[2], 0.0f, std::max(box[2], box[3])), shadow[3] / 100,
            ToPixel(ParseColor("shadow").value_or(Color{0, 0, 0, 1}))};
    const auto detail = Numbers(Attribute(svg, "data-detail"));
    picture->_detail = std::clamp(detail.empty() ? LongestSide : detail[0], 1.0f, LongestSide);
    picture->_svg = WithColors(svg, colors, name);
    return picture;
}

// Limits the density so that the longer side gets at most _detail pixels. A picture of 64 x 32
// units with a detail of 128 gets at most 2 pixels per unit, even if 3 are wished for.
float VectorPicture::DensityFor(float pixelsPerUnit) const {
    return std::min(pixelsPerUnit, _detail / std::max(_size.x, _size.y));
}

Texture VectorPicture::Draw(float wished) const {
    const float pixelsPerUnit = DensityFor(wished);
    // A very thin picture could round to 0 pixels, so each side has at least one.
    Texture texture(std::max(1, static_cast<int>(std::lround(_size.x * pixelsPerUnit))),
        std::max(1, static_cast<int>(std::lround(_size.y * pixelsPerUnit))));
    SDL_RWops* text = SDL_RWFromConstMem(_svg.data(), static_cast<int>(_svg.size()));
    // A height of 0 keeps the proportions of the picture. The height may then differ from the
    // rounded one of the texture, so only the part that both have is copied below.
    SDL_Surface* drawn = IMG_LoadSizedSVG_RW(text, texture.Width(), 0);
    SDL_RWclose(text);
    if (!drawn) {
        LogError(std::string("[Stage][Picture] a vector image can't be drawn and stays empty: ") + SDL_GetError());
        return texture;
    }
    const auto pixels = texture.Write();
    const int width = std::min(texture.Width(), drawn->w), height = std::min(texture.Height(), drawn->h);
    // RGBA32 means the bytes r, g, b, a in this order on every platform, which matches Pixel.
    SDL_ConvertPixels(width, height, drawn->format->format, drawn->pixels, drawn->pitch, SDL_PIXELFORMAT_RGBA32,
        pixels.data(), texture.Width() * 4);
    SDL_FreeSurface(drawn);
    if (_shadow.strength <= 0) return texture;

    std::vector<float> cover(pixels.size());
    const int right = static_cast<int>(std::lround(_shadow.offset.x * pixelsPerUnit));
    const int down = static_cast<int>(std::lround(_shadow.offset.y * pixelsPerUnit));
    // Copies the picture's opacity, moved by the offset. The limits keep both places inside: at a
    // height of 64, an offset of 5 fills rows 5 to 63 from rows 0 to 58, and -5 fills rows 0 to 58
    // from rows 5 to 63.
    for (int y = std::max(0, down); y < std::min(texture.Height(), texture.Height() + down); ++y)
        for (int x = std::max(0, right); x < std::min(texture.Width(), texture.Width() + right); ++x)
            cover[static_cast<std::size_t>(y * texture.Width() + x)] =
                static_cast<float>(pixels[static_cast<std::size_t>((y - down) * texture.Width() + x - right)].a) / 255;
    Blur(cover, texture.Width(), texture.Height(), _shadow.blur * pixelsPerUnit);
    const Pixel shade = _shadow.color;
    for (std::size_t i = 0; i < pixels.size(); ++i) {
        Pixel& pixel = pixels[i];
        const float above = static_cast<float>(pixel.a) / 255;
        // The shadow shows only as far as the picture lets it through. With an opacity of 0.5,
        // full cover and a strength of 0.4, it adds 0.2, which makes 0.7 in all. Colours are
        // stored without their opacity multiplied in, so `mix` divides by this total.
        const float below = cover[i] * _shadow.strength * (1 - above);
        const float alpha = above + below;
        const auto mix = [&](std::uint8_t top, std::uint8_t bottom) {
            return static_cast<std::uint8_t>(
                (static_cast<float>(top) * above + static_cast<float>(bottom) * below) / alpha + 0.5f);
        };
        // Give transparent pixels the colour of the shadow, so that no edge is visible when the picture is drawn
        // between whole pixels.
        pixel = alpha <= 0 ? shade
                           : Pixel{mix(pixel.r, shade.r), mix(pixel.g, shade.g), mix(pixel.b, shade.b),
                                 static_cast<std::uint8_t>(alpha * 255 + 0.5f)};
        // The shadow's colour brings its own alpha, which must not make an empty pixel visible.
        if (alpha <= 0) pixel.a = 0;
    }
    return texture;
}

}  // namespace stage
