/*
 * Gathers the numbers that the player daubs, sends them to the server in batches and turns the
 * answers into events. DaubSquare fills _daubsCache, RequestDaub empties it into one request, and
 * Send holds the daubs in _unconfirmed until an answer arrives. DaubsCache joins both stores, so
 * it has to be read before ClearDaubsCache. Bombs take a separate path: one answer describes a
 * whole chain reaction, which is kept as a tree in _explodedBombs, and bombs hit in that chain
 * later explode from the tree without another request.
 */
#include "game/round/daub_feature.h"

#include <queue>

#include "framework/logs/debugger.h"
#include "framework/net/proto_serializer.h"
#include "framework/ui/sound_service.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/burst_point_feature.h"
#include "game/round/room_feature.h"
#include "protocol/cmdDataDaub.pb.h"
#include "protocol/cmdDataDaubBomb.pb.h"

namespace Engine {

namespace {

void Append(DaubFeature::Daubs& daubs, const DaubFeature::Daubs& more) {
    for (const auto& [card, numbers] : more) {
        std::vector<int>& all = daubs[card];
        all.insert(all.end(), numbers.begin(), numbers.end());
    }
}

}  // namespace

// When a ball appears, this feature sends the daubs made since the previous ball. It subscribes before the round's
// screens do, so daubs that auto daub makes for the new ball are sent with the next one.
void DaubFeature::Initialize() {
    Keep(GetFeature<RoomFeature>()->OnChangeStateCompleted.Subscribe([this](RoomData&) { OnChangeStateCompleted(); }));
    Keep(GetFeature<BallsLineFeature>()->OnBallAppeared.Subscribe([this](const BallsLineData&) { RequestDaub(); }));
}

bool DaubFeature::CanDaub(int cardPosition, int squarePosition) const {
    const auto board = GetFeature<BoardFeature>();
    const auto card = board->FindCard(cardPosition);
    const auto square = card ? card->FindSquare(squarePosition) : nullptr;
    if (!square || square->IsDaubOrFree() || !GetFeature<BingoFeature>()->CanStillWin(cardPosition) ||
        GetFeature<BurstPointFeature>()->IsSquareBurstPoint(*card, squarePosition))
        return false;
    return GetFeature<BallsLineFeature>()->IsAppearedNumber(square->ShownNumber());
}

void DaubFeature::DaubSquare(int cardPosition, int squarePosition, int number) {
    GetSoundService()->LoadAndPlaySound("sfx_Game_daub_correct");
    const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
    const auto square = card ? card->FindSquare(squarePosition) : nullptr;
    if (!square)
        return Debugger::LogError("[Feature][Daub] DaubSquare: there is no such square",
            "card " + std::to_string(cardPosition) + ", square " + std::to_string(squarePosition));
    _daubsCache[cardPosition].push_back(number);
    // The number must be in the cache by now, or the daub that triggers something would wait for
    // the next ball. Earlier daubs that were still waiting go out with it.
    if (square->Bonus || GetFeature<BurstPointFeature>()->SquareAffectAnyBp(*card, squarePosition)) RequestDaub();
    if (GetFeature<RoomFeature>()->CurrentGameSubState() != GameSubState::RoundOver) square->SetDaub();
    OnDaubed.Raise(cardPosition, squarePosition, number);
}

// Packs the cache into one message with an entry for each card: {1: [5, 9], 2: [5]} becomes two
// entries, the first with two daubs.
void DaubFeature::RequestDaub() {
    if (_daubsCache.IsEmpty()) return;
    pellavo::DaubRequest request;
    for (const auto& [cardPosition, numbers] : _daubsCache) {
        auto& card = *request.add_cards();
        card.set_card(cardPosition);
        card.mutable_daubs()->Add(numbers.begin(), numbers.end());
    }
    // The cache is emptied before Send starts, so a call to RequestDaub from inside Emit can't
    // send the same daubs twice.
    Send(request, std::exchange(_daubsCache, {}));
}

// Bypasses _daubsCache to send at once, but still goes through Send, so the number is kept for the
// summary if no answer comes.
void DaubFeature::DaubSharedBonusSquare(int cardPosition, int number) {
    pellavo::DaubRequest request;
    auto& card = *request.add_cards();
    card.set_card(cardPosition);
    card.add_daubs(number);
    Daubs daubs;
    daubs.Add(cardPosition, {number});
    Send(request, std::move(daubs));
}

void DaubFeature::Send(const pellavo::DaubRequest& request, Daubs daubs) {
    // Emit may call back before it returns the request's id. In that case, don't store the daubs as unconfirmed.
    const auto isAnswered = std::make_shared<bool>(false);
    // The id is known only after Emit returns, so the handler shares this pointer and reads the
    // value when the answer comes.
    const auto id = std::make_shared<int>(0);
    *id =
        GetSocketService()->Emit<pellavo::DaubResponse>(request, InAnyCase([this, isAnswered, id](const auto& answer) {
            // Keep daubs without an answer: they are sent again with the request for the summary.
            if (answer.ErrorCode() == NoAnswer) return;
            *isAnswered = true;
            _unconfirmed.erase(*id);
            // A refusal is an answer too: its daubs have already left _unconfirmed, so the summary
            // doesn't repeat them.
            if (answer.Failed()) return;
            for (const pellavo::SharedBonus& daub : answer.Data().confirmeddaubs()) TriggeredBonusesAndBurstPoint(daub);
        }));
    if (!*isAnswered) _unconfirmed[*id] = std::move(daubs);
}

void DaubFeature::TriggeredBonusesAndBurstPoint(const pellavo::SharedBonus& bonus) {
    const int cardPosition = bonus.position().card();
    const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
    // Translates the position in the message to where the square lies now. A result of 0 means
    // that there is no such square.
    const int squarePosition = card ? card->CurrentPosition(bonus.position()) : 0;
    if (!squarePosition)
        return Debugger::LogError(
            "[Feature][Daub] A confirmed daub was ignored: the player has no such card or square", LogText(bonus));
    if (!bonus.triggeredbonuses().empty())
        OnBonusTriggered.Raise(cardPosition, squarePosition, bonus.triggeredbonuses());
    if (!bonus.triggeredburstpoints().empty())
        OnBurstPointsTriggered.Raise(cardPosition, squarePosition, bonus.triggeredburstpoints());
}

// Requests come first, by ascending id, then the numbers not yet sent. With request 5 holding {1:
// [12]}, request 6 holding {1: [40]} and a cache of {1: [7]}, the result is {1: [12, 40, 7]}.
DaubFeature::Daubs DaubFeature::DaubsCache() const {
    Daubs all;
    for (const auto& [id, daubs] : _unconfirmed) Append(all, daubs);
    Append(all, _daubsCache);
    return all;
}

void DaubFeature::ClearDaubsCache() {
    _daubsCache.Clear();
    for (const auto& [id, daubs] : std::exchange(_unconfirmed, {})) GetSocketService()->DisposeRequest(id);
}

// Cancels open requests: the bonuses that their answers would trigger belong to the previous state of the round.
void DaubFeature::OnChangeStateCompleted() {
    // The trees are looked up by card position, which a card of the next round can share. An old
    // tree could then answer for a new bomb.
    _explodedBombs.clear();
    for (const auto& [id, daubs] : _unconfirmed) GetSocketService()->DisposeRequest(id);
}

// A bomb that an earlier explosion has hit is answered from the stored tree. For other bombs the
// server decides what they hit, and OnBombDaubed continues from there.
void DaubFeature::DaubBomb(int cardPosition, int squarePosition) {
    const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
    if (!card || TryExplodeBomb(*card, squarePosition)) return;
    const auto room = GetFeature<RoomFeature>()->Data();
    const int dealtPosition = card->OriginPosition(squarePosition);
    pellavo::DaubBombRequest request;
    request.set_card(cardPosition);
    request.set_game_id(room->BoughtGameId);
    request.set_position(dealtPosition);
    GetSocketService()->Emit<pellavo::DaubBombResponse>(
        request, InAnyCase([this, room, card, dealtPosition](const auto& answer) {
            // Ignore the answer if a new round has replaced the card.
            if (answer.Success() && GetFeature<BoardFeature>()->FindCard(card->CardPosition) != card) return;
            if (answer.Success()) return OnBombDaubed(answer.Data(), *card, dealtPosition);
            const bool isTooLate = answer.ErrorCode() == 28 || answer.ErrorCode() == 29;
            if (!isTooLate || room->BingoesLeft > 1)
                Debugger::LogError("[Feature][Daub] DaubBombResponseHandler: response failed",
                    "ErrorCode:" + std::to_string(answer.ErrorCode()));
        }));
}

// The first explosion in the response is that of the daubed bomb. The others are those of the bombs that were hit, in
// the order in which they were hit.
void DaubFeature::OnBombDaubed(const pellavo::DaubBombResponse& response, const CardData& card, int dealtPosition) {
    if (response.explosions().empty())
        return Debugger::LogError("[Feature][Daub] The list of explosions can't be empty",
            " " + std::to_string(card.CardPosition) + " " + std::to_string(dealtPosition) + " []");
    // Rebuilds the chain breadth first. For a bomb at 7 with the explosions [3, 12] and [20],
    // where 12 holds a bomb, 7 gets the children 3 and 12. Then 12 is taken from the queue and
    // gets the child 20.
    const auto root = std::make_shared<ExplodedNode>(ExplodedNode{dealtPosition, {}});
    std::queue<std::shared_ptr<ExplodedNode>> bombs({root});
    for (const auto& explosion : response.explosions()) {
        if (bombs.empty()) break;
        const auto bomb = bombs.front();
        bombs.pop();
        for (const int position : explosion.positions()) {
            const auto square = card.Squares().find(position);
            if (square == card.Squares().end()) {
                Debugger::LogError(
                    "[Feature][Daub] A bomb has hit a square that the card does not have", std::to_string(position));
                continue;
            }
            bomb->Children.push_back(std::make_shared<ExplodedNode>(ExplodedNode{position, {}}));
            const auto& bonus = square->second->Bonus;
            // The queue and the tree share the node, so children added when its turn comes appear
            // in the tree. Squares without a bomb stay leaves.
            if (bonus && bonus->Effect == BonusEffectType::daubs) bombs.push(bomb->Children.back());
        }
    }
    // Stored before the event, so a subscriber that calls DaubBomb for one of the hit bombs finds
    // it in the tree.
    _explodedBombs[card.CardPosition].push_back(root);
    RaiseExplosion(card, *root);
}

// Searches the children in each tree but not the roots, whose explosions were raised when their
// answers arrived.
bool DaubFeature::TryExplodeBomb(const CardData& card, int squarePosition) {
    const auto known = _explodedBombs.find(card.CardPosition);
    if (known == _explodedBombs.end()) return false;
    const int dealtPosition = card.OriginPosition(squarePosition);
    for (const auto& root : known->second) {
        std::queue<std::shared_ptr<ExplodedNode>> nodes({root});
        for (; !nodes.empty(); nodes.pop())
            for (const auto& child : nodes.front()->Children) {
                if (child->Position == dealtPosition) {
                    // The copied pointer keeps the node alive while subscribers run, even if one
                    // of them causes _explodedBombs to be cleared. Returning right away avoids
                    // iterators that this would invalidate.
                    RaiseExplosion(card, *std::shared_ptr(child));
                    return true;
                }
                nodes.push(child);
            }
    }
    return false;
}

// Positions are translated when the event is raised, not when the tree is built: a square dealt at
// 12 and since shuffled to 4 is reported as 4.
void DaubFeature::RaiseExplosion(const CardData& card, const ExplodedNode& bomb) {
    std::vector<int> hit;
    for (const auto& child : bomb.Children) hit.push_back(card.CurrentPosition(child->Position));
    OnBombExplosion.Raise(card.CardPosition, card.CurrentPosition(bomb.Position), hit);
}

}  // namespace Engine
