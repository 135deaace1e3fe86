#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/chat/room_chat_view.h"
#include "game/room/hud/ball_board_view.h"
#include "game/room/hud/collection_icon_view.h"
#include "game/room/hud/dashboard_view.h"
#include "game/room/hud/leader_board_view.h"
#include "game/room/wheel/room_wheel_view.h"
#include "game/slots/slot_machine_tabs.h"
#include "game/slots/slot_machine_view.h"
#include "stage/assets/wired_event.h"
#include "stage/motion/animator.h"
#include "stage/screen/canvas.h"
#include "stage/widgets/toggle.h"

namespace Engine {

class RoomView final : public BaseView<> {
public:
    // Raised when a theme has been applied, so that the room's panels can follow it.
    stage::Event<> OnChageThemeFromRoomUi;

    // Rearranges the screen for a round. The room's template defines what changes.
    void StartGameplay() { _onStartGameplay.Raise(); }
    void SetTheme(std::string theme);
    // Animates the change to the theme that SetTheme has set.
    void ChangeRoomTheme();
    void RoomThemeChanged() { _onRoomThemeChanged.Raise(); }

    void EnableCanvasGroup(bool interactable) {
        for (const auto& toggles : {_togglesCanvasGroup, _tabsCanvasGroup})
            if (toggles) toggles->SetInteractable(interactable);
    }

    // Opens and closes the panel that the ball board, the chat, the leaderboard and the wheel share.
    const stage::Ref<stage::Toggle>& PanelToggle() const { return _panelToggle; }
    // The space that the panel takes from the cards: on the right or, on a narrow screen, below.
    stage::Vector2 PanelSpace() const;
    const stage::Ref<RoomChatView>& ChatView() const { return _chatView; }
    const stage::Ref<LeaderBoardView>& GetLeaderBoardView() const { return _leaderBoardView; }

    const stage::Ref<DashboardView>& GetDashboardView() const { return _dashboardView; }
    const stage::Ref<BallBoardView>& GetBallBoardView() const { return _ballBoardView; }
    const stage::Ref<RoomWheelView>& GetRoomWheelView() const { return _roomWheelView; }
    // The tab that shows the wheel in the panel.
    const stage::Ref<stage::Toggle>& TogglesWheelOfFortune() const { return _togglesWheelOfFortune; }
    // May be null.
    const stage::Ref<RoomCollectionProgressIconView>& CollectionIconView() const { return _collectionIconView; }
    // The slot machine for players who wait for their round. May be null.
    const stage::Ref<SlotMachineView>& GetSlotMachineView() const { return _slotMachineView; }
    const stage::Ref<Engine::SlotMachineTabs>& SlotMachineTabs() const { return _slotMachineTabs; }

private:
    stage::Ref<DashboardView> _dashboardView;
    stage::Ref<BallBoardView> _ballBoardView;
    stage::Ref<RoomWheelView> _roomWheelView;
    stage::Ref<RoomCollectionProgressIconView> _collectionIconView;
    stage::Ref<SlotMachineView> _slotMachineView;
    stage::Ref<Engine::SlotMachineTabs> _slotMachineTabs;
    stage::Ref<stage::CanvasGroup> _togglesCanvasGroup, _tabsCanvasGroup;
    stage::Ref<stage::RectTransform> _panel;
    stage::Ref<RoomChatView> _chatView;
    stage::Ref<LeaderBoardView> _leaderBoardView;
    stage::Ref<stage::Toggle> _panelToggle;
    stage::Ref<stage::Toggle> _togglesWheelOfFortune;
    stage::Ref<stage::Animator> _themeAnimator;
    stage::WiredEvent<> _onRoomThemeChanged, _onStartGameplay;

    std::string _currentRoomTheme;

    STAGE_DESCRIBE(RoomView, (BaseView<>), ChangeRoomTheme, _dashboardView, _ballBoardView, _roomWheelView,
        _collectionIconView, _slotMachineView, _slotMachineTabs, _togglesCanvasGroup, _tabsCanvasGroup, _panel,
        _chatView, _leaderBoardView, _panelToggle, _togglesWheelOfFortune, _themeAnimator, _onRoomThemeChanged,
        _onStartGameplay)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::RoomView);

}  // namespace stage
