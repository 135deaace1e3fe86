// Finds the letters of a label, for text fields. A place is a position between two letters, counted in bytes of the
// text without tags. When the label changes, create a new TextPlaces.
#pragma once

#include <string>
#include <vector>

#include "stage/core/geometry.h"

namespace stage {

class Text;

class TextPlaces {
public:
    explicit TextPlaces(const Text& label);

    // Returns the caret in the label's space. It is as high as the line, and 0 wide.
    Rect CaretAt(std::size_t place) const;
    // Returns the nearest place between two letters.
    std::size_t PlaceAt(Vector2 point) const;
    // Returns the rectangles that mark a selection, one for each line.
    std::vector<Rect> Marks(std::size_t begin, std::size_t end) const;
    // The rectangle around all of the text.
    Rect Bounds() const;

    std::size_t LineBegin(std::size_t place) const { return LineOf(place).begin; }
    std::size_t LineEnd(std::size_t place) const { return LineOf(place).end; }

private:
    // A letter, or several letters that are drawn as one, such as "fi" in some fonts.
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
