/*
 * Slides a panel in from the right and narrows the main part to match: Open and Close set the
 * direction, and OnUpdate moves both parts a step that way in each frame.
 */
#include "game/friends/popup/side_panel.h"

#include <algorithm>

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/screen/canvas.h"

namespace Engine {

STAGE_REGISTER(SidePanel);

void SidePanel::OnWake() { _panel->GetObject().Hide(); }

void SidePanel::Open() {
    _isOpen = true;
    _panel->GetObject().Show();
}

bool SidePanel::HasRoomForBoth() const {
    return _panel->GetObject().Parent()->GetRect()->Width() >= _leastWidthForBoth;
}

void SidePanel::OnUpdate() {
    const float step = stage::Get<stage::Clock>().DeltaTime() / _seconds;
    _openness = std::clamp(_openness + (_isOpen ? step : -step), 0.f, 1.f);
    if (!_isOpen && _openness == 0) _panel->GetObject().Hide();
    const float whole = _panel->GetObject().Parent()->GetRect()->Width();
    const bool hasRoom = HasRoomForBoth();
    // With a whole width of 2400, a share of 0.45 and a gap of 24, the panel is 1080 wide. At half
    // openness, hidden is 0.25 * 1104 = 276, so the main part ends at -828.
    const float width = hasRoom ? whole * _share : whole;
    // Open fast at first, then more slowly.
    const float hidden = (1 - _openness) * (1 - _openness) * (width + _gap);
    _panel->SetOffsetMin({hidden - width, _panel->OffsetMin().y});
    _panel->SetOffsetMax({hidden, _panel->OffsetMax().y});
    _main->SetOffsetMax({hasRoom ? hidden - width - _gap : 0, _main->OffsetMax().y});
    // Hide the main part when it is covered: its shadows would be visible below the panel.
    if (auto* const group = _main->Find<stage::CanvasGroup>())
        group->SetAlpha(!hasRoom && _openness == 1 ? 0.0f : 1.0f);
}

}  // namespace Engine
