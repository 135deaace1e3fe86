/*
 * Fills a popup from a CompletedTier, whose empty members switch off the matching parts. The
 * button passes on the player's choice about sharing, collects the reward if there is one, and
 * closes the popup.
 */
#include "game/profile/achievements/achievement_popup.h"

#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/toggle.h"

namespace Engine {

class AchievementPopupView final : public BasePopupView<const CompletedTier> {
public:
    stage::Ref<stage::Text> _titleTxt, _tierCompleteTxt, _nextTierTxt;
    stage::Ref<stage::Image> _titleImg, _icon;
    stage::Ref<Engine::PackageView> PackageView;
    stage::Ref<stage::Toggle> _shareTgl;
    stage::Ref<ExtendedButton> _claimBtn;

    STAGE_DESCRIBE(AchievementPopupView, (BasePopupView<const CompletedTier>), _titleTxt, _tierCompleteTxt,
        _nextTierTxt, _titleImg, _icon, PackageView, _shareTgl, _claimBtn)
};
REGISTER_SCREEN(AchievementPopupView, AchievementPopupController);

void AchievementPopupController::OnViewLoaded() {
    const auto view = View();
    const CompletedTier& tier = *Data();
    view->_titleTxt->SetText(tier.Room);
    // The room's name and the title image take the same role, so exactly one of them is active.
    view->_titleTxt->GetObject().SetActive(!tier.Title);
    view->_titleImg->GetObject().SetActive(tier.Title != nullptr);
    view->_titleImg->SetSprite(tier.Title);
    view->_tierCompleteTxt->SetText(tier.Name + " completed!");
    view->_nextTierTxt->SetText(tier.Next);
    // Without an icon, the image keeps the sprite it already has.
    if (tier.Icon) view->_icon->SetSprite(tier.Icon);
    view->_shareTgl->GetObject().SetActive(tier.OnShare != nullptr);
    if (tier.Reward) tier.Reward->ShowIn(*view->PackageView);
    Keep(view->_claimBtn->OnClick.Subscribe([this] { Claim(); }));
}

void AchievementPopupController::Claim() {
    // Comes first, so that a second press can't share or collect twice.
    View()->_claimBtn->SetInteractable(false);
    // Called with false as well, so the receiver also learns that the player declined.
    if (Data()->OnShare) Data()->OnShare(View()->_shareTgl->IsOn());
    if (!Data()->Reward) return View()->Close();
    // With a reward, the popup stays open until Collect calls back.
    Data()->Reward->Collect(*this, [this] { View()->Close(); });
}

}  // namespace Engine
