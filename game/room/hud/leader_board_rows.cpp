/*
 * Builds the rows at the top of the board in advance and the others on demand. The constructor
 * stores winners and open prizes as finished rows, but keeps only pointers into the data for the
 * other players, so the data must stay in place as long as RowAt is used. RowAt sorts those
 * pointers in steps, and returns a row with its own copy of the player.
 */
#include "game/room/hud/leader_board_rows.h"

#include <algorithm>
#include <tuple>

#include "framework/engine.h"
#include "framework/texts/player_texts.h"
#include "game/round/room_leader_board_feature.h"
#include "stage/screen/text.h"
#include "stage/system/text.h"

namespace Engine {

namespace {

// Long enough for "The Messenger".
constexpr int MaxCharsPerName = 13;

}  // namespace

LeaderBoardOrder::LeaderBoardOrder(const LeaderBoardData& data, LeaderBoardRules rules) : _rules(std::move(rules)) {
    for (const auto& [place, player] : data.BingoPlaces) {
        const PlayerPayout& payout = data.Payouts.at(place);
        Add({.Type = LeaderBoardRow::Type::RankedPlayer,
            .Coins = payout.Coins,
            .Credits = payout.Credits,
            .Player = std::make_shared<pellavo::NewPlayerJoin>(player)});
    }
    // `_others` is still empty, so Count() is the number of winners: with one winner and three
    // prizes, this adds ranks 2 and 3. Filling `_others` earlier would shift the ranks that Add
    // gives out.
    for (int rank = Count() + 1; rank <= _rules.Prizes; ++rank)
        Add({.Type = LeaderBoardRow::Type::EmptyPrize, .Coins = _rules.Coins(rank), .Credits = _rules.Credits(rank)});
    _others.reserve(data.NoRankPlayers.Size());
    for (const auto& [userId, player] : data.NoRankPlayers) _others.push_back(&player);
}

void LeaderBoardOrder::Add(LeaderBoardRow row) {
    row.Rank = Count() + 1;
    row.IsLocalPlayer = row.Player && row.Player->setting().user_id() == _rules.PlayerId;
    _places.push_back(std::move(row));
}

LeaderBoardRow LeaderBoardOrder::RowAt(int index) {
    constexpr std::size_t Ahead = 100;
    if (index < std::ssize(_places)) return _places[index];
    const std::size_t place = static_cast<std::size_t>(index) - _places.size();
    if (place >= _inOrder) {
        const auto order = [this](const pellavo::NewPlayerJoin* player) {
            const int userId = player->setting().user_id();
            // False sorts before true, so each test is negated to put its match first. The user id
            // settles equal names.
            return std::tuple<bool, bool, bool, const std::string&, int>(
                userId != _rules.PlayerId, userId != _rules.MascotId, !_rules.IsBuddy(userId), player->name(), userId);
        };
        const std::size_t end = std::min(place + Ahead, _others.size());
        const auto at = [this](std::size_t i) { return _others.begin() + static_cast<std::ptrdiff_t>(i); };
        // The first `_inOrder` players are already final, so only the rest is sorted. Of 250
        // players, place 0 sorts the first 100, and a jump to place 180 then sorts all that
        // remain.
        std::ranges::partial_sort(at(_inOrder), at(end), _others.end(), {}, order);
        _inOrder = end;
    }
    const pellavo::NewPlayerJoin& player = *_others[place];
    return {.Type = LeaderBoardRow::Type::NoRankPlayer,
        .Rank = index + 1,
        .Player = std::make_shared<pellavo::NewPlayerJoin>(player),
        .IsLocalPlayer = player.setting().user_id() == _rules.PlayerId};
}

std::string LeaderBoardName(const pellavo::NewPlayerJoin& player) {
    std::string name = player.name();
    if (NameUtils::IsGuestName(name)) name = NameUtils::FormatGuestName(MaxCharsPerName, name);
    else if (stage::TextLength(player.lastname()) >= 2)
        name += " " + stage::ToUpper(stage::TextPart(player.lastname(), 0, 1)) + ".";
    // Cut the name before escaping it, so that the limit doesn't count or split escape sequences.
    return stage::EscapeRichText(NameUtils::InOneLine(stage::TextPart(name, 0, MaxCharsPerName)));
}

}  // namespace Engine
