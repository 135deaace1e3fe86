// Converts the SVG drawings in assets/ to PNG images, except for those in theme/, which the game draws itself, and
// those in parts/, which are only used in other drawings. docs/templates.md says how to write a drawing. The build runs
// this program for all drawings at once, but only those that have changed are converted again.
#include <atomic>
#include <cmath>
#include <cstdio>
#include <map>
#include <memory>
#include <set>
#include <sstream>
#include <stdexcept>
#include <thread>
#include <vector>

#include <librsvg/rsvg.h>
#include <malloc.h>
#include <nlohmann/json.hpp>

#include "stage/system/files.h"

namespace {

namespace fs = std::filesystem;
using Values = std::map<std::string, std::string, std::less<>>;

[[noreturn]] void Fail(const fs::path& file, const std::string& reason) {
    throw std::runtime_error(file.string() + ": " + reason);
}

std::string Read(const fs::path& file) {
    auto text = stage::ReadFile(file);
    if (!text) Fail(file, "there is no such file");
    return std::move(*text);
}

void ReplaceAll(std::string& text, const std::string& old, const std::string& with) {
    for (std::size_t at = 0; (at = text.find(old, at)) != text.npos; at += with.size())
        text.replace(at, old.size(), with);
}

// Returns the attributes of a tag, which are written as name="value".
Values AttributesOf(std::string_view tag) {
    Values values;
    for (std::size_t equals = 0; (equals = tag.find("=\"", equals)) != tag.npos;) {
        const std::size_t begin = tag.find_last_of(" \n\t", equals) + 1;
        const std::size_t end = std::min(tag.find('"', equals + 2), tag.size());
        values.emplace(tag.substr(begin, equals - begin), tag.substr(equals + 2, end - equals - 2));
        equals = end;
    }
    return values;
}

// A shape with the attribute solid="gold" or wire="gold" is replaced by these tags. They draw it in several tones of
// this colour, as if it were lit from above.
constexpr std::string_view Body =
    "<linearGradient id=\"lit-COUNT\" x1=\"0.35\" y1=\"0\" x2=\"0.6\" y2=\"1\"><stop offset=\"0\" "
    "stop-color=\"$HUE-light\"/><stop offset=\"0.55\" stop-color=\"$HUE\"/></linearGradient>"
    "<g transform=\"translate(0 DEPTH)\">SHAPE fill=\"$HUE-dark\"/></g>SHAPE fill=\"url(#lit-COUNT)\"/>";
constexpr std::string_view Crescent =
    "<mask id=\"shine-COUNT\">SHAPE fill=\"#fff\" stroke=\"#000\" stroke-width=\"SHINE\"/>"
    "<g transform=\"translate(2 7)\">SHAPE fill=\"#000\"/></g></mask>"
    "<g mask=\"url(#shine-COUNT)\">SHAPE fill=\"#fff\" fill-opacity=\"0.75\"/></g>";
constexpr std::string_view Wire =
    "<g fill=\"none\" stroke-width=\"WIDTH\" stroke-linecap=\"round\" stroke-linejoin=\"round\">"
    "<g transform=\"translate(0 DEPTH)\">SHAPE stroke=\"$HUE-dark\"/></g>SHAPE stroke=\"$HUE\"/></g>";

Values ColorsOf(const fs::path& theme) {
    Values colors;
    const auto json = nlohmann::json::parse(Read(theme), nullptr, true, true);
    for (const auto& [name, code] : json.at("_colors").items()) colors[name] = code.get<std::string>();
    return colors;
}

class Drawing {
public:
    Drawing(const Values& colors, const fs::path& source) : _colors(colors), _text(WithShadow(Expand(source, {}))) {}

    const std::string& Text() const { return _text; }

    // Returns width and height in pixels. The width is a whole number.
    std::pair<double, double> Size() const {
        const Values root = AttributesOf(RootTag(_text));
        const auto scale = root.find("data-scale");
        const std::vector<float> box = BoxOf(root);
        const double width = std::floor(box.at(2) * (scale == root.end() ? 2 : std::stof(scale->second)) + 0.5f);
        return {width, width * box.at(3) / box.at(2)};
    }

private:
    static std::string_view RootTag(std::string_view svg) {
        const std::size_t begin = svg.find("<svg");
        return svg.substr(begin, svg.find('>', begin) - begin);
    }

