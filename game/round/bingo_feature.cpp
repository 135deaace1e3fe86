/*
 * Runs the claims of a round, from the pattern check to the announced place. CreateData starts
 * with fresh lists and prepares the pattern object, so the board must have its cards by then. A
 * claim goes out through Send, which enters the card in BingoRequests. The answer passes
 * EndRequest, which takes the card out again, and then Accept, which records the win. The rank
 * comes in a separate push, and Announce joins the two by index.
 */
#include "game/round/bingo_feature.h"

#include "framework/logs/debugger.h"
#include "framework/net/proto_serializer.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/inventory/trade_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round/board_feature.h"
#include "game/round/patterns/catalogue_patterns.h"
#include "game/round/patterns/compound_pattern.h"
#include "game/round/patterns/path_pattern.h"
#include "game/round/patterns/random_pattern.h"
#include "game/round/patterns/static_pattern.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "protocol/cmdDataBingo.pb.h"
#include "protocol/cmdDataInstanceBingoChange.pb.h"
#include "protocol/cmdDataInstantBingo.pb.h"

namespace Engine {

namespace {

// The server's error code for a claim that came too late: other players have won the last bingos of the round.
constexpr int TooLate = 1;

bool Contains(const std::vector<int>& cards, int cardPosition) {
    return std::find(cards.begin(), cards.end(), cardPosition) != cards.end();
}

}  // namespace

void BingoFeature::Initialize() {
    _patterns[PatternType::Static] = std::make_shared<StaticPattern>();
    _patterns[PatternType::Random] = std::make_shared<RandomPattern>();
    _patterns[PatternType::Compound] = std::make_shared<CompoundPattern>();
    _patterns[PatternType::Path] = std::make_shared<PathPattern>();
    Keep(GetSocketService()->Register<pellavo::InstanceBingoChange>(
        [this](const auto& push) { OnInstanceBingoChange(push); }));
}

// Takes the first target of the first card as the type of the whole purchase. The target holds an
// id; the type's name comes from the pattern with that id in the game content.
PatternType BingoFeature::RevealPatternType(const pellavo::PurchaseCardsResponse& purchase) const {
    static constexpr struct {
        std::string_view name;
        PatternType type;
    } Kinds[] = {
        {"path", PatternType::Path},
        {"randomSquares", PatternType::Random},
        {"static", PatternType::Static},
        {"compoundRects", PatternType::Compound},
    };
    if (purchase.cards_size() == 0 || purchase.cards(0).patterntargets_size() == 0) {
        const RoomData& room = *GetFeature<RoomFeature>()->Data();
        if (room.RoomIdConfig->CardControllerType == CardControllerType::Path) return PatternType::Path;
        Debugger::LogError("[Feature][Bingo] This room doesn't have pattern group configuration in Backoffice",
            "ErrorCode:" + LogText(purchase));
        return PatternType::None;
    }
    const std::string& id = purchase.cards(0).patterntargets(0).pattern();
    const pellavo::Pattern* const pattern = FindPattern(GetFeature<GameContentFeature>()->GameContent(), id);
    if (!pattern) return PatternType::None;
    for (const auto& kind : Kinds)
        if (kind.name == pattern->type()) return kind.type;
    Debugger::LogError(
        "[Feature][Bingo] Undefined pattern type", " Type: " + pattern->type() + ", Response: " + LogText(purchase));
    return PatternType::None;
}

void BingoFeature::CreateData(PatternType type) {
    // The new data is in place before the events below are raised, so their handlers see the new
    // round. Replacing the pointer also lets Send recognise late answers to old claims.
    const auto former = std::exchange(_data, std::make_shared<BingoData>(BingoData{.PatternType = type}));
    // Dereferences the board's data, so BoardFeature::CreateData has to run first.
    _patterns[type]->CreateData(*GetFeature<BoardFeature>()->Data(), GetFeature<GameContentFeature>()->GameContent());
    // Claims that are still open belong to the previous round: report them as failed.
    if (former)
        for (const int card : former->BingoRequests) OnBingoRequestFailed.Raise(card);
}

bool BingoFeature::CheckBingo(int cardPosition) const {
    return _data && (Contains(_data->BingoCardPositions, cardPosition) ||
                        Contains(_data->DisqualifiedCardPositions, cardPosition) ||
                        Contains(_data->BingoRequests, cardPosition));
}

bool BingoFeature::CanStillWin(int cardPosition) const {
    return !CheckBingo(cardPosition) && !GetFeature<BoardFeature>()->CheckLock(cardPosition);
}

// Disqualified cards and open claims don't count as won. On a board without cards the result is
// true, because std::all_of is true for an empty range.
bool BingoFeature::CheckAllBingo() const {
    const auto board = GetFeature<BoardFeature>()->Data();
    return board && _data && std::all_of(board->Cards().begin(), board->Cards().end(), [this](const auto& entry) {
        return Contains(_data->BingoCardPositions, entry.first);
    });
}

PatternsGroupResult BingoFeature::AvailablePatterns(int cardPosition) const {
    const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
    if (card && _data) return _patterns.at(_data->PatternType)->Check(*card);
    const auto room = GetFeature<RoomFeature>()->Data();
    Debugger::LogError(
        "[Features][Bingo] AvailablePatterns key is not present", room ? std::to_string(room->RoomId) : std::string());
    return {};
}

std::optional<BasePattern::Hint> BingoFeature::ClosestDaub() const {
    const auto board = GetFeature<BoardFeature>();
    if (!_data || !board->Data()) return std::nullopt;
    return _patterns.at(_data->PatternType)->ClosestDaub(*board->Data(), [this](int card) {
        return CanStillWin(card);
    });
}

PatternsGroupResult BingoFeature::TryRequestBingo(int cardPosition) {
    PatternsGroupResult result = AvailablePatterns(cardPosition);
    if (!result.Successful) return result;
    if (result.HasDisqualifying()) {
        // The card is entered before the event, so CheckBingo already reports it as closed to the
        // handlers.
        Disqualify(cardPosition);
        OnDisqualified.Raise(cardPosition);
    } else {
        RequestBingo(cardPosition);
    }
    return result;
}

void BingoFeature::Disqualify(int cardPosition) { _data->DisqualifiedCardPositions.push_back(cardPosition); }

void BingoFeature::RequestBingo(int cardPosition) {
    GetSoundService()->LoadAndPlayVoice("_voice_bingo");
    pellavo::BingoRequest request;
    request.set_card_num(std::to_string(cardPosition));
    const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
    // The claim lists the daubed and free numbers of the whole card. It doesn't say which pattern
    // was found to be complete.
    for (const auto& [position, square] : card->ShuffledSquares())
        if (square->IsDaubOrFree()) request.add_marked_numbers(square->Number);
    Send(request, cardPosition, &BingoFeature::OnBingoResponse, "[Feature][Bingo] RequestBingo, wrong game id");
}

// Claims with a single number and without a pattern check here. If the square or the round doesn't
// exist, nothing is sent and no event follows.
void BingoFeature::RequestInstantBingo(int cardPosition, int squarePosition) {
    const auto square = GetFeature<BoardFeature>()->FindSquare(cardPosition, squarePosition);
    if (!square || !_data) return;
    pellavo::InstantBingoRequest request;
    request.set_card_num(cardPosition);
    request.add_marked_numbers(square->Number);
    Send(request, cardPosition, &BingoFeature::OnInstantBingoResponse,
        "[Feature][Bingo] RequestInstantBingo, wrong game id");
}

template <class TResponse, class TRequest>
void BingoFeature::Send(const TRequest& request, int cardPosition,
    void (BingoFeature::*onResponse)(const ApiResponse<TResponse>&, int), const char* wrongGame) {
    // Entered before sending, so that CheckBingo closes the card at once and EndRequest finds the
    // entry however soon the answer comes.
    _data->BingoRequests.push_back(cardPosition);
    const auto room = GetFeature<RoomFeature>()->Data();
    // gameId is copied now, but room->CurrentGameId is read again when the answer comes. If the
    // claim was sent in game 41 and the room is at game 42 by then, the claim is reported as
    // failed.
    GetSocketService()->Emit<TResponse>(request,
        InAnyCase([this, cardPosition, onResponse, wrongGame, room, round = _data, gameId = room->CurrentGameId](
                      const auto& response) {
            // This has to come first: card 2 may have an open claim in the new round too, and the
            // code below would remove that entry.
            if (round != _data) return;  // CreateData has already reported this claim as failed
            if (gameId == room->CurrentGameId) return (this->*onResponse)(response, cardPosition);
            Debugger::LogError(wrongGame,
                "requestGameId " + std::to_string(gameId) + ", responseGameId " + std::to_string(room->CurrentGameId));
            std::erase(_data->BingoRequests, cardPosition);
            OnBingoRequestFailed.Raise(cardPosition);
        }));
}

bool BingoFeature::EndRequest(const Result<>& response, int cardPosition, const char* failure) {
    // std::erase removes every entry with this card and returns how many there were. Zero is
    // logged, but the answer is still processed.
    if (std::erase(_data->BingoRequests, cardPosition) == 0)
        Debugger::LogError("[Feature][Bingo] There is no cardPosition in BingoRequests", std::to_string(cardPosition));
    if (response.Success()) return true;
    // If the claim got no answer, it may still have won. ReloadFeature then restarts the game after the round, to load
    // what the player owns.
    GetFeature<TradeFeature>()->OnAnswered.Raise(response.ErrorCode());
    // TooLate is expected when the bingos run out: with BingoesLeft at 1 it isn't logged, with 2
    // or more it is logged like any other error.
    if (response.ErrorCode() != TooLate || GetFeature<RoomFeature>()->Data()->BingoesLeft >= 2)
        Debugger::LogError(failure, "ErrorCode:" + std::to_string(response.ErrorCode()));
    OnBingoRequestFailed.Raise(cardPosition);
    return false;
}

// A failed request has already been reported by EndRequest. A "no" from the server adds nothing to
// the lists of BingoData, so it doesn't close the card by itself.
void BingoFeature::OnBingoResponse(const ApiResponse<pellavo::BingoResponse>& response, int cardPosition) {
    if (!EndRequest(response, cardPosition, "[Feature][Bingo] OnBingoResponse: response failed")) return;
    const bool isBingo = response.Data().is_bingo();
    Debugger::Log(std::string("[Feature][Bingo] IsBingo ") + (isBingo ? "True" : "False") + " cardPosition " +
                  std::to_string(cardPosition));
    isBingo ? Accept(response.Data(), cardPosition) : OnBingoCheckFailed.Raise(cardPosition);
}

void BingoFeature::OnInstantBingoResponse(
    const ApiResponse<pellavo::InstantBingoResponse>& response, int cardPosition) {
    if (EndRequest(response, cardPosition, "[Feature][Bingo] OnInstantBingoResponse: response failed"))
        Accept(response.Data(), cardPosition);
}

template <class TResponse>
void BingoFeature::Accept(const TResponse& response, int cardPosition) {
    // A second entry for the same card would shift later cards against their ranks, since the two
    // lists are matched by index.
    if (Contains(_data->BingoCardPositions, cardPosition)) return;
    const auto card = GetFeature<BoardFeature>()->FindCard(cardPosition);
    // Don't check the minigame's name: tokens for a bingo are always lanterns of the race in this room.
    for (const auto& [name, minigame] : response.cardminigames()) {
        // With several entries, the event is raised for each of them, but the card keeps the
        // amount of the last one.
        if (card) card->CardMinigameTokensGuaranteed = minigame.tokensguaranteed();
        OnCardMinigameTokensWon.Raise(cardPosition, minigame.tokensguaranteed());
    }
    _data->BingoCardPositions.push_back(cardPosition);
    Announce(_data->BingoCardPositions.size());
}

// Ranks are stored in order of arrival, without a card: the first rank goes with the first
// accepted card. Pushes about other users are ignored.
void BingoFeature::OnInstanceBingoChange(const ApiResponse<pellavo::InstanceBingoChange>& push) {
    const auto room = GetFeature<RoomFeature>()->Data();
    const pellavo::InstanceBingoChange& bingo = push.Data();
    if (push.Failed() || !room || !_data || bingo.user_id() != GetFeature<UserStateFeature>()->GetUserId()) return;
    if (bingo.game_id() != room->BoughtGameId)
        return Debugger::LogError("[Feature][Bingo] OnInstanceBingoChange, wrong game id",
            "BoughtGameId " + std::to_string(room->BoughtGameId) + ", response GameId " +
                std::to_string(bingo.game_id()));
    _data->Ranks.push_back(bingo.rank());
    Announce(_data->Ranks.size());
}

// Announces a bingo when the server has sent both messages about it: the answer to the claim (BingoResponse), and the
// place that the player has won (InstanceBingoChange). They may arrive in either order.
void BingoFeature::Announce(std::size_t place) {
    // place counts from 1. Say card 3 is accepted first: Announce(1) returns, as Ranks is still
    // empty. When rank 2 arrives, Announce(1) runs again and raises OnBingoAchieved(3, 2).
    // Whichever list reaches the place last triggers the event.
    if (_data->BingoCardPositions.size() < place || _data->Ranks.size() < place) return;
    // A handler may start a new round and replace _data. This copy keeps the lists of the
    // announced round alive.
    const auto data = _data;
    OnBingoAchieved.Raise(data->BingoCardPositions[place - 1], data->Ranks[place - 1]);
    if (CheckAllBingo()) OnAllCardsAchievedBingo.Raise(*data);
}

}  // namespace Engine
