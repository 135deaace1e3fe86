/*
 * Runs the screen on which the player spends keys on chests, level after level. OnViewLoaded
 * subscribes to the buttons and draws the island with InitNewLevel. A click sends a request, and a
 * successful answer goes through PlayChest and PlayBonusChest, then through PlayLevelEnd or
 * ShowMegaReward if something is completed; each step gets the rest as a callback.
 * _pendingPlayerAction is cleared at the click and set again when the player may act, so clicks in
 * between do nothing. _island is the state being drawn, and _wonItems keeps rewards that are
 * collected later.
 */
#include "game/island/island_lobby.h"

#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/album/global_collection_feature.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "game/island/island_popups.h"
#include "game/island/treasure_island_assets.h"
#include "game/island/treasure_island_feature.h"
#include "game/session/server_countdown.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataTreasureIslandUnlockChest.pb.h"
#include "stage/assets/wired_event.h"
#include "stage/motion/tween.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

// One chest in the sand.
class TreasureIslandGameplayCellView final : public BaseEngineBehaviour {
public:
    // The number that the server uses for this chest, counted from 1.
    int _chestId = 0;
    stage::Ref<ExtendedButton> _button;
    stage::Ref<PackageView> _reward;
    // InitNewLevel raises one of these for each place in the layout, to set its look without
    // playing an opening.
    stage::WiredEvent<> _onInitLocked, _onInitUnlocked, _onInitEmpty;
    stage::WiredEvent<> _onChestClickedWithKeys, _onChestClickedWithNoKeys;
    // The first is raised for each chest that opens. One of the others may follow: the idol if the
    // level is completed, or else the empty one if there was nothing inside.
    stage::WiredEvent<> _onChestUnlocked, _onChestUnlockedHasIdol, _onChestUnlockedEmpty;

    STAGE_DESCRIBE(TreasureIslandGameplayCellView, (BaseEngineBehaviour), _chestId, _button, _reward, _onInitLocked,
        _onInitUnlocked, _onInitEmpty, _onChestClickedWithKeys, _onChestClickedWithNoKeys, _onChestUnlocked,
        _onChestUnlockedHasIdol, _onChestUnlockedEmpty)
};
STAGE_REGISTER(TreasureIslandGameplayCellView);

// The places for the chests of a level.
struct TreasureIslandLevel {
    // The level that this layout is made for. Another level can use it too if it has enough cells.
    int _levelId = 0;
    stage::Ref<stage::Object> _levelContainer;
    std::vector<stage::Ref<TreasureIslandGameplayCellView>> _cells;
    STAGE_DESCRIBE(TreasureIslandLevel, (), _levelId, _levelContainer, _cells)
};

class TreasureIslandGameplayLobbyView final : public BaseView<> {
public:
    stage::Ref<ExtendedButton> _exitButton, _infoButton;
    stage::Ref<TimerText> _timer;
    stage::Ref<stage::Text> _textKeysAmount, _hostText;
    stage::Ref<stage::RectTransform> _keysCurrencyAnimTarget;

    stage::Ref<stage::Text> _levelProgressText;
    // One dot for each level. The colours are for levels that are done, for the current one, and for those that follow.
    std::vector<stage::Ref<stage::Image>> _levelDots;
    stage::Color _doneColor, _currentColor, _comingColor;
    stage::Ref<PackageView> _levelRewardPv;
    // The possible looks of the island's last chest. Only the object with the name FinalChestPrizeId is shown.
    std::vector<stage::Ref<stage::Object>> _megaRewardChestStates;
    std::vector<TreasureIslandLevel> _levels;

    // The bonus chest. It is locked until it reaches its first tier, and then has a different look for each tier.
    stage::Ref<stage::RectTransform> _bonusChest, _boostTokenTarget;
    // The first is shown while the chest has no tier, the second while there is a next tier to
    // reach.
    stage::Ref<stage::Object> _bonusChestLockedContainer, _bonusChestLevelUpContainer;
    std::vector<stage::Ref<stage::Object>> _bonusChestTiers;
    stage::Ref<stage::Image> _bonusChestSlider;
    stage::Ref<stage::Text> _bonusChestText;
    stage::Ref<PackageView> _bonusChestRewardPv;
    stage::Ref<ExtendedButton> _bonusChestUnlockedCloseBtn;

