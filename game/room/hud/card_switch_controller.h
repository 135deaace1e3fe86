// Shows a row of cards that is out of sight in small: what has been daubed, and what waits for it. A press brings it.
#pragma once

#include "framework/ui/view_controller.h"

namespace Engine {

class BoardPanelMobileView;
class CardSwitchView;
class MiniCardView;

class CardSwitchController final : public BaseViewController<CardSwitchView> {
public:
    // Of the place that it takes beside the cards, or below them.
    static constexpr float Room = 290;

private:
    void OnViewLoaded() override;

    // Called numbers of the row that wait for their daub. Rows are counted from 1.
    bool CheckRowAlerts(int cardRow) const;
    bool IsInSight(int cardRow) const;
    void OnBoardMoved();
    void OnBallAppeared();
    void Draw();
    void Draw(MiniCardView& mini, int cardPosition) const;

    stage::Ref<BoardPanelMobileView> _board;
    int _currentCardRow = 1;
};

}  // namespace Engine