    static std::vector<float> Numbers(const std::string& text) {
        std::istringstream stream(text);
        std::vector<float> numbers;
        for (float number; stream >> number;) numbers.push_back(number);
        return numbers;
    }
    static std::vector<float> BoxOf(const Values& root) { return Numbers(root.at("viewBox")); }

    // Returns the text of a drawing, with colours in place of their names, and with all drawings that it uses.
    std::string Expand(const fs::path& file, const Values& ownColors) {
        if (_depth > 8) Fail(file, "it includes itself, or too many drawings are inside each other");
        std::string svg = Paint(WithBodies(Read(file), file), file, ownColors);
        if (!AttributesOf(RootTag(svg)).contains("viewBox")) Fail(file, "it has no viewBox");
        if (_depth > 0) MakeNamesUnique(svg);
        ++_depth;
        constexpr std::string_view Mark = "<use-file";
        for (std::size_t at = 0; (at = svg.find(Mark, at)) != svg.npos;) {
            const std::size_t end = svg.find("/>", at);
            if (end == svg.npos) Fail(file, "a <use-file tag has no />");
            const std::string placed = Place(file, AttributesOf(std::string_view(svg).substr(at, end - at)));
            svg.replace(at, end + 2 - at, placed);
            at += placed.size();
        }
        --_depth;
        return svg;
    }

    std::string Place(const fs::path& user, Values attributes) {
        const auto take = [&](const std::string& name) {
            const auto found = attributes.extract(name);
            return found.empty() ? std::string() : " " + name + "=\"" + found.mapped() + "\"";
        };
        const std::string group = "<g" + take("transform") + take("opacity") + ">";
        const std::string place = take("x") + take("y") + take("width") + take("height");
        const auto href = attributes.extract("href");
        if (href.empty()) Fail(user, "a <use-file tag has no href");
        const std::string svg = Expand((user.parent_path() / href.mapped()).lexically_normal(), attributes);
        // Keep the attributes of the drawing's first tag, which apply to everything in it.
        std::string look;
        for (const auto& [name, value] : AttributesOf(RootTag(svg)))
            if (name != "xmlns" && !name.starts_with("data-")) look += " " + name + "=\"" + value + "\"";
        const std::size_t begin = svg.find('>', svg.find("<svg")) + 1;
        return group + "<svg" + place + look + ">" + svg.substr(begin, svg.rfind("</svg>") - begin) + "</svg></g>";
    }

    std::string WithBodies(std::string svg, const fs::path& file) {
        for (std::size_t begin = 0; (begin = svg.find('<', begin)) != svg.npos; ++begin) {
            const std::size_t end = svg.find('>', begin);
            if (end == svg.npos) Fail(file, "a tag has no >");
            const std::string_view tag = std::string_view(svg).substr(begin, end - begin);
            Values attributes = AttributesOf(tag);
            const bool isSolid = attributes.contains("solid");
            if (!isSolid && !attributes.contains("wire")) continue;

            const auto take = [&](const std::string& name, const char* usual) {
                const auto found = attributes.extract(name);
                return found.empty() ? std::string(usual) : found.mapped();
            };
            const std::string hue = take(isSolid ? "solid" : "wire", ""), depth = take("depth", isSolid ? "5" : "3");
            const std::string shine = isSolid ? take("shine", "5") : "0", width = isSolid ? "" : take("width", "7");
            std::string shape(tag.substr(0, tag.find_first_of(" \n")));
            for (const auto& [name, value] : attributes) shape += " " + name + "=\"" + value + "\"";

            std::string body(isSolid ? Body : Wire);
            if (shine != "0") body += Crescent;
            ++_count;
            for (const auto& [word, value] : {std::pair{"SHAPE", shape}, {"HUE", hue}, {"DEPTH", depth},
                     {"SHINE", shine}, {"WIDTH", width}, {"COUNT", std::to_string(_count)}})
                ReplaceAll(body, word, value);
            svg.replace(begin, end + 1 - begin, body);
            begin += body.size() - 1;
        }
        return svg;
    }

