// Guides explain what players see for the first time. Only one is shown at a time. A bubble is shown until the player
// has read it once, a pointer until MarkGuideCompleted is called.
//
//     GetFeature<TooltipFeature>()->ShowTooltip({.TooltipId = "newlobby_tutorial4", .HighlightedElements = {…}});
//
// A new guide needs a call like this, an entry in TooltipFeatureConfig.json, a text with the key "guide." and its id,
// and a line in practice/features/guides.cpp with the level from which it is shown.
//
// A bubble blocks popups and presses until it ends. If a request is dropped, its callback never runs.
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

// The guides that the player hasn't seen yet, as a list from the server. A guide that the player has seen since the
// client connected stays seen, even if a later list still contains it.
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

    // Requests a guide. Does nothing and doesn't call back if `condition` is false. Calls back immediately if the
    // player has seen the guide before, unless its GhostGuide is set: then the guide is shown again.
    void ShowTooltip(TooltipQueueData tooltip, bool condition = true);
    // Requests a pointer that shows the player what to press. StopCursorGuide can remove it by its `parentName`. An
    // urgent one immediately replaces the current guide.
    void ShowCursorGuide(const std::string& guideId, stage::Ref<stage::RectTransform> target,
        const std::string& parentName = {}, bool condition = true, bool isUrgent = false);
    // Ends the current guide. If `parentName` is given, only ends a guide that was requested with this name. A bubble
    // that ends this way doesn't count as seen.
    void StopCursorGuide(const std::string& parentName = {}, bool playNext = true);
    // Both functions end the current guide, whatever its id, unless a popup hides it. The first one also drops all
    // waiting requests, the second one only those with these ids. The callbacks of dropped requests don't run.
    void ForcefullyStop();
    void ForcefullyStop(const std::vector<std::string>& tooltipIds);

    // Marks a guide as seen, because the player has already done what it would explain.
    void MarkGuideCompleted(const std::string& guideId);
    void SetTooltipSeen(const std::string& tooltipId);
    // Whether the server has listed this guide for the player, and the player hasn't seen it since.
    bool CheckShowTooltip(const std::string& tooltipId) const { return _model.ShouldShowTooltip(tooltipId); }
    bool IsTooltipPlaying() const { return _currentTooltip != nullptr; }
    // Whether a guide is being shown, or waiting for its turn.
    bool HasPendingGuides() const;

    // Whether to take a new player into a round before they see the lobby. False once ResetLobbySkipTutorial has been
    // called.
    bool SkipLobbyTutorial() const;
    void ResetLobbySkipTutorial();
    // Allows guides, although the player hasn't seen the lobby yet.
    void Init() { _initialized = true; }

private:
    void Initialize() override;
    void OnDispose() override;

    void OnCheckAndShowTooltips();
    bool IsEligible(const TooltipQueueData& tooltip) const;
    bool IsTooltipInQueue(const std::string& tooltipId) const;
    // Shows the waiting guide with the highest priority, if it can be shown now and there is no other on the screen.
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
    // Whether guides are allowed. In the lobby, they wait until PopupService has shown the first popup, or has reported
    // that there is none. Init can allow them earlier.
    bool _initialized = false;
};

}  // namespace Engine
