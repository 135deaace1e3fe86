#include "game/season/season_popups.h"

#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/mail/inbox_feature.h"
#include "game/season/highway_pass_feature.h"
#include "game/session/server_countdown.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/screen/text.h"

namespace Engine {

class HwpIntroPopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::Text> _seasonName;
    stage::Ref<TimerText> _timerTextMesh;
    stage::Ref<stage::Object> _timerFinishedLabel;
    stage::Ref<ExtendedButton> _openButton;
    STAGE_DESCRIBE(HwpIntroPopupView, (BasePopupView<>), _seasonName, _timerTextMesh, _timerFinishedLabel, _openButton)
};
REGISTER_SCREEN(HwpIntroPopupView, HwpIntroPopupController);

void HwpIntroPopupController::OnViewLoaded() {
    const auto feature = GetFeature<HighwayPassFeature>();
    Keep(View()->_openButton->OnClick.Subscribe([this, feature] {
        // Open the road before closing this popup. Otherwise another popup that is waiting would open first.
        feature->ShowMainPopup();
        View()->Close();
    }));
    if (!feature->CurrentSeason()) return;
    View()->_seasonName->SetText(feature->CurrentSeason()->Name());
    const bool isOver = feature->TimeLeft() == 0;
    View()->_timerFinishedLabel->SetActive(isOver);
    CountDownTo(View()->_timerTextMesh, isOver ? 0 : feature->CurrentSeason()->EndsAt(),
        WhileAlive([this] { View()->_timerFinishedLabel->Show(); }));
}

class HighwayPassInfoPopupView final : public BasePopupView<> {
    STAGE_DESCRIBE(HighwayPassInfoPopupView, (BasePopupView<>))
};
REGISTER_SCREEN(HighwayPassInfoPopupView, HighwayPassInfoPopupController);

class HighwayPassSeasonEndPopupView final : public BasePopupView<const SeasonEnd> {
public:
    stage::Ref<stage::Text> _seasonName, _levelText;
    // Two versions of the popup's content: one if there are prizes left to claim, and one if there are none.
    stage::Ref<stage::Object> _withRewards, _withoutRewards;
    stage::Ref<PackageView> _packageView;
    stage::Ref<ClaimButton> _claimButton;
    stage::Ref<ExtendedButton> _closeButton;
    // The button that closes the popup after a refused claim. The letter stays, and is shown again another time.
    stage::Ref<stage::Object> _leaveButton;
    STAGE_DESCRIBE(HighwayPassSeasonEndPopupView, (BasePopupView<const SeasonEnd>), _seasonName, _levelText,
        _withRewards, _withoutRewards, _packageView, _claimButton, _closeButton, _leaveButton)
};
REGISTER_SCREEN(HighwayPassSeasonEndPopupView, HighwayPassSeasonEndPopupController);

void HighwayPassSeasonEndPopupController::OnViewLoaded() {
    if (!Data()->Season) return;
    const HighwayPassSeason& season = *Data()->Season;
    View()->_seasonName->SetText(season.Name());
    View()->_levelText->SetText(std::to_string(season.CurrentLevel()));
    View()->_withRewards->SetActive(Data()->HasRewards);
    View()->_withoutRewards->SetActive(!Data()->HasRewards);
    // Keep the letter if there are prizes left: without the letter, the player could no longer claim them. Some
    // templates show the close button even then.
    Keep(View()->_closeButton->OnClick.Subscribe([this] {
        if (!Data()->HasRewards) ClaimLetter();
        View()->Close();
    }));
    if (!Data()->HasRewards) return;
    GetService<InventoryBingoService>()->Display(season.GetAvailableRewards(), *View()->_packageView);
    Keep(View()->_claimButton->WhenPressed(
        *this, *View()->_packageView,
        [this](const RewardCallback& done) {
            View()->_leaveButton->Hide();
            GetFeature<HighwayPassFeature>()->ClaimRemainingRewards(
                Data()->Season, WhileAlive([this, done](const std::shared_ptr<PendingReward>& reward) {
                    if (reward) ClaimLetter();
                    else View()->_leaveButton->Show();
                    done(reward);
                }));
        },
        [this] { View()->Close(); }));
}

// Claims the letter about the end of the season. Call this after the prizes are claimed: the server keeps the season
// only as long as the letter.
void HighwayPassSeasonEndPopupController::ClaimLetter() {
    GetFeature<InboxFeature>()->ClaimRequest(Data()->LetterId, "", {});
}

}  // namespace Engine