    stage::Ref<PackageView> _levelCompletePopupRewardPv;
    stage::Ref<ExtendedButton> _levelCompletePopupCloseBtn, _featureTimerEndExitBtn;

    // Raised when the player may choose a chest again, and when an opened chest starts to play.
    stage::WiredEvent<> _onPendingPlayerAction, _onBlockPlayerAction;
    // The first is raised on reaching tier 1, and the second on reaching a later tier.
    stage::WiredEvent<> _onBonusChestUnlocked, _onBonusChestUpgrade;
    stage::WiredEvent<> _onIdolFound, _onLevelChange, _onFeatureTimerEnd;

    // Seconds.
    float _chestOpenTime = 0.7f, _bonusChestSliderFillTime = 0.5f, _bonusChestUpgradeDelay = 0.6f;
    // The time between _onLevelChange and the drawing of the next level.
    float _levelChangeDelay = 0.4f;

    STAGE_DESCRIBE(TreasureIslandGameplayLobbyView, (BaseView<>), _exitButton, _infoButton, _timer, _textKeysAmount,
        _hostText, _keysCurrencyAnimTarget, _levelProgressText, _levelDots, _doneColor, _currentColor, _comingColor,
        _levelRewardPv, _megaRewardChestStates, _levels, _bonusChest, _boostTokenTarget, _bonusChestLockedContainer,
        _bonusChestLevelUpContainer, _bonusChestTiers, _bonusChestSlider, _bonusChestText, _bonusChestRewardPv,
        _bonusChestUnlockedCloseBtn, _levelCompletePopupRewardPv, _levelCompletePopupCloseBtn, _featureTimerEndExitBtn,
        _onPendingPlayerAction, _onBlockPlayerAction, _onBonusChestUnlocked, _onBonusChestUpgrade, _onIdolFound,
        _onLevelChange, _onFeatureTimerEnd, _chestOpenTime, _bonusChestSliderFillTime, _bonusChestUpgradeDelay,
        _levelChangeDelay)
};
REGISTER_SCREEN(TreasureIslandGameplayLobbyView, TreasureIslandGameplayLobbyController);

