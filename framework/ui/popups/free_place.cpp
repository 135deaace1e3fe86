// Screens differ, and so does what stands on them: a note moves to where it hides the least of what can be
// read. When a popup comes meanwhile it moves once more, or goes if there was time to read it.
//
//     { "name": "Place", "FreePlace": { "_note": "Note" }, "children": [{ "name": "Note", … }] }
//
// What matters more than other words, such as a title, gets "KeptFree": {} beside its picture. What the player
// must see at every moment, such as a card in play, gets "NeverCovered": {}. A screen that may be full of such things
// has a "PlaceForLine": {} over its top bar: where nothing is free, the parts `_inLine` of a note move into its
// `_line`, and that stands there. What would show in halves around it gets "MakesWayForLine": {}.
#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <vector>

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/motion/tweens.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/draw_list.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"
#include "stage/widgets/layout.h"

namespace Foundation {

class KeptFree final : public stage::Component {
    STAGE_DESCRIBE(KeptFree, (stage::Component))
};
STAGE_REGISTER(KeptFree);

// These two draw nothing. As graphics they are cut by masks and lie below popups, like all around them.
class NeverCovered final : public stage::Graphic {
    void Build(stage::Mesh&, float) const override {}
    STAGE_DESCRIBE(NeverCovered, (stage::Graphic))
};
STAGE_REGISTER(NeverCovered);

// As high as the line, and as wide as it may become.
class PlaceForLine final : public stage::Graphic {
    void Build(stage::Mesh&, float) const override {}
    STAGE_DESCRIBE(PlaceForLine, (stage::Graphic))
};
STAGE_REGISTER(PlaceForLine);

namespace {

using stage::Rect;

// In units of the parent.
constexpr float Margin = 12, Step = 48;
// What just begins to show counts: it will be there in a moment.
constexpr float LeastAlpha = 0.05f, AlphaOfAShade = 0.3f;
// To cross the screen costs as much as to hide a part of a word; and nobody moves for less than a part of one.
constexpr float PriceOfWay = 0.5f, WorthMoving = 0.2f;
constexpr float PriceOfPaper = 0.5f, PriceOfKept = 4, PriceOfNeverCovered = 1000;
// In words: what a note hides at most in a place that is free, and what may come below it before it gives way.
constexpr float NextToNothing = 0.2f, TooMuch = 0.5f;
// Of the note's height: it drops in from so far above.
constexpr float Drop = 0.8f;
// Of the note's height, and of its area.
constexpr float LeastPicture = 0.75f, LargestPicture = 2;

float Area(const Rect& rect) { return rect.width * rect.height; }
float SharedArea(const Rect& a, const Rect& b) { return Area(Overlap(a, b)); }

Rect Around(stage::Vector2 middle, stage::Vector2 size) {
    return Rect::FromCorners(middle - size * 0.5f, middle + size * 0.5f);
}

// Next to all of `rect`.
bool Covers(const Rect& upper, const Rect& rect) { return SharedArea(upper, rect) >= 0.99f * Area(rect); }

// Something on the screen that can be seen or pressed.
struct Drawn {
    const stage::Graphic& graphic;
    // What masks leave of it.
    Rect place;
    float alpha;
    bool isPressed;
    // A picture as large as the screen. Prizes that fly are drawn over all of it as well, and hide nothing.
    bool isAllOver;
};

std::optional<Drawn> FindDrawn(const stage::DrawList::Item& item, const stage::RectTransform& screen) {
    const stage::Graphic& graphic = *item.graphic;
    const float alpha = item.alpha * graphic.ShownColor().a;
    const bool isPressed = item.catchesPointer && graphic.CatchesPointer();
    if ((alpha <= LeastAlpha && !isPressed) || !graphic.GetRect()) return std::nullopt;
    Rect place = graphic.GetRect()->BoundsIn(screen);
    if (item.clip) {
        place = Overlap(place,
            Rect::FromCorners(screen.PointToLocal(item.clip->Min()).XY(), screen.PointToLocal(item.clip->Max()).XY()));
        if (Area(place) == 0) return std::nullopt;
    }
    const bool isAllOver = dynamic_cast<const stage::Image*>(&graphic) && Covers(place, screen.LocalRect());
    return Drawn{graphic, place, alpha, isPressed, isAllOver};
}

// What a note would hide.
struct Taken {
    std::vector<Rect> words, pictures, papers, kept, neverCovered;
    std::optional<Rect> placeForLine;

