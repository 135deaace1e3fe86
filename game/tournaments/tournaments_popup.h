// The popup with the current tournaments, their leaderboards, and last week's best players.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/widgets/tabs.h"

namespace Engine {

class TournamentPopup;

class TournamentsPopupController final
    : public BaseTabViewController<TournamentPopup, NoModel, BasePopupController<TournamentPopup>> {
public:
    std::string DefaultAssetName() const override { return "TournamentsPopup"; }

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
};

}  // namespace Engine
