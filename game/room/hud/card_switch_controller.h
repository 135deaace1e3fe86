// A small version of a row of cards that is out of view, with its daubs and the numbers that can be daubed. A tap
// brings the row into view.
#pragma once

#include "framework/ui/view_controller.h"

namespace Engine {

class BoardPanelMobileView;
class CardSwitchView;
class MiniCardView;

class CardSwitchController final : public BaseViewController<CardSwitchView> {
public:
    // The width that this view needs beside the cards, or the height below them.
    static constexpr float SpaceNeeded = 290;

private:
    void OnViewLoaded() override;

    // Whether the row has called numbers that aren't daubed yet. Rows are counted from 1.
    bool CheckRowAlerts(int cardRow) const;
    // Whether the player can call bingo with a card of this row.
    bool HasReadyCard(int cardRow) const;
    bool IsReady(int cardPosition) const;
    bool IsInSight(int cardRow) const;
    void OnBoardMoved();
    void OnBallAppeared();
    void Draw();
    void Draw(MiniCardView& mini, int cardPosition) const;

    stage::Ref<BoardPanelMobileView> _board;
    int _currentCardRow = 1;
};

}  // namespace Engine