namespace {

using pellavo::TreasureIsland;

// How many keys the player has used since the bonus chest reached its current tier, and how many it needs for the next
// tier.
struct BonusProgress {
    int Keys, Needed;
};
// Both counts start at the current tier. With 25 keys used, a current tier at 20 and the next one
// at 50, the result is 5 of 30. Without a next tier Needed is 0 or negative, so check has_nexttier
// before showing it.
BonusProgress ProgressOf(const TreasureIsland& island) {
    const auto& chest = island.bonuschest();
    const int since = chest.currenttier().consumedkeycountrequired();
    return {island.consumedkeycount() - since, chest.nexttier().consumedkeycountrequired() - since};
}

// Returns 0 while the chest is locked, whatever tier the message contains.
int BonusTierOf(const TreasureIsland& island) {
    return island.bonuschest().isunlocked() ? island.bonuschest().currenttier().tier() : 0;
}

// Returns the layout that is made for this level, or else the smallest one with room for its chests. Null if no layout
// is large enough.
const TreasureIslandLevel* FindLayout(const TreasureIslandGameplayLobbyView& view, const TreasureIsland::Level& level) {
    const TreasureIslandLevel* found = nullptr;
    for (const TreasureIslandLevel& layout : view._levels) {
        // For 10 chests and layouts with 9, 12 and 16 cells, the first is skipped and the second
        // is chosen, unless the third is made for this level. A layout with the right id is
        // skipped as well if it is too small.
        if (std::ssize(layout._cells) < level.chestcount()) continue;
        if (layout._levelId == level.level()) return &layout;
        if (!found || layout._cells.size() < found->_cells.size()) found = &layout;
    }
    return found;
}

// Null means that the chest is still closed. A chest that was opened and had nothing in it returns
// a pointer to an empty list, so callers must not treat the two alike.
const pellavo::Items* ContentOf(const TreasureIsland::Level& level, int chestId) {
    for (const auto& chest : level.unlockedchests())
        if (chest.id() == chestId) return &chest.items();
    return nullptr;
}

// `keys` has a fraction while the bar is moving: 4.6 of 10 fills it to 0.46 and reads "5/10 keys
// used". If nothing is needed the bar is full, which also avoids a division by zero.
void ShowBonusProgress(TreasureIslandGameplayLobbyView& view, float keys, int needed) {
    view._bonusChestSlider->SetFillAmount(needed > 0 ? keys / static_cast<float>(needed) : 1);
    view._bonusChestText->SetText(std::to_string(std::lrint(keys)) + "/" + std::to_string(needed) + " keys used");
}

void ShowBonusChest(
    TreasureIslandGameplayLobbyView& view, const TreasureIsland& island, InventoryBingoService& inventory) {
    // Without a bonus chest the object is hidden and the rest still runs: a protobuf message that
    // isn't set reads as an empty one, not as null.
    view._bonusChest->GetObject().SetActive(island.has_bonuschest());
    const auto& chest = island.bonuschest();
    const int tier = BonusTierOf(island);
    view._bonusChestLockedContainer->SetActive(tier == 0);
    // Tier 1 is at index 0. At tier 0 no index matches, so all the looks are hidden.
    for (int i = 0; i < std::ssize(view._bonusChestTiers); ++i)
        view._bonusChestTiers[static_cast<std::size_t>(i)]->SetActive(i == tier - 1);
    view._bonusChestLevelUpContainer->SetActive(chest.has_nexttier());
    if (chest.has_nexttier()) {
        const BonusProgress progress = ProgressOf(island);
        ShowBonusProgress(view, static_cast<float>(progress.Keys), progress.Needed);
    }
    // A locked chest shows what its first tier will bring. Later it shows the reward of the tier
    // that has been reached, not of the next one.
    const auto& shown = tier == 0 ? chest.nexttier() : chest.currenttier();
    const auto& reward = chest.ispaidrewardentitled() ? shown.paidreward() : shown.freereward();
    inventory.Display(ItemsAggregator::Aggregate(reward.items()), *view._bonusChestRewardPv);
}

}  // namespace

void TreasureIslandGameplayLobbyController::OnViewLoaded() {
    const auto feature = GetFeature<TreasureIslandFeature>();
    const auto view = View();
    _island = feature->TryGetTreasureIslandData();
    // Show nothing without an island, for example in a test that opens only this screen.
    if (!_island) return;
    for (const auto& button : {view->_exitButton, view->_featureTimerEndExitBtn})
        Keep(button->OnClick.Subscribe([this] { ExitLobby(); }));
    Keep(view->_infoButton->OnClick.Subscribe([feature] { feature->ShowInfoPopup(); }));
    for (const auto& button : {view->_levelCompletePopupCloseBtn, view->_bonusChestUnlockedCloseBtn})
        Keep(button->OnClick.Subscribe([this] {
            // Clear the step before running it. It may set the next one immediately: closing the
            // bonus chest's popup can lead straight to PlayLevelEnd, whose step would be lost if
            // the field were cleared afterwards. A second press finds no step and does nothing.
            if (const Step next = std::exchange(_onPopupClosed, {})) next();
        }));
    for (const TreasureIslandLevel& level : view->_levels)
        for (const auto& cell : level._cells)
            Keep(cell->_button->OnClick.Subscribe([this, cell] { OnChestClicked(*cell); }));

    Keep(feature->OnTreasureIslandTimerEnded.Subscribe([this] { OnTimerEnded(); }));
    // After a chest couldn't be opened, the drawn level may differ from the server's. It is drawn
    // again when the island is next enabled, and otherwise this event changes nothing here.
    Keep(feature->OnTreasureIslandEnabled.Subscribe([this] {
        if (std::exchange(_isOutdated, false)) InitNewLevel();
    }));
    Keep(GetService<InventoryBingoService>()->Subscribe(
        ItemType::TreasureIslandKeys, [this](const IItemAmountFeature&) { UpdateKeysAmountPanel(); }));
    Keep(GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(ItemType::TreasureIslandKeys,
        {.TargetTransform = view->_keysCurrencyAnimTarget, .ViewTransform = view->_keysCurrencyAnimTarget}));
    Keep(GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(
        ItemType::TreasureIslandBonusChestBoostToken,
        {.TargetTransform = view->_boostTokenTarget, .ViewTransform = view->_boostTokenTarget}));
    CountDownTo(view->_timer, _island->endsat());
    // This needs _island, which was checked above. Only after the level is drawn does the last
    // call let the player choose a chest.
    InitNewLevel();
    UpdateKeysAmountPanel();
    EnterPendingPlayerActionState();
    // Let the player look around before the rules open.
    constexpr float SecondsToLook = 0.9f;
    if (feature->IsFirstVisit())
        GetTimerService()->StartTimer(
            SecondsToLook, WhileAlive([feature] { feature->ShowInfoPopup(); }), TimeMode::RealTime);
}

