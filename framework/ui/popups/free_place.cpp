// Screens differ, and so does what stands on them: a note moves to where it hides the least of what can be
// read. When a popup comes meanwhile it moves once more, or goes if there was time to read it.
//
//     { "name": "Place", "FreePlace": { "_note": "Note" }, "children": [{ "name": "Note", … }] }
//
// What matters more than other words, such as a title, gets "KeptFree": {} beside its picture.
#include <algorithm>
#include <cmath>
#include <vector>

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/motion/tweens.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/screen/draw_list.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Foundation {

class KeptFree final : public stage::Component {
    STAGE_DESCRIBE(KeptFree, (stage::Component))
};
STAGE_REGISTER(KeptFree);

namespace {

using stage::Rect;

// In units of the parent.
constexpr float Margin = 12, Step = 48;
// What just begins to show counts: it will be there in a moment.
constexpr float LeastAlpha = 0.05f, AlphaOfAShade = 0.3f;
// To cross the screen costs as much as to hide a part of a word; and nobody moves for less than a part of one.
constexpr float PriceOfWay = 0.5f, WorthMoving = 0.2f;
constexpr float PriceOfPaper = 0.5f, PriceOfKept = 4;
// Of the note's height, and of its area.
constexpr float LeastPicture = 0.75f, LargestPicture = 2;

Rect Common(const Rect& a, const Rect& b) {
    const stage::Vector2 min{std::max(a.x, b.x), std::max(a.y, b.y)};
    const stage::Vector2 max{std::min(a.Max().x, b.Max().x), std::min(a.Max().y, b.Max().y)};
    return {min.x, min.y, std::max(max.x - min.x, 0.0f), std::max(max.y - min.y, 0.0f)};
}

float Area(const Rect& rect) { return rect.width * rect.height; }
float Overlap(const Rect& a, const Rect& b) { return Area(Common(a, b)); }

struct Taken {
    std::vector<Rect> words, pictures, papers, kept;
};

Taken FindTaken(const stage::RectTransform& area, stage::Vector2 note) {
    const Rect screen = area.LocalRect();
    const stage::Object* own = &area.GetObject();
    while (own->Parent()) own = own->Parent();
    Taken taken;
    for (const auto& item : stage::Get<stage::DrawList>().Items()) {
        const stage::Graphic& graphic = *item.graphic;
        const stage::Object& object = graphic.GetObject();
        const float alpha = item.alpha * graphic.ShownColor().a;
        const bool isSeen = alpha > LeastAlpha;
        const bool isPressed = item.catchesPointer && graphic.CatchesPointer();
        if ((!isSeen && !isPressed) || !object.GetRect() || object.IsChildOf(*own)) continue;
        Rect place = object.GetRect()->BoundsIn(area);
        if (item.clip) {
            place = Common(place,
                Rect::FromCorners(area.PointToLocal(item.clip->Min()).XY(), area.PointToLocal(item.clip->Max()).XY()));
            if (Area(place) == 0) continue;
        }
        if (isSeen && object.Find<KeptFree>()) taken.kept.push_back(place);
        const auto* const text = dynamic_cast<const stage::Text*>(&graphic);
        const auto* const image = dynamic_cast<const stage::Image*>(&graphic);
        const bool isAllOver = image && Overlap(place, screen) >= 0.99f * Area(screen);
        // Nobody reads what lies below another screen, or a popup's shade. Prizes that fly hide nothing.
        if (isAllOver && alpha > AlphaOfAShade) taken = {};
        else if (text && isSeen && !text->VisibleText().empty()) taken.words.push_back(place);
        else if (image && isSeen && image->Type() == stage::ImageType::Sliced) taken.papers.push_back(place);
        // Scenery is painted in one piece, and larger; icons are smaller, also those that fly.
        else if (image && isSeen && place.height > LeastPicture * note.y &&
                 Area(place) < LargestPicture * note.x * note.y)
            taken.pictures.push_back(place);
        // Also where a button has no words.
        if (isSeen && isPressed && !isAllOver && object.Find<stage::Button>()) taken.pictures.push_back(place);
    }
    return taken;
}

struct FoundPlace {
    // From the middle of where it is now: none, unless it is much better there.
    stage::Vector2 way;
    // What it hides where it is now, in words.
    float hidden = 0;
};

FoundPlace FindFreePlace(const stage::RectTransform& place, stage::Vector2 size) {
    const stage::RectTransform& area = *place.GetObject().Parent()->GetRect();
    const Rect screen = area.LocalRect();
    const Taken taken = FindTaken(area, size);
    const stage::Vector2 here = place.BoundsIn(area).Center(), half = size * 0.5f;
    const auto hiddenAt = [&](stage::Vector2 middle) {
        const Rect note{middle.x - half.x, middle.y - half.y, size.x, size.y};
        // A word that is half hidden cannot be read either.
        const auto shareOf = [&](const Rect& rect) {
            return std::min(2 * Overlap(note, rect) / std::max(Area(rect), 1.0f), 1.0f);
        };
        float hidden = 0;
        // What is written large is looked for.
        for (const Rect& word : taken.words) hidden += shareOf(word) * std::max(word.height / (0.4f * size.y), 1.0f);
        for (const Rect& picture : taken.pictures) hidden += shareOf(picture);
        for (const Rect& kept : taken.kept) hidden += PriceOfKept * shareOf(kept);
        // Papers lie one on the other, and what is empty hides as little as one.
        float onPaper = 0;
        for (const Rect& paper : taken.papers) onPaper = std::max(onPaper, Overlap(note, paper) / Area(note));
        return hidden + PriceOfPaper * onPaper;
    };
    const auto costAt = [&](stage::Vector2 middle) {
        const stage::Vector2 way = middle - here;
        return hiddenAt(middle) + PriceOfWay * (std::abs(way.x) / screen.width + std::abs(way.y) / screen.height);
    };
    stage::Vector2 best = here;
    float least = costAt(here) - WorthMoving;
    // From edge to edge, from the top left.
    const stage::Vector2 way = screen.Size() - size - stage::Vector2{2 * Margin, 2 * Margin};
    const int columns = std::max(static_cast<int>(std::ceil(way.x / Step)), 1),
              rows = std::max(static_cast<int>(std::ceil(way.y / Step)), 1);
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column) {
            const stage::Vector2 middle{
                screen.x + Margin + half.x + way.x * static_cast<float>(column) / static_cast<float>(columns),
                screen.Max().y - Margin - half.y - way.y * static_cast<float>(row) / static_cast<float>(rows)};
            if (const float cost = costAt(middle); cost < least) least = cost, best = middle;
        }
    return {best - here, hiddenAt(here)};
}

}  // namespace

