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
    // A theme has been applied. The room's panels follow it.
    stage::Event<> OnChageThemeFromRoomUi;

    // Changes what the template says in the course of a visit.
    void StartGameplay() { _onStartGameplay.Raise(); }
    void SetTheme(std::string theme);
    // Plays how the room changes to the theme that was set.
    void ChangeRoomTheme();
    void RoomThemeChanged() { _onRoomThemeChanged.Raise(); }

    void EnableCanvasGroup(bool interactable) {
        for (const auto& toggles : {_togglesCanvasGroup, _tabsCanvasGroup})
            if (toggles) toggles->SetInteractable(interactable);
    }

    // The place at the right that ball board, chat, leaderboard and wheel share.
    const stage::Ref<stage::Toggle>& PanelToggle() const { return _panelToggle; }
    // What it takes from the cards, at the right or, on a narrow screen, below.
    stage::Vector2 RoomOfPanel() const;
    const stage::Ref<RoomChatView>& ChatView() const { return _chatView; }
    const stage::Ref<LeaderBoardView>& GetLeaderBoardView() const { return _leaderBoardView; }

    const stage::Ref<DashboardView>& GetDashboardView() const { return _dashboardView; }
    const stage::Ref<BallBoardView>& GetBallBoardView() const { return _ballBoardView; }
    const stage::Ref<RoomWheelView>& GetRoomWheelView() const { return _roomWheelView; }
    // Shows the wheel in place of the panel's other pages.
    const stage::Ref<stage::Toggle>& TogglesWheelOfFortune() const { return _togglesWheelOfFortune; }
    // May be missing.
    const stage::Ref<RoomCollectionProgressIconView>& CollectionIconView() const { return _collectionIconView; }
    // For those who wait for their round. May be missing.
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