// Draws everything that depends on the level: the progress, the rewards, the bonus chest and the
// places in the sand. It runs when the screen opens, after each completed level, and after a
// failed request once the island is enabled again.
void TreasureIslandGameplayLobbyController::InitNewLevel() {
    const auto feature = GetFeature<TreasureIslandFeature>();
    // Keep the old island if the feature no longer has one, since the code below reads it without
    // a check.
    if (const auto latest = feature->TryGetTreasureIslandData()) _island = latest;
    const auto view = View();
    const auto inventory = GetService<InventoryBingoService>();
    // Take this reference after _island has been replaced, because it points into that message.
    const auto& level = _island->currentlevel();

    view->_levelProgressText->SetText(
        "Level " + std::to_string(level.level()) + "/" + std::to_string(_island->levelcount()));
    for (int i = 0; i < std::ssize(view->_levelDots); ++i) {
        const auto& dot = view->_levelDots[static_cast<std::size_t>(i)];
        dot->GetObject().SetActive(i < _island->levelcount());
        // Dots count from 0 and levels from 1. At level 3 of 5, dots 0 and 1 are done, dot 2 is
        // the current one, and dots 3 and 4 are still to come.
        dot->SetColor(i + 1 < level.level()    ? view->_doneColor
                      : i + 1 == level.level() ? view->_currentColor
                                               : view->_comingColor);
    }
    inventory->Display(ItemsAggregator::Aggregate(level.completionreward().items()), *view->_levelRewardPv);
    for (const auto& state : view->_megaRewardChestStates)
        state->SetActive(state->Name() == feature->FinalChestPrizeId());
    ShowBonusChest(*view, *_island, *inventory);

    const TreasureIslandLevel* const layout = FindLayout(*view, level);
    if (!layout)
        Debugger::LogError(
            "[Feature][TreasureIsland] the chests are not shown: no level of the template has enough places",
            std::to_string(level.chestcount()) + " chests");
    // Without a layout nothing matches, so all the containers are hidden and no chests of the
    // previous level remain.
    for (const TreasureIslandLevel& other : view->_levels) other._levelContainer->SetActive(&other == layout);
    if (!layout) return;
    for (int i = 0; i < std::ssize(layout->_cells); ++i) {
        TreasureIslandGameplayCellView& cell = *layout->_cells[static_cast<std::size_t>(i)];
        // A layout may have more places than the level has chests: with 12 cells and 10 chests,
        // the last two are hidden.
        cell.GetObject().SetActive(i < level.chestcount());
        // The same cells serve several levels, so remove the reward that the previous level left
        // here.
        cell._reward->Clear();
        // Look up the chest by the cell's own id, not by its index: the order of the cells in the
        // template need not follow the ids.
        const pellavo::Items* const content = ContentOf(level, cell._chestId);
        if (!content) {
            cell._onInitLocked.Raise();
        } else if (pellavo::Any(*content)) {
            cell._onInitUnlocked.Raise();
            inventory->Display(*content, *cell._reward);
        } else {
            cell._onInitEmpty.Raise();
        }
    }
}

