// Shows one guide: a pointer or a bubble. A pointer is an arrow that shows where to press. A bubble holds back popups,
// and highlights the elements that it is about.
#pragma once

#include <functional>
#include <memory>

#include "framework/core/timer_service.h"
#include "framework/ui/view_controller.h"
#include "game/guide/tooltip_request.h"

namespace Engine {

class BubbleView;
class CurrencyTooltipView;
class GuideView;
class Highlight;

class GuideControllerBase : public ViewControllerBase {
public:
    ~GuideControllerBase() override;

    // Called when the player has read the guide or done what it asks for. A pointer also counts as finished when its
    // time is up, or when StopCursorGuide ends it.
    std::function<void(const GuideControllerBase&)> OnFinished;
    // Called when the guide is gone, however it ended, and after OnFinished.
    std::function<void(const GuideControllerBase&)> OnEnded;

    void Begin(TooltipQueueData request, const TooltipData& look, const TooltipFeatureConfig& config);
    const TooltipQueueData& Request() const { return _request; }
    const std::string& TooltipId() const { return _request.TooltipId; }
    const std::string& ParentName() const { return _request.ParentName; }
    // Whether only a press on its target ends the guide.
    bool WantsPress() const { return _look.RequireClickOnElement && !_request.HighlightedElements.empty(); }

    // Whether the guide is hidden because a popup covers its target. It appears again when the popup closes.
    virtual bool IsCovered() const { return false; }

    // Ends the guide because the code that requested it no longer needs it.
    virtual void ManualDispose() { Dispose(); }

protected:
    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;

    void Finish();
    // Fades the guide out after the player has finished it.
    virtual void Leave();
    virtual void StopPointing();

    GuideView& Shown() const;
    bool IsFinished() const { return _isFinished; }

    TooltipQueueData _request;
    TooltipData _look;
    double _timeout = 0;
    int _highlightSortOrder = 0;

private:
    void Load(ResultCallback operationComplete);

    bool _isFinished = false;
};

// An arrow that shows where to press. It lets presses through, and ends when its target is pressed.
class GuideController final : public BaseViewController<GuideView, NoModel, NoModel, GuideControllerBase> {
public:
    bool IsCovered() const override { return _isCovered; }
    void ManualDispose() override { Finish(); }

private:
    void OnViewLoaded() override;
    void ShowUnlessCovered();

    bool _isCovered = false;
    TimerPtr _timeoutTimer;
};

class BubbleControllerBase : public GuideControllerBase {
protected:
    BubbleControllerBase();
    ~BubbleControllerBase() override;

    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void StopPointing() override;

private:
    std::unique_ptr<Highlight> _highlight;
};

class TooltipController final : public BaseViewController<BubbleView, NoModel, NoModel, BubbleControllerBase> {};

// Gives new players their first coins, credits and power-ups, which fly to their counters.
class CurrencyTooltipController final
    : public BaseViewController<CurrencyTooltipView, NoModel, NoModel, BubbleControllerBase> {
    void OnViewLoaded() override;
    void Leave() override;
    void OnChildrenDisposed() override;
};

std::shared_ptr<GuideControllerBase> MakeGuide(TooltipType type);

}  // namespace Engine
