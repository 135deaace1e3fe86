#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

class MiniSquareView final : public BaseView<> {
public:
    void SetDaub(bool active) { _daub->SetActive(active); }
    void SetAlert(bool active) { _alert->SetActive(active); }

private:
    stage::Ref<stage::Object> _daub, _alert;
    STAGE_DESCRIBE(MiniSquareView, (BaseView<>), _daub, _alert)
};

class MiniCardView final : public BaseView<> {
public:
    // The small squares, in the order of the card's positions.
    const std::vector<stage::Ref<MiniSquareView>>& MiniSquares() const { return _miniSquares; }
    void SetBingo(bool hasBingo) { _bingoContent->SetActive(hasBingo); }
    // Shows that the player can call bingo with this card.
    void SetReady(bool isReady) { _ready->SetActive(isReady); }

private:
    std::vector<stage::Ref<MiniSquareView>> _miniSquares;
    stage::Ref<stage::Object> _bingoContent, _ready;
    STAGE_DESCRIBE(MiniCardView, (BaseView<>), _miniSquares, _bingoContent, _ready)
};

class CardSwitchView final : public BaseView<> {
public:
    const stage::Ref<stage::Button>& SwitchButton() const { return _switchButton; }
    // One small card for each card of a row.
    std::vector<stage::Ref<MiniCardView>> Cards() const { return {_leftCard, _rightCard}; }
    void SetNumber(int row) {
        if (std::exchange(_shownRow, row) == row) return;
        _rowNumber->SetText(std::to_string(row));
        _onRowChanged.Raise();
    }
    // Shows that other hidden rows have numbers to daub as well.
    void ShowNotifications(bool active) { _daubNotification->SetActive(active); }

private:
    stage::Ref<stage::Button> _switchButton;
    stage::Ref<MiniCardView> _leftCard, _rightCard;
    stage::Ref<stage::Object> _daubNotification;
    stage::Ref<stage::Text> _rowNumber;
    stage::WiredEvent<> _onRowChanged;
    int _shownRow = 0;
    STAGE_DESCRIBE(CardSwitchView, (BaseView<>), _switchButton, _leftCard, _rightCard, _daubNotification, _rowNumber,
        _onRowChanged)
};

}  // namespace Engine