void TreasureIslandGameplayLobbyController::UpdateKeysAmountPanel() {
    const std::int64_t keys = GetFeature<TreasureIslandFeature>()->GetTreasureIslandKeysAmount();
    View()->_textKeysAmount->SetText(std::to_string(keys));
    View()->_hostText->SetText(keys > 0 ? "Pick a chest.\nIt costs a key." : "You need a key.\nYour cards hide them.");
}

// Opening a chest

void TreasureIslandGameplayLobbyController::OnChestClicked(TreasureIslandGameplayCellView& cell) {
    // Checks everything that forbids opening before it changes any state, so a refused click
    // leaves the screen ready for the next one.
    const auto feature = GetFeature<TreasureIslandFeature>();
    if (!_pendingPlayerAction || _isLeaving || feature->IsOver()) return;
    // An opened chest can't be opened again, even if it was empty.
    if (ContentOf(_island->currentlevel(), cell._chestId)) return;
    if (feature->GetTreasureIslandKeysAmount() < 1) {
        cell._onChestClickedWithNoKeys.Raise();
        return feature->ShowOutOfKeysSale();
    }
    // Clear this before sending: until the answer comes, further clicks stop at the first check,
    // so a key can't be spent on two chests at once.
    _pendingPlayerAction = false;
    cell._onChestClickedWithKeys.Raise();
    feature->UnlockChest(
        cell._chestId, WhileAlive([this, cell = stage::Ref<TreasureIslandGameplayCellView>(&cell)](const auto& chest) {
            // Skip the animation if the player is leaving. They get the contents of the chest anyway.
            if (!View() || _isLeaving) return;
            if (chest) return PlayChest(*cell, chest);
            // The chest has already reacted to the click, so set it back to its closed look.
            cell->_onInitLocked.Raise();
            GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
            // The level isn't drawn again here but at the next OnTreasureIslandEnabled. Until then
            // the player can go on with what is shown.
            _isOutdated = true;
            EnterPendingPlayerActionState();
        }));
}

// Plays the opening of one chest, and then hands over to the bonus chest and the end of the level
// or island. The lambdas copy the shared pointer, because they run after this method has returned.
void TreasureIslandGameplayLobbyController::PlayChest(
    TreasureIslandGameplayCellView& cell, const std::shared_ptr<UnlockedIslandChest>& chest) {
    // Leaving is blocked only from here on. While the request was under way the exit button still
    // worked, which is why the answer checks _isLeaving.
    View()->_exitButton->SetInteractable(false);
    View()->_onBlockPlayerAction.Raise();
    cell._onChestUnlocked.Raise();
    const bool isEmpty = !pellavo::Any(chest->Content->Items());
    // Check this before emptiness: the chest with the idol may have no items, and must not play as
    // an empty one.
    if (chest->Answer->islevelcompleted()) {
        cell._onChestUnlockedHasIdol.Raise();
        GetSoundService()->LoadAndPlaySound("sfx_island_idol");
    } else if (isEmpty) {
        cell._onChestUnlockedEmpty.Raise();
        GetSoundService()->LoadAndPlaySound("sfx_island_sand");
    } else {
        chest->Content->ShowIn(*cell._reward);
        GetSoundService()->LoadAndPlaySound("sfx_island_find");
        // Collect keys immediately, since the player needs them. Other rewards stay visible in their chests until the
        // level ends or the player leaves.
        if (TotalOf(chest->Content->Items(), ItemType::TreasureIslandKeys) > 0) chest->Content->Collect(*this);
        else _wonItems.push_back(chest->Content);
    }
    // The order matters: the bonus chest has to finish, including its popup, before the level's
    // popup may start, since both use _onPopupClosed.
    After(View()->_chestOpenTime, [this, chest] {
        PlayBonusChest(*chest, [this, chest] {
            if (chest->Answer->islevelcompleted()) return PlayLevelEnd(*chest);
            // Check the island as well: some servers report only the end of the island, and not the end of its last
            // level.
            if (chest->Answer->istreasureislandcompleted()) return ShowMegaReward(chest->IslandReward);
            // Reached only if neither the level nor the island is completed. Otherwise the steps
            // that follow the rewards go on to a new level or leave the lobby.
            EnterPendingPlayerActionState();
        });
    });
}

