#include "game/room/hud/leader_board_rows.h"

#include <algorithm>
#include <tuple>

#include "framework/engine.h"
#include "framework/texts/player_texts.h"
#include "game/round_end/room_leader_board_feature.h"
#include "stage/screen/text.h"
#include "stage/system/text.h"

namespace Engine {

namespace {

constexpr int MaxCharsPerName = 12;

}  // namespace

std::vector<std::shared_ptr<LeaderBoardRow>> ListLeaderBoard(const LeaderBoardData& data,
                                                             const LeaderBoardRules& rules) {
    std::vector<std::shared_ptr<LeaderBoardRow>> rows;
    const auto add = [&](LeaderBoardRow row) {
        row.Rank = static_cast<int>(rows.size()) + 1;
        row.IsPlayerHimself = row.Player && row.Player->setting().user_id() == rules.PlayerId;
        rows.push_back(std::make_shared<LeaderBoardRow>(std::move(row)));
    };
    for (const auto& [place, player] : data.BingoPlaces) {
        const RankedPlayerInfo* const winner = data.RankedPlayers.Find(player.setting().user_id());
        const PlayerPayout payout = winner ? winner->PlayerPayout : PlayerPayout{};
        add({.Type = LeaderBoardRow::Type::RankedPlayer,
             .Coins = payout.Coins,
             .Credits = payout.Credits,
             .Player = std::make_shared<pellavo::NewPlayerJoin>(player)});
    }
    for (int rank = static_cast<int>(rows.size()) + 1; rank <= rules.Prizes; ++rank)
        add({.Type = LeaderBoardRow::Type::EmptyPrize, .Coins = rules.Coins(rank), .Credits = rules.Credits(rank)});

    std::vector<const pellavo::NewPlayerJoin*> others;
    for (const auto& [userId, player] : data.NoRankPlayers) others.push_back(&player);
    const auto order = [&](const pellavo::NewPlayerJoin* player) {
        const int userId = player->setting().user_id();
        return std::tuple<bool, bool, bool, const std::string&>(userId != rules.PlayerId, userId != rules.MascotId,
                                                                !rules.IsBuddy(userId), player->name());
    };
    std::ranges::stable_sort(others, {}, order);
    for (const pellavo::NewPlayerJoin* const player : others)
        add({.Type = LeaderBoardRow::Type::NoRankPlayer, .Player = std::make_shared<pellavo::NewPlayerJoin>(*player)});
    return rows;
}

std::string LeaderBoardName(const pellavo::NewPlayerJoin& player) {
    std::string name = player.name();
    if (NameUtils::IsGuestName(name)) name = NameUtils::FormatGuestName(MaxCharsPerName, name);
    else if (stage::TextLength(player.lastname()) >= 2)
        name += " " + stage::ToUpper(stage::TextPart(player.lastname(), 0, 1)) + ".";
    return stage::EscapeRichText(NameUtils::InOneLine(stage::TextPart(name, 0, MaxCharsPerName)));
}

}  // namespace Engine
