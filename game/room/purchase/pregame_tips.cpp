#include "game/room/purchase/pregame_tips.h"

#include <algorithm>

#include <boost/algorithm/string/replace.hpp>

#include "content/gcMain.pb.h"
#include "game/catalogue/game_content_feature.h"
#include "game/room/purchase/pregame_tips_view.h"
#include "game/round/room_feature.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Engine {

STAGE_REGISTER(PregameTipView);

namespace {

constexpr const char* NextTipKey = "NextTip";

}  // namespace

std::vector<const pellavo::Note*> PregameTipController::TipsOfThisRoom() const {
    const int roomId = GetFeature<RoomFeature>()->Data()->RoomId;
    std::vector<const pellavo::Note*> notes;
    for (const pellavo::Note& note : GetFeature<GameContentFeature>()->GameContent().c_note())
        if (note.for_room_id() == 0 || note.for_room_id() == roomId) notes.push_back(&note);
    std::ranges::stable_sort(notes, {}, [](const auto* note) { return note->display_order_id(); });
    return notes;
}

void PregameTipController::OnViewLoaded() {
    _notes = TipsOfThisRoom();
    View()->GetObject().SetActive(!_notes.empty());
    if (!_notes.empty()) ShowNextTip();
}

void PregameTipController::ShowNextTip() {
    // He waits for less time than a tip takes. So the next one is told before the next round.
    auto& preferences = stage::Get<stage::Preferences>();
    const auto next = static_cast<std::size_t>(preferences.GetInt(NextTipKey));
    preferences.SetInt(NextTipKey, static_cast<int>((next + 1) % _notes.size()));
    const pellavo::Note& note = *_notes[next % _notes.size()];
    View()->ShowTip("Tip " + std::to_string(note.id()), boost::replace_all_copy(note.note_text(), "\\n", "\n"));
    GetTimerService()->StartTimer(View()->ChangeTimeDelay, WhileAlive([this] { ShowNextTip(); }), TimeMode::RealTime);
}

}  // namespace Engine
