// The request for a guide, and how each guide looks.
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

// A cursor points at something, lets presses through and disappears by itself. A tooltip is a bubble that waits for the
// player. A currency tooltip is a bubble with a gift.
enum class TooltipType { TypeCursor, TypeTooltip, CurrencyTooltip };

struct TooltipQueueData {
    std::string TooltipId;
    TooltipType Type = TooltipType::TypeTooltip;
    bool UseArrow = false;
    // The guide with the highest priority is shown first. One with a negative priority is never shown.
    int Priority = 0;
    // The elements that the guide is about. It points at the first one. All of them stay bright when a bubble darkens
    // the screen.
    std::vector<stage::Ref<stage::RectTransform>> HighlightedElements;
    ResultCallback OnComplete;
    std::string OverrideAsset;
    std::string ParentName;
    bool DisplayOnPopup = true;
    // Whether the guide can be shown only in `GameState`.
    bool StateRestriction = false;
    StateId GameState = StateId::Lobby;
    // Whether the guide is shown even if the player has seen it before.
    bool GhostGuide = false;
    // The gift in a currency tooltip. The player gets it even if the guide is never shown.
    std::shared_ptr<PendingReward> Gift;
};

// How a guide looks. Its text has the key "guide." and its id.
struct TooltipData {
    std::string TooltipId;
    // The name of the guide's template. If empty, the guide has the usual look of its type.
    std::string Asset;
    // Seconds until the guide appears.
    float Delay = 0;
    // Whether only a press on the target closes the guide.
    bool RequireClickOnElement = false;
    // Whether the rest of the screen stays bright. It can't be pressed even then.
    bool TransparentBlocker = false;
    // The position of the text on phones and on larger screens, measured from the middle of the first highlighted
    // element. If (0, 0), the guide finds a place near the element by itself.
    stage::Vector2 TooltipMobilePosition;
    stage::Vector2 TooltipPosition;

    STAGE_DESCRIBE(TooltipData, (), TooltipId, Asset, Delay, RequireClickOnElement, TransparentBlocker,
        TooltipMobilePosition, TooltipPosition)
};

class TooltipFeatureConfig final : public BaseFeatureConfig {
public:
    // Seconds until a guide of the type `TypeCursor` disappears by itself.
    float CursorGuideTimeout = 7;
    int HighlightSortOrder = 999;

    // Returns null if the id is not listed.
    const TooltipData* Find(const std::string& tooltipId) const;

private:
    std::vector<TooltipData> _tooltipConfigurations;

    STAGE_DESCRIBE(
        TooltipFeatureConfig, (BaseFeatureConfig), CursorGuideTimeout, HighlightSortOrder, _tooltipConfigurations)
};

}  // namespace Engine
