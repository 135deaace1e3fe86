// The service behind IPopupService.
//
// A popup waits in one of three stacks: for its turn, for a state that allows it, or on the screen. The popup itself
// knows where it is and where it is to go; the scheduler decides the latter and listens to the former. The next one
// comes when the one before it is gone, and was loaded meanwhile.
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
    // Of the first popup, less one delta; the next ones lie above it by a delta each.
    int BaseSortingOffset = 1000;
    int DeltaSortingOffset = 5;
    // A popup that loads longer is given up: it covers the screen meanwhile.
    int LoadTimeoutSeconds = 30;
    // Application states in which analytics hears that the last popup has gone.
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
    stage::Subscription NoBreak() override;
    void InitializeLoadingScreen() override;
    int GiveNextPopupId() override { return ++_currentPopupId; }

    // Something comes as soon as the player has time for it. What it brings is not his before.
    bool IsAnyWaitingForBreak() const;

private:
    friend class PopupControllerBase;

    void Initialize() override;
    void OnDispose() override;
    void CloseForGood();

    // For popups.
    bool IsActivePeek(const PopupControllerBase& controller) const;
    void OnOwnerEnded(PopupControllerBase& controller);
    void EmitAnalytics(
        PopupControllerBase& controller, EventName name, EventCategory category, AnalyticsFields properties = {});

    // Where popups come by themselves, the next one does.
    void OnUnblocked();
    void TryShowAvailablePopups();
    // While another one still shows.
    void Prepare(const ShowRequestPtr& request);
    // For the log: what a popup waits for.
    std::string WhatHoldsBack() const;
    bool FetchCandidate();
    bool PrepareCandidate();
    void TakeCandidate();
    // Above everything that is on the screen.
    int OrderOfNext();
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
    // Takes those into the queue that may come now.
    void FetchAllowed();
    // Whoever waits for a break joins the queue when there is one, and leaves it when it is over.
    void FollowBreaks();
    ShowRequestPtr Find(int controllerId) const;
    void RemoveClosed();
    int CurrentStateId() const;

    std::shared_ptr<ClientFSM> _fsm;
    PopupOptionsLibrary _optionsLibrary;
    std::shared_ptr<LoadingScreenController> _loadingScreen;

    // On the screen or on the way there; allowed now; and all others.
    ShowRequestStack _activeStack;
    ShowRequestStack _detentionStack;
    ShowRequestStack _otherStateStack;
    // Takes the screen as soon as the popup there has made room.
    ShowRequestPtr _candidate;

    bool _isLogicallyBlocked = true;
    stage::Event<> _blocks;
    // Somebody wanted to show one during a Block().
    bool _isHeldBack = false;
    // One that was still waiting, which changes no state on its way. Others may wait for its end.
    bool _hasClosedUnnoticed = false;
    stage::Event<> _busy;
    bool _wasBusy = false;
    bool _isClosingAll = false;
    PopupCloseCommand _closeAllCommand = PopupCloseCommand::CloseIfActive;
    std::vector<ResultCallback> _onCloseAllComplete;

    // Above every priority that options can have, and rising: the latest popup on top comes first.
    int _currentTopPriority = 131070;
    // Falling: of equal ones the first asked for comes first.
    int _currentSecondaryPriority = 2147483646;
    int _currentPopupId = 0;
    bool _hasReportedNoMorePopups = false;
};

}  // namespace Foundation
