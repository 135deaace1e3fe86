#include "practice/rooms/power_ups.h"

#include <algorithm>
#include <tuple>

#include "practice/deeds.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/rooms.pb.h"
#include "practice/rooms/bombs.h"
#include "practice/rooms/rooms.h"
#include "practice/rooms/round_prices.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataDaubBomb.pb.h"
#include "protocol/cmdDataPowerupAddInGame.pb.h"
#include "protocol/cmdDataUsePowerupBingoCredits.pb.h"
#include "protocol/cmdDataUsePowerupCoins.pb.h"
#include "protocol/cmdDataUsePowerupDaub.pb.h"
#include "protocol/cmdDataUsePowerupDoubleDaub.pb.h"
#include "protocol/cmdDataUsePowerupDoublePayout.pb.h"
#include "protocol/cmdDataUsePowerupDoubleXP.pb.h"
#include "protocol/cmdDataUsePowerupHouses.pb.h"
#include "protocol/cmdDataUsePowerupInstantBingo.pb.h"
#include "protocol/cmdDataUsePowerupJoker.pb.h"
#include "protocol/cmdDataUsePowerupNitro.pb.h"
#include "protocol/cmdDataUsePowerupShuffle.pb.h"

namespace practice {

namespace {

constexpr std::size_t TakenAlong = 6;
constexpr std::size_t Soon = 15;  // balls
constexpr int Tries = 50;
constexpr int CoinsOfPowerUp = 50, CreditsOnASquare = 1;
constexpr int DoublePayout = 2, DoubleXp = 6, Nitro = 10;

std::string Item(int kind) { return "powerups/" + std::to_string(kind); }

// A power-up that is being used in a running game.
struct Use {
    Hand& hand;
    const Draw draw;
    Chance& chance;

