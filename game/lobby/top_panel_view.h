/*
 * Hands the parts of the bar's template to TopPanelController, and turns the start of a round into
 * an event to which the template can react.
 */
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/session/bingo_actions.h"
#include "stage/assets/wired_event.h"
#include "stage/screen/canvas.h"

namespace Engine {

class TopPanelView final : public BaseView<> {
public:
    stage::Ref<stage::Object> PlayerInfoPanel, CurrenciesPanel, SettingsPanel;
    std::vector<stage::Ref<BingoActionButton>> ActionButtons;

    void OnStartGameplayState() { _onStartGameplayState.Raise(); }
    // May be empty, unlike the place for notes, which TopPanelController uses without a check
    // after a round.
    const stage::Ref<stage::Object>& WebappSales() const { return _webappSales; }
    const stage::Ref<stage::Object>& PlaceForNotes() const { return _placeForNotes; }

private:
    stage::Ref<stage::Object> _webappSales, _placeForNotes;
    stage::WiredEvent<> _onStartGameplayState;

    STAGE_DESCRIBE(TopPanelView, (BaseView<>), PlayerInfoPanel, CurrenciesPanel, SettingsPanel, ActionButtons,
        _webappSales, _placeForNotes, _onStartGameplayState)
};

}  // namespace Engine
