// What somebody wants to tell the player, and how it is told.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_config.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/session/state_ids.h"
#include "stage/core/geometry.h"
#include "stage/scene/transform.h"

namespace Engine {

class PendingReward;

// A pointer lets presses through and goes by itself; a bubble waits for the player. The third one brings a gift.
enum class TooltipType { TypeCursor, TypeTooltip, CurrencyTooltip };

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
    // Of a currency tooltip. It is the player's, whatever becomes of the request.
    std::shared_ptr<PendingReward> Gift;
};

// How one of them looks. Its words stand among the texts, as "guide." and its id.
struct TooltipData {
    std::string TooltipId;
    // A template of its own. Without it, the usual one of its kind is shown.
    std::string Asset;
    // Seconds before it comes.
    float Delay = 0;
    // Pressing what it points at closes it, and nothing else does.
    bool RequireClickOnElement = false;
    // The rest of the screen stays bright, though it can't be pressed.
    bool TransparentBlocker = false;
    // From the middle of the first element, on phones and on larger screens. Without one it finds room by itself.
    stage::Vector2 TooltipMobilePosition;
    stage::Vector2 TooltipPosition;

    STAGE_DESCRIBE(TooltipData, (), TooltipId, Asset, Delay, RequireClickOnElement, TransparentBlocker,
        TooltipMobilePosition, TooltipPosition)
};

class TooltipFeatureConfig final : public BaseFeatureConfig {
public:
    // Seconds until a pointer goes by itself.
    float CursorGuideTimeout = 7;
    int HighlightSortOrder = 999;

    // Nothing for an id that is not listed.
    const TooltipData* Find(const std::string& tooltipId) const;

private:
    std::vector<TooltipData> _tooltipConfigurations;

    STAGE_DESCRIBE(
        TooltipFeatureConfig, (BaseFeatureConfig), CursorGuideTimeout, HighlightSortOrder, _tooltipConfigurations)
};

}  // namespace Engine