    // Calls play(number of the card, card) for each card that is still open.
    template <class Play>
    void ForEachCard(Play play) {
        for (std::size_t i = 0; i < hand.cards.size(); ++i)
            if (!hand.cards[i].isClosed) play(static_cast<int>(i) + 1, hand.cards[i]);
    }
};

// Gets some of the player's power-ups ready for the next game or, if the player has no cards for it, for the current
// one. Called whenever the player gets or uses power-ups.
void BringMore(Player& player) {
    Instance* const seat = player.GetServer().Part<Rooms>().FindSeat(player);
    Hand* const hand = seat ? seat->FindOpen(player) : nullptr;
    if (!hand) return;
    pellavo::PowerupAddInGame more;
    for (const std::string& powerUp : PackPowerUps(player, *hand)) more.add_powerups(powerUp);
    if (!more.powerups().empty()) player.PushAfterAnswer(more);
}
const Granting gifts{"powerups", {.After = BringMore}};

// Finds one of the player's cards in the running game. Refuses the command if there is no such card, or if it has won.
PlayedCard& OpenCard(Player& player, int number) {
    Hand* const hand = player.GetServer().Part<Rooms>().Of(player).FindPlayed(player);
    PlayedCard* const card = hand ? hand->FindCard(number) : nullptr;
    if (!card || card->isClosed) throw Refusal{};
    return *card;
}

// Returns the setting of the round that this kind of power-up switches on, such as double XP. Null for kinds that
// switch on nothing.
bool* SwitchOf(Hand& hand, int kind) {
    return kind == DoublePayout ? &hand.isPaidDouble
           : kind == DoubleXp   ? &hand.learnsDouble
           : kind == Nitro      ? &hand.chargesFast
                                : nullptr;
}

// Whether another power-up of this kind would have no effect, because its effect is already switched on for this round,
// or because the player has one ready.
bool HasNoEffect(Hand& hand, int kind) {
    const bool* const isOn = SwitchOf(hand, kind);
    return isOn && (*isOn || hand.powerUps.contains(kind));
}

// Uses up a power-up. Refuses the command if the player has none of this kind, or no open card.
Use Begin(Player& player, int kind) {
    Instance& instance = player.GetServer().Part<Rooms>().Of(player);
    Hand* const hand = instance.FindPlayed(player);
    if (!hand || !hand->HasOpenCard() || Held(player, Item(kind)) < 1) throw Refusal{};
    NotePrice(player, hand->gameId, Charge(player, {{Item(kind), 1}}));
    Count(player, "powerups");
    auto& used = *player.Change<UsedPowerUps>().mutable_kinds();
    used.erase(std::remove(used.begin(), used.end(), kind), used.end());
    used.Add(kind);
    if (const auto atHand = hand->powerUps.find(kind); atHand != hand->powerUps.end()) hand->powerUps.erase(atHand);
    if (bool* const isOn = SwitchOf(*hand, kind)) *isOn = true;
    BringMore(player);
    return {*hand, instance.GetDraw(), instance.GetChance()};
}

// Covers a square for free. This sets off the same bonuses as a daub.
void DaubFree(const Use& use, int cardNumber, int square, pellavo::Daub& daub) {
    PlayedCard& card = *use.hand.FindCard(cardNumber);
    daub.set_position(square);
    daub.set_number(card.NumberAt(square));
    card.freed.insert(daub.number());
    if (const auto released = SetOff(use.hand, cardNumber, square, use.chance))
        *daub.add_triggeredbonuses() = *released;
}

void AddToSquares(Use use, const std::string& effect, int amount, int squaresOnACard,
    google::protobuf::Map<std::string, pellavo::UsePowerupSquare>& answer) {
    use.ForEachCard([&](int number, PlayedCard& card) {
        auto& added = answer[std::to_string(number)];
        for (const int square : OpenSquares(card, use.draw, use.chance)) {
            if (added.squares_size() == squaresOnACard) break;
            if (!card.bonuses.try_emplace(square, PlayedCard::Bonus{effect, amount}).second) continue;
            auto& entry = *added.add_squares();
            entry.set_type(effect);
            entry.set_bonus(amount);
            entry.set_position(square);
        }
    });
}

// Returns how close a card is to a bingo: how many different balls could complete one next. 100 if the card already has
// a bingo.
int Closeness(const Card& layout, const std::set<int>& covered) {
    constexpr int Complete = 100;
    if (HasBingo(layout, covered)) return Complete;
    int ways = 0;
    for (const auto& column : layout.card())
        for (const int number : column.numbers()) {
            std::set<int> next = covered;
            if (next.insert(number).second && HasBingo(layout, next)) ++ways;
        }
    return ways;
}

std::set<int> Covered(const PlayedCard& card) {
    std::set<int> covered = card.daubed;
    covered.insert(card.freed.begin(), card.freed.end());
    return covered;
}

}  // namespace

std::vector<std::string> PackPowerUps(Player& player, Hand& hand) {
    const auto& used = player.Recall<UsedPowerUps>().kinds();
    const auto rank = [&](int kind) {
        const auto lastUse = std::ranges::find(used, kind);
        return std::tuple(hand.powerUps.count(kind), lastUse != used.end(), lastUse - used.begin());
    };
    std::vector<std::string> packed;
    while (hand.powerUps.size() < TakenAlong) {
        int next = 0, choices = 0;
        for (int kind = 1; kind <= KindsOfPowerUps; ++kind) {
            const bool isLeft = Held(player, Item(kind)) > static_cast<std::int64_t>(hand.powerUps.count(kind));
            if (!isLeft || HasNoEffect(hand, kind)) continue;
            ++choices;
            if (next == 0 || rank(kind) < rank(next)) next = kind;
        }
        // Nitro charges the power-ups that come after it, so it must not be the last one.
        if (next == 0 || (next == Nitro && choices == 1)) break;
        hand.powerUps.insert(next);
        packed.push_back(std::to_string(next));
    }
    return packed;
}

std::vector<int> OpenSquares(const PlayedCard& card, const Draw& draw, Chance& chance) {
    std::vector<int> soon, later, called;
    for (const int square : card.OpenSquares()) {
        const int number = card.NumberAt(square);
        const auto ball = std::find(draw.coming.begin(), draw.coming.end(), number) - draw.coming.begin();
        (draw.called.contains(number)                  ? called
            : ball < static_cast<std::ptrdiff_t>(Soon) ? soon
                                                       : later)
            .push_back(square);
    }
    std::vector<int> all;
    for (auto* const part : {&soon, &later, &called}) {
        std::shuffle(part->begin(), part->end(), chance);
        all.insert(all.end(), part->begin(), part->end());
    }
    return all;
}

std::map<int, int> BestShifts(const PlayedCard& card, const std::set<int>& called, Chance& chance) {
    const std::set<int> covered = Covered(card);
    std::set<int> coverable = covered;
    for (const int square : card.OpenSquares())
        if (const int number = card.NumberAt(square); called.contains(number)) coverable.insert(number);
    std::map<int, int> best = card.shifts;
    for (int column = 1; column <= card.card.card_size(); ++column) best.try_emplace(column, 0);
    // Leave the card as it is: the player may be about to daub the last number, or to press "Bingo".
    if (HasBingo(card.Layout(), coverable)) return best;
    int closest = -1;
    for (int attempt = 0; attempt < Tries; ++attempt) {
        std::map<int, int> shifts;
        for (int column = 1; column <= card.card.card_size(); ++column)
            shifts[column] = static_cast<int>(chance() % static_cast<std::uint64_t>(card.card.card(0).numbers_size()));
        const int closeness = Closeness(card.Layout(shifts), covered);
        if (closeness > closest) closest = closeness, best = shifts;
    }
    return best;
}

namespace {

// A random square whose number hasn't been called yet. 0 if there is none.
int FreeSquare(const PlayedCard& card, const Use& use) {
    std::vector<int> squares = card.OpenSquares();
    std::erase_if(squares, [&](int square) { return use.draw.called.contains(card.NumberAt(square)); });
    return squares.empty() ? 0 : squares[use.chance() % squares.size()];
}

template <class Answer>
void DaubEach(Use use, Answer answer) {
    use.ForEachCard([&](int number, PlayedCard& card) {
        if (const int square = FreeSquare(card, use)) DaubFree(use, number, square, answer(number));
    });
}

const Handlers powerUpHandlers{
    Command("UsePowerupDaub",
        [](Player& player, const pellavo::UsePowerupDaubRequest&, pellavo::UsePowerupDaubsResponse& answer) {
            DaubEach(Begin(player, 1),
                [&](int card) -> pellavo::Daub& { return (*answer.mutable_card())[std::to_string(card)]; });
        }),
    Command("UsePowerupDoublePayout", [](Player& player, const pellavo::UsePowerupDoublePayoutRequest&,
                                          pellavo::UsePowerupDoublePayoutResponse&) { Begin(player, DoublePayout); }),
    Command("UsePowerupCoins",
        [](Player& player, const pellavo::UsePowerupCoinsRequest&, pellavo::UsePowerupCoinsResponse& answer) {
            AddToSquares(Begin(player, 3), "coins", CoinsOfPowerUp, 2, *answer.mutable_cards());
        }),
    Command("UsePowerupHouses",
        [](Player& player, const pellavo::UsePowerupHousesRequest&, pellavo::UsePowerupHousesResponse& answer) {
            AddToSquares(Begin(player, 4), "houses", 1, 2, *answer.mutable_cards());
        }),
    Command("UsePowerupDoubleDaub",
        [](Player& player, const pellavo::UsePowerupDoubleDaubRequest&, pellavo::UsePowerupDoubleDaubResponse& answer) {
            const Use use = Begin(player, 5);
            for (int wave = 0; wave < 2; ++wave) {
                auto& part = *answer.add_cards()->mutable_card();
                DaubEach(use, [&](int card) -> pellavo::Daub& { return part[std::to_string(card)]; });
            }
        }),
    Command("UsePowerupDoubleXP", [](Player& player, const pellavo::UsePowerupDoubleXPRequest&,
                                      pellavo::UsePowerupDoubleXPResponse&) { Begin(player, DoubleXp); }),
    Command("UsePowerupBingoCredits",
        [](Player& player, const pellavo::UsePowerupBingoCreditsRequest&,
            pellavo::UsePowerupBingoCreditsResponse& answer) {
            AddToSquares(Begin(player, 7), "bingoCredits", CreditsOnASquare, 1, *answer.mutable_cards());
        }),
    Command("UsePowerupShuffle",
        [](Player& player, const pellavo::UsePowerupShuffleRequest& request,
            pellavo::UsePowerupShuffleResponse& answer) {
            PlayedCard& card = OpenCard(player, ToNumber(request.card()));
            const Use use = Begin(player, 8);
            const int square = FreeSquare(card, use);
            if (square) card.freed.insert(card.NumberAt(square));
            card.shifts = BestShifts(card, use.draw.called, use.chance);
            // Daub the square after the columns have moved. If there is a bomb on it, the bomb then covers the square's
            // new neighbours.
            if (square) DaubFree(use, ToNumber(request.card()), square, *answer.add_daubs());
            for (const auto& [column, shift] : card.shifts) (*answer.mutable_shifts())[std::to_string(column)] = shift;
        }),
    Command("UsePowerupJoker",
        [](Player& player, const pellavo::UsePowerupJokerRequest& request, pellavo::UsePowerupJokerResponse& answer) {
            if (OpenCard(player, ToNumber(request.card())).IsCovered(request.position())) throw Refusal{};
            DaubFree(Begin(player, 9), ToNumber(request.card()), request.position(),
                (*answer.mutable_card())[request.card()]);
        }),
    Command("UsePowerupNitro", [](Player& player, const pellavo::UsePowerupNitroRequest&,
                                   pellavo::UsePowerupNitroResponse&) { Begin(player, Nitro); }),
    Command("UsePowerupInstantBingo",
        [](Player& player, const pellavo::UsePowerupInstantBingoRequest&,
            pellavo::UsePowerupInstantBingoResponse& answer) {
            Use use = Begin(player, 11);
            std::vector<int> open, waiting;
            use.ForEachCard([&](int number, PlayedCard& card) {
                open.push_back(number);
                if (card.instantBingos.empty() && !HasBingo(card.Layout(), Covered(card))) waiting.push_back(number);
            });
            // Prefer cards that can't win yet. On a card that can already win, an instant bingo would be useless.
            if (!waiting.empty()) open = waiting;
            const int chosen = open[use.chance() % open.size()];
            PlayedCard& card = *use.hand.FindCard(chosen);
            const auto squares = OpenSquares(card, use.draw, use.chance);
            if (squares.empty()) return;
            card.instantBingos.insert(squares.front());
            auto& entry = (*answer.mutable_cards())[std::to_string(chosen)];
            entry.set_position(squares.front());
            entry.set_number(card.NumberAt(squares.front()));
        }),
    // A bomb covers the squares around it. Each bomb among them explodes in turn.
    Command("DaubBomb",
        [](Player& player, const pellavo::DaubBombRequest& request, pellavo::DaubBombResponse& answer) {
            PlayedCard& card = OpenCard(player, request.card());
            const auto isBomb = [&card](int square) {
                const auto bonus = card.bonuses.find(square);
                return bonus != card.bonuses.end() && bonus->second.effect == "daubs";
            };
            if (!isBomb(request.position())) throw Refusal{};
            std::vector<int> bombs{request.position()};
            std::set<int> hit{request.position()};
            for (std::size_t i = 0; i < bombs.size(); ++i) {
                auto& explosion = *answer.add_explosions();
                for (const int square : card.NeighboursOf(bombs[i])) {
                    if (card.NumberAt(square) == 0 || !hit.insert(square).second) continue;
                    explosion.add_positions(square);
                    card.freed.insert(card.NumberAt(square));
                    if (isBomb(square)) bombs.push_back(square);
                }
            }
        }),
};

}  // namespace

}  // namespace practice