    std::string Paint(const std::string& svg, const fs::path& file, const Values& ownColors) const {
        const Values root = AttributesOf(RootTag(svg));
        // The value that the surrounding drawing gives to this colour, or else the drawing's own default.
        const auto given = [&](const std::string& name) {
            if (const auto own = ownColors.find(name); own != ownColors.end()) return own->second;
            // Skip data-shadow: it describes the drawing's shadow, and not the colour $shadow.
            const auto usual = name == "shadow" ? root.end() : root.find("data-" + name);
            return usual == root.end() ? std::string() : usual->second;
        };
        const auto find = [&](const std::string& name) {
            std::string called = given(name);
            const std::size_t tone = std::min(name.rfind("-light"), name.rfind("-dark"));
            if (called.empty() && tone != name.npos)
                if (const std::string hue = given(name.substr(0, tone)); !hue.empty()) called = hue + name.substr(tone);
            if (called.starts_with('#')) return called;
            const auto color = _colors.find(called.empty() ? name : called);
            if (color == _colors.end()) Fail(file, "theme.json has no colour " + name);
            return color->second;
        };
        std::string painted;
        for (std::size_t at = 0; at < svg.size();) {
            if (svg[at] != '$') {
                painted += svg[at++];
                continue;
            }
            std::size_t end = at + 1;
            while (end < svg.size() && (std::isalnum(static_cast<unsigned char>(svg[end])) || svg[end] == '-')) ++end;
            painted += find(svg.substr(at + 1, end - at - 1));
            at = end;
        }
        return painted;
    }

    // Makes all ids in a drawing unique. Otherwise, two balls in one picture would share the gradients of the first.
    void MakeNamesUnique(std::string& svg) {
        const std::string ending = "-" + std::to_string(++_count);
        std::set<std::string> names;
        for (std::size_t at = 0; (at = svg.find(" id=\"", at)) != svg.npos; ++at)
            names.insert(svg.substr(at + 5, svg.find('"', at + 5) - at - 5));
        for (const std::string& name : names) {
            ReplaceAll(svg, " id=\"" + name + "\"", " id=\"" + name + ending + "\"");
            ReplaceAll(svg, "(#" + name + ")", "(#" + name + ending + ")");
            ReplaceAll(svg, "href=\"#" + name + "\"", "href=\"#" + name + ending + "\"");
        }
    }

    // Adds the shadow that data-shadow describes, in the same way as for shapes that the game draws itself. If the
    // shadow would reach beyond the picture, it fades out before the edge.
    std::string WithShadow(std::string svg) const {
        const Values root = AttributesOf(RootTag(svg));
        const auto given = root.find("data-shadow");
        if (given == root.end()) return svg;
        const std::vector<float> shadow = Numbers(given->second), box = BoxOf(root);
        const int color = std::stoi(_colors.at("shadow").substr(1), nullptr, 16);
        std::ostringstream filter;
        filter << "<filter id=\"soft-shadow\" filterUnits=\"userSpaceOnUse\" color-interpolation-filters=\"sRGB\" x=\""
               << box.at(0) << "\" y=\"" << box.at(1) << "\" width=\"" << box.at(2) << "\" height=\"" << box.at(3)
               << "\"><feGaussianBlur in=\"SourceAlpha\" stdDeviation=\"" << shadow.at(2) / 2 << "\"/><feOffset dx=\""
               << shadow.at(0) << "\" dy=\"" << shadow.at(1) << "\"/><feColorMatrix values=\"";
        for (const int shift : {16, 8, 0})
            filter << "0 0 0 0 " << static_cast<float>(color >> shift & 255) / 255 << ' ';
        const float edge = shadow.at(2) / 2;
        filter << "0 0 0 " << shadow.at(3) / 100 << " 0\" result=\"shadow\"/><feFlood x=\"" << box.at(0) + edge
               << "\" y=\"" << box.at(1) + edge << "\" width=\"" << box.at(2) - 2 * edge << "\" height=\""
               << box.at(3) - 2 * edge << "\"/><feGaussianBlur stdDeviation=\"" << edge / 2 << "\" result=\"room\"/>"
               << "<feComposite in=\"shadow\" in2=\"room\" operator=\"in\"/>"
               << "<feMerge><feMergeNode/><feMergeNode in=\"SourceGraphic\"/>"
               << "</feMerge></filter><g filter=\"url(#soft-shadow)\">";
        svg.insert(svg.rfind("</svg>"), "</g>");
        svg.insert(svg.find('>', svg.find("<svg")) + 1, filter.str());
        return svg;
    }

