/*
 * Turns the server's tournament answers into player entries and works out what each place wins.
 * ParseLeaderboard reads the first group of an answer and stores its score, which GetCurrentTier
 * and GetNextTier then compare with the catalogue's tiers. The prize and the multiplier are
 * attached to an entry while parsing, but they are combined only in RewardOf. MakePlayer builds
 * the entries for both the leaderboard and the hall of fame, where the prize stays null.
 */
#include "game/tournaments/tournament_data.h"

#include <cmath>

#include "content/gcTournament.pb.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/package.h"
#include "game/inventory/items_aggregator.h"
#include "protocol/cmdDataTournament.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

// The longest range of places with the same prize. A longer one is a mistake in the catalogue.
constexpr int MostPlaces = 100'000;

template <class Answer>
std::shared_ptr<TournamentPlayerData> MakePlayer(const std::shared_ptr<const Answer>& answer,
    const pellavo::TournamentPlayer& player, std::size_t place, int ownUserId) {
    auto data = std::make_shared<TournamentPlayerData>();
    // Points at one player inside the answer but shares ownership of the whole answer, so the
    // message lives as long as any entry made from it.
    data->Player = {answer, &player};
    data->Rank = static_cast<int>(place) + 1;
    data->Score = player.score();
    data->IsMe = player.userid() == ownUserId;
    return data;
}

}  // namespace

TournamentData::TournamentData(const pellavo::Tournament& row, const GameContentModel& content, int ownUserId)
    : _row(row),
      _content(content),
      _ownUserId(ownUserId),
      _recurrence(row.recurrence().startsat(), row.recurrence().endsat(), row.recurrence().duration(),
          row.recurrence().interval()) {}

const std::string& TournamentData::Id() const { return _row.id(); }
int TournamentData::MinLevel() const { return _row.minlevel(); }
int TournamentData::DisplayType() const { return _row.displaytype(); }
int TournamentData::MinPlayers() const { return _row.minplayers(); }

void TournamentData::ParseLeaderboard(const std::shared_ptr<const pellavo::TournamentLeaderboardResponse>& answer) {
    // Set even if the answer has no groups: from now on, AddToMyScore can report that the player
    // is missing.
    _isFetched = true;
    _players.clear();
    _groupScore = 0;
    if (answer->leaderboard().groups().empty()) return;
    const auto& group = answer->leaderboard().groups(0);
    _groupScore = group.score();
    // Depends on `_groupScore`, so the score must be stored first.
    const Tier* const tier = GetCurrentTier();
    const auto rewards = RewardsOf(0);
    for (const auto& player : group.players()) {
        const std::size_t place = _players.size();
        const auto data = MakePlayer(answer, player, place, _ownUserId);
        // Places beyond the last prize keep a null reward, which RewardOf turns into an empty
        // prize.
        if (place < rewards.size()) data->Reward = rewards[place];
        if (tier) data->Multiplier = tier->multiplier();
        _players.push_back(data);
    }
}

std::vector<const pellavo::Items*> TournamentData::RewardsOf(int group) const {
    std::vector<const pellavo::Items*> rewards;
    if (group >= _row.rewards().groups_size()) return rewards;
    for (const auto& range : _row.rewards().groups(group).players()) {
        const GameContentPackage* const package = _content.Packages.Find(range.package());
        // Both ends count, so ranks 4 to 10 give 7 places. The prizes are appended without looking
        // at `from` again, so an index matches its place only if the ranges start at 1 and follow
        // each other without gaps.
        const int places = std::min(range.ranks().to() - range.ranks().from() + 1, MostPlaces);
        // A package that isn't found still fills its places with null. Otherwise the prizes of all
        // later places would move up.
        for (int place = 0; place < places; ++place) rewards.push_back(package ? &package->Items : nullptr);
    }
    return rewards;
}

std::vector<CardMinigameLbRewardInterval> TournamentData::GetRewardIntervals() const {
    std::vector<CardMinigameLbRewardInterval> intervals;
    if (_row.rewards().groups().empty()) return intervals;
    for (const auto& range : _row.rewards().groups(0).players()) {
        const GameContentPackage* const package = _content.Packages.Find(range.package());
        intervals.push_back({range.ranks().from(), range.ranks().to(), package ? &package->Items : nullptr});
    }
    return intervals;
}

int TournamentData::GetMyRank() const {
    const auto me = std::ranges::find_if(_players, [](const auto& player) { return player->IsMe; });
    return me == _players.end() ? -1 : (*me)->Rank;
}

const TournamentData::Tier* TournamentData::GetCurrentTier() const {
    const Tier* current = nullptr;
    // The first tier counts as reached with any score.
    for (const Tier& tier : _row.rewards().tiers()) {
        // Stops at the first tier out of reach, so the tiers must be sorted by score. With tiers
        // at 0, 100 and 500 and a group score of 250, this returns the tier at 100, and
        // GetNextTier returns the one at 500.
        if (current && tier.mingroupscore() > _groupScore) break;
        current = &tier;
    }
    return current;
}

const TournamentData::Tier* TournamentData::GetNextTier() const {
    const auto& tiers = _row.rewards().tiers();
    for (const Tier& tier : tiers)
        if (tier.mingroupscore() > _groupScore) return &tier;
    return tiers.empty() ? nullptr : &tiers[tiers.size() - 1];
}

// Changes only the score. The rank and the order of the list stay as the server sent them.
bool TournamentData::AddToMyScore(int delta) {
    if (delta == 0 || !_isFetched) return false;
    for (auto& player : _players) {
        if (!player->IsMe) continue;
        // Change a copy: lists may still show the old data.
        auto changed = std::make_shared<TournamentPlayerData>(*player);
        changed->Score += delta;
        player = std::move(changed);
        return false;
    }
    return true;
}

TournamentPlayers ParseHallOfFame(
    const std::shared_ptr<const pellavo::TournamentHallOfFameResponse>& answer, int ownUserId) {
    TournamentPlayers players;
    // The size is read before the new entry is added, so the first player gets place 0 and
    // therefore rank 1.
    for (const auto& player : answer->players())
        players.push_back(MakePlayer(answer, player, players.size(), ownUserId));
    return players;
}

pellavo::Items RewardOf(const TournamentPlayerData& player) {
    if (!player.Reward || player.Multiplier == 0) return {};
    // A local copy, so the multiplication below doesn't change the catalogue's prize.
    pellavo::Items reward = ItemsAggregator::Aggregate(*player.Reward);
    auto& currencies = *reward.mutable_container()->mutable_currencies();
    // Fractions are cut off, not rounded: 15 coins with a multiplier of 1.5 give 22.
    const auto multiply = [&](pellavo::CurrencyContainer& currency) {
        for (auto& entry : *currency.mutable_data())
            entry.set_amount(
                stage::ToInteger<std::int64_t>(std::trunc(static_cast<float>(entry.amount()) * player.Multiplier)));
    };
    // Check first, because the mutable accessor would add an empty currency to a prize that has
    // none.
    if (currencies.has_coins()) multiply(*currencies.mutable_coins());
    if (currencies.has_bingocredits()) multiply(*currencies.mutable_bingocredits());
    if (currencies.has_trophies()) multiply(*currencies.mutable_trophies());
    return reward;
}

}  // namespace Engine
