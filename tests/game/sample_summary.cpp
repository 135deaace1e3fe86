/*
 * Builds sample round results in layers. UsualSummary fills in a small result, FullSummary extends
 * the one for level 1, and SummariesByReward takes a new usual result for each kind and replaces
 * one part of it with the same part of the full one. The functions share no state, so callers may
 * change what they get. Some totals repeat amounts from other parts, so a change to a reward may
 * need a change to a total, too.
 */
#include "tests/game/sample_summary.h"

#include "practice/wallet.h"

namespace Engine {

using practice::MakeItems;

pellavo::GameSummaryResponse UsualSummary(int level) {
    pellavo::GameSummaryResponse summary;
    *summary.mutable_baserewards()->mutable_items() = MakeItems({{"xp", 54}, {"coins", 135}});
    auto& payout = *summary.add_payouts();
    payout.set_rank(2);
    *payout.mutable_items() = MakeItems({{"coins", 500}, {"bingoCredits", 2}});
    summary.mutable_deltas()->set_xp(54);
    summary.mutable_finaluserstate()->set_xp(54);
    summary.mutable_finaluserstate()->mutable_level()->set_previous(level);
    summary.mutable_finaluserstate()->mutable_level()->set_current(level + 1);
    // The player rises by one level, so both the old and the new level need an entry:
    // UsualSummary(5) lists levels 5 and 6.
    for (const int id : {level, level + 1}) {
        auto& entry = *summary.add_levels();
        entry.set_id(id);
        for (const int xp : {13, 26}) {
            auto& milestone = *entry.add_milestones();
            // Level 1 has its milestones at 13 and 26 xp, any other level at 53 and 66. With the
            // default level, the final 54 xp are thus past three milestones and short of the
            // fourth.
            milestone.set_xp(id == 1 ? xp : 40 + xp);
            *milestone.mutable_items() = MakeItems({{"coins", 100}});
        }
    }
    *summary.mutable_finalitems() = MakeItems({{"coins", 2835}, {"bingoCredits", 5}});
    return summary;
}

pellavo::GameSummaryResponse FullSummary() {
    pellavo::GameSummaryResponse summary = UsualSummary();
    auto& base = *summary.mutable_baserewards();
    // MergeFrom keeps what UsualSummary has put there, so the 65 coins join its 135 instead of
    // replacing them.
    base.mutable_items()->MergeFrom(MakeItems({{"bingoCredits", 4}, {"gems", 3}, {"coins", 65}}));
    *base.add_stockingitems() = MakeItems({{"collectibles/101", 1}, {"collectibles/102", 3}});
    *summary.mutable_shadowcollectibles() = MakeItems({{"collectibles/103", 1}});
    *summary.mutable_chests() = MakeItems({{"chests/oak", 1}, {"chests/copper", 3}, {"chests/oak", 1}});
    // House 1 comes twice, with 400 and 600 coins, so that one summary contains a repeated house.
    const std::pair<int, pellavo::Items> houses[] = {
        {1, MakeItems({{"coins", 400}})},
        {2, MakeItems({{"bingoCredits", 3}})},
        {3, MakeItems({{"powerups/1", 2}})},
        {4, MakeItems({{"collectibles/104", 2}, {"collectibles/105", 1}})},
        {5, MakeItems({{"gems", 1}})},
        {1, MakeItems({{"coins", 600}})},
    };
    for (const auto& [id, items] : houses) {
        auto& house = *summary.add_houses();
        house.set_id(id);
        *house.mutable_items() = items;
    }
    auto& payout = *summary.add_payouts();
    payout.set_rank(21);
    *payout.mutable_items() = MakeItems({{"coins", 50}});
    // Calling the mutable accessor is enough to mark this message as present, even though none of
    // its fields are set.
    summary.mutable_doublexp();
    *summary.mutable_doublepayout()->mutable_items() = MakeItems({{"coins", 550}});
    // These totals follow from the parts above: 4 gems are 3 from the base rewards and 1 from
    // house 5, and 2 oak chests are the two single ones.
    summary.mutable_finalitems()->MergeFrom(MakeItems({{"gems", 4}, {"powerups/1", 2}, {"chests/oak", 2},
        {"chests/copper", 3}, {"collectibles/101101", 1}, {"collectibles/101102", 3}, {"collectibles/101103", 1},
        {"collectibles/101104", 2}, {"collectibles/101105", 1}}));
    return summary;
}

std::vector<std::pair<std::string, pellavo::GameSummaryResponse>> SummariesByReward() {
    using Summary = pellavo::GameSummaryResponse;
    // Lambdas without captures convert to plain function pointers, which lets the table be
    // constexpr. Each gets the summary to change and a full one to copy from.
    constexpr std::pair<const char*, void (*)(Summary& summary, const Summary& full)> kinds[] = {
        {"Nothing", [](Summary& summary, const Summary&) { summary.Clear(); }},
        {"One bingo", [](Summary&, const Summary&) {}},
        {"Two bingos", [](Summary& summary, const Summary& full) { *summary.mutable_payouts() = full.payouts(); }},
        {"Currencies",
            [](Summary& summary, const Summary& full) {
                *summary.mutable_baserewards()->mutable_items() = full.baserewards().items();
            }},
        {"Collectibles",
            [](Summary& summary, const Summary& full) {
                *summary.mutable_baserewards()->mutable_stockingitems() = full.baserewards().stockingitems();
            }},
        {"Shadow", [](Summary& summary,
                       const Summary& full) { *summary.mutable_shadowcollectibles() = full.shadowcollectibles(); }},
        {"Chests", [](Summary& summary, const Summary& full) { *summary.mutable_chests() = full.chests(); }},
        {"Houses", [](Summary& summary, const Summary& full) { *summary.mutable_houses() = full.houses(); }},
        {"Double XP", [](Summary& summary, const Summary&) { summary.mutable_doublexp(); }},
        {"Double payout",
            [](Summary& summary, const Summary& full) { *summary.mutable_doublepayout() = full.doublepayout(); }},
        {"Everything", [](Summary& summary, const Summary& full) { summary = full; }},
    };
    std::vector<std::pair<std::string, Summary>> summaries;
    // The reference from emplace_back is used before the next summary is added, because a growing
    // vector would move its elements.
    for (const auto& [name, add] : kinds) add(summaries.emplace_back(name, UsualSummary()).second, FullSummary());
    return summaries;
}

}  // namespace Engine