void TreasureIslandGameplayLobbyController::PlayBonusChest(const UnlockedIslandChest& chest, const Step& done) {
    // Replace the island and keep the old one: the bar starts from the old progress, and a new
    // tier shows only in the comparison of the two.
    const auto before = std::exchange(_island, std::make_shared<TreasureIsland>(chest.Answer->treasureisland()));
    if (!_island->has_bonuschest()) return done();
    const int tier = BonusTierOf(*_island);
    const bool isHigher = tier > 0 && tier != BonusTierOf(*before);
    // The bar keeps the old tier's scale until it is full. If 19 of 20 keys were used and one more
    // brings the new tier, it moves from 19 to 20 of 20, although the new progress is already 0 of
    // 30.
    const int needed = ProgressOf(*before).Needed;
    const auto keys = static_cast<float>(isHigher ? needed : ProgressOf(*_island).Keys);
    // Runs when a new tier has been reached and draws the chest with its new look and reward. Only
    // then does the bar change to the next tier's scale.
    const Step onFilled = [this, done, tier] {
        ShowBonusChest(*View(), *_island, *GetService<InventoryBingoService>());
        // The first tier waits until the player closes its popup, so `done` is stored for the
        // close button. Later tiers only wait for a short time.
        if (tier == 1) {
            _onPopupClosed = done;
            return View()->_onBonusChestUnlocked.Raise();
        }
        View()->_onBonusChestUpgrade.Raise();
        After(View()->_bonusChestUpgradeDelay, done);
    };
    // If the bonus chest has reached its last tier, there is no bar to fill.
    if (!before->bonuschest().has_nexttier()) return isHigher ? onFilled() : done();
    // The tween changes only the bar and its text. If the tier is higher, the rest of the sequence
    // depends on its completion.
    Tweens().Register(stage::Tween::Value(static_cast<float>(ProgressOf(*before).Keys), keys,
        View()->_bonusChestSliderFillTime, [this, needed](float shown) { ShowBonusProgress(*View(), shown, needed); })
                          .SetTarget(View().Get())
                          .OnComplete(isHigher ? onFilled : Step()));
    // Without a new tier nothing waits for the bar: the player can go on while it is still moving.
    // With a new tier `done` must not run here, since onFilled takes care of it.
    if (!isHigher) done();
}

// Called when the idol has been found, which completes the level.
void TreasureIslandGameplayLobbyController::PlayLevelEnd(const UnlockedIslandChest& chest) {
    // Rewards that stayed in their chests are collected before the popup shows the level's own
    // reward. The lambdas copy `chest`, because the reference doesn't last until they run.
    GiveWonRewards([this, chest] {
        chest.LevelReward->ShowIn(
            *View()->_levelCompletePopupRewardPv, ItemsAggregator::Aggregate(chest.LevelReward->Items()));
        // Set this before raising _onIdolFound, so that the close button has a step to run. The
        // reward is collected after the popup closes, then the album has its turn, and only then
        // does the level change.
        _onPopupClosed = [this, chest] {
            chest.LevelReward->Collect(*this, [this, chest] {
                GetFeature<GlobalCollectionFeature>()->AfterRewards(
                    WhileAlive([this, chest] { OnLevelRewardSeen(chest); }));
            });
        };
        View()->_onIdolFound.Raise();
    });
}

