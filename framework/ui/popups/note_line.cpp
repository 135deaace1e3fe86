// A note is one line, where the uppermost screen has room for it: mostly in the upper left corner, over counters and
// the edge of a popup (ui/PlaceForNotes). What has something else there names another place:
//
//     { "name": "ForNotes", "rect": …, "PlaceForLine": {} }
//
// What would show in halves around the note gets "MakesWayForLine": {}.
#include <algorithm>
#include <ranges>
#include <utility>

#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/draw_list.h"
#include "stage/screen/graphic.h"
#include "stage/widgets/layout.h"

namespace Foundation {

// As high as the note, and as wide as it may become. A graphic that draws nothing, so that it lies as high as its
// screen.
class PlaceForLine final : public stage::Graphic {
public:
    static const PlaceForLine* Uppermost() {
        for (const auto& item : stage::Get<stage::DrawList>().Items() | std::views::reverse)
            if (const auto* const place = dynamic_cast<const PlaceForLine*>(item.graphic); place && item.alpha > 0)
                return place;
        return nullptr;
    }

    stage::Rect RoomOn(const stage::RectTransform& screen) const {
        constexpr float Margin = 12;
        stage::Rect room = GetRect()->BoundsIn(screen);
        for (std::size_t i = 0; _counters && i < _counters->ChildCount(); ++i) {
            const stage::Object& counter = *_counters->Child(i);
            const stage::Rect taken = counter.GetRect()->BoundsIn(screen);
            if (counter.IsActive() && Touches(room, taken)) room.width = std::max(taken.x - Margin - room.x, 0.0f);
        }
        return room;
    }

private:
    void Build(stage::Mesh&, float) const override {}

    // The note ends before the first of its children.
    stage::Ref<stage::Object> _counters;

    STAGE_DESCRIBE(PlaceForLine, (stage::Graphic), _counters)
};
STAGE_REGISTER(PlaceForLine);

namespace {

// They come one at a time.
struct ShownNote {
    explicit ShownNote(stage::Stage&) {}
    stage::Ref<stage::RectTransform> rect;
};

}  // namespace

// While a note lies on its rectangle, its CanvasGroup fades. Or, for what must stay in sight, `_moved` goes that
// `_way`.
class MakesWayForLine final : public stage::Component {
    void OnLateUpdate() override {
        // It is out of the way before the note can be read.
        constexpr float Haste = 2;
        const auto& note = stage::Get<ShownNote>().rect;
        // Below another screen, which has a place of its own, nothing comes out from under its bar.
        const auto* const place = GetObject().Find<PlaceForLine>();
        const bool isBelow = note && note->GetObject().IsActiveInHierarchy() &&
                             (!place || place == PlaceForLine::Uppermost()) &&
                             Touches(note->BoundsIn(*GetRect()), GetRect()->LocalRect());
        const float away = isBelow ? std::min(Haste * stage::GroupStateOf(note->GetObject()).alpha, 1.0f) : 0;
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

// Takes its child there, scaled to the height of the place and as wide as its words, if there is room.
class NoteLine final : public stage::Component {
    void OnEnable() override { stage::Get<ShownNote>().rect = GetRect(); }

    void OnLateUpdate() override {
        const PlaceForLine* const place = PlaceForLine::Uppermost();
        if (!place) return;
        const stage::Rect room = place->RoomOn(*GetObject().Parent()->GetRect());
        const float scale = room.height / GetRect()->Height();
        const float width =
            std::min(stage::PreferredSizeOf(*GetObject().Child(0), stage::Axis::Horizontal), room.width / scale);
        GetRect()->SetLocalScale({scale, scale, 1});
        GetRect()->SetWidth(width);
        // What stands still is not drawn again.
        constexpr float NoWay = 0.01f;
        const stage::Vector2 way = room.Min() - GetRect()->BoundsIn(*GetObject().Parent()->GetRect()).Min();
        if (way.Length() > NoWay) GetRect()->SetAnchoredPosition(GetRect()->AnchoredPosition() + way);
    }

    STAGE_DESCRIBE(NoteLine, (stage::Component))
};
STAGE_REGISTER(NoteLine);

}  // namespace Foundation