    void Add(const Drawn& drawn, stage::Vector2 note);
    bool Forbids(const Rect& note) const {
        return std::ranges::any_of(neverCovered, [&](const Rect& rect) { return SharedArea(note, rect) > 0; });
    }
    // In words.
    float HiddenBy(const Rect& note) const;
};

void Taken::Add(const Drawn& drawn, stage::Vector2 note) {
    const auto& [graphic, place, alpha, isPressed, isAllOver] = drawn;
    const auto* const text = dynamic_cast<const stage::Text*>(&graphic);
    const auto* const image = dynamic_cast<const stage::Image*>(&graphic);
    if (dynamic_cast<const NeverCovered*>(&graphic)) neverCovered.push_back(place);
    if (dynamic_cast<const PlaceForLine*>(&graphic)) placeForLine = place;
    // Another bar has come over the one that had room for a line.
    const bool isBar = image && image->CatchesPointer() && alpha > AlphaOfAShade;
    if (isBar && placeForLine && Covers(place, *placeForLine)) placeForLine.reset();

    if (alpha <= LeastAlpha) return;
    if (graphic.Find<KeptFree>()) kept.push_back(place);
    if (text && !text->VisibleText().empty()) words.push_back(place);
    // Scenery is painted in one piece, and larger; icons are smaller, also those that fly.
    const bool isLookedAt = place.height > LeastPicture * note.y && Area(place) < LargestPicture * note.x * note.y;
    if (image && image->Type() == stage::ImageType::Sliced) papers.push_back(place);
    else if (image && isLookedAt) pictures.push_back(place);
    // Also where a button has no words.
    if (isPressed && !isAllOver && graphic.Find<stage::Button>()) pictures.push_back(place);
}

float Taken::HiddenBy(const Rect& note) const {
    if (Forbids(note)) return PriceOfNeverCovered;
    // A word that is half hidden cannot be read either.
    const auto shareOf = [&](const Rect& rect) {
        return std::min(2 * SharedArea(note, rect) / std::max(Area(rect), 1.0f), 1.0f);
    };
    float hidden = 0;
    // What is written large is looked for.
    for (const Rect& word : words) hidden += shareOf(word) * std::max(word.height / (0.4f * note.height), 1.0f);
    for (const Rect& picture : pictures) hidden += shareOf(picture);
    for (const Rect& rect : kept) hidden += PriceOfKept * shareOf(rect);
    // Papers lie one on the other, and what is empty hides as little as one.
    float onPaper = 0;
    for (const Rect& paper : papers) onPaper = std::max(onPaper, SharedArea(note, paper) / Area(note));
    return hidden + PriceOfPaper * onPaper;
}

Taken FindTaken(const stage::RectTransform& screen, stage::Vector2 note) {
    const stage::Object& notes = screen.GetObject().Root();
    Taken taken;
    // The uppermost comes last.
    for (const auto& item : stage::Get<stage::DrawList>().Items()) {
        const std::optional<Drawn> drawn = FindDrawn(item, screen);
        if (!drawn || drawn->graphic.GetObject().IsChildOf(notes)) continue;
        // Nobody reads what lies below another screen, or a popup's shade.
        if (drawn->isAllOver && drawn->alpha > AlphaOfAShade) taken = {};
        else taken.Add(*drawn, note);
    }
    // No note comes there anyway, and six cards have hundreds of them.
    const auto isOutOfReach = [&](const Rect& rect) {
        return std::ranges::any_of(taken.neverCovered, [&](const Rect& never) { return Covers(never, rect); });
    };
    for (auto* const rects : {&taken.words, &taken.pictures, &taken.papers}) std::erase_if(*rects, isOutOfReach);
    return taken;
}

// Where the note is now, unless it is much better elsewhere.
Rect FindFreePlace(const Taken& taken, const Rect& screen, const Rect& here) {
    const auto costOf = [&](const Rect& note) {
        const Rect wayIn{note.x, note.y - Margin, note.width, Margin + note.height * (1 + Drop)};
        const stage::Vector2 way = note.Center() - here.Center();
        return (taken.Forbids(wayIn) ? PriceOfNeverCovered : taken.HiddenBy(note)) +
               PriceOfWay * (std::abs(way.x) / screen.width + std::abs(way.y) / screen.height);
    };
    Rect best = here;
    // The screen may have turned below it.
    const bool isOutside = !Covers(screen, here);
    float least = isOutside ? std::numeric_limits<float>::max() : costOf(here) - WorthMoving;
    if (least <= 0) return here;
    // From edge to edge, from the top left.
    const stage::Vector2 way = screen.Size() - here.Size() - stage::Vector2{2 * Margin, 2 * Margin};
    const int columns = std::max(static_cast<int>(std::ceil(way.x / Step)), 1),
              rows = std::max(static_cast<int>(std::ceil(way.y / Step)), 1);
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column) {
            const Rect note{screen.x + Margin + way.x * static_cast<float>(column) / static_cast<float>(columns),
                screen.y + Margin + way.y * static_cast<float>(rows - row) / static_cast<float>(rows), here.width,
                here.height};
            if (const float cost = costOf(note); cost < least) least = cost, best = note;
        }
    return best;
}

// It begins at the left, and ends before the first thing that is never covered.
Rect RoomForLine(const Taken& taken) {
    Rect room = *taken.placeForLine;
    for (const Rect& never : taken.neverCovered)
        if (SharedArea(room, never) > 0) room.width = std::max(never.x - Margin - room.x, 0.0f);
    return room;
}

// Notes come one at a time.
struct ShownLine {
    explicit ShownLine(stage::Stage&) {}
    stage::Ref<stage::RectTransform> line;
};

}  // namespace

