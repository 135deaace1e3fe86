// Tells players about what they see for the first time: one thing at a time, and each only until it was seen.
//
//     GetFeature<TooltipFeature>()->ShowTooltip({.TooltipId = "newlobby_tutorial4", .HighlightedElements = {…}});
//
// A new guide is a request from whoever owns the element, an entry in TooltipFeatureConfig.json, a text called "guide."
// and its id, and a line in practice/features/guides.cpp, which says from which level on it is due. A bubble holds back
// popups and presses while it shows, and lets go however it ends. Requests that are dropped call nobody back.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "game/guide/tooltip_request.h"

namespace Engine {

class GuideControllerBase;

// What is still to be shown, as the server says. What was seen meanwhile stays seen until the next connection.
class TooltipFeatureModel final {
public:
    void Begin(std::set<std::string> unseen);
    void Update(std::set<std::string> unseen);
    void SetTooltipSeen(const std::string& tooltipId) { _seen.insert(tooltipId); }
    bool ShouldShowTooltip(const std::string& tooltipId) const {
        return _unseen.contains(tooltipId) && !_seen.contains(tooltipId);
    }

private:
    std::set<std::string> _unseen, _seen;
};

class TooltipFeature final : public BaseFeature {
public:
    TooltipFeature();
    ~TooltipFeature() override;

    void InitTutorial(ResultCallback onComplete);

    // Nothing, and nobody is called back, unless the condition holds. What was seen before is complete at once.
    void ShowTooltip(TooltipQueueData tooltip, bool condition = true);
    // A hand that points at something to press, for a parent who can take it away again. An urgent one comes at once,
    // in place of what is shown.
    void ShowCursorGuide(const std::string& guideId, stage::Ref<stage::RectTransform> target,
        const std::string& parentName = {}, bool condition = true, bool isUrgent = false);
    // Whoever's it is, unless a parent is named. A bubble that nobody has read stays unread.
    void StopCursorGuide(const std::string& parentName = {}, bool playNext = true);
    // Ends what is shown and drops what waits; none of them is called back. With ids, only those are dropped.
    void ForcefullyStop();
    void ForcefullyStop(const std::vector<std::string>& tooltipIds);

    // The player has done it by himself.
    void MarkGuideCompleted(const std::string& guideId);
    void SetTooltipSeen(const std::string& tooltipId);
    // Still to be shown.
    bool CheckShowTooltip(const std::string& tooltipId) const { return _model.ShouldShowTooltip(tooltipId); }
    bool IsTooltipPlaying() const { return _currentTooltip != nullptr; }
    // Now, or as soon as nothing else is in the way.
    bool HasMoreToTell() const;

    // A new player is taken into a round without seeing the lobby: once.
    bool SkipLobbyTutorial() const;
    void ResetLobbySkipTutorial();
    // Guides may come, though nobody has seen the lobby.
    void Init() { _initialized = true; }

private:
    void Initialize() override;
    void OnDispose() override;

    void OnCheckAndShowTooltips();
    bool IsEligible(const TooltipQueueData& tooltip) const;
    bool IsTooltipInQueue(const std::string& tooltipId) const;
    // The best of those that may come now, if nothing else is shown.
    void NextInQueue();
    void NextInQueueSoon();
    void NextInQueueAfterPress(double latest);
    void StartTooltipFlow(TooltipQueueData tooltip);
    void OnGuideFinished(const GuideControllerBase& guide);
    void OnGuideEnded(const GuideControllerBase& guide);
    void CheckHighlightedElements();
    void EndShown();
    void EndCurrent();

    TooltipFeatureModel _model;
    std::shared_ptr<const TooltipFeatureConfig> _tooltipConfig;
    std::vector<TooltipQueueData> _queue;
    std::shared_ptr<GuideControllerBase> _currentTooltip;
    // The lobby has been seen, with no popup on its way.
    bool _initialized = false;
};

}  // namespace Engine
