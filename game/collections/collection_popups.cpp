/*
 * Fills two popups: one shows a tier of a collection with the player's counts and trades, the
 * other the items that a completed tier has earned. InitCollection has to run before the first one
 * loads, since OnViewLoaded builds the cells once, for the tier set by then. After that,
 * ShowCounts and ShowReward bring the same cells, buttons and prize up to date, after a trade as
 * well as at the start. If the popup was given won collectibles, it only reports on the round: its
 * counts come from the stored dictionaries and trading is off.
 */
#include "game/collections/collection_popups.h"

#include "framework/ui/controller_factory.h"
#include "framework/ui/into_image.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/boosters/double_achievement_feature.h"
#include "game/catalogue/collection.h"
#include "game/collections/achievement_feature.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collectible_popups.h"
#include "game/collections/collection_feature.h"
#include "game/collections/generic_collectible.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/round/room_feature.h"
#include "stage/motion/tween.h"
#include "stage/screen/canvas.h"

namespace Engine {

class CollectibleCellView final : public BaseView<> {
public:
    stage::Ref<stage::Button> _button;
    stage::Ref<ExtendedButton> _tradeButton;
    stage::Ref<CollectibleView> _collectible;

    void SetName(const std::string& name) { _name->SetText(name); }
    // Pops the picture only when the count has risen since the last call: 2 to 3 pops, while 4 to
    // 1, as when doubles are spent, doesn't. The first call never pops, because `_shown` is still
    // -1.
    void SetCount(std::int64_t count) {
        // What has been traded for shows itself.
        if (_shown >= 0 && count > _shown)
            Tweens().Register(stage::Tween::PunchScale(_picture, {0.4f, 0.4f, 0}, 0.4f, 2));
        // Has to follow the comparison above, which needs the former count.
        _shown = count;
        _count->SetActive(count > 1);
        _countText->SetText("×" + std::to_string(count));
        // A piece that the player lacks stays in its place, but faded.
        _picture->SetAlpha(count > 0 ? 1 : 0.4f);
    }
    void SetNew(bool isNew) { _new->SetActive(isNew); }

private:
    stage::Ref<stage::Text> _name, _countText;
    stage::Ref<stage::Object> _count, _new;
    stage::Ref<stage::CanvasGroup> _picture;
    std::int64_t _shown = -1;

    STAGE_DESCRIBE(CollectibleCellView, (BaseView<>), _button, _tradeButton, _collectible, _name, _countText, _count,
                   _new, _picture)
};
STAGE_REGISTER(CollectibleCellView);

class CollectionPopupView final : public BasePopupView<const GameContentCollection> {
public:
    stage::Ref<stage::Text> _title, _progress;
    // What the others are copied from.
    stage::Ref<CollectibleCellView> _cell;
    stage::Ref<ExtendedButton> _tradeAllButton;
    // What the set pays, until it is complete.
    stage::Ref<stage::Object> _prize;
    stage::Ref<PackageView> _reward;
    // One of them: how long it still pays twice.
    stage::Ref<stage::Object> _paysOnce;
    stage::Ref<TimerText> _paysTwice;
    // In its place after a round.
    stage::Ref<ExtendedButton> _goOnButton;
    stage::Ref<stage::Button> _closeButton;

    STAGE_DESCRIBE(CollectionPopupView, (BasePopupView<const GameContentCollection>), _title, _progress, _cell,
                   _tradeAllButton, _prize, _reward, _paysOnce, _paysTwice, _goOnButton, _closeButton)
};
REGISTER_SCREEN(CollectionPopupView, CollectionPopupController);

class CollectionCompletePopupView final : public BasePopupView<const pellavo::Items> {
public:
    stage::Ref<stage::Text> _name;
    stage::Ref<stage::Image> _icon;
    stage::Ref<PackageView> _rewards;
    stage::Ref<ExtendedButton> _claimButton;

