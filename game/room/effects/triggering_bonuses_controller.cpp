/*
 * Turns triggered bonuses into effects on the board: daubs that fly to squares, bonuses that
 * appear, callouts and chains of sparks. Bonuses arrive from the subscriptions to the daub feature
 * or from callers of the public functions, and Play sends each one to the function for its effect.
 * Bonuses name a card and a square, and CurrentPosition translates that into the square's position
 * at the moment, with 0 treated as not found. Burst points go through _bursts and end in
 * PlaySequence, which calls Play again for each bonus in the chain.
 */
#include "game/room/effects/triggering_bonuses_controller.h"

#include "game/room/board/board_controller.h"
#include "game/room/board/board_view.h"
#include "game/room/board/burst_point_controller.h"
#include "game/room/board/square_token_controller.h"
#include "game/room/effects/bonus_appear_controller.h"
#include "game/room/effects/bonus_effect_config.h"
#include "game/room/effects/daub_bonus_appear_controller.h"
#include "game/room/effects/round_anim_controller.h"
#include "game/room/find_in_room.h"
#include "game/room/play/show_safely.h"
#include "game/round/board_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/power_ups_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "protocol/sharedBonus.pb.h"

namespace Engine {

void TriggeringBonusesController::OnInitialize(ResultCallback operationComplete) {
    const RoomIdConfigNew& config = *GetFeature<RoomFeature>()->Data()->RoomIdConfig;
    // Creates whatever controller type the given pointer has, so the same code fills the single
    // members and the entries of the map.
    const auto begin = [this](auto& animation, const std::string& assetName) {
        animation = Create<typename std::remove_cvref_t<decltype(animation)>::element_type>();
        animation->SetDefaultAssetName(assetName);
        animation->Initialize();
    };
    begin(_freeDaub, config.FreeDaubAssetName);
    begin(_explosion, config.BombExplosionAssetName);
    begin(_luckyNumber, config.LuckyNumberDaubAssetName);
    for (const auto& [effect, assetName] : std::initializer_list<std::pair<BonusEffectType, std::string>>{
             {BonusEffectType::coins, config.CoinAppearAssetName},
             {BonusEffectType::bingoCredits, config.CreditAppearAssetName},
             {BonusEffectType::houses, config.HouseAppearOverAssetName},
             {BonusEffectType::daubs, config.BombAppearAssetName},
             {BonusEffectType::instantBingo, config.InstantBingoAppear},
             {BonusEffectType::minigameTokens, config.SquareTokenAssetName},
             {BonusEffectType::treasureIslandKeyFragments, config.SquareTokenAssetName}})
        begin(_appearances[effect], assetName);
    // Bonus squares appear with the same animation as bombs.
    _appearances[BonusEffectType::bonusSquares] = _appearances[BonusEffectType::daubs];

    // Has to exist before the subscription to burst points below, because Burst dereferences it.
    _bursts.emplace(config.Animations().DelayBetweenBurstPoint, GetTimerService());
    const auto daubs = GetFeature<DaubFeature>();
    Keep(daubs->OnBonusTriggered.Subscribe([this](int card, int square, const DaubFeature::Bonuses& bonuses) {
        for (const pellavo::SharedBonus& bonus : bonuses) Play(bonus, {.CardPosition = card, .SquarePosition = square});
    }));
    Keep(daubs->OnBurstPointsTriggered.Subscribe(
        [this](int card, int square, const DaubFeature::ChargedBurstPoints& points) {
            for (const auto& point : points) Burst(card, square, point);
        }));
    operationComplete({});
}

// If the square isn't found, the result is an empty function, and the effect starts at its target
// instead.
std::function<stage::Vector3()> TriggeringBonusesController::PlaceOfSquare(int cardPosition, int squarePosition) const {
    const auto square = FindInRoom<BoardController>(*this)->GetSquare(cardPosition, squarePosition);
    return square ? PlaceOf(square->View()->GetRect()) : nullptr;
}

// The trigger's delay matters only for daubs, bonus squares and lucky numbers. Callouts, nitro and
// key fragments start at once. An effect name that can't be converted is ignored.
void TriggeringBonusesController::Play(const pellavo::SharedBonus& bonus, const Trigger& trigger) {
    const auto effect = PregameShopFeature::TryConvertEffectType(bonus.effect());
    if (!effect) return;
    const auto callouts = FindInRoom<RoundAnimController>(*this);
    switch (*effect) {
        case BonusEffectType::daubs: return FreeDaub(bonus, trigger);
        case BonusEffectType::bonusSquares:
            if (trigger.From != Cause::Complementary) ShowSecondaryBonus(bonus, trigger);
            return;
        case BonusEffectType::luckyNumbers: {
            std::vector<std::shared_ptr<const pellavo::SharedBonus>> numbers;
            for (const auto& number : bonus.triggeredbonuses())
                numbers.push_back(std::make_shared<pellavo::SharedBonus>(number));
            // Lucky numbers that come from a daubed square are not played here.
            if (trigger.From != Cause::Square) TriggerLuckyNumbers(numbers, trigger.Delay, trigger.DurationFactor);
            return;
        }
        case BonusEffectType::doublePayout: return ShowSafely([&] { callouts->ShowDoublePayoutAnim(); });
        case BonusEffectType::doubleXp: return ShowSafely([&] { callouts->ShowDoubleXpAnim(); });
        case BonusEffectType::nitro:
            // This changes the round's state, so it stays outside ShowSafely and happens whether
            // or not the callout can be shown.
            GetFeature<PowerUpsFeature>()->SetNitro(true);
            return ShowSafely([&] { callouts->ShowNitroAnimation(); });
        case BonusEffectType::treasureIslandKeyFragments:
            if (trigger.From == Cause::Square) DaubKeyFragment(bonus, trigger);
            return;
        // Effects such as coins and credits end here, since they need nothing more when they are
        // triggered.
        default: return;
    }
}

// Called when a daubed square contains a key fragment that was hidden until then.
void TriggeringBonusesController::DaubKeyFragment(const pellavo::SharedBonus& bonus, const Trigger& trigger) {
    const auto board = FindInRoom<BoardController>(*this);
    const auto square = board->GetSquare(trigger.CardPosition, trigger.SquarePosition);
    if (!square) return;
    // The data changes before the effect starts, so DaubToken finds the key fragment on the
    // square.
    square->Data()->AddBonus({.Effect = BonusEffectType::treasureIslandKeyFragments, .Amount = bonus.amount()});
    board->SquareTokens().DaubToken(*square);
}

// Daubs the square that the bonus names. The daub flies there from the square that triggered it or, without such a
// square, from the middle of the card.
void TriggeringBonusesController::FreeDaub(const pellavo::SharedBonus& bonus, const Trigger& trigger) {
    const int cardPosition = bonus.position().card();
    const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
    if (!card) return;
    DaubBonusAppearController::Flight flight{.Delay = trigger.Delay, .DurationFactor = trigger.DurationFactor};
    auto* animation = _freeDaub.get();
    if (trigger.From == Cause::Square) {
        // A daub from a square is an explosion, and anything else uses the free daub's animation.
        // The bonus on the triggering square can name its own template. Without one, the
        // explosion's default template stays in use.
        animation = _explosion.get();
        flight.From = PlaceOfSquare(trigger.CardPosition, trigger.SquarePosition);
        const auto square = GetFeature<BoardFeature>()->FindSquare(trigger.CardPosition, trigger.SquarePosition);
        const auto look = square && square->Bonus ? square->Bonus->BonusConfig : nullptr;
        if (look) flight.Look = look->BonusDaubView;
    } else {
        // If the card isn't found on the board, From stays empty and the daub starts at the target
        // square.
        const auto shown = FindInRoom<BoardController>(*this)->GetCard(cardPosition);
        if (shown) flight.From = PlaceOf(shown->GetCardBaseView()->GetCenterSquareRect());
    }
    // Copies the bonus, because the flight can outlast the object that the caller's reference
    // points to.
    animation->Animate(cardPosition, card->CurrentPosition(bonus.position()),
        std::make_shared<const pellavo::SharedBonus>(bonus), flight);
}

void TriggeringBonusesController::TriggerLuckyNumbers(
    const std::vector<std::shared_ptr<const pellavo::SharedBonus>>& bonuses, float delay, float durationFactor) {
    // All numbers start with the same delay. A number whose card isn't in the round is skipped
    // without affecting the others.
    for (const auto& bonus : bonuses)
        if (const auto card = GetFeature<BoardFeature>()->FindCard(bonus->position().card()))
            _luckyNumber->Animate(card->CardPosition, card->CurrentPosition(bonus->position()), bonus,
                {.Delay = delay, .DurationFactor = durationFactor});
}

// Some bonuses put a second bonus on a square. This function adds that second bonus to the square's data, and shows how
// it arrives.
void TriggeringBonusesController::ShowSecondaryBonus(const pellavo::SharedBonus& bonus, const Trigger& trigger) {
    const auto effect = PregameShopFeature::TryConvertEffectType(bonus.secondarybonus().effect());
    const auto card = GetFeature<BoardFeature>()->FindCard(bonus.position().card());
    const int position = card ? card->CurrentPosition(bonus.position()) : 0;
    if (!effect || !position) return;
    // Must come before ShowOnSquare, which reads the bonus from the square's data to choose the
    // animation.
    card->AddSharedBonus(*effect, position, bonus.secondarybonus());
    ShowOnSquare(card->CardPosition, position, trigger.Delay, trigger.DurationFactor);
}

void TriggeringBonusesController::ShowOnSquare(
    int cardPosition, int squarePosition, float delay, float durationFactor, bool isSilent) {
    const auto square = GetFeature<BoardFeature>()->FindSquare(cardPosition, squarePosition);
    // Uses find instead of the index operator, which would insert an empty entry for an effect
    // without an animation. Such an effect, like a square without a bonus, simply shows nothing.
    const auto animation = square && square->Bonus ? _appearances.find(square->Bonus->Effect) : _appearances.end();
    if (animation != _appearances.end())
        animation->second->Animate(
            cardPosition, squarePosition, {.Delay = delay, .DurationFactor = durationFactor, .IsSilent = isSilent});
}

void TriggeringBonusesController::Burst(
    int cardPosition, int squarePosition, const pellavo::SharedBonus_BurstPoint& report) {
    // The report is captured by value because the action may run after the event is over. Card and
    // square are also looked up only when it runs.
    _bursts->Add(WhileAlive([this, cardPosition, squarePosition, report] {
        const auto board = FindInRoom<BoardController>(*this);
        const int burstCard = report.position().card();
        const auto data = GetFeature<BoardFeature>()->FindCard(burstCard);
        const int position = data ? data->CurrentPosition(report.position()) : 0;
        const auto burstPoint = position ? board->GetCard(burstCard)->GetBurstPoint(position) : nullptr;
        if (!position) return;
        // Without a marker on the board there is nothing to animate first, so the chain begins
        // immediately.
        if (!burstPoint) return PlaySequence(burstCard, position, report);
        LiftAboveCards(burstCard, *burstPoint);
        burstPoint->Trigger(PlaceOfSquare(cardPosition, squarePosition), report,
            WhileAlive([this, data, position, report, burstPoint](bool isPlaying) {
                // Looks up the square again, because it may have moved while the burst point was
                // playing.
                const auto square = FindInRoom<BoardController>(*this)->GetSquare(
                    data->CardPosition, data->CurrentPosition(report.position()));
                // LiftAboveCards may have taken the marker off its card, so it is given back to
                // the square.
                if (!isPlaying && square && burstPoint->View()) square->SetBurstPoint(*burstPoint->View());
                PlaySequence(data->CardPosition, position, report);
            }));
    }));
}

// Moves the marker of the burst point above all cards, because its sparks fly over the squares beside it.
void TriggeringBonusesController::LiftAboveCards(int cardPosition, BurstPointController& burstPoint) const {
    const auto board = FindInRoom<BoardController>(*this);
    const auto& above = board->View()->BurstPointContainer();
    // The marker stays on its card if the card is scrolled out of view.
    if (!above || !burstPoint.View() || !board->GetCard(cardPosition)->GetCardBaseView()->IsVisible) return;
    burstPoint.View()->GetObject().SetParent(&above->GetObject());
}

// A spark runs from square to square, even between cards, and triggers one bonus after the other. It skips squares that
// are daubed already.
void TriggeringBonusesController::PlaySequence(
    int cardPosition, int squarePosition, const pellavo::SharedBonus_BurstPoint& report) {
    constexpr float Link = 0.2f;  // seconds
    // The trigger is the current end of the chain: the place where the next spark starts, and the
    // delay that has added up so far.
    Trigger trigger{.CardPosition = cardPosition, .SquarePosition = squarePosition};
    for (const pellavo::SharedBonus& bonus : report.triggeredbonuses()) {
        const auto board = GetFeature<BoardFeature>();
        const auto card = board->FindCard(bonus.position().card());
        const int position = card ? card->CurrentPosition(bonus.position()) : 0;
        const auto square = position ? board->FindSquare(card->CardPosition, position) : nullptr;
        // Read before Play, because Play may change the square.
        const bool isDaubed = square && square->IsDaubOrFree();
        // If the card is on cooldown, apply the bonus immediately, without waiting for the spark.
        const bool isCooling = position && board->CheckCooldown(card->CardPosition);
        // A daubed square's bonus is still played; the square just doesn't become a link. Take
        // three bonuses A, B and C. A starts from the burst point with delay 0, B from A's square
        // with 0.2, and C from B's square with 0.4. If B's square was daubed already, C starts
        // from A's square with 0.2.
        Play(bonus, isCooling ? Trigger{.CardPosition = cardPosition, .SquarePosition = squarePosition} : trigger);
        if (!position || isDaubed || isCooling) continue;
        trigger.CardPosition = card->CardPosition;
        trigger.SquarePosition = position;
        trigger.Delay += Link;
    }
}

}  // namespace Engine