    const Values& _colors;
    int _depth = 0;
    int _count = 0;
    std::string _text;
};

void Convert(const Drawing& drawing, const fs::path& source, const fs::path& png) {
    GError* error = nullptr;
    const auto check = [&](bool isWell) {
        if (!isWell) Fail(source, error != nullptr ? error->message : "its image can't be written");
    };
    const std::string& text = drawing.Text();
    const std::unique_ptr<RsvgHandle, void (*)(void*)> svg(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error), g_object_unref);
    check(svg != nullptr);
    const auto [width, height] = drawing.Size();
    const std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)> picture(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, static_cast<int>(width), static_cast<int>(std::ceil(height))),
        cairo_surface_destroy);
    const std::unique_ptr<cairo_t, void (*)(cairo_t*)> pen(cairo_create(picture.get()), cairo_destroy);
    const RsvgRectangle whole{0, 0, width, height};
    check(rsvg_handle_render_document(svg.get(), pen.get(), &whole, &error));
    fs::create_directories(png.parent_path());
    check(cairo_surface_write_to_png(picture.get(), png.c_str()) == CAIRO_STATUS_SUCCESS);
}

void Draw(const Values& colors, const fs::path& source, const fs::path& expanded, const fs::path& output) {
    const Drawing drawing(colors, source);
    if (fs::exists(output) && stage::ReadFile(expanded) == drawing.Text()) return;
    fs::remove(output);
    if (!stage::WriteFile(expanded, drawing.Text())) Fail(expanded, "this file can't be written");
    // Write to another file first: if the build is stopped, half a picture must not count as a whole one.
    const fs::path unfinished = output.string() + ".part";
    Convert(drawing, source, unfinished);
    fs::rename(unfinished, output);
}

// Returns all drawings below this folder. Leaves out those in theme/, which the game draws itself, and those in parts/,
// which are only used in other drawings.
std::vector<fs::path> FindDrawings(const fs::path& assets) {
    std::vector<fs::path> names;
    for (const auto& entry : fs::recursive_directory_iterator(assets)) {
        const fs::path name = entry.path().lexically_relative(assets);
        if (name.extension() == ".svg" && *name.begin() != "theme" && name.parent_path().filename() != "parts")
            names.push_back(name);
    }
    return names;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 4) {
        std::fputs(
            "draw_pictures ASSETS DRAWINGS PICTURES\n"
            "  Converts the SVG drawings in ASSETS to PNG images in PICTURES. Complete drawings, with colours and\n"
            "  parts, are kept in DRAWINGS: the next run converts only those that have changed.\n",
            stderr);
        return 2;
    }
    // Keep freed memory. Each shadow needs layers as large as its picture, and getting new memory for them would take
    // longer than drawing them.
    mallopt(M_ARENA_MAX, 1);
    mallopt(M_MMAP_MAX, 0);
    mallopt(M_TRIM_THRESHOLD, 1'000'000'000);
    const fs::path assets = arguments[1], drawings = arguments[2], pictures = arguments[3];
    std::atomic<bool> isWell = true;
    const auto attempt = [&](const auto& work) {
        try {
            work();
        } catch (const std::exception& error) {
            std::fprintf(stderr, "draw_pictures: %s\n", error.what());
            isWell = false;
        }
    };
    attempt([&] {
        // Remove the pictures of deleted drawings. Otherwise, nobody would notice that something still uses them.
        fs::create_directories(drawings);
        for (const fs::path& name : FindDrawings(drawings)) {
            if (fs::exists(assets / name)) continue;
            fs::remove((pictures / name).replace_extension(".png"));
            fs::remove(drawings / name);
        }
    });
    attempt([&] {
        const Values colors = ColorsOf(assets / "theme.json");
        const std::vector<fs::path> names = FindDrawings(assets);
        std::atomic<std::size_t> next = 0;
        std::vector<std::jthread> painters(std::max(1u, std::thread::hardware_concurrency()));
        for (std::jthread& painter : painters)
            painter = std::jthread([&] {
                for (std::size_t i; (i = next++) < names.size();)
                    attempt([&] {
                        Draw(colors, assets / names[i], drawings / names[i],
                            (pictures / names[i]).replace_extension(".png"));
                    });
            });
    });
    return isWell ? 0 : 1;
}