// While a line lies on its rectangle, its CanvasGroup fades. Or, for what must stay in sight, `_moved` goes that
// `_way`.
class MakesWayForLine final : public stage::Component {
    void OnLateUpdate() override {
        // It is out of the way before the line can be read.
        constexpr float Haste = 2;
        const auto& line = stage::Get<ShownLine>().line;
        const bool isBelow = line && line->GetObject().IsActiveInHierarchy() &&
                             SharedArea(line->BoundsIn(*GetRect()), GetRect()->LocalRect()) > 0;
        const float away = isBelow ? std::min(Haste * stage::GroupStateOf(line->GetObject()).alpha, 1.0f) : 0;
        if (std::exchange(_away, away) == away) return;
        if (_moved) return _moved->SetAnchoredPosition(_way * away);
        auto* const group = GetObject().Find<stage::CanvasGroup>();
        if (!group) return;
        group->SetAlpha(1 - away);
        if (_sells) group->SetCatchesPointer(away < 1);
    }

    // Fills its parent.
    stage::Ref<stage::RectTransform> _moved;
    stage::Vector2 _way;
    // Presses go through a note, but nobody buys what he can't see.
    bool _sells = false;
    float _away = 0;

    STAGE_DESCRIBE(MakesWayForLine, (stage::Component), _moved, _way, _sells)
};
STAGE_REGISTER(MakesWayForLine);

class FreePlace final : public stage::Component {
    void OnLateUpdate() override {
        constexpr double SecondsBetweenLooks = 0.05;
        const stage::Vector2 screen = Screen().Size();
        if (std::exchange(_screen, screen) != screen) _since = Now(), _nextLook = 0;
        if (!_note || Now() < _nextLook) return;
        // Its size follows its words.
        if (!IsSeen()) stage::Get<stage::Layouts>().Rebuild(*_note);
        const Taken taken = FindTaken(Screen(), Here().Size());
        // Where a prize may turn up below it, it looks in every frame.
        if (IsSeen() && taken.neverCovered.empty()) _nextLook = Now() + SecondsBetweenLooks;
        if (_line && taken.placeForLine) StandFreeOrInLine(taken);
        else if (IsRead()) GiveWay(taken);
        else HideTheLeast(taken);
    }