void TreasureIslandGameplayLobbyController::OnLevelRewardSeen(const UnlockedIslandChest& chest) {
    // WhileAlive covers this controller, but the view may have gone while the album was busy.
    if (!View()) return;
    View()->_onLevelChange.Raise();
    if (chest.Answer->istreasureislandcompleted()) return ShowMegaReward(chest.IslandReward);
    // The island isn't completed, so there is a next level. InitNewLevel takes it from the feature
    // and draws it, and after that the player may choose again.
    After(View()->_levelChangeDelay, [this] {
        InitNewLevel();
        EnterPendingPlayerActionState();
    });
}

// Shows the island's last reward in a popup of its own, and leaves the lobby in each case: after
// the popup closes, if it can't be shown, or immediately if there is no config with its name.
void TreasureIslandGameplayLobbyController::ShowMegaReward(const std::shared_ptr<PendingReward>& reward) {
    const Step leave = WhileAlive([this] { ExitLobby(); });
    const auto* const config = GetFeature<TreasureIslandFeature>()->TryGetTreasureIslandConfig();
    if (!config) return leave();
    const auto popup = Create<TreasureIslandMegaRewardController>();
    popup->Init(config->MegaRewardPopupPrefabName, reward);
    // Subscribe before showing the popup, so that its closing can't be missed. The album has its
    // turn before the lobby closes.
    Keep(popup->OnClose.Subscribe(
        [this, leave](const PopupControllerBase&) { GetFeature<GlobalCollectionFeature>()->AfterRewards(leave); }));
    GetPopupService()->Show(popup, PopupDisplayMode::Regular, [leave](const Result<>& shown) {
        // A popup that failed to open can't be closed by the player, who would be stuck here. If
        // `leave` runs twice, ExitLobby ignores the second call.
        if (shown.Failed()) leave();
    });
}

// Collecting rewards, and leaving

void TreasureIslandGameplayLobbyController::GiveWonRewards(Step done) {
    // Empty the list first, so that no reward is collected a second time when the player leaves
    // later.
    const auto rewards = std::exchange(_wonItems, {});
    // Without rewards no callback would come, so go on immediately.
    if (rewards.empty()) return done();
    // Count all the rewards before collecting the first. If a reward calls back immediately, the
    // count still can't reach zero before the last one is done. With three rewards it goes 2, 1,
    // 0, and `done` runs once.
    const auto left = std::make_shared<std::size_t>(rewards.size());
    for (const auto& reward : rewards)
        reward->Collect(*this, [left, done] {
            if (--*left == 0) done();
        });
}

// Every sequence that stays in the lobby must end here, or the exit button and the chests remain
// blocked. It uses the view without a check, so callers must know that there is one.
void TreasureIslandGameplayLobbyController::EnterPendingPlayerActionState() {
    // If the time ran out during an animation, OnTimerEnded raised nothing, and this is where the
    // player learns of it.
    if (GetFeature<TreasureIslandFeature>()->IsOver()) View()->_onFeatureTimerEnd.Raise();
    View()->_onPendingPlayerAction.Raise();
    View()->_exitButton->SetInteractable(true);
    _pendingPlayerAction = true;
}

void TreasureIslandGameplayLobbyController::OnTimerEnded() {
    // Don't interrupt a chest that is being opened: EnterPendingPlayerActionState raises the event
    // when the sequence is over.
    if (View() && _pendingPlayerAction) View()->_onFeatureTimerEnd.Raise();
}

void TreasureIslandGameplayLobbyController::ExitLobby() {
    // Both exit buttons and the last popup lead here, so only the first call counts. From then on
    // clicks on chests are ignored too.
    if (std::exchange(_isLeaving, true)) return;
    // The transition starts after the last reward has been collected. The lambda holds the feature
    // and not this controller.
    GiveWonRewards(
        [feature = GetFeature<TreasureIslandFeature>()] { feature->StartTreasureIslandLobbyTransitionOut(); });
}

// Runs the action later, unless the controller or its view has gone by then. In that case the rest
// of the sequence is dropped, so nothing that must happen without the screen should depend on it.
void TreasureIslandGameplayLobbyController::After(float seconds, Step action) {
    GetTimerService()->StartTimer(seconds, WhileAlive([this, action = std::move(action)] {
        if (View()) action();
    }));
}

}  // namespace Engine
