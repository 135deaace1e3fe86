// Places notes (toasts) on the screen. A note appears where the topmost screen has room for it: usually in the upper
// left corner, over the counters and the edge of a popup (ui/PlaceForNotes). A screen that needs this corner for
// something else sets another place for notes:
//
//     { "name": "ForNotes", "rect": …, "PlaceForNote": {} }
//
// Add "HidesBelowNote": {} to an object that would stick out from behind the note.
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

// The area for notes on a screen: as high as a note, and as wide as the widest one may be. It is a graphic, although it
// draws nothing: its place in the draw list shows which area belongs to the topmost screen.
class PlaceForNote final : public stage::Graphic {
public:
    static const PlaceForNote* Topmost() {
        for (const auto& item : stage::Get<stage::DrawList>().Items() | std::views::reverse)
            if (const auto* const place = dynamic_cast<const PlaceForNote*>(item.graphic); place && item.alpha > 0)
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

    // The parent of the counters that may be in the way. A note becomes narrower, so that it doesn't cover any of them.
    stage::Ref<stage::Object> _counters;

    STAGE_DESCRIBE(PlaceForNote, (stage::Graphic), _counters)
};
STAGE_REGISTER(PlaceForNote);

namespace {

// The note on the screen. There is only one at a time.
struct ShownNote {
    explicit ShownNote(stage::Stage&) {}
    stage::Ref<stage::RectTransform> rect;
};

}  // namespace

// Hides its object while a note covers it, by fading the object's CanvasGroup. If the object has to stay visible, moves
// `_moved` by `_moveBy` instead.
class HidesBelowNote final : public stage::Component {
    void OnLateUpdate() override {
        // The object disappears twice as fast as the note appears, so that it is gone before the note can be read.
        constexpr float FadeSpeed = 2;
        const auto& note = stage::Get<ShownNote>().rect;
        // Don't hide or move an object with its own PlaceForNote while another screen is in front: the object could
        // move out from behind that screen, and become visible.
        const auto* const place = GetObject().FindInChildren<PlaceForNote>();
        const bool isBelow = note && note->GetObject().IsActiveInHierarchy() &&
                             (!place || place == PlaceForNote::Topmost()) &&
                             Touches(note->BoundsIn(*GetRect()), GetRect()->LocalRect());
        const float away = isBelow ? std::min(FadeSpeed * stage::GroupStateOf(note->GetObject()).alpha, 1.0f) : 0;
        if (std::exchange(_away, away) == away) return;
        if (_moved) return _moved->SetAnchoredPosition(_moveBy * away);
        auto* const group = GetObject().Find<stage::CanvasGroup>();
        if (!group) return;
        group->SetAlpha(1 - away);
        if (_disablesWhileHidden) group->SetCatchesPointer(away < 1);
    }

    // The object to move. It has to fill its parent, so that its usual position is 0.
    stage::Ref<stage::RectTransform> _moved;
    stage::Vector2 _moveBy;
    // Whether this object sells something. It is then disabled while it is hidden: presses go through notes, and
    // players must not buy what they can't see.
    bool _disablesWhileHidden = false;
    float _away = 0;

    STAGE_DESCRIBE(HidesBelowNote, (stage::Component), _moved, _moveBy, _disablesWhileHidden)
};
STAGE_REGISTER(HidesBelowNote);

// Moves the note to the place for notes on the topmost screen. Scales the note to the height of the place, and makes it
// as wide as its text, if there is room.
class NotePlacer final : public stage::Component {
    void OnEnable() override { stage::Get<ShownNote>().rect = GetRect(); }

    void OnLateUpdate() override {
        const PlaceForNote* const place = PlaceForNote::Topmost();
        if (!place) return;
        const stage::Rect room = place->RoomOn(*GetObject().Parent()->GetRect());
        const float scale = room.height / GetRect()->Height();
        const float width =
            std::min(stage::PreferredSizeOf(*GetObject().Child(0), stage::Axis::Horizontal), room.width / scale);
        GetRect()->SetLocalScale({scale, scale, 1});
        GetRect()->SetWidth(width);
        // Don't move a note that is already in its place: it would have to be drawn again.
        constexpr float NoWay = 0.01f;
        const stage::Vector2 way = room.Min() - GetRect()->BoundsIn(*GetObject().Parent()->GetRect()).Min();
        if (way.Length() > NoWay) GetRect()->SetAnchoredPosition(GetRect()->AnchoredPosition() + way);
    }

    STAGE_DESCRIBE(NotePlacer, (stage::Component))
};
STAGE_REGISTER(NotePlacer);

}  // namespace Foundation