    // He is busy: once he has seen it, it does not wander about.
    void StandFreeOrInLine(const Taken& taken) {
        if (_note != _line) {
            if (!IsSeen()) JumpTo(FindFreePlace(taken, Screen().LocalRect(), Here()));
            _hidden = taken.HiddenBy(Here());
            if (_hidden <= (IsSeen() ? TooMuch : NextToNothing)) return;
            BecomeLine();
        }
        FitLineInto(RoomForLine(taken));
    }

    void BecomeLine() {
        for (const auto& part : _inLine)
            if (part) part->SetParent(&_line->GetObject(), stage::Reparent::KeepLocal);
        _note->GetObject().Hide();
        _note = _line;
        _line->GetObject().Show();
        stage::Get<ShownLine>().line = _line;
        _hidden = 0;
    }

    // Many words make all of it a little smaller, before they have to squeeze.
    void FitLineInto(const Rect& room) {
        constexpr float Smallest = 0.88f;
        stage::Get<stage::Layouts>().Rebuild(*_line);
        const float wish = stage::PreferredSizeOf(_line->GetObject(), stage::Axis::Horizontal);
        const float largest = room.height / _line->Height();
        const float scale = std::clamp(room.width / wish, Smallest * largest, largest);
        const float ownScale = scale / GetRect()->LocalScale().x;
        _line->SetLocalScale({ownScale, ownScale, 1});
        _line->SetWidth(std::min(wish, room.width / scale));
        JumpTo({room.x, room.y, _line->Width() * scale, room.height});
    }

    void HideTheLeast(const Taken& taken) {
        constexpr float SecondsToMove = 0.25f;
        const Rect there = FindFreePlace(taken, Screen().LocalRect(), Here());
        _hidden = taken.HiddenBy(Here());
        if (there == Here()) return;
        // Its way may lead over what is never covered.
        if (!IsSeen() || !taken.neverCovered.empty()) {
            _hidden = taken.HiddenBy(there);
            return JumpTo(there);
        }
        _move = stage::Tween::MoveAnchored(GetRect(), PositionAt(there), SecondsToMove);
        _nextLook = Now() + SecondsToMove;
    }

    void GiveWay(const Taken& taken) {
        constexpr float SecondsToLeave = 0.12f;
        if (taken.HiddenBy(Here()) < _hidden + TooMuch) return;
        if (taken.Forbids(Here())) GetRect()->SetLocalScale({0, 0, 1});
        else _move = stage::Tween::Scale(GetRect(), 0.0f, SecondsToLeave);
        _note = nullptr;
    }

    static double Now() { return stage::Get<stage::Clock>().RealTime(); }
    bool IsSeen() const { return Now() > _since + SecondsUntilSeen; }
    bool IsRead() const { return Now() > _since + SecondsUntilRead; }

    const stage::RectTransform& Screen() const { return *GetObject().Parent()->GetRect(); }
    // Where the note rests: in the middle of its place.
    Rect Here() const {
        const float scale = _note->LocalScale().x * GetRect()->LocalScale().x;
        return Around(GetRect()->BoundsIn(Screen()).Center(), _note->Size() * scale);
    }
    stage::Vector2 PositionAt(const Rect& there) const {
        return GetRect()->AnchoredPosition() + there.Center() - Here().Center();
    }
    void JumpTo(const Rect& there) {
        // What stands still is not drawn again.
        constexpr float NoWay = 0.01f;
        const stage::Vector2 way = there.Center() - Here().Center();
        if (std::abs(way.x) + std::abs(way.y) > NoWay) GetRect()->SetAnchoredPosition(PositionAt(there));
    }

    static constexpr double SecondsUntilSeen = 0.15, SecondsUntilRead = 1;

    // May be smaller than its place. It is the line, once it has become one.
    stage::Ref<stage::RectTransform> _note;
    // A row, and what of the note stands in it.
    stage::Ref<stage::RectTransform> _line;
    std::vector<stage::Ref<stage::Object>> _inLine;
    // It looks anew when the screen turns.
    stage::Vector2 _screen;
    double _since = 0, _nextLook = 0;
    // While it was read.
    float _hidden = 0;
    stage::Tween _move;

    STAGE_DESCRIBE(FreePlace, (stage::Component), _note, _line, _inLine)
};
STAGE_REGISTER(FreePlace);

}  // namespace Foundation
