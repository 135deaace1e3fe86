// Tells players about what they see for the first time. So far there is nothing to tell.
#pragma once

#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/ui/view.h"
#include "game/shell/state_ids.h"

namespace Engine {

enum class TooltipType { TypeCursor, TypeTooltip, CurrencyTooltip };

// One that waits for its turn.
struct TooltipQueueData {
    std::string TooltipId;
    TooltipType Type = TooltipType::TypeTooltip;
    bool UseArrow = false;
    // The highest comes first; a negative one never does.
    int Priority = 0;
    // What it points at. These stay bright while everything else darkens.
    std::vector<stage::Ref<stage::RectTransform>> HighlightedElements;
    ResultCallback OnComplete;
    std::string OverrideAsset;
    std::string ParentName;
    bool DisplayOnPopup = true;
    // Only in this state.
    bool StateRestriction = false;
    StateId GameState = StateId::Lobby;
    // Shown however often the player has seen it.
    bool GhostGuide = false;
};

class TooltipFeature final : public BaseFeature {
public:
    void InitTutorial(ResultCallback onComplete) { onComplete({}); }

    // Nothing, and nobody is called back, unless the condition holds. What was seen before is complete at once.
    void ShowTooltip(const TooltipQueueData& tooltip, bool condition = true) {
        if (condition && tooltip.OnComplete) tooltip.OnComplete({});
    }
    // A hand that points at something to press, for a parent who can take it away again.
    void ShowCursorGuide(const std::string& /*guideId*/, stage::Ref<stage::RectTransform> /*target*/,
                         const std::string& /*parentName*/ = {}, bool /*condition*/ = true) {}
    // Whoever's it is, unless a parent is named.
    void StopCursorGuide(const std::string& /*parentName*/ = {}, bool /*playNext*/ = true) {}
    // The player has done it by himself.
    void MarkGuideCompleted(const std::string& /*guideId*/) {}
    // Still to be shown.
    bool CheckShowTooltip(const std::string&) const { return false; }
    // A new player is taken into a round without seeing the lobby.
    bool SkipLobbyTutorial() const { return false; }
};

}  // namespace Engine
