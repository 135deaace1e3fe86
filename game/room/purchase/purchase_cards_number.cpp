/*
 * Runs one button that buys a fixed number of cards, from its price tag to its flight into the
 * panel shown before the round. The view decides nothing about the game: the controller reads
 * price, discount, rewards and race from the features and pushes them into it. Price and extras
 * are filled in when the view loads and again when the stake changes, and the price also follows
 * the discount. A purchase needs a value in `_price`, which UpdatePrice sets and clears, and its
 * answer arrives in OnBought. Timers drive the idle movement, the delayed stake animation and the
 * pause before a saga's room changes its game.
 */
#include "game/room/purchase/purchase_cards_number.h"

#include "framework/texts/currency_utils.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "game/album/global_collection_feature.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/minigames/tokens/token_items.h"
#include "game/race/card_minigame_assets.h"
#include "game/race/card_minigame_model.h"
#include "game/race/room_race_feature.h"
#include "game/room/purchase/pregame_parts.h"
#include "game/room/purchase/pregame_view.h"
#include "game/room/purchase/purchase_cards_number_view.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/room_feature.h"
#include "game/round/shadow_tier_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/sagas/saga_track_room_rotation_controller.h"
#include "game/session/server_time_service.h"
#include "protocol/cmdDataRoomInfo.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/motion/tween.h"

