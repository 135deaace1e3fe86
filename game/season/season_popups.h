// The popups that announce a season, explain its road, and show its end.
#pragma once

#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class HighwayPassInfoPopupView;
class HighwayPassSeason;
class HighwayPassSeasonEndPopupView;
class HwpIntroPopupView;

class HwpIntroPopupController final : public BasePopupController<HwpIntroPopupView> {
public:
    std::string DefaultAssetName() const override { return "HwpIntroPopup"; }

private:
    void OnViewLoaded() override;
};

class HighwayPassInfoPopupController final : public BasePopupController<HighwayPassInfoPopupView> {
public:
    std::string DefaultAssetName() const override { return "HighwayPassInfoPopup"; }

private:
    void OnViewLoaded() override {}
};

struct SeasonEnd {
    std::shared_ptr<HighwayPassSeason> Season;
    // The letter that announced the end. It stays until the prizes are claimed.
    std::string LetterId;
    bool HasRewards = false;
};

class HighwayPassSeasonEndPopupController final
    : public BasePopupController<HighwayPassSeasonEndPopupView, const SeasonEnd> {
public:
    std::string DefaultAssetName() const override { return "HighwayPassSeasonEndPopup"; }

private:
    void OnViewLoaded() override;
    void ClaimLetter();
};

}  // namespace Engine
