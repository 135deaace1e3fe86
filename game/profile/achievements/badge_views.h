// The views of badges: the badge itself, the tooltip that explains it, and the note and the animation for a badge that
// has reached a new tier.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/toaster_service.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/progress_view.h"
#include "stage/motion/tween.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/pointer.h"

namespace pellavo {
class SharedBadge;
}

namespace Engine {

struct GameContentBadge;

// Shows what a badge is for, and the progress to its next tier. Disappears at the next press, wherever that is.
class BadgeTooltipView final : public BaseView<> {
public:
    enum BadgeTooltipState { InProgress, Complete };

    void Init(const std::string& description, const pellavo::SharedBadge& badge);
    // Shows the tooltip, or hides it if it is already visible.
    void ShowTooltip();
    void HideTooltip();

private:
    void OnUpdate() override;

    stage::Ref<ImageProgressView> _progress;
    stage::Ref<stage::Text> _description, _nextTierText;
    bool _isShowing = false, _isOpening = false;

    STAGE_DESCRIBE(BadgeTooltipView, (BaseView<>), _progress, _description, _nextTierText)
};

class BadgeView final : public BaseView<>, public stage::PointerDownHandler, public stage::PointerHoverHandler {
public:
    enum BadgeViewState { NotAvailable, Available };

    // Tier 0 means that the badge hasn't been earned yet.
    void Init(int tier);
    void InitTooltip(const GameContentBadge& known, const pellavo::SharedBadge& badge);
    void AnimateGain(int newTier);

    const stage::Ref<stage::Image>& BadgeIcon() const { return _badgeIcon; }

    void OnPointerDown(const stage::PointerEvent&) override;
    void OnPointerEnter(const stage::PointerEvent&) override;
    void OnPointerExit(const stage::PointerEvent&) override {}

private:
    // Grows for a moment, then returns to normal size.
    void Grow(float by, float seconds);

    stage::Ref<stage::Object> _tier;
    stage::Ref<stage::Text> _tierText;
    // The tooltip that explains the badge. Null in the note that announces a new tier.
    stage::Ref<BadgeTooltipView> _badgeTooltip;
    stage::Ref<stage::Image> _badgeIcon;
    stage::Tween _growing;

    STAGE_DESCRIBE(BadgeView, (BaseView<>), _tier, _tierText, _badgeTooltip, _badgeIcon)
};

class BadgeToasterView final : public BaseToasterView {
public:
    void SetBadge(const std::string& assetName, int tier);

private:
    stage::Ref<stage::Object> _badgeContainer;

    STAGE_DESCRIBE(BadgeToasterView, (BaseToasterView), _badgeContainer)
};

struct BadgeAnimationContext {
    stage::Ref<BadgeView> View;
    // The badge's new tier.
    int Tier = 0;
};

class BadgeAnimationView;

// Shows the badges that have reached a new tier, one after the other, and lets each fly to its place.
class BadgeAnimationController final : public BaseViewController<BadgeAnimationView> {
public:
    // Shows the badges on top of `place`. The controller ends after the last one.
    void Init(std::vector<BadgeAnimationContext> badges, stage::Object& place);

private:
    std::string DefaultAssetName() const override { return "BadgeLevelUpAnimation"; }
    void OnViewLoaded() override;

    std::vector<BadgeAnimationContext> _badges;
    stage::Ref<stage::Object> _place;
};

}  // namespace Engine
