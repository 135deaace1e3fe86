/*
 * Fills the popup about a reached tier from a LevelTierChange. OnViewLoaded turns the template
 * text of each label into the final text and hides the blocks of bonuses that the tier doesn't
 * have. The shadow tier block is the exception: its visibility depends on a comparison with the
 * previous tier.
 */
#include "game/player/level_tier_popup.h"

#include "framework/texts/currency_utils.h"
#include "framework/ui/sound_service.h"
#include "stage/screen/text.h"
#include "stage/system/format.h"
#include "stage/widgets/button.h"

namespace Engine {

// Each text in the template is a format with a placeholder for its value.
class LevelTierPopup final : public BasePopupView<const LevelTierChange> {
public:
    stage::Ref<stage::Button> _okButton;
    stage::Ref<stage::Text> _levelTierRank;
    stage::Ref<stage::Text> _dailyCreditsText;
    stage::Ref<stage::Text> _dailyCoinsText;
    stage::Ref<stage::Text> _shadowTierText;
    stage::Ref<stage::Text> _spinBonusText;
    stage::Ref<stage::Text> _shopBonusText;
    stage::Ref<stage::Text> _giftsText;
    stage::Ref<stage::Text> _cardPriceText;
    // Each block is switched on or off as a whole, together with the bonus that it presents.
    stage::Ref<stage::Object> _dailyCreditsBlock;
    stage::Ref<stage::Object> _dailyCoinsBlock;
    stage::Ref<stage::Object> _shadowTierBlock;
    stage::Ref<stage::Object> _spinBonusBlock;
    stage::Ref<stage::Object> _shopBonusBlock;
    stage::Ref<stage::Object> _giftsBlock;
    stage::Ref<stage::Object> _cardPriceBlock;

    STAGE_DESCRIBE(LevelTierPopup, (BasePopupView<const LevelTierChange>), _okButton, _levelTierRank, _dailyCreditsText,
        _dailyCoinsText, _shadowTierText, _spinBonusText, _shopBonusText, _giftsText, _cardPriceText,
        _dailyCreditsBlock, _dailyCoinsBlock, _shadowTierBlock, _spinBonusBlock, _shopBonusBlock, _giftsBlock,
        _cardPriceBlock)
};

void LevelTierUpPopupController::OnViewLoaded() {
    GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
    const auto view = View();
    const LevelTierModel& tier = Data()->Reached;
    // Takes the format from the label and overwrites it with the result. It can therefore run only
    // once for each label: a second call would find no placeholder left to fill.
    const auto fill = [](stage::Text& text, int value) {
        text.SetText(stage::Format(text.GetText(), CurrencyUtils::InFull(value)));
    };
    fill(*view->_levelTierRank, tier.Id);
    // Filled outside the loop below, because a value above 0 is not what decides whether this
    // block is visible.
    fill(*view->_shadowTierText, tier.DisplayContext.ShadowTierUnlocked);

    const auto& bonuses = tier.DisplayContext;
    // Ties each text to its block and value. The card price row takes the tier's id as its value,
    // so it is hidden only for tier 0.
    for (const auto& [text, block, value] : {
             std::tuple(view->_dailyCreditsText, view->_dailyCreditsBlock, bonuses.DailyBingoCreditsBonusAmount),
             std::tuple(view->_dailyCoinsText, view->_dailyCoinsBlock, bonuses.DailyCoinsBonusAmount),
             std::tuple(view->_spinBonusText, view->_spinBonusBlock, bonuses.DailySpinBonusAmountPct),
             std::tuple(view->_shopBonusText, view->_shopBonusBlock, bonuses.ShopCurrencyBonusAmountPct),
             std::tuple(view->_giftsText, view->_giftsBlock, bonuses.GiftReceiveLimitBonusAmount),
             std::tuple(view->_cardPriceText, view->_cardPriceBlock, tier.Id),
         }) {
        fill(*text, value);
        // A bonus of 0 hides its block, so the text just written, with a 0 in it, isn't seen.
        block->SetActive(value > 0);
    }
    // Shown only if this tier raises the value: from 2 to 3 shows the block, from 3 to 3 hides it.
    // Without a previous tier the block stays as the template has it.
    if (const auto& previous = Data()->Previous)
        view->_shadowTierBlock->SetActive(previous->DisplayContext.ShadowTierUnlocked < bonuses.ShadowTierUnlocked);
    Keep(view->_okButton->OnClick.Subscribe([this] { View()->Close(); }));
}

REGISTER_SCREEN(LevelTierPopup, LevelTierUpPopupController);

}  // namespace Engine
