/*
 * Runs one bingo card: it creates a controller for each square, keeps the squares' looks in step
 * with the card's data, and adds the bingo button, alerts, burst points and race tokens. Square
 * controllers stay at their positions, while a shuffle changes which data belongs to a position,
 * so Redraw fetches the data anew. While _isShuffling is set, redraws and daubs are skipped, and
 * the full Redraw at the end of the animation catches up from the data. Burst points are drawn on
 * top of the squares and therefore come after them.
 */
#include "game/room/board/card_controller.h"

#include <algorithm>

#include "framework/logs/debugger.h"
#include "game/race/card_minigame_assets.h"
#include "game/race/card_minigame_model.h"
#include "game/race/room_race_feature.h"
#include "game/race/screens/card_minigame_card_tokens.h"
#include "game/room/board/burst_point_controller.h"
#include "game/room/board/card_shuffle.h"
#include "game/room/board/square_neighbours.h"
#include "game/room/effects/bonus_effect_config.h"
#include "game/room/play/bingo_alerts.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "protocol/cmdDataPurchaseCards.pb.h"

namespace Engine {

const RoomIdConfigNew& CardController::RoomConfig() const { return *GetFeature<RoomFeature>()->Data()->RoomIdConfig; }

void CardController::OnViewLoaded() {
    // The squares come first, because the alerts and the race token that are set up below work on
    // a card that already has them.
    CreateSquares();
    const int cardPosition = Data()->CardPosition;
    if (!RoomConfig().AutoBingo) {
        View()->SetBingoButton(true);
        View()->BingoButton()->GetObject().SetName("Bingo " + std::to_string(cardPosition));
        Keep(View()->OnBingoClicked.Subscribe([this, cardPosition] {
            // During a shuffle the squares on screen are still moving, so a click is dropped and
            // the button stays usable.
            if (_isShuffling) return;
            // Turned off before the event is raised, so that a second click doesn't claim again
            // until EnableBingoButton turns the button back on.
            View()->BingoButton()->SetInteractable(false);
            OnBingo.Raise(cardPosition, true);
        }));
    }
    if (const auto& card = View()->CardButton())
        Keep(card->OnClick.Subscribe([this, cardPosition] { OnCardSelected.Raise(cardPosition); }));
    CreateBingoAlerts();
    ShowCardMinigame();
}

// A race whose game is a progress bar only changes the look of the bingo button. Other games
// create a token, which is remembered when it arrives and offered to every square;
// PlaceCardMinigameToken picks the centre. Redraw offers it again, so the token follows the centre
// after a shuffle.
void CardController::ShowCardMinigame() {
    const auto race = GetFeature<RoomRaceFeature>();
    if (!race->CardMinigameConfig() || !race->CardMinigameGameAssets()) return;
    const CardMinigameGameAssets& assets = *race->CardMinigameGameAssets();
    if (assets.GameType() == CardMinigameGameType::ProgressBar)
        return View()->SetCustomBingoButtonSprite(assets.BingoButton(), assets.BingoCollectibleButton());
    Create<CardMinigameGameTokenController>()->Init(
        race->CardMinigameConfig(), GetFeature<RoomFeature>()->Data()->ShadowTier, [this](ViewBase& token) {
            _cardMinigameToken = &token;
            for (const auto& square : _squares) PlaceCardMinigameToken(*square);
        });
}

// Shows a lantern, the token of a race, on the free square in the middle of the card. A shuffle may have moved that
// square.
void CardController::PlaceCardMinigameToken(SquareController& square) {
    if (_cardMinigameToken && IsCentre(*square.Data()) && square.View()->HasCardMinigameComponent())
        square.SetCardMinigameToken(*_cardMinigameToken);
}

void CardController::RemoveCardMinigameToken() {
    // The reference is emptied as the token is hidden, so a later Redraw doesn't place it on the
    // card again.
    if (_cardMinigameToken) std::exchange(_cardMinigameToken, {})->GetObject().Hide();
}

void CardController::ShowCardMinigameReward(BingoAnimationView& banner) {
    const auto& config = GetFeature<RoomRaceFeature>()->CardMinigameConfig();
    const int tokens = GetFeature<BoardFeature>()->GetCardMinigameTokensGuaranteed(Data()->CardPosition);
    // The reward view arrives through a callback, so the banner is held by a reference that is
    // checked again before use.
    if (config && tokens > 0)
        Create<CardMinigameBingoRewardController>()->Init(config->CardMinigame->Config->AssetName, tokens,
            [place = stage::Ref<BingoAnimationView>(&banner)](ViewBase& reward) {
                if (place) place->SetCardMinigameReward(reward);
            });
}

void CardController::CreateSquares() {
    const auto& views = View()->SquareViews();
    const int cardPosition = Data()->CardPosition;
    // The first square in shuffled order takes the first view of the template, the second takes
    // the next, and so on. If the template runs out of views, the squares made so far remain and
    // the rest are left out.
    for (const auto& [position, data] : Data()->ShuffledSquares()) {
        const auto index = _squares.size();
        if (index >= views.size())
            return Debugger::LogError(
                "[Controller][Card] the bingo card is not complete: its template has too few squares",
                std::to_string(views.size()) + " squares");
        const auto square = Create(std::make_shared<SquareController>(cardPosition, position));
        // The data must be in place before the square is initialized and before the lines below
        // draw it.
        square->InjectData(data);
        square->Initialize(*views[index]);
        views[index]->GetObject().SetName(std::to_string(cardPosition) + ":" + std::to_string(data->Number));
        _squares.push_back(square);
        if (data->LayerNumber != 0) square->View()->SetLayer();
        // This is a virtual call, so a subclass can draw the centre in its own way, but it must
        // have its own fields ready before OnViewLoaded of this class runs.
        if (IsCentre(*data)) RoomConfig().ShowCenter ? ShowCenter(*square) : SetCenterFreeDaub(position);
    }
}

// Collects the alerts first and then gives each one the card's data before initializing it.
// Subclasses change the choice of alerts through AddBingoAlertOptionalControllers.
void CardController::CreateBingoAlerts() {
    if (RoomConfig().PlayButtonBingoAlert) AddBingoAlert<BingoAlertButtonController>();
    AddBingoAlertOptionalControllers();
    for (const auto& alert : _bingoAlerts) {
        alert->InjectData(SharedData());
        static_cast<ControllerBase&>(*alert).Initialize();
    }
}

void CardController::AddBingoAlertOptionalControllers() {
    // A view with its own X alert takes precedence, and the static alert is then not added even if
    // the room's config asks for it.
    if (View()->XPatternAlert()) AddBingoAlert<BingoAlertXController>();
    else if (RoomConfig().PlaySquareBingoAlert) AddBingoAlert<BingoAlertStaticController>();
}

// Queues one load for each square and hands onComplete to the queue as its final step. Redraw can
// cope with a bonus that has no config, because it then shows the token's sprite.
void CardController::InitializeBonusConfigs(ResultCallback onComplete) {
    OperationsQueue queue = CreateOperationQueue();
    for (const auto& square : _squares)
        queue.AndOptional([square](const ResultCallback& done) { square->LoadAssetConfig(done); });
    queue.Finally(std::move(onComplete)).Run("");
}

void CardController::InitializeBurstPoints(ResultCallback onComplete) {
    OperationsQueue queue = CreateOperationQueue();
    for (const auto& [position, burstPoint] : Data()->BurstPoints()) {
        const auto controller = Create<BurstPointController>();
        // This pointer shares ownership of the whole card data, so the burst point inside it stays
        // valid as long as the controller holds it.
        controller->InjectData(std::shared_ptr<const CardData::BurstPoint>(SharedData(), burstPoint));
        controller->SetDefaultAssetName(burstPoint->asset().name());
        // The key is the square's origin position, and GetBurstPoint converts its argument in the
        // same way. That is how a burst point is still found after a shuffle has moved its square.
        _burstPoints[Data()->OriginPosition(position)] = controller;
        queue.AndOptional([controller](ResultCallback done) { controller->Initialize(std::move(done)); });
        // A burst point that counts as a daub marks its square in the data at once, without
        // waiting for the marker to load.
        if (!burstPoint->countsasdaub()) continue;
        Data()->FindSquare(position)->SetDaub();
        Redraw(*GetSquare(position));
    }
    queue
        .Finally(InAnyCase([this, onComplete = std::move(onComplete)](const Result<>& result) {
            // The card may have been disposed of while the markers were loading. The caller still
            // gets the result, but nothing is drawn.
            if (!IsDisposed()) ShowBurstPoints();
            onComplete(result);
        }))
        .Run("");
}

void CardController::ShowBurstPoints() {
    // If several burst points change the look of a square, the one with the highest value wins.
    std::map<SquareBaseView*, const SquareTriggeringBpConfig*> looks;
    for (const auto& [position, burstPoint] : Data()->BurstPoints()) {
        const auto controller = GetBurstPoint(position);
        const auto place = GetSquare(position);
        // Without a loaded marker the square is drawn as usual, so it doesn't stay blank.
        if (!controller || !controller->View()) {
            Redraw(*place);
            continue;
        }
        place->SetBurstPoint(*controller->View());
        if (controller->View()->SquareEmpty() && !place->Data()->IsDaubOrFree()) place->View()->SetEmpty();
        for (const auto& square : _squares) {
            const auto* const look = controller->TryGetTriggeringSquareConfig(*Data(), position, square->Position());
            if (!look) continue;
            // The first look found for a square is stored, and a later one replaces it only if its
            // MinValue is higher. With looks starting at 1, 3 and 3, the first of the two that
            // start at 3 is kept.
            auto& best = looks.try_emplace(square->View().Get(), look).first->second;
            if (look->MinValue > best->MinValue) best = look;
        }
    }
    // The looks are applied only after all burst points have been visited, when the best one for
    // each square is known and no redraw above can cover it.
    for (const auto& [square, look] : looks) {
        square->SetBackground(true, look->BgSprite, look->BgColor);
        square->InjectTextColor(look->TextColor);
    }
}

// Returns null and logs an error if no square is at this position. Callers that use the result
// without a check rely on the position being on the card.
std::shared_ptr<SquareController> CardController::GetSquare(int position) const {
    for (const auto& square : _squares)
        if (square->Position() == position) return square;
    Debugger::LogError("[Controller][Card] No controller has position", std::to_string(position));
    return nullptr;
}

std::shared_ptr<SquareController> CardController::GetSquareByNumber(int number) const {
    for (const auto& square : _squares)
        if (square->Number() == number) return square;
    Debugger::LogError("[Controller][Card] No controller has number", std::to_string(number));
    return nullptr;
}

// The controllers are registered in InitializeBurstPoints, so a lookup before that finds nothing,
// logs an error and returns null.
std::shared_ptr<BurstPointController> CardController::GetBurstPoint(int squarePosition) const {
    if (const auto found = _burstPoints.find(Data()->OriginPosition(squarePosition)); found != _burstPoints.end())
        return found->second;
    Debugger::LogError(
        "[Controller][Card]There is no burst point in position", "Position: " + std::to_string(squarePosition) + " ");
    return nullptr;
}

void CardController::Redraw() {
    if (_isShuffling) return;
    for (const auto& square : _squares) Redraw(*square);
    // This has to follow the loop, because redrawing a square replaces the background that a burst
    // point gave it.
    ShowBurstPoints();
    RedrawShadow();
}

// Draws a square from its current data. The order of the cases is their priority: a daub hides
// everything else, then come the centre, a free daub, a layer, an instant bingo and a bonus. A
// free daub looks like an ordinary one if the room doesn't show free daubs, except on a centre
// that is shown. The fake daub is removed first and put back last, so that it lies over whichever
// look was chosen.
void CardController::Redraw(SquareController& square) {
    if (_isShuffling) return;
    square.SetFakeDaub(false);
    const auto data = Data()->FindSquare(square.Position());
    square.InjectData(data);
    SquareBaseView& view = *square.View();
    view.GetObject().SetName(std::to_string(Data()->CardPosition) + ":" + std::to_string(data->Number));

    const bool isCentre = IsCentre(*data) && RoomConfig().ShowCenter;
    if (data->IsDaub || (data->IsFreeDaub && !isCentre && !RoomConfig().ShowFreeDaub)) ShowDaubed(square, false);
    else if (isCentre) ShowCenter(square);
    else if (data->IsFreeDaub) SetFreeDaub(square.Position());
    else if (data->LayerNumber != 0) view.SetLayer();
    else if (data->IsInstantBingo) view.SetInstanceBingo();
    else if (const auto& bonus = data->Bonus)
        square.SetBonus(bonus->BonusConfig ? bonus->BonusConfig->SquareBonusSprite : bonus->TokenSprite);
    else view.SetDefault();
    if (data->FakeDaub) square.SetFakeDaub(true);
    square.ShowTokenPiece();
    PlaceCardMinigameToken(square);
}

// A daub that comes during a shuffle isn't drawn now. The Redraw at the end of the shuffle shows
// it, provided that it is in the card's data.
void CardController::SetDaub(int position) {
    if (_isShuffling) return;
    if (const auto square = GetSquare(position)) ShowDaubed(*square, true);
    RedrawShadow();
}

// The flag is true for a new daub and false for a redraw. It makes no difference here, but
// overriding methods receive it too.
void CardController::ShowDaubed(SquareController& square, bool) { square.SetDaub(*Data()); }

void CardController::SetFreeDaub(int position) {
    // During a shuffle this also goes to SetDaub, which then returns without drawing.
    if (_isShuffling || !RoomConfig().ShowFreeDaub) return SetDaub(position);
    if (const auto square = GetSquare(position)) square->SetFreeDaub(*Data());
    RedrawShadow();
}

void CardController::FixWrongDaubs() {
    for (const auto& square : _squares) {
        square->SetFakeDaub(false);
        // The data must be cleared along with the view, or the next Redraw would bring the fake
        // daub back.
        square->Data()->FakeDaub = false;
    }
}

// The banner and the end of the alerts both wait for the view's delay, so alerts keep playing
// until then. The race reward is added only if the view returns a banner.
void CardController::SetBingo(int bingoPlace) {
    GetTimerService()->StartTimer(View()->BingoAnimationDelay(), WhileAlive([this, bingoPlace] {
        if (auto* const banner = View()->SetBingo(bingoPlace, !RoomConfig().AutoBingo)) ShowCardMinigameReward(*banner);
        StopAlerts();
    }),
        TimeMode::RealTime);
}

// Alerts stop both when the card is locked and when it is unlocked.
void CardController::BlockCard(bool lockCard) {
    View()->BlockCard(lockCard);
    StopAlerts();
}

void CardController::SetCoolDown(bool cooldown) {
    // The button is restored before the view applies the cooldown. After the end of the round, the
    // last step here switches the buttons off whatever the cooldown did.
    EnableBingoButton();
    View()->SetCoolDown(cooldown, !RoomConfig().AutoBingo, BoardData::CooldownTimer);
    if (IsRoundOver()) View()->DeactivateButtons();
}

void CardController::SetCoolDownTimer(float tick) {
    if (!RoomConfig().AutoBingo) View()->SetCoolDownTimer(tick);
}

// Despite its name, this turns the button off once the round is over.
void CardController::EnableBingoButton() {
    if (const auto& button = View()->BingoButton()) button->SetInteractable(!IsRoundOver());
}

bool CardController::IsRoundOver() const {
    return GetFeature<RoomFeature>()->CurrentGameSubState() == GameSubState::RoundOver;
}

void CardController::PlayAlerts(const std::vector<PatternResult>& results, bool forcePlayBingoAlert) {
    for (const auto& alert : _bingoAlerts) alert->TryPlay(results, forcePlayBingoAlert);
}

void CardController::StopAlerts() {
    for (const auto& alert : _bingoAlerts) alert->Stop();
}

// Only StartChoosing depends on whether the card can still win. Other states pass through, so a
// choice can also be ended on a card that was never offered.
void CardController::ActivateSelectCardState(ShuffleButtonState state) {
    // Don't offer a card that can no longer win.
    if (state != ShuffleButtonState::StartChoosing || GetFeature<BingoFeature>()->CanStillWin(Data()->CardPosition))
        View()->ActivateCardButton(state);
}

// Animates a shuffle. Other changes to the card become visible when the animation has ended.
void CardController::Shuffle() {
    if (_isShuffling) return;
    std::vector<int> shifts;
    const int rows = Data()->Rows;
    // Works out how far each column moves from what is on screen. With 5 rows, a column shown with
    // shift 4 whose new shift is 1 moves by (1 - 4 + 5) % 5 = 2. The new shift is stored in the
    // same step as the starting point for the next shuffle.
    for (const auto& [column, shift] : Data()->Shifts())
        shifts.push_back((shift - std::exchange(_shownShifts[column], shift) + rows) % rows);
    const std::function<void()> finish = WhileAlive([this] {
        _isShuffling = false;
        Redraw();
        OnShuffleFinished.Raise();
    });
    auto* const animation = View()->GetObject().Find<CardShuffleAnimView>();
    // Without an animation the card takes its new look immediately, and OnShuffleFinished is still
    // raised.
    if (!animation) return finish();
    _isShuffling = true;
    std::vector<stage::Ref<stage::RectTransform>> squares;
    for (const auto& square : _squares) squares.push_back(square->View()->GetRect());
    animation->Shuffle(squares, shifts, finish);
}

// Goes through the whole card, because one daub can change the shadows of the squares around it.
// Squares without a shadow component are skipped.
void CardController::RedrawShadow() {
    const auto board = GetFeature<BoardFeature>();
    for (const auto& square : _squares)
        if (const auto& shadow = square->View()->ShadowComponent())
            ActivateGOPerNeighbours(
                shadow->Neighbours(), board->GetSquareDefaultNeighbours(Data()->CardPosition, square->Position()));
}

// A square's own sprites take precedence over those of the card. The result may be null, so
// callers check it.
std::shared_ptr<const SquareSpritesPerNeighboursConfig> CardController::SpritesFor(const SquareBaseView& square) const {
    return square.SpritesPerNeighbours() ? square.SpritesPerNeighbours() : View()->SpritesPerNeighbours();
}

// Refreshes the covered squares around a new daub, since their look depends on which sides are
// covered. The daubed square's config decides which neighbours are visited, and each neighbour is
// then drawn with its own config.
void CardController::SetCardEmptyViews(int daubedPosition) {
    const CardData& card = *Data();
    const auto changed = SpritesFor(*GetSquare(daubedPosition)->View());
    if (!changed) return;
    // Returns the neighbours of this position that are daubed or free.
    const auto coveredNeighbours = [&card](int position, const SquareSpritesPerNeighboursConfig& config) {
        const GridCell cell = SquarePositionUtils::ConvertToGrid(card, position);
        std::vector<SquareOffset> offsets;
        for (const SquareOffset offset : config.Neighbours) {
            const GridCell neighbour{cell.x + offset.x, cell.y + offset.y};
            // Cells for which this is false are skipped before they are converted to a position,
            // so that no square is looked up outside the grid.
            if (!card.IsSquareGridBorder(neighbour)) continue;
            if (card.FindSquare(SquarePositionUtils::ConvertFromGrid(card, neighbour))->IsDaubOrFree())
                offsets.push_back(offset);
        }
        return offsets;
    };
    const GridCell daubed = SquarePositionUtils::ConvertToGrid(card, daubedPosition);
    for (const SquareOffset offset : coveredNeighbours(daubedPosition, *changed)) {
        const int position =
            SquarePositionUtils::ConvertFromGrid(card, GridCell{daubed.x + offset.x, daubed.y + offset.y});
        SquareBaseView& view = *GetSquare(position)->View();
        const auto config = SpritesFor(view);
        const auto sides = GetFeature<BoardFeature>()->GetSquareDaubedNeighbours(card.CardPosition, position);
        // A sprite that matches the daubed sides is the first choice. If there is none, the
        // neighbours component draws the covered sides, and without a config or that component the
        // square gets the plain empty look.
        const auto sprite = config ? GetSpritePerNeighbours(config->Sprites, sides) : nullptr;
        if (sprite) view.SetEmpty(sprite);
        else if (config && view.NeighboursComponent())
            view.NeighboursComponent()->SetDaubedNeighbours(coveredNeighbours(position, *config));
        else view.SetEmpty();
    }
}

}  // namespace Engine
