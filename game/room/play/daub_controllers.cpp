/*
 * Carries out daubs on the room's cards and collects what lies on the daubed squares. A click goes
 * through TryDaub, which passes the daub to the daub feature; the card shows it when that feature
 * raises OnDaubed and ShowDaub runs. Free daubs don't wait for this event and update the card
 * directly. Both paths call BingoController::CheckAutoBingo at the end, because a daub may
 * complete a pattern. Bomb explosions have their own controller, which plays one animation per
 * square hit.
 */
#include "game/room/play/daub_controllers.h"

#include "framework/ui/sound_service.h"
#include "game/guide/tooltip_feature.h"
#include "game/room/board/board_controller.h"
#include "game/room/board/square_token_controller.h"
#include "game/room/effects/bonus_disappear_controller.h"
#include "game/room/effects/bonus_effect_config.h"
#include "game/room/effects/daub_bonus_appear_controller.h"
#include "game/room/find_in_room.h"
#include "game/room/play/bingo_controller.h"
#include "game/room/play/show_safely.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/burst_point_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"

namespace Engine {

void DaubBaseController::OnInitialize(ResultCallback operationComplete) {
    _board = FindInRoom<BoardController>(*this);
    _bingo = FindInRoom<BingoController>(*this);
    _textAnimation = FindInRoom<TextAnimationController>(*this);
    const RoomIdConfigNew& config = *GetFeature<RoomFeature>()->Data()->RoomIdConfig;
    _coinTakeAnim = CreateTakeAnimation(config.CoinDisappearAssetName);
    _creditTakeAnim = CreateTakeAnimation(config.CreditDisappearAssetName);
    _houseTakeAnim = CreateTakeAnimation(config.HouseDisappearOverAssetName);
    _bonusTakeAnim = CreateTakeAnimation("");
    operationComplete({});
}

// Creates an animation for collected bonuses. Doesn't wait until its template has loaded, because a round works without
// it.
std::shared_ptr<BonusDisappearController> DaubBaseController::CreateTakeAnimation(const std::string& assetName) {
    auto animation = Create<BonusDisappearController>();
    animation->SetDefaultAssetName(assetName);
    animation->Initialize();
    return animation;
}

void DaubBaseController::CheckBonus(SquareController& square) {
    const int card = square.CardPosition();
    const auto bonus = square.Data()->Bonus;
    RoomData& room = *GetFeature<RoomFeature>()->Data();
    if (!bonus) {
        return ShowSafely([&] { _textAnimation->AnimateExp(card, *square.View()->GetRect(), room.DaubRewardXp); });
    }
    const auto take = [&](BonusDisappearController& animation, int count,
                          std::shared_ptr<const stage::Template> look = {}) {
        ShowSafely([&] { animation.Animate(card, *square.View()->BonusTransform(), count, std::move(look)); });
    };
    const auto takeAmount = [&](BonusDisappearController& animation) {
        take(animation, 0);
        ShowSafely(
            [&] { _textAnimation->AnimateBonus(card, *square.View()->GetRect(), bonus->Amount, bonus->Effect); });
    };
    switch (bonus->Effect) {
        case BonusEffectType::coins: return takeAmount(*_coinTakeAnim);
        case BonusEffectType::bingoCredits: return takeAmount(*_creditTakeAnim);
        // Incremented before use: if two houses were taken so far, this one is passed as 3. The
        // counting happens outside ShowSafely, so the total grows whatever becomes of the
        // animation.
        case BonusEffectType::houses: return take(*_houseTakeAnim, ++room.TakenHouses);
        case BonusEffectType::bonusSquares:
            // This animation takes its look from the bonus itself; if the bonus has none, nothing
            // is shown.
            if (bonus->BonusConfig && bonus->BonusConfig->BonusDisappearView)
                take(*_bonusTakeAnim, 0, bonus->BonusConfig->BonusDisappearView);
            return;
        case BonusEffectType::minigameTokens: return ShowSafely([&] { Board().SquareTokens().DaubToken(square); });
        case BonusEffectType::daubs:
            // Ask the server which squares the bomb hits. Don't ask if the cards came with complementary bonuses: in
            // that case, the server reports the squares without a request.
            if (!GetFeature<BoardFeature>()->Data()->HasComplementaryBonuses())
                GetFeature<DaubFeature>()->DaubBomb(card, square.Position());
            return;
        default: return;
    }
}

void DaubBaseController::RemoveLayer(SquareController& square) {
    // The data changes first, because the redraw has to show the square without that layer.
    GetFeature<BoardFeature>()->RemoveLayerFromSquare(*square.Data(), square.CardPosition());
    ShowSafely([&] { Board().GetCard(square.CardPosition())->Redraw(square); });
}

void DaubClassicController::OnInitialize(ResultCallback operationComplete) {
    DaubBaseController::OnInitialize([this, operationComplete = std::move(operationComplete)](const Result<>& result) {
        // The handlers are set up inside the base's callback, because they need the board and
        // bingo controllers that the base looks up.
        Keep(Board().OnSquareClicked.Subscribe([this](int card, int position, int) {
            if (!TryDaub(card, position)) ToggleFakeDaub(card, position);
        }));
        Keep(GetFeature<DaubFeature>()->OnDaubed.Subscribe([this](int card, int position, int) {
            // Daubs reported after the round is over change nothing on the card.
            if (GetFeature<RoomFeature>()->CurrentGameSubState() != GameSubState::RoundOver) ShowDaub(card, position);
        }));
        operationComplete(result);
    });
}

// Returns true if the square accepted the daub, which includes removing a layer. On false, the
// click handler toggles a fake daub instead, while auto daub leaves the square for a later ball.
bool DaubClassicController::TryDaub(int cardPosition, int position) {
    const auto daubs = GetFeature<DaubFeature>();
    if (!daubs->CanDaub(cardPosition, position)) return false;
    const auto square = Board().GetSquare(cardPosition, position);
    // A layered square gives up its layer and isn't daubed by this call, so daubing it takes
    // another one.
    if (square->Data()->IsLayeredNumber) {
        RemoveLayer(*square);
        return true;
    }
    // The daub is still sent after an instant bingo was claimed, unlike in FreeDaubController.
    if (Bingo().TryRequestInstantBingo(cardPosition, position))
        GetFeature<TooltipFeature>()->MarkGuideCompleted("daub_instantBingo");
    daubs->DaubSquare(cardPosition, position, square->Number());
    return true;
}

// Marks a square that was clicked although it can't be daubed, or removes the mark. Squares that
// are daubed, free, layered, instant bingos or burst points are left alone, as is the whole card
// once it can't win.
void DaubClassicController::ToggleFakeDaub(int cardPosition, int position) {
    const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
    const auto square = card ? card->FindSquare(position) : nullptr;
    if (!square || !GetFeature<BingoFeature>()->CanStillWin(cardPosition)) return;
    if (square->IsDaubOrFree() || square->IsLayeredNumber || square->IsInstantBingo) return;
    if (GetFeature<BurstPointFeature>()->IsSquareBurstPoint(*card, position)) return;
    if (!GetFeature<RoomFeature>()->Data()->RoomIdConfig->ShowFakeDaub) return;
    GetSoundService()->LoadAndPlaySound("sfx_Game_daub_wrong");
    // The view is set before the data flips, so both get the same new value: with FakeDaub false,
    // the view gets true and then the data becomes true. Swapping the two lines would give the
    // view the old state.
    ShowSafely([&] { Board().GetSquare(cardPosition, position)->SetFakeDaub(!square->FakeDaub); });
    square->FakeDaub = !square->FakeDaub;
}

void DaubClassicController::ShowDaub(int cardPosition, int position) {
    OnDaubed.Raise(cardPosition, position);
    // Bonus effects start from views on the square, so they run before SetDaub changes it.
    if (const auto square = Board().GetSquare(cardPosition, position)) CheckBonus(*square);
    ShowSafely([&] { Board().GetCard(cardPosition)->SetDaub(position); });
    Bingo().CheckAutoBingo(cardPosition, false);
    GetFeature<TooltipFeature>()->MarkGuideCompleted("daub");
}

void FreeDaubController::Daub(int cardPosition, int squarePosition, const pellavo::SharedBonus* bonus) {
    if (!IsInitialized()) return Debugger::LogError("[Controller][FreeDaub] Daub IsInitialized");
    if (GetFeature<RoomFeature>()->CurrentGameSubState() == GameSubState::RoundOver) return;
    const auto square = Board().GetSquare(cardPosition, squarePosition);
    if (!square) return;
    // Runs ahead of the instant bingo check, whose early return would otherwise lose the bonus.
    if (bonus) GetFeature<DaubFeature>()->TriggeredBonusesAndBurstPoint(*bonus);
    // Claiming an instant bingo shows the free daub itself. Neither OnDaubed nor CheckBonus runs
    // here in that case.
    if (Bingo().TryRequestInstantBingo(cardPosition, squarePosition)) return;
    if (square->Data()->IsLayeredNumber) {
        // Removing a layer raises no OnDaubed and collects no bonus, but the pattern check below
        // still runs.
        RemoveLayer(*square);
    } else {
        OnDaubed.Raise(cardPosition, squarePosition);
        CheckBonus(*square);
        ShowSafely([&] { Board().GetCard(cardPosition)->SetFreeDaub(squarePosition); });
    }
    Bingo().CheckAutoBingo(cardPosition, false);
}

void DaubBombController::OnInitialize(ResultCallback operationComplete) {
    Keep(GetFeature<DaubFeature>()->OnBombExplosion.Subscribe(
        [this](int card, int bomb, const std::vector<int>& squares) { BombExplosion(card, bomb, squares); }));
    _bombExplosion = Create<DaubBonusAppearController>();
    _bombExplosion->SetDefaultAssetName(GetFeature<RoomFeature>()->Data()->RoomIdConfig->BombExplosionAssetName);
    _bombExplosion->Initialize();
    operationComplete({});
}

void DaubBombController::BombExplosion(int cardPosition, int bombPosition, const std::vector<int>& squares) {
    const auto bomb = FindInRoom<BoardController>(*this)->GetSquare(cardPosition, bombPosition);
    // The starting place is optional: if the bomb's square isn't found, `from` is null and the
    // explosions are still played.
    const auto from = bomb ? PlaceOf(bomb->View()->GetRect()) : nullptr;
    // Explosions follow the order of the list. With 0.2 seconds between them, three squares get
    // the delays 0, 0.2 and 0.4.
    float delay = 0;
    for (const int square : squares) {
        _bombExplosion->Animate(cardPosition, square, nullptr, {.From = from, .Delay = delay, .IsBomb = true});
        delay += GetFeature<RoomFeature>()->Data()->RoomIdConfig->Animations().DelayBetweenBombExplosions;
    }
}

}  // namespace Engine