namespace Engine {

STAGE_REGISTER(PurchaseCardsNumberView);

namespace {

constexpr int LimitToFormat = 10000;
// Caps the number beside the puzzle icon: if the purchase data says 6, the button shows 4.
constexpr int MostCollectibles = 4;
// Degrees between one card and the next.
constexpr float CardSpread = 7;

}  // namespace

// Replaces the whole button with the lock. This is separate from the SetInteractable call in
// UpdatePrice, which leaves the button and its price in view.
void PurchaseCardsNumberView::EnableButton(bool enabled) {
    _buyButton->GetObject().SetActive(enabled);
    SetShown(_extras, enabled);
    _cardsCount->GetObject().SetActive(enabled);
    SetShown(_lockIcon, !enabled);
}

void PurchaseCardsNumberView::SetCardNumber(int number) {
    _cardsCount->SetText(number == 1 ? "1 card" : std::to_string(number) + " cards");
    // Icons past the number are hidden. The angles are centred on zero so that the hand stays
    // upright: 4 cards get 10.5, 3.5, -3.5 and -10.5 degrees, and a single card gets 0.
    for (int i = 0; i < static_cast<int>(_cardsIcons.size()); ++i) {
        _cardsIcons[i]->SetActive(i < number);
        // Fan them out like a hand of cards.
        _cardsIcons[i]->GetTransform().SetLocalRotation({0, 0, CardSpread * ((number - 1) / 2.0F - i)});
    }
}

// Shows one of three contents: coins, credits or free. A final price of 0 counts as free in either
// currency. With a price of 200 and a discounted price of 150, the old price reads 200 and the
// main text shows 150 in the discount color.
void PurchaseCardsNumberView::SetPrice(bool isCredit, int price, int discountedPrice) {
    const bool hasDiscount = discountedPrice != price;
    SetShown(_coinsPriceContent, discountedPrice != 0 && !isCredit);
    SetShown(_creditsPriceContent, discountedPrice != 0 && isCredit);
    SetShown(_freeContent, discountedPrice == 0);
    if (_oldPriceText) {
        _oldPriceText->GetObject().SetActive(hasDiscount);
        _oldPriceText->SetText(CurrencyUtils::InFull(price));
    }
    // The text of the other currency keeps its old words, which doesn't matter because its content
    // was hidden above.
    const auto& text = isCredit ? _priceCreditsText : _priceCoinsText;
    if (!text) return;
    // Rounding up keeps a shortened price from looking lower than what the player pays.
    text->SetText(CurrencyUtils::FormatCurrencyDefault(
        discountedPrice, LimitToFormat, {.roundMode = CurrencyUtils::Format::RoundMode::Ceil}));
    // White has to be set again because the same text is reused after a discount ends.
    text->SetColor(hasDiscount ? _discountPriceColor : stage::Color{1, 1, 1, 1});
}

void PurchaseCardsNumberView::SetButtonImage(int tier) {
    if (!_rim) return;
    // Tier 0 has no rim, so tier 1 uses the first image. Tiers beyond the list share the last one:
    // with 3 images, tier 5 gives min(5, 3) - 1 = 2. The check for an empty list matters, because
    // 0 - 1 would wrap around to a huge index.
    const bool hasRim = tier > 0 && !_buttonImages.empty();
    _rim->GetObject().SetActive(hasRim);
    if (hasRim) _rim->SetSprite(_buttonImages[std::min(static_cast<std::size_t>(tier), _buttonImages.size()) - 1]);
}

void PurchaseCardsNumberView::SetCollectibles(int number) {
    SetShown(_puzzleIcon, number >= 1);
    if (!_puzzlesNumber) return;
    _puzzlesNumber->GetObject().SetActive(number >= 1);
    _puzzlesNumber->SetText(std::to_string(number));
}

void PurchaseCardsNumberView::SetTokens(
    std::size_t place, const std::shared_ptr<const stage::Sprite>& picture, int amount) {
    // Tokens beyond the last place in the row are dropped. An amount of 0 is turned into a null
    // picture, which hides the image.
    if (place < _tokens.size()) _tokens[place].Show(amount > 0 ? picture : nullptr, amount);
}

void PurchaseCardsNumberView::SetLanterns(const std::shared_ptr<const stage::Sprite>& picture, int amount) {
    // A view may have no place for lanterns. Show uses the image without checking it, so the check
    // has to happen here.
    if (_lanterns._image) _lanterns.Show(picture, amount);
}

void PurchaseCardsNumberView::PurchaseCardToken::Show(
    const std::shared_ptr<const stage::Sprite>& picture, int amount) const {
    _image->GetObject().SetActive(picture != nullptr);
    _image->SetSprite(picture);
    _text->SetText(amount > 0 ? std::to_string(amount) : "");
    SetShown(_maxlabel, amount > 0);
}

void PurchaseCardsNumberView::ShowChest(int tier) {
    // If there are more stakes than chests, the highest stakes all have the best chest.
    const int best = std::min(tier, static_cast<int>(_chests.size()) - 1);
    // Switches the other chests off as well, so a second call after a stake change swaps the
    // chest. With an empty list, `best` is -1 and the loop does nothing.
    for (int i = 0; i < static_cast<int>(_chests.size()); ++i) _chests[i]->SetActive(i == best);
}

void PurchaseCardsNumberView::Sparkle() {
    if (!_particles) return;
    // Hiding first restarts the effect if it is still shown from the previous stake change.
    _particles->Hide();
    _particles->Show();
}

void PurchaseCardsNumberView::Move() {
    if (_animator) _animator->SetTrigger(_changeTierAnim);
}

void PurchaseCardsNumberView::PrepareFlight() {
    _buyButton->GetObject().Hide();
    SetShown(_extras, false);
    SetShown(_particles, false);
    // A running animator could keep changing the button while the tweens of FlyToPreGame move it.
    if (_animator) _animator->SetEnabled(false);
}

PurchaseCardsNumberController::PurchaseCardsNumberController(int cardsNumber, stage::Ref<PreGamePanelView> preGamePanel)
    : _cardsNumber(cardsNumber), _preGamePanel(preGamePanel) {}

void PurchaseCardsNumberController::OnViewLoaded() {
    View()->GetObject().Show();
    View()->GetObject().SetName("Buy " + std::to_string(_cardsNumber));
    Keep(View()->BuyButton()->OnClick.Subscribe([this] { Buy(); }));
    Keep(GetFeature<ShadowTierFeature>()->OnTierChanged.Subscribe(
        [this](bool isIncreased) { OnTierChanged(isIncreased); }));
    // Catches a discount that the player receives while this screen is open. Changes to a discount
    // already in use are followed by the subscription in UpdatePrice.
    Keep(GetFeature<TimedBoosterFeature>()->RoomDiscounts().OnDeposited.Subscribe(
        [this](const BoosterPtr&) { UpdatePrice(); }));
    Keep(GetFeature<RoomRaceFeature>()->OnRaceChanged.Subscribe([this] { ShowLanterns(); }));
    View()->SetCardNumber(_cardsNumber);
    UpdatePrice();
    ShowExtras();
    WaitToMove(true);
    const GameContentSagaTrack* const track = GetFeature<SagaFeature>()->CurrentTrack();
    // DisableBeforeNextGame uses the current track without checking it, so it may be reached only
    // past this line.
    if (!GetFeature<RoomFeature>()->Data()->IsSaga || !track) return;
    Keep(track->RoomRotationController()->OnCycleUpdated.Subscribe([this] { DisableBeforeNextGame(); }));
    DisableBeforeNextGame();
}

// Starts over whenever the rotation reports a new cycle, which also enables the button again. With
// 60 seconds left and a block of 3, the button is disabled after 57 seconds. If no new cycle
// arrives, it is enabled 3 + 5 = 8 seconds later, 5 seconds after the planned change.
void PurchaseCardsNumberController::DisableBeforeNextGame() {
    // How many seconds the button stays disabled after the planned change, if the next game doesn't arrive. After that,
    // the player can buy cards for the old game again.
    constexpr double LongestDisabled = 5;
    const auto& rotation = *GetFeature<SagaFeature>()->CurrentTrack()->RoomRotationController();
    // Otherwise the timer of the previous cycle could disable the button in the middle of the new
    // one.
    if (_disableTimer) _disableTimer->StopTimer();
    const auto setDisabled = [this](bool isDisabled) {
        _isDisabled = isDisabled;
        // Goes through UpdatePrice because the button also depends on whether the room sells this
        // number of cards.
        UpdatePrice();
    };
    setDisabled(false);
    if (rotation.NextCycleAt < 1 || rotation.IsSingleRotation() || rotation.RotationFetchNeeded()) return;
    const double left =
        std::chrono::duration<double>(GetService<ServerTimeService>()->TimeLeft(rotation.NextCycleAt)).count();
    // With less time left than the block lasts, the difference is zero or negative. The minimum of
    // 0.01 then disables the button almost at once.
    _disableTimer = GetTimerService()->StartTimer(std::max(left - View()->BlockBuyButtonBeforeRoomRotation, 0.01),
        WhileAlive([this, setDisabled] {
            setDisabled(true);
            _disableTimer = GetTimerService()->StartTimer(View()->BlockBuyButtonBeforeRoomRotation + LongestDisabled,
                WhileAlive([setDisabled] { setDisabled(false); }), TimeMode::RealTime);
        }),
        TimeMode::RealTime);
}

void PurchaseCardsNumberController::UpdatePrice() {
    const auto purchases = GetFeature<CardPurchaseFeature>();
    const auto* const entry = purchases->GetCardsNumByIndex(_cardsNumber);
    View()->BuyButton()->SetInteractable(entry && !_isDisabled);
    // Cleared before the early return, so that Buy refuses when there is no entry for this number
    // of cards.
    _price.reset();
    if (!entry) return;

    _discount = GetFeature<TimedBoosterFeature>()->RoomDiscounts().TryGetActiveByRoom(
        GetFeature<RoomFeature>()->Data()->RoomId);
    // Update the price when the discount changes or ends.
    if (_discount) _discountChanged = _discount->OnChanged.Subscribe([this] { UpdatePrice(); });
    // PriceOf reads `_discount`, so the discount has to be looked up first.
    _price = PriceOf(*entry);
    View()->SetPrice(!purchases->IsCardPriceCoins(), entry->value(), *_price);
}

// An entry lists a price for each discount variant it supports. If it costs 200 and lists 150 for
// variant 2, a discount of variant 2 gives 150, while an unlisted variant gives the full 200.
int PurchaseCardsNumberController::PriceOf(const CardPurchaseFeature::CardPrice& entry) const {
    if (_discount)
        for (const auto& value : entry.discountedvalues())
            if (value.roomdiscount() == _discount->Variant) return value.value();
    return entry.value();
}

void PurchaseCardsNumberController::ShowExtras() {
    const auto purchases = GetFeature<CardPurchaseFeature>();
    // The room counts stakes from 1, the view from 0.
    const int tier = GetFeature<RoomFeature>()->Data()->ShadowTier - 1;
    View()->SetButtonImage(tier);
    View()->SetCollectibles(std::min(purchases->TryGetCollectibles(_cardsNumber).value_or(0), MostCollectibles));
    const bool hasChest = _cardsNumber >= View()->GuaranteedChestCardsNumber &&
                          purchases->TryGetChests(_cardsNumber).value_or(0) > 0 &&
                          !GetFeature<GlobalCollectionFeature>()->IsLocked();
    if (hasChest) View()->ShowChest(tier);
    ShowTokens();
    ShowLanterns();
}

void PurchaseCardsNumberController::ShowTokens() {
    const auto* const minigames = GetFeature<CardPurchaseFeature>()->TryGetMiniGameTokens(_cardsNumber);
    if (!minigames) return;
    // Counts on across the minigames, so that their tokens share one row: two tokens of the first
    // and one of the second take places 0, 1 and 2.
    std::size_t place = 0;
    for (const auto& minigame : minigames->value())
        for (const auto& token : minigame.tokens()) {
            pellavo::Item item;
            item.set_id(token.id());
            // The callback keeps its own copy of the place, so a picture lands in the right spot
            // in whatever order the pictures arrive. The view is checked because it may be gone by
            // then.
            GetFeature<MinigameTokenFeature>()->LoadItemSprite(item, Style::Default,
                WhileAlive([this, place = place++, amount = token.maxtotal()](const Result<stage::Sprite>& picture) {
                    if (View()) View()->SetTokens(place, picture.SharedData(), amount);
                }));
        }
}

// No race, or no configuration for this number of cards, hides the lanterns. A progress bar race
// shows a total: 5 tokens per card and 4 cards give 20. Other races show just the picture for the
// stake, which is passed on counted from 1.
void PurchaseCardsNumberController::ShowLanterns() {
    const auto& assets = GetFeature<RoomRaceFeature>()->CardMinigameGameAssets();
    const auto race = assets ? GetFeature<RoomRaceFeature>()->TryGetCardMinigameGameConfig(_cardsNumber) : nullptr;
    if (!race) return View()->SetLanterns(nullptr, 0);
    if (assets->GameType() == CardMinigameGameType::ProgressBar)
        return View()->SetLanterns(assets->Token(), race->TokensPerCard * _cardsNumber);
    View()->SetLanterns(assets->GetFullTokenSprite(GetFeature<RoomFeature>()->Data()->ShadowTier), 0);
}

void PurchaseCardsNumberController::OnTierChanged(bool isIncreased) {
    UpdatePrice();
    ShowExtras();
    // If the player changes the stake again before the delay is over, just the last change is
    // animated. The price and the extras have already been updated without waiting.
    if (_tierChange) _tierChange->StopTimer();
    _tierChange = GetTimerService()->StartTimer(
        isIncreased ? View()->ChangeTierForwardDelay : View()->ChangeTierBackwardDelay, WhileAlive([this, isIncreased] {
            View()->Move();
            if (isIncreased) View()->Sparkle();
            WaitToMove(true);
        }),
        TimeMode::RealTime);
}

// Schedules itself again after each move. With delays of 8 and 2, the first move comes after 10
// seconds and later ones every 8, so buttons with different extra delays don't move in unison. A
// total of 0 or less turns the movement off.
void PurchaseCardsNumberController::WaitToMove(bool isFirst) {
    if (_waiting) _waiting->StopTimer();
    const float delay = View()->WaitAnimationDelay + (isFirst ? View()->WaitAnimationDelayPerNumber : 0);
    if (delay <= 0) return;
    _waiting = GetTimerService()->StartTimer(delay, WhileAlive([this] {
        View()->Move();
        WaitToMove(false);
    }),
        TimeMode::RealTime);
}

void PurchaseCardsNumberController::Buy() {
    const auto purchases = GetFeature<CardPurchaseFeature>();
    // The feature is shared by the buttons, so a purchase started by another one blocks this one
    // too.
    if (!_price || purchases->IsPurchasingCards() ||
        GetFeature<RoomFeature>()->CurrentRoomSubState() != RoomSubState::PurchaseCards)
        return;
    if (!GetFeature<TradeFeature>()->CanPayOrShop(CurrencyOf(purchases->IsCardPriceCoins()), *_price)) return;
    ShowLoadingScreen();
    _purchase = GetPopupService()->MarkBusy();
    // Subscribed before the request, so that even an immediate answer is received. Listening just
    // for this purchase also keeps the button from reacting when another one buys.
    _answer = purchases->OnCardsPurchaseCompleted.Subscribe(
        [this](const Result<>& answer, const RoomData* bought) { OnBought(answer, bought); });
    GetFeature<TooltipFeature>()->StopCursorGuide();
    purchases->PurchaseCards(_cardsNumber);
}

void PurchaseCardsNumberController::OnBought(const Result<>& answer, const RoomData* bought) {
    // Everything that Buy blocked is released before the result is examined, so a failed purchase
    // doesn't leave the loading screen up.
    _answer.End();
    _purchase.End();
    HideLoadingScreen();
    if (answer.Failed()) return GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
    if (!bought) return;
    GetSoundService()->LoadAndPlaySound("sfx_Generic_click_purchase");
    FlyToPreGame();
}

void PurchaseCardsNumberController::FlyToPreGame() {
    const auto& container = _preGamePanel->PurchasedCardsContainer();
    const auto& target = _preGamePanel->PurchasedCardsTarget();
    // Without both of these, the button stays where it is.
    if (!container || !target) return;
    View()->PrepareFlight();
    // Leave a gap, so that the other buttons keep their places.
    stage::Object& gap = stage::Object::Create("Gap", View()->GetObject().Parent());
    // The index has to be read while the button is still among its siblings, before it moves to
    // the container.
    gap.SetSiblingIndex(View()->GetObject().SiblingIndex());
    View()->GetObject().SetParent(&container->GetObject());
    // Give the button the anchors of its target, so that it stays in that place even if the window is resized.
    stage::RectTransform& own = *View()->GetRect();
    // Changing the anchors can shift the button, so its position is saved and put back, and the
    // flight starts where the player tapped.
    const stage::Vector3 from = own.Position();
    own.SetAnchors(target->AnchorMin(), target->AnchorMax());
    own.SetPosition(from);
    // This works as a destination because the button now has the same anchors as the target.
    const stage::Vector2 to = target->AnchoredPosition();
    const float duration = _preGamePanel->PurchaseAnimationDuration;
    // Separate tweens let each axis follow its own curve, so the path can bend. Both last equally
    // long.
    Tweens().Register(
        stage::Tween::MoveAnchoredX(View(), to.x, duration).SetEase(_preGamePanel->PurchaseAnimationCurvePosX));
    Tweens().Register(
        stage::Tween::MoveAnchoredY(View(), to.y, duration).SetEase(_preGamePanel->PurchaseAnimationCurvePosY));
}

void PurchaseCardsNumberController::OnChildrenDisposed() {
    // Some may never have started, such as the one for sagas in an ordinary room.
    for (const auto& timer : {_tierChange, _waiting, _disableTimer})
        if (timer) timer->StopTimer();
}

}  // namespace Engine
