// The implementation of IPopupService.
//
// Each popup is in one of three stacks: it waits for its turn, or for an application state that allows it, or it is on
// the screen. The popup knows its own state and intention. This service sets the intention and follows the state.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "framework/core/analytics_service.h"
#include "framework/core/base_service.h"
#include "framework/ui/popups/popup_requests.h"
#include "framework/ui/popups/popup_service.h"

namespace Foundation {

class ClientFSM;
class LoadingScreenController;

class PopupServiceConfig final : public BaseCommonServiceConfig {
public:
    std::string DefaultSortingLayerName = "Popups";
    // The sorting order of the first popup is the sum of these two numbers. Each further popup is DeltaSortingOffset
    // above the previous one.
    int BaseSortingOffset = 1000;
    int DeltaSortingOffset = 5;
    // A popup is closed if it takes longer than this to load, because the loading screen covers everything in the
    // meantime.
    int LoadTimeoutSeconds = 30;
    // The application states in which an analytics event reports that the last popup has closed.
    std::vector<int> StateIdAllowToEmitStatePopupCompleted;
    bool EmitStatePopupsCompletedOncePerSession = false;

    STAGE_DESCRIBE(PopupServiceConfig, (BaseCommonServiceConfig), DefaultSortingLayerName, BaseSortingOffset,
        DeltaSortingOffset, LoadTimeoutSeconds, StateIdAllowToEmitStatePopupCompleted,
        EmitStatePopupsCompletedOncePerSession)
};

class PopupService final : public BaseService<PopupServiceConfig>, public IPopupService {
public:
    PopupService();
    ~PopupService() override;

    void Show(std::shared_ptr<PopupControllerBase> controller, PopupDisplayMode mode, ResultCallback onComplete,
        std::optional<PopupOptions> customOptions) override;
    void CloseAllPopups(PopupCloseCommand closeCommand, ResultCallback onComplete) override;
    void Close(int id, PopupCloseCommand closeCommand = PopupCloseCommand::Close, bool closeBeforeShowLegal = false,
        ResultCallback onComplete = {}) override;
    void CloseCurrent(PopupCloseCommand closeCommand, ResultCallback onComplete) override;

    bool IsActiveAnyPopup() const override;
    bool IsLoadingAnyPopup() const override;
    int GetTopActivePopupId() const override;
    PopupOptionsLibrary& OptionsLibrary() override { return _optionsLibrary; }
    bool IsLogicallyBlocked() const override { return _isLogicallyBlocked || _blocks.HasSubscribers(); }
    void ChangeBlockState(bool isLogicallyBlocked) override;
    stage::Subscription Block() override;
    stage::Subscription MarkBusy() override;
    void InitializeLoadingScreen() override;
    int GiveNextPopupId() override { return ++_currentPopupId; }

    // Whether any popup is waiting until the player is no longer busy.
    bool IsAnyWaitingWhileBusy() const;

private:
    friend class PopupControllerBase;

    void Initialize() override;
    void OnDispose() override;
    void CloseForGood();

    // Popups call these functions.
    bool IsActivePeek(const PopupControllerBase& controller) const;
    void OnOwnerEnded(PopupControllerBase& controller);
    void EmitAnalytics(
        PopupControllerBase& controller, EventName name, EventCategory category, AnalyticsFields properties = {});

    // Shows the next popup if the application state lets popups open by themselves.
    void OnUnblocked();
    void TryShowAvailablePopups();
    // Loads the popup's template while the popup waits to be shown.
    void Prepare(const ShowRequestPtr& request);
    // Returns the reason why popups have to wait. It is written to the log.
    std::string BlockingReason() const;
    bool FetchCandidate();
    bool PrepareCandidate();
    void TakeCandidate();
    // Returns the sorting order for the next popup: above all others on the screen.
    int NextSortingOrder();
    void Load(const ShowRequestPtr& request, int sortingOrder);
    void LoadView(const std::shared_ptr<PopupControllerBase>& popup, int sortingOrder, ResultCallback onComplete);
    void OnLoaded(const ShowRequestPtr& request, const Result<>& result);

    void BeginCloseOrMoveToOtherState(
        const ShowRequestPtr& request, PopupCloseCommand command, bool closeBeforeShowLegal, ResultCallback onComplete);
    bool CanSkipClose(const ShowRequest& request, PopupCloseCommand command) const;
    void CheckReadyToClose(PopupControllerBase& controller, bool closeBeforeShowLegal);
    void ExecuteClose(const ShowRequestPtr& request, bool isNormalClose, bool closeBeforeShowLegal);
    void ForceClose(const std::shared_ptr<PopupControllerBase>& controller, const ShowRequestPtr& request,
        bool isNormalClose, bool closeBeforeShowLegal);
    void CheckCloseAll();
    bool IsCloseAllCompleted() const;

    void OnPopupStateChanged(PopupControllerBase& controller);
    void CheckAfterPopupStateChanged();
    void ShowAvailableOrReportNoMore();
    void OnStateChanged();
    bool IsAllowedNow(const PopupOptions& options) const;
    // Adds the popups that may be shown now to the queue.
    void FetchAllowed();
    // Takes popups with `.WaitsWhileBusy` out of the queue when the player becomes busy, and puts them back when the
    // player is no longer busy.
    void FollowBusyState();
    ShowRequestPtr Find(int controllerId) const;
    void RemoveClosed();
    int CurrentStateId() const;

    std::shared_ptr<ClientFSM> _fsm;
    PopupOptionsLibrary _optionsLibrary;
    std::shared_ptr<LoadingScreenController> _loadingScreen;

    // Three stacks: popups on the screen or loading; popups that may be shown now, and wait for their turn; and all
    // others.
    ShowRequestStack _activeStack;
    ShowRequestStack _detentionStack;
    ShowRequestStack _otherStateStack;
    // The popup to show next. PrepareCandidate makes room for it.
    ShowRequestPtr _candidate;

    bool _isLogicallyBlocked = true;
    stage::Event<> _blocks;
    // Whether a popup had to wait because of Block(). It is shown when the block ends.
    bool _isHeldBack = false;
    // Whether a popup was closed. The next frame then looks for another one to show.
    bool _mustLookForNext = false;
    stage::Event<> _busy;
    bool _wasBusy = false;
    bool _isClosingAll = false;
    PopupCloseCommand _closeAllCommand = PopupCloseCommand::CloseIfActive;
    std::vector<ResultCallback> _onCloseAllComplete;

    // The priority of the latest popup that was shown on top of others. It is higher than all priorities in options,
    // and increases with each such popup, so that the latest one is shown first.
    int _currentTopPriority = 131070;
    // The secondary priority of the latest request. It decreases with each request: if popups have the same priority,
    // the one that was requested first is shown first.
    int _currentSecondaryPriority = 2147483646;
    int _currentPopupId = 0;
    bool _hasReportedNoMorePopups = false;
};

}  // namespace Foundation
