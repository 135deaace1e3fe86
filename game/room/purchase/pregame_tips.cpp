/*
 * Shows the tips for the current room in an endless cycle. OnViewLoaded collects and sorts them
 * once, and ShowNextTip then shows one and starts the timer for the next.
 */
#include "game/room/purchase/pregame_tips.h"

#include <algorithm>

#include <boost/algorithm/string/replace.hpp>

#include "content/gcMain.pb.h"
#include "game/catalogue/game_content_feature.h"
#include "game/room/purchase/pregame_tips_view.h"
#include "game/round/room_feature.h"

namespace Engine {

STAGE_REGISTER(PregameTipView);

std::vector<const pellavo::Note*> PregameTipController::TipsOfThisRoom() const {
    const int roomId = GetFeature<RoomFeature>()->Data()->RoomId;
    std::vector<const pellavo::Note*> notes;
    // Room 0 stands for every room. In room 7, tips for 0 and 7 are kept and those for 5 are left
    // out. The pointers lead into the game content, which must outlive them.
    for (const pellavo::Note& note : GetFeature<GameContentFeature>()->GameContent().c_note())
        if (note.for_room_id() == 0 || note.for_room_id() == roomId) notes.push_back(&note);
    // A stable sort keeps tips with equal order numbers in the order of the content.
    std::ranges::stable_sort(notes, {}, [](const auto* note) { return note->display_order_id(); });
    return notes;
}

void PregameTipController::OnViewLoaded() {
    _notes = TipsOfThisRoom();
    View()->GetObject().SetActive(!_notes.empty());
    // ShowNextTip needs at least one tip: it reads an entry and divides by the number of tips.
    if (!_notes.empty()) ShowNextTip();
}

void PregameTipController::ShowNextTip() {
    const pellavo::Note& note = *_notes[_noteIndex];
    // With three tips the index runs 0, 1, 2, 0. A single tip is shown again each time.
    _noteIndex = (_noteIndex + 1) % _notes.size();
    // The content writes a line break as a backslash and an n, which are replaced by a real one.
    View()->ShowTip("Tip " + std::to_string(note.id()), boost::replace_all_copy(note.note_text(), "\\n", "\n"));
    GetTimerService()->StartTimer(View()->ChangeTimeDelay, WhileAlive([this] { ShowNextTip(); }), TimeMode::RealTime);
}

}  // namespace Engine
