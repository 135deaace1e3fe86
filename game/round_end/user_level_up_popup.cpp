/*
 * Shows the level that the player has reached, with its rewards, a bingo ball, a congratulation
 * and any loyalty points. The level number alone picks the ball and the sentence, so the same
 * level looks the same each time. The loyalty part is filled last, because loading ends early when
 * no points were gained. On OK, the level is shared if the player wants that, and the popup
 * closes.
 */
#include "game/round_end/user_level_up_popup.h"

#include "framework/texts/text_formatter.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/friends/share_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/loyalty/loyalty_feature_assets.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/toggle.h"

namespace Engine {

// The ball changes after this many levels: levels 1 to 15 use the first image, 16 to 30 the
// second.
constexpr std::size_t NumbersInAColumn = 15;

class UserLevelUpPopupView final : public BasePopupView<const UserLevelPopupData> {
public:
    // Whether to tell the player's friends about the new level.
    bool Share() const { return _shareTgl->GetObject().IsActive() && _shareTgl->IsOn(); }

    stage::Ref<ExtendedButton> _okButton;
    stage::Ref<stage::Text> _levelText;
    stage::Ref<stage::Text> _levelCaptionText;
    stage::Ref<PackageView> _reward;
    stage::Ref<stage::Toggle> _shareTgl;
    stage::Ref<stage::Object> _loyalty;
    std::shared_ptr<const LoyaltyFeatureAssets> _loyaltyFeatureAssets;
    stage::Ref<stage::Text> _loyaltyPointsText;
    std::string _loyaltyPrefix = "+";
    stage::Ref<stage::Image> _loyaltyIcon;
    // Gets the level as its single argument, already turned into text.
    TextFormatter _levelTextFormater;
    // The image of the bingo ball on which the level is shown, and the images to choose from: one for each column of a
    // bingo card.
    stage::Ref<stage::Image> _ball;
    std::vector<std::shared_ptr<const stage::Sprite>> _balls;
    // The text that congratulates the player, and the sentences that it can show. Each level shows the next sentence.
    stage::Ref<stage::Text> _applause;
    std::vector<std::string> _sentences;
    // Takes the place of the usual sentence at the level that ends the free daub alert.
    std::string _freeDaubAlertEnds;

    STAGE_DESCRIBE(UserLevelUpPopupView, (BasePopupView<const UserLevelPopupData>), _okButton, _levelText,
        _levelCaptionText, _reward, _shareTgl, _loyalty, _loyaltyFeatureAssets, _loyaltyPointsText, _loyaltyPrefix,
        _loyaltyIcon, _levelTextFormater, _ball, _balls, _applause, _sentences, _freeDaubAlertEnds)
};

void UserLevelUpPopupController::OnViewLoaded() {
    GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
    const auto view = View();
    const std::string level = std::to_string(Data()->Level);
    view->_levelText->SetText(level);
    view->_levelCaptionText->SetText(view->_levelTextFormater.GetFormattedString({level}));
    // Level 15 gives 14 / 15 = 0 and level 16 gives 15 / 15 = 1. A level of 0 or less counts as
    // the first column.
    const std::size_t column = static_cast<std::size_t>(std::max(Data()->Level - 1, 0)) / NumbersInAColumn;
    // Levels past the last column keep the ball that the view already has. With 5 images, that
    // begins at level 76.
    if (column < view->_balls.size()) view->_ball->SetSprite(view->_balls[column]);
    // The remainder makes the sentences start over: with 3 of them, level 7 shows the one at index
    // 1, and so does level 10.
    if (const auto& sentences = view->_sentences; !sentences.empty())
        view->_applause->SetText(sentences[static_cast<std::size_t>(std::max(Data()->Level, 0)) % sentences.size()]);
    // Has to follow the choice of a sentence, which would otherwise overwrite this text.
    if (Data()->EndsFreeDaubAlert) view->_applause->SetText(view->_freeDaubAlertEnds);
    GetService<InventoryBingoService>()->Display(Data()->Rewards, *view->_reward);
    view->_shareTgl->GetObject().SetActive(GetFeature<ShareFeature>()->OffersStories());
    Keep(view->_okButton->OnClick.Subscribe([this] { OnOkClicked(); }));

    view->_loyalty->SetActive(Data()->LspGained > 0);
    // Steps that don't concern loyalty belong above this line, or they are skipped for players who
    // gained no points.
    if (Data()->LspGained < 1) return;
    view->_loyaltyPointsText->SetText(view->_loyaltyPrefix + std::to_string(Data()->LspGained));
    view->_loyaltyIcon->SetSprite(
        LoyaltyFeatureAssets::GetTierIconByLevel(view->_loyaltyFeatureAssets, Data()->CurrentLoyaltyLevel));
}

void UserLevelUpPopupController::OnOkClicked() {
    const auto sharing = GetFeature<ShareFeature>();
    // The view tells whether the toggle is both active and on, so a toggle hidden in
    // `OnViewLoaded` never shares.
    if (View()->Share() && sharing->IsFacebookShareEnabled())
        sharing->ShareFacebook("level", "share", std::to_string(Data()->Level));
    GetSoundService()->LoadAndPlaySound("sfx_Claim_click");
    View()->Close();
}

REGISTER_SCREEN(UserLevelUpPopupView, UserLevelUpPopupController);

}  // namespace Engine
