/*
 * Plays the climb on screen. A click locks the controls and sends the pick; the answer opens the
 * porthole, and after a short delay Count moves the climber and either ends the game or unlocks
 * the controls. The player can also stop through a second popup that asks for confirmation. A
 * refused pick, a fall, the top and a confirmed stop all lead to End, which sets `_isOver` so that
 * late answers are ignored.
 */
#include "game/minigames/risk/risk_popup.h"

#include "content/gcMain.pb.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/package.h"
#include "game/inventory/item_kinds.h"
#include "game/minigames/risk/risk_minigame.h"
#include "game/minigames/risk/risk_views.h"

namespace Engine {

// Asks whether the player really wants to climb down.
class MinigamePreBailPopup final : public BasePopupView<> {
public:
    stage::Ref<ExtendedButton> _btnOk, _btnCancel;
    stage::Ref<stage::Text> _prize;
    STAGE_DESCRIBE(MinigamePreBailPopup, (BasePopupView<>), _btnOk, _btnCancel, _prize)
};

// What the question needs from the game: the prize as text, and what to do if the player confirms.
struct BailQuestion {
    std::string Prize;
    std::function<void()> OnBail;
};

// Only the OK button runs OnBail. Cancel just closes the question, and the climb goes on.
class MinigamePreBailPopupController final : public BasePopupController<MinigamePreBailPopup, const BailQuestion> {
    void OnViewLoaded() override {
        View()->_prize->SetText(Data()->Prize);
        Keep(View()->_btnCancel->OnClick.Subscribe([this] { View()->Close(); }));
        Keep(View()->_btnOk->OnClick.Subscribe([this] {
            View()->Close();
            Data()->OnBail();
        }));
    }
};

REGISTER_SCREEN(MinigameRiskPopupView, MinigameRiskPopupController);
REGISTER_SCREEN(MinigamePreBailPopup, MinigamePreBailPopupController);

// Fills the mast and the wind signs from the catalogue, then connects the portholes and buttons.
// The controls need `_picked` to have one entry per porthole before the first click.
void MinigameRiskPopupController::OnViewLoaded() {
    const auto& minigame = Data()->Minigame;
    // The data is empty in tests that only show this screen (see ScreenRegistry).
    if (!minigame) return;
    const auto view = View();
    const pellavo::RiskMinigame& rules = minigame->Rules();
    const auto& packages = GetFeature<GameContentFeature>()->GetGameContentModel().Packages;
    const auto& rungs = view->TiersView->Rungs();
    // Stops at the shorter of the two lists. With 8 rungs on the mast and 6 in the catalogue, the
    // last two aren't initialized.
    for (std::size_t i = 0; i < rungs.size() && i < static_cast<std::size_t>(rules.tiers_size()); ++i) {
        const auto& tier = rules.tiers(static_cast<int>(i));
        const GameContentPackage* const package = packages.Find(tier.pack());
        // If the package isn't in the catalogue, the rung shows its credits but no mega tokens.
        rungs[i]->Init(tier.bingocredits(), package ? TotalOf(package->Items, ItemType::MinigameToken) : 0);
    }
    const auto config = std::dynamic_pointer_cast<const MinigameRiskConfig>(minigame->MinigameConfig());
    const auto& textures = GetFeature<GameContentFeature>()->GetGameContentModel().MinigameTokenTextures;
    std::vector<MinigameItemData> winds;
    // Only tokens of the type "threat" that have a known texture are listed as winds.
    for (const auto& token : rules.tokens())
        if (const std::string* const texture = textures.Find(token.token()); texture && token.type() == "threat")
            winds.push_back({.Type = MinigameItemType::RiskToken,
                .Amount = token.threat(),
                .SubType = config->GetSubtypeByTextureName(*texture)});
    view->_events.OnSetNoisyItems.Raise(winds);
    ShowThreat(rules.initialthreat());
    // There is nothing to take home on the deck. Count shows the button once the player stands on
    // a rung.
    view->_stealButton->GetObject().Hide();
    _picked.resize(view->_cells.size());
    for (std::size_t i = 0; i < view->_cells.size(); ++i) {
        view->_cells[i]->Init();
        Keep(view->_cells[i]->OnClick.Subscribe([this, i](const auto&) { Pick(i); }));
    }
    Keep(view->_infoButton->OnClick.Subscribe([this] { Data()->Minigame->TryOpenInfoPopup(); }));
    Keep(view->_stealButton->OnClick.Subscribe([this] { AskToBail(); }));
}

// With a threat of 2, the signs 0 and 1 are visible and the others are hidden.
void MinigameRiskPopupController::ShowThreat(int threat) {
    // The threat is the wind. The stronger it is, the more of its signs are visible. A sign is null if its template is
    // missing.
    for (std::size_t i = 0; i < View()->_threats.size(); ++i)
        if (const auto& wind = View()->_threats[i]) wind->SetActive(static_cast<int>(i) < threat);
}

// Portholes that have been opened stay disabled even when the controls are enabled again.
void MinigameRiskPopupController::EnableControls(bool isAllowed) {
    View()->_stealButton->SetInteractable(isAllowed);
    for (std::size_t i = 0; i < _picked.size(); ++i) View()->_cells[i]->EnableClicks(isAllowed && !_picked[i]);
}

// Locks the controls first, so that no second pick can be made while this one is on its way.
void MinigameRiskPopupController::Pick(std::size_t cell) {
    EnableControls(false);
    // The server gets the running number of the click, from 1, and not the porthole. Which
    // porthole was clicked only decides where the item appears.
    Data()->Minigame->ClickItem(++_clickIndex, WhileAlive([this, cell](const std::optional<RiskPick>& pick) {
        if (!View() || _isOver) return;
        // Without a result there is nothing to show, so the popup closes without a delay.
        if (!pick) return End(0);
        _picked[cell] = true;
        View()->_cells[cell]->Select(pick->Item);
        // The timer needs its own copy of the pick, because the reference is only good during this
        // callback.
        GetTimerService()->StartTimer(RevealDelay, WhileAlive([this, pick = *pick] {
            if (View()) Count(pick);
        }));
    }));
}

void MinigameRiskPopupController::Count(const RiskPick& pick) {
    const auto view = View();
    const auto& events = view->_events;
    // Adds to the sum for this type, which starts at 0. Finding 5 and then 10 of one type raises 5
    // and then 15.
    events.OnItemSumChanged.Raise({pick.Item.Type, _sums[pick.Item.Type] += pick.Item.Amount});
    ShowThreat(pick.Threat);
    // This comes before the check for a fall, so that a rope tied by this very pick already holds
    // the player.
    if (pick.IsSafety) view->TiersView->TieRope(_ropeTier = pick.Tier);
    if (pick.IsBlownOff) {
        // `_ropeTier` is 0 until a rope is tied, and 0 is the deck.
        view->TiersView->Slide(_ropeTier);
        events.OnLose.Raise();
        return End(view->_fallDelay);
    }
    view->TiersView->Climb(pick.Tier);
    view->_stealButton->GetObject().Show();
    // Rungs count from 1 but the list from 0, so rung 3 reads entry 2. Read has already checked
    // the range.
    view->_stealPrize->SetText(std::to_string(Data()->Minigame->Rules().tiers(pick.Tier - 1).bingocredits()));
    if (pick.IsOnTop) {
        events.OnAllCollected.Raise();
        return End(view->_closePopupDelay);
    }
    if (pick.IsFirstTier) events.OnSetFirstTier.Raise();
    // Check this on the first rung as well, because the player's rope may be tied there.
    if (pick.IsFirstSafety) events.OnFirstSafetyTier.Raise();
    else if (pick.IsDanger && !pick.IsFirstTier) events.OnDanger.Raise();
    // Only a pick that doesn't end the game gets here. The controls stay locked after a fall or at
    // the top.
    EnableControls(true);
}

void MinigameRiskPopupController::AskToBail() {
    const auto config = std::dynamic_pointer_cast<const MinigameRiskConfig>(Data()->Minigame->MinigameConfig());
    const auto question = GetControllerFactory()->Create<MinigamePreBailPopupController>(
        BailQuestion{View()->_stealPrize->GetText(), WhileAlive([this] {
                         // The game may have ended while the question was open.
                         if (!View() || _isOver) return;
                         View()->_events.OnSteal.Raise();
                         View()->TiersView->Slide(0);
                         End(View()->_closePopupDelay);
                     })});
    question->SetDefaultAssetName(config->PreBailPopupAssetName());
    // The id is kept so that the question can be closed together with the game.
    _question = question->Id();
    // Neither the hotkey nor a click beside the question closes it, so the player answers with its
    // buttons.
    GetPopupService()->Show(question, PopupDisplayMode::OnTopShowPrevious, {},
        PopupOptions{.AllowedClosingByHotkey = false, .CloseOnBlockerClick = false});
}

void MinigameRiskPopupController::CloseQuestion() {
    // 0 means that no question is open. Resetting the id first makes a second call do nothing.
    if (const int id = std::exchange(_question, 0)) GetPopupService()->Close(id);
}

// The minigame is told at once that the run has ended, while the popup stays open for the delay so
// that the last animation can be seen.
void MinigameRiskPopupController::End(float delay) {
    _isOver = true;
    EnableControls(false);
    CloseQuestion();
    Data()->Minigame->OnMinigameEnd();
    GetTimerService()->StartTimer(delay, WhileAlive([this] {
        if (View()) View()->Close();
    }));
}

}  // namespace Engine