class FreePlace final : public stage::Component {
    void OnLateUpdate() override {
        constexpr double SecondsBetweenLooks = 0.05, SecondsUntilSeen = 0.15, SecondsUntilRead = 1;
        constexpr float SecondsToMove = 0.25f, SecondsToLeave = 0.12f, TooMuch = 0.5f;
        const double now = stage::Get<stage::Clock>().RealTime();
        stage::RectTransform& place = *GetObject().GetRect();
        const stage::Vector2 screen = GetObject().Parent()->GetRect()->Size();
        if (std::exchange(_screen, screen) != screen) _since = now, _nextLook = 0;
        if (!_note || now < _nextLook) return;
        // The note's words find their room in its first frames.
        const bool isSeen = now > _since + SecondsUntilSeen;
        if (isSeen) _nextLook = now + SecondsBetweenLooks;
        const FoundPlace found = FindFreePlace(place, _note->Size() * place.LocalScale().x);
        if (now > _since + SecondsUntilRead) {
            if (found.hidden < _hidden + TooMuch) return;
            _note = nullptr;
            _move = stage::Tween::Scale(&place, 0.0f, SecondsToLeave);
            return;
        }
        _hidden = found.hidden;
        if (found.way == stage::Vector2()) return;
        const stage::Vector2 there = place.AnchoredPosition() + found.way;
        if (!isSeen) return place.SetAnchoredPosition(there);
        _move = stage::Tween::MoveAnchored(&place, there, SecondsToMove);
        _nextLook = now + SecondsToMove;
    }

    // May be smaller than its place.
    stage::Ref<stage::RectTransform> _note;
    // It looks anew when the screen turns.
    stage::Vector2 _screen;
    double _since = 0, _nextLook = 0;
    // While it was read.
    float _hidden = 0;
    stage::Tween _move;

    STAGE_DESCRIBE(FreePlace, (stage::Component), _note)
};
STAGE_REGISTER(FreePlace);

}  // namespace Foundation
