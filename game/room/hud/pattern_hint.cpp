/*
 * Steps through the pattern list of the room's config on a real-time timer. OnViewLoaded fills one
 * of two lists, which decides between dots and images, and calls ShowNext. ShowNext shows one
 * entry and starts the timer for its own next call, so the cycle keeps itself going. If both lists
 * are empty, it never starts.
 */
#include "game/room/hud/pattern_hint.h"

#include "framework/logs/debugger.h"
#include "framework/ui/shown.h"
#include "game/room/hud/pattern_hint_view.h"
#include "game/room/room_screen_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"

namespace Engine {

STAGE_REGISTER(PatternHintView);

void PatternHintView::EnableDots(bool enabled) {
    SetShown(_dotsParent, enabled);
    SetShown(_imageParent, !enabled);
}

void PatternHintView::SetDotsPattern(const std::vector<bool>& pattern) {
    if (pattern.size() > _dots.size())
        Debugger::LogError("[View][PatternHint] MisMatching length of the pattern!",
            std::to_string(_dots.size()) + " dots, " + std::to_string(pattern.size()) + " squares");
    // Dots beyond the end of the pattern are turned off, so nothing stays lit from the pattern
    // before. With 25 dots and 24 squares, dot 24 is off.
    for (std::size_t i = 0; i < _dots.size(); ++i) _dots[i]->SetEnabled(i < pattern.size() && pattern[i]);
}

void PatternHintView::SetIconPattern(const std::shared_ptr<const stage::Sprite>& icon) {
    if (_iconImage) _iconImage->SetSprite(icon);
}

void PatternHintView::SetAsInfoButton() {
    if (_infoButtonImage) _infoButtonImage->Show();
    if (_infoButton) _infoButton->SetInteractable(true);
}

void PatternHintController::OnViewLoaded() {
    const auto screen = GetFeature<RoomScreenFeature>();
    if (screen->CheckIfRoomHasInfoPopup()) {
        View()->SetAsInfoButton();
        if (const auto& info = View()->InfoButton())
            Keep(info->OnClick.Subscribe([screen] { screen->ShowRoomInfoPopup(); }));
    }
    const auto& config = GetFeature<RoomFeature>()->Data()->RoomIdConfig->PatternConfig;
    if (const auto* classic = dynamic_cast<const PatternClassicConfig*>(config.get()))
        _availablePatterns = classic->GetPatterns();
    if (const auto* pictures = dynamic_cast<const PatternRandomConfig*>(config.get()))
        _availableIcons = pictures->Sprites;
    View()->EnableDots(!_availablePatterns.empty());
    if (_availablePatterns.empty() && _availableIcons.empty()) return;
    ShowNext();
    View()->SetRefreshRate(config->UpdateRate);
}

void PatternHintController::ShowNext() {
    const std::size_t count = std::max(_availablePatterns.size(), _availableIcons.size());
    if (_availablePatterns.empty()) View()->SetIconPattern(_availableIcons[_currentPatternIndex]);
    else View()->SetDotsPattern(_availablePatterns[_currentPatternIndex]);
    // One list is empty, so `count` is the size of the other, and three patterns give the indices
    // 0, 1, 2, 0. `count` can't be 0 here, because OnViewLoaded returns before the first call if
    // there is nothing to show.
    _currentPatternIndex = (_currentPatternIndex + 1) % count;
    GetTimerService()->StartTimer(View()->TimeStep(), WhileAlive([this] { ShowNext(); }), TimeMode::RealTime);
}

}  // namespace Engine
