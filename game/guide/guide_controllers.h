// One guide on the screen, from its request to its end. Whatever it holds back or lifts up is free again with that.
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

    // The player has done what it asked, or read it.
    std::function<void(const GuideControllerBase&)> OnFinished;
    // In any case, and after the above.
    std::function<void(const GuideControllerBase&)> OnEnded;

    void Begin(TooltipQueueData request, const TooltipData& look, const TooltipFeatureConfig& config);
    const TooltipQueueData& Request() const { return _request; }
    const std::string& TooltipId() const { return _request.TooltipId; }
    const std::string& ParentName() const { return _request.ParentName; }
    // Only a press at what it points at ends it.
    bool WantsPress() const { return _look.RequireClickOnElement && !_request.HighlightedElements.empty(); }

    // By a popup. It will be back after that.
    virtual bool IsCovered() const { return false; }

    // Somebody else wants it gone.
    virtual void ManualDispose() { Dispose(); }

protected:
    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;

    void Finish();
    // Its way out, when the player is done with it.
    virtual void Leave();
    virtual void LetGo();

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

// A pointer. It lets presses through, and is gone with the one at what it points at.
class GuideController final : public BaseViewController<GuideView, NoModel, NoModel, GuideControllerBase> {
public:
    bool IsCovered() const override { return _isCovered; }
    void ManualDispose() override { Finish(); }

private:
    void OnViewLoaded() override;
    void ShowUnlessCovered();

    bool _isCovered = false;
    TimerPtr _patience;
};

class BubbleControllerBase : public GuideControllerBase {
protected:
    BubbleControllerBase();
    ~BubbleControllerBase() override;

    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void LetGo() override;

private:
    std::unique_ptr<Highlight> _highlight;
};

class TooltipController final : public BaseViewController<BubbleView, NoModel, NoModel, BubbleControllerBase> {};

// What a new player starts with. The coins fly to their counters in sight.
class CurrencyTooltipController final
    : public BaseViewController<CurrencyTooltipView, NoModel, NoModel, BubbleControllerBase> {
    void OnViewLoaded() override;
    void Leave() override;
    void OnChildrenDisposed() override;
};

std::shared_ptr<GuideControllerBase> MakeGuide(TooltipType type);

}  // namespace Engine