    STAGE_DESCRIBE(CollectionCompletePopupView, (BasePopupView<const pellavo::Items>), _name, _icon, _rewards,
                   _claimButton)
};
REGISTER_SCREEN(CollectionCompletePopupView, CollectionCompletePopupController);

void CollectionPopupController::OnViewLoaded() {
    const auto view = View();
    const auto collectibles = GetFeature<CollectibleItemFeature>();
    view->_title->SetText(Data()->Name);
    view->_cell->GetObject().Hide();
    // ShowCounts takes the cells to be in the tier's order, so they are added in that order and
    // before its first call. If there is no such tier, there are no cells, and its loop never
    // touches the null pointer.
    if (const auto* const tier = Data()->Collectibles.Find(_tier))
        for (const GameContentCollectible* collectible : *tier) AddCell(*collectible);
    Keep(view->_tradeAllButton->OnClick.Subscribe([this, collectibles] {
        // The inner function may capture by reference, because Trade calls it before returning and
        // doesn't store it.
        Trade([&](ResultCallback done) { collectibles->TradeAllCollectibles(Data()->Id, _tier, std::move(done)); });
    }));
    Keep(view->_goOnButton->OnClick.Subscribe([this] { View()->Close(); }));
    Keep(view->_closeButton->OnClick.Subscribe([this] { View()->Close(); }));
    // After a round this changes no count, because ShowCounts then reads `_before` and `_won`, not
    // what the player has now.
    Keep(collectibles->OnCollectibleAdded.Subscribe([this](int) { ShowCounts(); }));
    ShowCounts();
    ShowReward();
}

// With a double achievement it shows both amounts.
void CollectionPopupController::ShowReward() {
    // The tiers are keyed by their number as text, so tier 2 is found under "2". A tier without an
    // entry has no prize to show.
    const std::string* const achievement = Data()->RollingGroupsCompletionAchievementIds.Find(std::to_string(_tier));
    const pellavo::Package* const reward =
        achievement ? GetFeature<AchievementFeature>()->TryGetPackageByAchievementId(std::atoi(achievement->c_str()))
                    : nullptr;
    // The prize is hidden once the tier is complete, so Trade calls this function again after each
    // answer.
    const bool isOpen = reward && !GetFeature<CollectibleItemFeature>()->IsCollectionTierComplete(*Data(), _tier);
    View()->_prize->SetActive(isOpen);
    if (!isOpen) return;
    const auto doubles = GetFeature<DoubleAchievementFeature>();
    const auto booster = doubles->TBDoubleAchievement().TryGetBooster(*achievement);
    View()->_paysOnce->SetActive(!booster);
    View()->_paysTwice->GetObject().SetActive(booster != nullptr);
    // When the countdown calls back, the whole prize is worked out again, so the label and the
    // amounts change together.
    _time.Show(booster, View()->_paysTwice, WhileAlive([this] { ShowReward(); }));
    GetService<InventoryBingoService>()->Display(reward->items(), *View()->_reward, {},
                                                 booster ? doubles->GetMultipliedTypes() : ItemMultiplierEffect());
}

void CollectionPopupController::AddCell(const GameContentCollectible& collectible) {
    const auto cell = ShowCopy(*View()->_cell);
    Create<GenericCollectibleController>(collectible, *cell->_collectible);
    cell->SetName(collectible.Name);
    // Depends on the round alone: a piece that the player already had is marked too if he won
    // another.
    cell->SetNew(_won[collectible.Id] > 0);
    Keep(cell->_tradeButton->OnClick.Subscribe([this, id = collectible.Id] {
        Trade([&](ResultCallback done) {
            GetFeature<CollectibleItemFeature>()->TradeUpCollectible(id, std::move(done));
        });
    }));
    cell->_button->SetEnabled(!IsAfterRound());
    // The handler keeps a reference to the collectible, not a copy, so the collection must outlive
    // the subscription.
    if (!IsAfterRound())
        Keep(cell->_button->OnClick.Subscribe([this, &collectible] {
            GetPopupService()->Show(GetControllerFactory()->Create<CollectibleInfoPopupController>(collectible),
                                    PopupDisplayMode::OnTopShowPrevious);
        }));
    _cells.push_back(cell);
}

// Counts the pieces again and derives the text and the state of the buttons from them. Safe to
// repeat, except that `_hadGap` remembers what earlier calls saw.
void CollectionPopupController::ShowCounts() {
    const auto* const tier = Data()->Collectibles.Find(_tier);
    // After a round the count is what was there before plus what was won. With 1 before and 2 won
    // it is 3; starting from the player's present collectibles could give 5, if the 2 had been
    // claimed already.
    const auto& owned = IsAfterRound() ? _before : GetFeature<CollectibleItemFeature>()->UserCollectibles();
    std::size_t found = 0;
    bool canTradeAny = false, hasDoubles = false;
    for (std::size_t i = 0; i < _cells.size(); ++i) {
        const GameContentCollectible& collectible = *(*tier)[i];
        const std::int64_t count = owned[collectible.Id] + _won[collectible.Id];
        found += count > 0;
        // Never reset, so a gap seen at opening is still known when a trade fills it. A tier that
        // was complete from the start leaves this false, and no prize is announced.
        _hadGap |= owned[collectible.Id] == 0;
        const bool canTrade = !IsAfterRound() && GetFeature<CollectionFeature>()->CanTradeUp(collectible);
        canTradeAny |= canTrade;
        // One copy has to be left after a trade: at a ratio of 3, a count of 4 qualifies and 3
        // doesn't. The last piece is left out, as there is no next one to trade it for.
        hasDoubles |= count > Data()->CollectiblesTradeupRatio && i + 1 < _cells.size();
        _cells[i]->SetCount(count);
        _cells[i]->_tradeButton->GetObject().SetActive(canTrade);
    }
    std::string progress = "Set " + std::to_string(_tier);
    const bool isComplete = found == _cells.size();
    if (isComplete) {
        progress += " is complete.";
        if (_hadGap) progress += " Its prize comes next.";
    } else {
        // With 4 of 5 pieces in tier 2 this gives "Set 2: 4 of 5."
        progress += ": " + std::to_string(found) + " of " + std::to_string(_cells.size()) + ".";
        if (!IsAfterRound())
            progress +=
                " " + std::to_string(Data()->CollectiblesTradeupRatio) + " doubles of a piece make the next one.";
        else if (hasDoubles) progress += " Your doubles can be traded in the lobby.";
    }
    View()->_progress->SetText(progress);
    View()->_tradeAllButton->SetInteractable(canTradeAny && !_isTrading);
    // This condition and the next are exact opposites, so one of the two buttons is always shown,
    // and never both.
    View()->_tradeAllButton->GetObject().SetActive(!isComplete && !IsAfterRound());
    View()->_goOnButton->GetObject().SetActive(isComplete || IsAfterRound());
}

// Runs one trade at a time, for a single piece or the whole tier. `send` gets the callback that
// ends the trade, and has to call it on failure too, or further trades stay blocked.
void CollectionPopupController::Trade(const std::function<void(ResultCallback done)>& send) {
    if (std::exchange(_isTrading, true)) return;
    // Disables the button for trading everything while the answer is awaited.
    ShowCounts();
    send(WhileAlive([this](const Result<>& traded) {
        // Cleared before ShowCounts, which would otherwise leave that button disabled.
        _isTrading = false;
        ShowCounts();
        ShowReward();
        if (traded.Success()) GetSoundService()->LoadAndPlaySound("sfx_Generic_card_flip");
        else GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
    }));
}

// Refuses to open at a bad moment. `_isSeen` is then still false, so disposal reports the popup as
// missed.
void CollectionCompletePopupController::OnPreLoadAssets(ResultCallback onComplete) {
    const bool hasTime = GetFeature<CollectionFeature>()->CanShowCollectionPopup();
    onComplete(hasTime ? Result<>() : Result<>::Failure("a round is being played"));
}

// Calls `_onMissed` without a check, so InitAchievement must have been given a function that isn't
// empty.
void CollectionCompletePopupController::OnChildrenDisposed() {
    if (!_isSeen) _onMissed();
}

void CollectionCompletePopupController::OnViewLoaded() {
    _isSeen = true;
    Keep(GetFeature<RoomFeature>()->OnRoomStateChanged.Subscribe([this](RoomSubState state) {
        if (state != RoomSubState::Game) return;
        // Has to come before Close, because disposal reads it: a popup cut off by a round counts
        // as missed, even though it was on screen.
        _isSeen = false;
        View()->Close();
    }));
    GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
    // Without a matching collection the name and icon aren't set, but the rewards below are still
    // shown.
    if (const auto* const collection = GetFeature<CollectionFeature>()->TryGetCollection(_achievementId)) {
        View()->_name->SetText(collection->Name);
        GetFeature<CollectibleItemFeature>()->LoadCollectionIcon(*collection, IntoImage(View()->_icon));
    }
    GetService<InventoryBingoService>()->Display(*Data(), *View()->_rewards);
    Keep(View()->_claimButton->OnClick.Subscribe([this] { View()->Close(); }));
}

}  // namespace Engine
