/*
 * Maps byte places in a label's text to positions in the label's space, and back. The constructor
 * turns each laid-out line into clusters with a left and a right edge, sorted by byte. CaretAt,
 * PlaceAt and Marks all ask XOf, so that a caret, a click and a selection agree. There is at least
 * one line even without text, and the methods rely on that. The text is held by reference: the
 * label's block must outlive this object.
 */
#include "stage/screen/text_places.h"

#include "stage/scene/transform.h"
#include "stage/screen/text.h"
#include "stage/screen/theme.h"
#include "stage/system/letters.h"

namespace stage {

TextPlaces::TextPlaces(const Text& label) : _text(label.Block().PlainText()) {
    const Text::Shown shown = label.Fit();
    const std::vector<TextBlock::Letter>& letters = label.Block().Letters();
    float top = label.TopOfLines(shown);
    for (const TextBlock::Line& drawn : shown.lines->lines) {
        Line& line = _lines.emplace_back();
        // A line before a line break ends at the byte of '\n'. A wrapped line ends where the next
        // one begins.
        line.begin = drawn.first < letters.size() ? letters[drawn.first].place : _text.size();
        line.end = drawn.end < letters.size() ? letters[drawn.end].place : _text.size();
        line.height = (drawn.ascent + drawn.descent) * shown.scale;
        line.bottom = top -= line.height;
        line.left = label.LeftOfLine(drawn.width * shown.scale) + drawn.left * shown.scale;
        float x = line.left;
        for (const std::size_t i : label.Block().FromLeftToRight(drawn.first, drawn.end)) {
            const float right = x + letters[i].advance * shown.scale;
            // Glyphs that share a place become one cluster, because no caret fits between them.
            if (!line.clusters.empty() && line.clusters.back().begin == letters[i].place)
                line.clusters.back().right = right;
            else line.clusters.push_back({letters[i].place, 0, x, right, letters[i].level % 2 != 0});
            x = right;
        }
        std::vector<Cluster>& clusters = line.clusters;
        // They were added from left to right, but the binary search in XOf needs them by byte.
        std::sort(
            clusters.begin(), clusters.end(), [](const Cluster& a, const Cluster& b) { return a.begin < b.begin; });
        if (!clusters.empty()) line.begin = std::min(line.begin, clusters.front().begin);
        // If one glyph at 3 stands for "ffi" and the next begins at 6, its cluster covers 3 to 6.
        // The maximum keeps the last cluster from ending before it begins.
        for (std::size_t i = 0; i < clusters.size(); ++i)
            clusters[i].end = i + 1 < clusters.size() ? clusters[i + 1].begin : std::max(line.end, clusters[i].begin);
    }
    if (!_lines.empty()) return;
    const Font& font = label.GetFont() ? *label.GetFont() : *Theme::Current().DefaultFont();
    const float height = label.FontSize() * font.LineHeight();
    const Rect room = label.GetRect()->LocalRect();
    const float below[] = {1, 0.5f, 0};
    // With a room of 100 and a line of 20, the line begins 80, 40 or 0 above the room's bottom.
    const float bottom =
        room.y + (room.height - height) * below[static_cast<std::size_t>(label.GetVerticalAlignment())];
    _lines.push_back({0, 0, label.LeftOfLine(0), bottom, height, {}});
}

const TextPlaces::Line& TextPlaces::LineOf(std::size_t place) const {
    // At a line break, the caret belongs to the next line.
    for (std::size_t i = _lines.size(); i-- > 1;)
        if (_lines[i].begin <= place) return _lines[i];
    return _lines.front();
}

// Divides a cluster evenly among its bytes. For bytes 3 to 6 drawn from x 10 to 22, place 4 is at
// 14, or at 18 if read from right to left. The place must not lie before the first cluster, as the
// subtraction is unsigned.
float TextPlaces::XOf(const Line& line, std::size_t place) {
    if (line.clusters.empty()) return line.left;
    auto cluster = std::upper_bound(line.clusters.begin(), line.clusters.end(), place,
        [](std::size_t at, const Cluster& next) { return at < next.begin; });
    if (cluster != line.clusters.begin()) --cluster;
    const std::size_t length = cluster->end - cluster->begin;
    const float share =
        length > 0 ? static_cast<float>(std::min(place, cluster->end) - cluster->begin) / static_cast<float>(length)
                   : 0;
    return cluster->isRightToLeft ? Lerp(cluster->right, cluster->left, share)
                                  : Lerp(cluster->left, cluster->right, share);
}

Rect TextPlaces::CaretAt(std::size_t place) const {
    const Line& line = LineOf(place);
    return {XOf(line, place), line.bottom, 0, line.height};
}

std::size_t TextPlaces::PlaceAt(Vector2 point) const {
    const Line* line = &_lines.front();
    for (const Line& next : _lines)
        if (point.y < next.bottom + next.height) line = &next;
    // Leave out the end of a wrapped line: the caret would appear at the beginning of the next line.
    const std::size_t end = line == &_lines.back() ? SIZE_MAX : line[1].begin;
    std::size_t nearest = line->begin;
    float distance = INFINITY;
    // Tries every place: where directions are mixed, x doesn't simply grow with the place.
    for (std::size_t place = line->begin;; place = NextLetter(_text, place)) {
        if (place > line->end || (place > line->begin && place >= end)) break;
        if (const float away = std::abs(XOf(*line, place) - point.x); away < distance) {
            distance = away;
            nearest = place;
        }
        if (place == line->end) break;
    }
    return nearest;
}

std::vector<Rect> TextPlaces::Marks(std::size_t begin, std::size_t end) const {
    std::vector<Rect> marks;
    for (const Line& line : _lines) {
        if (line.end <= begin || line.begin >= end) continue;
        // Read from right to left, the later place is further left. An empty line inside the
        // selection gets a mark of width 0.
        const float from = XOf(line, std::max(begin, line.begin)), to = XOf(line, std::min(end, line.end));
        marks.push_back({std::min(from, to), line.bottom, std::abs(to - from), line.height});
    }
    return marks;
}

Rect TextPlaces::Bounds() const {
    float left = INFINITY, right = -INFINITY;
    for (const Line& line : _lines) {
        left = std::min(left, line.left);
        right = std::max(right, line.left);
        for (const Cluster& cluster : line.clusters) right = std::max(right, cluster.right);
    }
    const float bottom = _lines.back().bottom;
    return {left, bottom, right - left, _lines.front().bottom + _lines.front().height - bottom};
}

}  // namespace stage
