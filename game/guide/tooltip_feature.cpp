#include "game/guide/tooltip_feature.h"

#include <algorithm>

#include "framework/core/ab_testing_service.h"
#include "framework/core/mono_service.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/guide/guide_controllers.h"
#include "game/guide/shade.h"
#include "game/inventory/pending_reward.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round/room_feature.h"
#include "game/session/preloader_feature.h"
#include "protocol/cmdDataPlayerGuidesSet.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/system/preferences.h"
#include "stage/widgets/button.h"
#include "stage/widgets/input.h"

namespace Engine {

STAGE_REGISTER(TooltipFeatureConfig);

namespace {

constexpr const char* SkippedKey = "SkipLobbyTutorialOnce";
// Seconds. Don't wait longer than this for a touch to end: the player's hand may be resting on the screen.
constexpr double LongestPress = 1;

bool IsVisible(const stage::Ref<stage::RectTransform>& element) {
    return element && element->GetObject().IsActiveInHierarchy();
}

bool CanBePressed(const stage::Ref<stage::RectTransform>& element) {
    const auto* const button = element->GetObject().Find<stage::Button>();
    return !button || button->IsInteractable();
}

}  // namespace

const TooltipData* TooltipFeatureConfig::Find(const std::string& tooltipId) const {
    const auto found = std::ranges::find(_tooltipConfigurations, tooltipId, &TooltipData::TooltipId);
    return found == _tooltipConfigurations.end() ? nullptr : &*found;
}

void TooltipFeatureModel::Begin(std::set<std::string> unseen) {
    _unseen = std::move(unseen);
    _seen.clear();
}

void TooltipFeatureModel::Update(std::set<std::string> unseen) { _unseen = std::move(unseen); }

TooltipFeature::TooltipFeature() = default;
TooltipFeature::~TooltipFeature() = default;

void TooltipFeature::Initialize() {
    _tooltipConfig = GetConfig<TooltipFeatureConfig>();
    Keep(GetSocketService()->Register<pellavo::PlayerStateChange>([this](const auto& push) {
        if (push.Failed()) return Debugger::Log("Failed to load tooltip data");
        // A push about something else contains no guides.
        if (!push.Data().has_guides()) return;
        const auto& guides = push.Data().guides().guides();
        _model.Update({guides.begin(), guides.end()});
    }));
    const auto popups = GetPopupService();
    Keep(popups->OnNoMorePopupsToShow.Subscribe([this] { OnCheckAndShowTooltips(); }));
    Keep(popups->OnPopupShown.Subscribe([this](PopupControllerBase&) { OnCheckAndShowTooltips(); }));
    Keep(GetFeature<PreLoaderFeature>()->OnFadedOut.Subscribe([this] { NextInQueue(); }));
    Keep(GetFeature<RoomFeature>()->OnLeavingRoom.Subscribe([this] { StopCursorGuide(); }));
    Keep(GetFeature<RoomFeature>()->OnRoomStateChanged.Subscribe([this](auto) {
        _queue.clear();
        EndCurrent();
    }));
    Keep(GetMonoService()->OnUpdate.Subscribe([this](double) { CheckHighlightedElements(); }));
}

void TooltipFeature::OnDispose() {
    _queue.clear();
    EndCurrent();
    stage::Get<Shade>().Lift();
}

void TooltipFeature::InitTutorial(ResultCallback onComplete) {
    const auto& guides = GetFeature<UserStateFeature>()->UserStateBefore().guides();
    _model.Begin({guides.begin(), guides.end()});
    onComplete({});
}

// Requests

void TooltipFeature::ShowTooltip(TooltipQueueData tooltip, bool condition) {
    if (!condition) return;
    const bool hasNoGift = tooltip.Type == TooltipType::CurrencyTooltip && !tooltip.Gift;
    // If the gift of a guide is missing, mark the guide as seen instead of showing it. Don't mark it if it is already
    // in the queue: that earlier request has the gift.
    if (hasNoGift && CheckShowTooltip(tooltip.TooltipId) && !IsTooltipInQueue(tooltip.TooltipId))
        SetTooltipSeen(tooltip.TooltipId);
    if (hasNoGift || (!tooltip.GhostGuide && !CheckShowTooltip(tooltip.TooltipId))) {
        if (tooltip.OnComplete) tooltip.OnComplete({});
        return NextInQueue();
    }
    const bool isFirst = std::ranges::none_of(_queue, [this](const auto& other) { return IsEligible(other); });
    _queue.push_back(std::move(tooltip));
    if (isFirst) NextInQueue();
}

void TooltipFeature::ShowCursorGuide(const std::string& guideId, stage::Ref<stage::RectTransform> target,
    const std::string& parentName, bool condition, bool isUrgent) {
    if (!condition || IsTooltipInQueue(guideId)) return;
    TooltipQueueData guide{.TooltipId = guideId,
        .Type = TooltipType::TypeCursor,
        .HighlightedElements = {std::move(target)},
        .ParentName = parentName};
    if (!isUrgent || !CheckShowTooltip(guideId)) return ShowTooltip(std::move(guide));
    StopCursorGuide({}, false);
    StartTooltipFlow(std::move(guide));
}

bool TooltipFeature::IsTooltipInQueue(const std::string& tooltipId) const {
    return (_currentTooltip && _currentTooltip->TooltipId() == tooltipId) ||
           std::ranges::count(_queue, tooltipId, &TooltipQueueData::TooltipId) > 0;
}

bool TooltipFeature::HasPendingGuides() const {
    return _currentTooltip || std::ranges::any_of(_queue, [this](const TooltipQueueData& waiting) {
        return waiting.GhostGuide || CheckShowTooltip(waiting.TooltipId);
    });
}

void TooltipFeature::StopCursorGuide(const std::string& parentName, bool playNext) {
    const auto current = _currentTooltip;
    if (!current || (!parentName.empty() && parentName != current->ParentName())) return;
    if (!playNext) _currentTooltip.reset();
    current->ManualDispose();
}

void TooltipFeature::ForcefullyStop() {
    _queue.clear();
    EndShown();
}

void TooltipFeature::ForcefullyStop(const std::vector<std::string>& tooltipIds) {
    std::erase_if(
        _queue, [&](const TooltipQueueData& waiting) { return std::ranges::count(tooltipIds, waiting.TooltipId) > 0; });
    EndShown();
}

// Ends the current guide, unless it is hidden behind a popup: closing that popup must not end it.
void TooltipFeature::EndShown() {
    if (_currentTooltip && !_currentTooltip->IsCovered()) EndCurrent();
}

void TooltipFeature::EndCurrent() {
    if (const auto current = _currentTooltip) current->Dispose();
}

// Seen guides

void TooltipFeature::MarkGuideCompleted(const std::string& guideId) {
    if (!CheckShowTooltip(guideId)) return;
    Debugger::Log("Tooltip is marked as completed " + guideId);
    SetTooltipSeen(guideId);
}

void TooltipFeature::SetTooltipSeen(const std::string& tooltipId) {
    _model.SetTooltipSeen(tooltipId);
    pellavo::PlayerGuidesSetRequest request;
    request.set_name(tooltipId);
    GetSocketService()->Emit<pellavo::PlayerGuidesSetResponse>(request, [](const Result<>& answer) {
        if (answer.Failed()) Debugger::LogError("[Feature][Tooltip] Setting tooltip seen on server failed");
    });
}

bool TooltipFeature::SkipLobbyTutorial() const {
    constexpr int FirstLevelWithLobby = 2;
    return GetService<ABTestingService>()->FlagEnabled("skip_lobby_tutorial") &&
           stage::Get<stage::Preferences>().GetInt(SkippedKey, 0) == 0 &&
           GetFeature<UserLevelFeature>()->Userlevel() < FirstLevelWithLobby;
}

void TooltipFeature::ResetLobbySkipTutorial() {
    auto& preferences = stage::Get<stage::Preferences>();
    preferences.SetInt(SkippedKey, 1);
    preferences.Save();
}

// The queue

void TooltipFeature::OnCheckAndShowTooltips() {
    const auto& state = GetService<ClientFSM>()->CurrentState();
    if (state && state->Is(StateId::Lobby)) _initialized = true;
    NextInQueue();
}

bool TooltipFeature::IsEligible(const TooltipQueueData& tooltip) const {
    const auto& state = GetService<ClientFSM>()->CurrentState();
    const bool isHere = state && state->Is(tooltip.GameState);
    return (!tooltip.StateRestriction || isHere) && (tooltip.DisplayOnPopup || !GetPopupService()->IsActiveAnyPopup());
}

void TooltipFeature::NextInQueue() {
    if (IsDisposed() || !_initialized || _currentTooltip || GetService<ClientFSM>()->IsInTransition()) return;
    // Wait until the loading screen is gone: it covers whatever a guide could point at.
    if (GetFeature<PreLoaderFeature>()->CoversGame()) return;
    // Drop guides that were requested twice and have been seen since. Also drop those whose gift the player already
    // has: they were requested before the client reconnected.
    std::erase_if(_queue, [this](const TooltipQueueData& waiting) {
        return (!waiting.GhostGuide && !CheckShowTooltip(waiting.TooltipId)) ||
               (waiting.Gift && waiting.Gift->IsDeposited());
    });
    auto best = _queue.end();
    for (auto waiting = _queue.begin(); waiting != _queue.end(); ++waiting)
        if (IsEligible(*waiting) && waiting->Priority > (best == _queue.end() ? -1 : best->Priority)) best = waiting;
    if (best == _queue.end()) return;
    TooltipQueueData tooltip = std::move(*best);
    _queue.erase(best);
    if (std::ranges::all_of(tooltip.HighlightedElements, IsVisible)) return StartTooltipFlow(std::move(tooltip));
    Debugger::Log("Failed to display " + tooltip.TooltipId + " due to missing highlight element");
    NextInQueue();
}

// Shows the next guide, but not in this frame: the last one may still be fading out, and the code that ended it may be
// about to request another. If the player is touching the screen, waits until they let go (for LongestPress at most),
// because a bubble that appears below the finger would receive the press.
void TooltipFeature::NextInQueueSoon() { NextInQueueAfterPress(stage::Get<stage::Clock>().RealTime() + LongestPress); }

void TooltipFeature::NextInQueueAfterPress(double latest) {
    const auto mono = GetMonoService();
    if (!mono) return;
    mono->WaitForUpdateFrames(1, WhileAlive([this, latest] {
        const bool isPressed = !stage::Get<stage::Input>().Touches().empty();
        if (isPressed && stage::Get<stage::Clock>().RealTime() < latest) return NextInQueueAfterPress(latest);
        NextInQueue();
        if (!_currentTooltip) stage::Get<Shade>().Lift();
    }));
}

void TooltipFeature::StartTooltipFlow(TooltipQueueData tooltip) {
    const TooltipData* const look = _tooltipConfig->Find(tooltip.TooltipId);
    if (!look) {
        Debugger::LogError("[Feature][Tooltip] Configuration not found", tooltip.TooltipId);
        if (tooltip.OnComplete) tooltip.OnComplete(Result<>::Failure("Tooltip configuration not found", 0));
        return NextInQueueSoon();
    }
    Debugger::Log("Starting to show guide " + tooltip.TooltipId);
    const auto guide = MakeGuide(tooltip.Type);
    GetControllerFactory()->Create(std::static_pointer_cast<ControllerBase>(guide));
    guide->OnFinished = [this](const GuideControllerBase& finished) { OnGuideFinished(finished); };
    guide->OnEnded = [this](const GuideControllerBase& ended) { OnGuideEnded(ended); };
    _currentTooltip = guide;
    // End the guide when the game leaves its current state.
    GetService<ClientFSM>()->CurrentState()->Container().Add(guide);
    if (tooltip.Type == TooltipType::TypeCursor) stage::Get<Shade>().Lift();
    guide->Begin(std::move(tooltip), *look, *_tooltipConfig);
}

void TooltipFeature::OnGuideFinished(const GuideControllerBase& guide) {
    const TooltipQueueData& tooltip = guide.Request();
    if (!tooltip.GhostGuide && tooltip.Type != TooltipType::TypeCursor) SetTooltipSeen(tooltip.TooltipId);
    Debugger::Log("Guide is finished " + tooltip.TooltipId);
    OnGuideEnded(guide);
    if (tooltip.OnComplete) tooltip.OnComplete({});
}

void TooltipFeature::OnGuideEnded(const GuideControllerBase& guide) {
    if (_currentTooltip.get() != &guide) return;
    _currentTooltip.reset();
    NextInQueueSoon();
}

// Ends the current guide if its target has disappeared, or if it asks for a press on a button that is disabled. The
// player may have pressed that button before the guide had loaded.
void TooltipFeature::CheckHighlightedElements() {
    if (!_currentTooltip) return;
    const auto& elements = _currentTooltip->Request().HighlightedElements;
    if (std::ranges::all_of(elements, IsVisible) && (!_currentTooltip->WantsPress() || CanBePressed(elements.front())))
        return;
    EndCurrent();
}

}  // namespace Engine
