#include "stage/screen/scaling.h"

namespace stage {

namespace {

// How much a pixel of a line contributes to a pixel of the scaled line.
struct Share {
    int out, in;
    float weight;
};

// Each new pixel is the average of the pixels that it covers. If the picture grows, it is the average of the two
// nearest ones.
std::vector<Share> SharesOf(int from, int to) {
    const float step = static_cast<float>(from) / static_cast<float>(to);
    const float reach = std::max(step, 1.0f) / 2;
    std::vector<Share> shares;
    for (int out = 0; out < to; ++out) {
        const float center = (static_cast<float>(out) + 0.5f) * step;
        const int first = static_cast<int>(std::floor(center - reach)),
                  last = static_cast<int>(std::ceil(center + reach));
        for (int in = first; in < last; ++in) {
            const float weight =
                std::min(center + reach, static_cast<float>(in + 1)) - std::max(center - reach, static_cast<float>(in));
            if (weight > 0) shares.push_back({out, std::clamp(in, 0, from - 1), weight / (2 * reach)});
        }
    }
    return shares;
}

// A colour that is added up from several pixels: red, green, blue and alpha. Pixels with a higher alpha count for more.
using Sum [[gnu::vector_size(16)]] = float;

Pixel AverageOf(Sum sum) {
    const auto byte = [](float value) { return static_cast<std::uint8_t>(std::clamp(value + 0.5f, 0.0f, 255.0f)); };
    const float alpha = sum[3];
    const Sum color = sum / alpha;
    return alpha > 0 ? Pixel{byte(color[0]), byte(color[1]), byte(color[2]), byte(alpha)} : Pixel{};
}

// The lines of a picture, scaled to another width.
class ScaledLines {
public:
    ScaledLines(const PictureLines& from, const Texture::Area& part, int to)
        : _from(from), _part(part), _to(static_cast<std::size_t>(to)), _shares(SharesOf(part.width, to)) {}

    const std::vector<Sum>& At(int y) {
        Line& line = _lines[static_cast<std::size_t>(y % 2)];
        if (line.y == y) return line.colors;
        line.y = y;
        line.colors.assign(_to, Sum{});
        const Pixel* const pixels = _from(_part.y + y) + _part.x;
        for (const Share& share : _shares) {
            const Pixel& p = pixels[share.in];
            const Sum color{static_cast<float>(p.r), static_cast<float>(p.g), static_cast<float>(p.b), 1};
            line.colors[static_cast<std::size_t>(share.out)] += color * (static_cast<float>(p.a) * share.weight);
        }
        return line.colors;
    }

private:
    struct Line {
        int y = -1;
        std::vector<Sum> colors;
    };

    const PictureLines& _from;
    const Texture::Area _part;
    const std::size_t _to;
    const std::vector<Share> _shares;
    // The last two lines, because neighbouring rows may need the same one. Their memory is reused: allocating it would
    // take longer than the computation.
    std::array<Line, 2> _lines;
};

// Gives transparent pixels the colour of the visible ones beside them. They can't be seen, but filters mix them into
// edges: if they were black, there would be grey dots and steps.
void ColorClearEdges(std::span<Pixel> pixels, int width) {
    const auto meet = [](Pixel& a, Pixel& b) {
        if ((a.a == 0) == (b.a == 0)) return;
        Pixel& clear = a.a == 0 ? a : b;
        const Pixel& seen = a.a == 0 ? b : a;
        clear = {seen.r, seen.g, seen.b, 0};
    };
    const auto size = static_cast<std::size_t>(width);
    for (std::size_t line = 0; line < pixels.size(); line += size) {
        for (std::size_t i = line + 1; i < line + size; ++i) meet(pixels[i - 1], pixels[i]);
        for (std::size_t i = line; line > 0 && i < line + size; ++i) meet(pixels[i - size], pixels[i]);
    }
}

}  // namespace

void DrawScaled(const Texture& from, const Texture::Area& part, Texture& to) {
    const Pixel* const pixels = from.Pixels().data();
    DrawScaled([pixels, width = from.Width()](int y) { return pixels + y * width; }, part, to);
}

void DrawScaled(const PictureLines& from, const Texture::Area& part, Texture& to) {
    const int width = to.Width();
    const auto pixels = to.Write();
    if (part.width == width && part.height == to.Height()) {
        for (int y = 0; y < part.height; ++y)
            std::copy_n(from(part.y + y) + part.x, width, &pixels[static_cast<std::size_t>(y * width)]);
        return ColorClearEdges(pixels, width);
    }
    ScaledLines lines(from, part, width);
    const std::vector<Share> down = SharesOf(part.height, to.Height());
    std::vector<Sum> sums(static_cast<std::size_t>(width));
    for (auto next = down.begin(); next != down.end();) {
        const int y = next->out;
        std::ranges::fill(sums, Sum{});
        for (; next != down.end() && next->out == y; ++next) {
            const std::vector<Sum>& colors = lines.At(next->in);
            for (std::size_t x = 0; x < sums.size(); ++x) sums[x] += colors[x] * next->weight;
        }
        std::ranges::transform(sums, &pixels[static_cast<std::size_t>(y * width)], AverageOf);
    }
    ColorClearEdges(pixels, width);
}

}  // namespace stage
