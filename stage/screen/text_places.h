// Where the letters of a label stand, for whoever writes into it. Places count bytes of the text without its tags; they
// lie between letters. Good until the label changes.
#pragma once

#include <string>
#include <vector>

#include "stage/core/geometry.h"

namespace stage {

class Text;

class TextPlaces {
public:
    explicit TextPlaces(const Text& label);

    // In the label's space, as high as its line and without a width.
    Rect CaretAt(std::size_t place) const;
    // The nearest place between two letters.
    std::size_t PlaceAt(Vector2 point) const;
    // What a marker would paint over.
    std::vector<Rect> Marks(std::size_t begin, std::size_t end) const;
    // Everything that is written.
    Rect Bounds() const;

    std::size_t LineBegin(std::size_t place) const { return LineOf(place).begin; }
    std::size_t LineEnd(std::size_t place) const { return LineOf(place).end; }

private:
    // Letters that are drawn as one, such as "fi" in some fonts.
    struct Cluster {
        std::size_t begin = 0, end = 0;
        float left = 0, right = 0;
        bool isRightToLeft = false;
    };
    struct Line {
        std::size_t begin = 0, end = 0;
        float left = 0, bottom = 0, height = 0;
        std::vector<Cluster> clusters;
    };
    const Line& LineOf(std::size_t place) const;
    static float XOf(const Line& line, std::size_t place);

    const std::string& _text;
    std::vector<Line> _lines;
};

}  // namespace stage
