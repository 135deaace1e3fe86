/*
 * Plays a bingo round against the game's own features by building the protocol messages a server
 * would send and handing them straight to the handlers or events that take them. The constructor
 * joins the room, Buy delivers cards, Begin and End send state changes, and the remaining methods
 * reveal balls or raise daub and bingo results. Features are looked up through the running client,
 * so that client must exist before a round is made. Two running totals live in the round itself:
 * the bingos announced so far, which Begin resets, and the burst point charge, which a burst
 * resets.
 */
#include "tests/game/sample_round.h"

#include "framework/core/client.h"
#include "framework/core/feature_resolver.h"
#include "game/catalogue/game_content_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_by_id.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/burst_point_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "practice/rooms/card_loot.h"
#include "practice/rooms/cards.h"
#include "practice/rooms/room_rules.h"
#include "practice/rooms/rooms.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataBingo.pb.h"
#include "protocol/cmdDataInstanceBingoChange.pb.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "protocol/sharedBonus.pb.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"
#include "stage/screen/texture.h"
#include "stage/sound/audio_clip.h"
#include "stage/system/random.h"

namespace Engine {

namespace {

// The purchase, the state changes and the bingo announcements all carry this same id, so that they
// refer to one game.
constexpr int GameId = 12;
// Milliseconds between two balls. This is so long that only the test calls balls.
constexpr int AnHour = 3'600'000;

template <class T>
std::shared_ptr<T> Get() {
    return Client::BaseInstance()->GetServiceResolver()->Require<FeatureResolver>()->template Require<T>();
}

// Sets the position at which the square was dealt. Messages use that position even if the square has been shuffled
// since.
void SetPlace(pellavo::SharedCardPosition& place, const CardData& card, int position) {
    // Positions count from 1 and the message counts from 0, hence the subtraction. Positions run
    // along y first: with 5 rows, dealt position 14 becomes 13, which gives x = 2 and y = 3.
    const int dealt = card.OriginPosition(position) - 1;
    place.set_card(card.CardPosition);
    place.set_x(dealt / card.Rows);
    place.set_y(dealt % card.Rows);
}

// Picks a random square that is not daubed, free or layered and has neither a bonus nor a burst
// point. Returns 0 if there is none, which can't be mistaken for a square because positions start
// at 1. Callers must test for it.
int OpenSquare(const CardData& card) {
    std::vector<int> open;
    for (const auto& [position, square] : card.ShuffledSquares())
        if (!square->IsDaubOrFree() && !square->Bonus && !square->IsLayeredNumber &&
            !Get<BurstPointFeature>()->IsSquareBurstPoint(card, position))
            open.push_back(position);
    const int count = static_cast<int>(open.size());
    return open.empty() ? 0 : open[static_cast<std::size_t>(stage::Get<stage::Random>().Range(0, count))];
}

}  // namespace

SampleRound::SampleRound(int roomId, const std::function<void(RoomIdConfigNew& config)>& changeRoom) : _roomId(roomId) {
    // Copies the loaded configuration, so that the changes below stay within this round and leave
    // the loaded object as it was.
    auto config = std::make_shared<RoomIdConfigNew>(
        *stage::Get<stage::Assets>().Load<RoomIdConfigNew>("rooms/RoomId_" + std::to_string(_roomId)));
    config->InitialDelayInMs = AnHour;
    // Don't show the popup that explains the rules before the purchase.
    config->RoomInfoPopupAssetName.clear();
    // Runs after the defaults above, so a test can override them too, for example to get a shorter
    // delay.
    if (changeRoom) changeRoom(*config);
    pellavo::JoinRoomResponse answer;
    answer.set_instance_id("sample");
    answer.set_state(static_cast<int>(ServerRoomState::InterMission));
    answer.set_totalintermissiontime(20);
    answer.set_bingos_left(practice::BingosInAGame);
    answer.set_players_count(9);
    Get<RoomFeature>()->OnJoinedRoom({.RoomId = _roomId,
        .Answer = answer,
        .Info = std::make_shared<pellavo::RoomInfoResponse_RoomData>(practice::FindRoom(_roomId)->Describe()),
        .Config = config,
        .ContentRoom = Get<GameContentFeature>()->GetGameContentModel().Rooms.Find(_roomId)});
}

// Each call makes a new Chance from the same number, so nothing carries over from an earlier deal.
std::shared_ptr<const pellavo::PurchaseCardsResponse> SampleRound::Deal(int cards, const Change& change) const {
    practice::Chance chance(1);
    auto answer = std::make_shared<pellavo::PurchaseCardsResponse>();
    for (int i = 0; i < cards; ++i) *answer->add_cards() = practice::DealCard(_roomId, chance);
    answer->set_game_id(GameId);
    const auto inventory = Client::BaseInstance()->GetServiceResolver()->Require<InventoryBingoService>();
    // The balances are those the inventory already holds, so the purchase itself costs the player
    // nothing.
    answer->set_usercoins(inventory->GetAmount(ItemType::Coins)->GetAmount());
    answer->set_userbingocredits(static_cast<int>(inventory->GetAmount(ItemType::BingoCredits)->GetAmount()));
    // Comes last, so that the change sees the complete answer and can replace any part of it.
    if (change) change(*answer);
    return answer;
}

void SampleRound::Buy(int cards, const Change& change) {
    Get<CardPurchaseFeature>()->OnCardPurchased(Deal(cards, change), cards);
}

// The change runs inside Deal, before the game receives the answer. Loot is added to a copy of the
// cards, which then goes both into the answer and onto the server's table. This order keeps the
// two sides on identical cards. The server must already know the current user, because the result
// of FindPlayer is dereferenced unchecked.
void SampleRound::Buy(int cards, practice::Server& server) {
    Buy(cards, [this, &server](pellavo::PurchaseCardsResponse& purchase) {
        practice::Player& player = *server.FindPlayer(Get<UserStateFeature>()->GetUserId());
        practice::Chance chance(1);
        std::vector<practice::Card> dealt(purchase.cards().begin(), purchase.cards().end());
        practice::AddLoot(player, _roomId, dealt, chance);
        *purchase.mutable_cards() = {dealt.begin(), dealt.end()};
        server.Part<practice::Rooms>().OpenTable(player, _roomId).Deal(player, dealt);
    });
}

void SampleRound::ChangeState(int state) {
    pellavo::InstanceStateChange change;
    change.set_state(state);
    change.set_game_id(GameId);
    change.set_totalintermissiontime(20);
    change.set_time_between_balls_in_mill(AnHour);
    change.set_bingos_left(practice::BingosInAGame - _bingos);
    for (int ball = 1; ball <= 75; ++ball) change.add_balls(ball);
    change.add_in_game_user_ids(std::to_string(Get<UserStateFeature>()->GetUserId()));
    Get<RoomFeature>()->OnInstanceStateChanged(change);
}

// The count must be reset before the state change is sent, because the message derives the bingos
// left from it.
void SampleRound::Begin() {
    _bingos = 0;
    ChangeState(static_cast<int>(ServerRoomState::Game));
}

void SampleRound::End() { ChangeState(static_cast<int>(ServerRoomState::GameEnd)); }

// Swaps the wanted ball into the next place in the line and then reveals it. With balls 1 2 3 4 5
// and current index 1, calling 5 gives 1 2 5 4 3. The displaced ball 3 stays in the line and can
// still be called. The search starts after the current ball, so a number that was already called
// is not found and throws.
void SampleRound::CallBall(int number) {
    const auto line = Get<BallsLineFeature>();
    auto& balls = line->Data()->Balls;
    const auto next = balls.begin() + line->Data()->CurrentBallIndex + 1;
    const auto called = std::find_if(next, balls.end(), [&](const BallData& ball) { return ball.Number == number; });
    if (called == balls.end()) throw std::runtime_error("there is no ball " + std::to_string(number) + " left");
    std::iter_swap(next, called);
    line->RevealNextBall();
}

void SampleRound::CallNextBall() { Get<BallsLineFeature>()->RevealNextBall(); }

// Does nothing if the card has no open square. The position is written into a copy of the bonus,
// so callers can reuse theirs for the next card. The message holds the dealt position, while the
// event gets the present one.
void SampleRound::Trigger(const CardData& card, const pellavo::SharedBonus& bonus) {
    const int square = OpenSquare(card);
    if (!square) return;
    DaubFeature::Bonuses bonuses;
    *bonuses.Add() = bonus;
    SetPlace(*bonuses[0].mutable_position(), card, square);
    Get<DaubFeature>()->OnBonusTriggered.Raise(card.CardPosition, square, bonuses);
}

// The outer effect says that a square gets a bonus, and the secondary bonus says what that square
// holds.
void SampleRound::PlaceBonus(BonusEffectType effect) {
    pellavo::SharedBonus bonus;
    bonus.set_effect(stage::EnumName(BonusEffectType::bonusSquares));
    bonus.mutable_secondarybonus()->set_effect(stage::EnumName(effect));
    bonus.mutable_secondarybonus()->set_amount(effect == BonusEffectType::minigameTokens ? 4 : 25);
    // Use the token of the room's minigame. If the token consists of pieces, put different pieces on the cards.
    std::vector<std::string> tokens;
    if (const auto& minigame = Get<SquareMinigameFeature>()->ActiveMinigame()) {
        for (const auto& [piece, amount] : minigame->BaseData().CompositeTokensTemplate) tokens.push_back(piece);
        if (tokens.empty()) tokens.push_back(minigame->ProgressTokenId());
    }
    // The card's position chooses the piece: with three pieces, cards 1, 2, 3 and 4 take indices
    // 1, 2, 0 and 1. Without an active minigame the list is empty and no variant is set.
    for (const auto& [position, card] : Get<BoardFeature>()->Data()->Cards()) {
        if (effect == BonusEffectType::minigameTokens && !tokens.empty())
            bonus.mutable_secondarybonus()->set_variant(tokens[static_cast<std::size_t>(position) % tokens.size()]);
        Trigger(*card, bonus);
    }
}

void SampleRound::TriggerEffect(BonusEffectType effect) {
    pellavo::SharedBonus bonus;
    bonus.set_effect(stage::EnumName(effect));
    for (const auto& [position, card] : Get<BoardFeature>()->Data()->Cards()) {
        Trigger(*card, bonus);
        // Free daubs go to each card. Other effects are raised for the first card only, so that
        // one call doesn't apply them several times.
        if (effect != BonusEffectType::daubs) return;
    }
}

// Squares for an instant bingo count as well. Numbers that have appeared are skipped because
// CallBall would throw for them. The check is made anew for each square, so a number found on two
// cards is called once.
void SampleRound::CallBonuses() {
    for (const auto& [position, card] : Get<BoardFeature>()->Data()->Cards())
        for (const auto& [place, square] : card->ShuffledSquares())
            if ((square->Bonus || square->IsInstantBingo) && !square->IsDaubOrFree() &&
                !Get<BallsLineFeature>()->IsAppearedNumber(square->Number))
                CallBall(square->Number);
}

// The cards share one running total, and the message reports that total, not the increase. If a
// point triggers at 1, three calls with 0.4 report 0.4, 0.8 and 1.2, and the third one bursts it.
void SampleRound::ChargeBurstPoints(float value) {
    _charge += value;
    bool hasBurst = false;
    for (const auto& [cardPosition, card] : Get<BoardFeature>()->Data()->Cards()) {
        if (card->BurstPoints().empty()) continue;
        const auto& [place, point] = *card->BurstPoints().begin();
        DaubFeature::ChargedBurstPoints reports;
        auto& report = *reports.Add();
        SetPlace(*report.mutable_position(), *card, place);
        report.set_value(_charge);
        if (_charge >= point->valuetotrigger()) {
            hasBurst = true;
            report.set_triggered(true);
            // Adds up to three free daubs, or none when the card has no open square left.
            for (int i = 0; i < 3; ++i)
                if (const int square = OpenSquare(*card)) {
                    auto& bonus = *report.add_triggeredbonuses();
                    bonus.set_effect(stage::EnumName(BonusEffectType::daubs));
                    SetPlace(*bonus.mutable_position(), *card, square);
                }
        }
        Get<DaubFeature>()->OnBurstPointsTriggered.Raise(cardPosition, place, reports);
    }
    // Reset only after the loop, so that every card is compared with the same total. Any excess is
    // dropped, and cards that did not burst start again from zero too.
    if (hasBurst) _charge = 0;
}

// A rejected claim ends after the response, with no announcement and no change to the count.
void SampleRound::AnswerBingo(int cardPosition, bool isBingo) {
    pellavo::BingoResponse answer;
    answer.set_is_bingo(isBingo);
    Get<BingoFeature>()->OnBingoResponse(answer, cardPosition);
    if (!isBingo) return;
    pellavo::InstanceBingoChange change;
    change.set_game_id(GameId);
    change.set_user_id(Get<UserStateFeature>()->GetUserId());
    // The increment must precede the next line: the first bingo gets rank 1 and already lowers the
    // number left by one.
    change.set_rank(++_bingos);
    change.set_bingos_left(practice::BingosInAGame - _bingos);
    Get<RoomFeature>()->OnInstanceBingoChange(change);
    Get<BingoFeature>()->OnInstanceBingoChange(change);
}

// Adds the item both on the server and in the game's own inventory, so that the two agree when the
// power-up is used. The server must already know the current user.
void ChargePowerUp(PowerUpType type, practice::Server& server) {
    practice::Grant(*server.FindPlayer(Get<UserStateFeature>()->GetUserId()),
        practice::MakeItems({{"powerups/" + PowerUpTypeUtils::ToId(type), 1}}));
    pellavo::Item item;
    item.set_id(PowerUpTypeUtils::ToId(type));
    item.set_amount(1);
    Get<PowerUpItemFeature>()->Deposit(item);
    const auto powerUps = Get<PowerUpsFeature>();
    PowerUpsData& data = *powerUps->Data();
    data.PowerUpIds.push_front(type);
    // Leaves a single daub missing. The queue, the count and the state must all be set before the
    // progress update below, which works from them.
    data.CurrentChargingDaubs = powerUps->TotalChargingDaubs() - 1;
    data.State = PowerUpState::Charging;
    powerUps->UpdateDaubProgress();
}

// Both positions must exist, because neither lookup is checked.
int SampleRound::NumberAt(int cardPosition, int squarePosition) const {
    return Get<BoardFeature>()->FindCard(cardPosition)->FindSquare(squarePosition)->Number;
}

}  // namespace Engine
