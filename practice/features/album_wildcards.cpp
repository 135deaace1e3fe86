// Wildcards. Each one offers a few cards, and the player chooses one of them.
#include <algorithm>
#include <set>
#include <string>

#include "practice/features/album.h"
#include "practice/features/album_parts.h"
#include "practice/features/guides.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataWildcardClaim.pb.h"

namespace practice {

namespace {

// Chests up to this rank have a common wildcard, better chests a better one.
constexpr int LastRankWithCommonWildcard = 2;
// The order matters, because `fineness` is the index. The names also form the item ids that
// DrawWildcard adds and ClaimWildcard charges.
constexpr const char* Wildcards[] = {"any_common", "any_rare", "any_at_all"};
constexpr std::size_t CardsOfAWildcard = 3;

// Makes a wildcard that offers missing cards, except those that the player is about to get anyway. A higher `fineness`
// makes rare cards more likely.
pellavo::Items DrawWildcard(Player& player, int fineness, const pellavo::Items& beside) {
    std::set<std::string> onTheirWay;
    for (const auto& found : beside.container().artifacts().globalcollectibles().data()) onTheirWay.insert(found.id());
    // Cards offered by other open wildcards count too, whether these are in this bundle or already
    // stored, so that a new wildcard doesn't repeat them.
    for (const auto* const wildcards :
        {&beside.container().activatedwildcards().data(), &player.Recall<AlbumProgress>().wildcards()})
        for (const auto& waiting : *wildcards)
            onTheirWay.insert(waiting.globalcollectibles().begin(), waiting.globalcollectibles().end());
    std::vector<const AlbumCard*> missing;
    for (const Set& set : Albums().front().sets)
        for (const AlbumCard* const card : MissingOf(player, set))
            if (!onTheirWay.contains(card->hri)) missing.push_back(card);
    // Empty items mean that no wildcard was made. RollSurprise then gives gems instead.
    if (missing.empty() || !CanFill(player, Albums().front())) return {};
    const std::string variety = Wildcards[fineness];
    pellavo::Items items = MakeItems({{"wildcards/" + variety, 1}});
    auto& wildcard = *items.mutable_container()->mutable_activatedwildcards()->add_data();
    auto& progress = player.Change<AlbumProgress>();
    wildcard.set_uid(NextWildcard(progress));
    wildcard.set_variety(variety);
    // `missing` must not be empty, since its size is the divisor. The size is read anew for each
    // draw, because the loop erases cards.
    const auto draw = [&] { return missing.begin() + player.GetServer().Random() % missing.size(); };
    for (std::size_t i = 0; i < CardsOfAWildcard && !missing.empty(); ++i) {
        auto drawn = draw();
        // Keeps the highest rank of `fineness` + 1 draws: one draw for 0, three for 2. On equal
        // ranks, the earlier draw stays.
        for (int again = 0; again < fineness; ++again)
            if (const auto other = draw(); (*other)->rank > (*drawn)->rank) drawn = other;
        wildcard.add_globalcollectibles((*drawn)->hri);
        // Keeps a card from being offered twice. If only two cards are missing, the wildcard
        // offers two.
        missing.erase(drawn);
    }
    return items;
}

// Stores the offers when activatedWildcards are granted, because ClaimWildcard looks up the uid
// and the cards in this list.
void RememberWildcards(Player& player, pellavo::Items& items) {
    player.Change<AlbumProgress>().mutable_wildcards()->MergeFrom(items.container().activatedwildcards().data());
}

void ClaimWildcard(
    Player& player, const pellavo::WildcardClaimRequest& request, pellavo::WildcardClaimResponse& answer) {
    auto& open = *player.Change<AlbumProgress>().mutable_wildcards();
    const auto wildcard = std::ranges::find(open, request.uid(), &pellavo::ItemActivatedWildcard::uid);
    if (wildcard == open.end()) throw Refusal{};
    const auto& offered = wildcard->globalcollectibles();
    // The card must be one of those stored for this wildcard. Both checks come before the charge,
    // so a refusal here costs the player nothing.
    if (std::ranges::find(offered, request.globalcollectible()) == offered.end()) throw Refusal{};
    pellavo::Items used = Charge(player, {{"wildcards/" + wildcard->variety(), 1}});
    // Erase only after the charge, which reads the variety from this entry. `wildcard` and
    // `offered` are invalid from here on, so the grant uses the request.
    open.erase(wildcard);
    *answer.mutable_receiveditems() = Grant(player, {{"globalCollectibles/" + request.globalcollectible(), 1}});
    answer.mutable_receiveditems()->MergeFrom(used);
}

const Granting wildcards{"activatedWildcards", {.Before = RememberWildcards}};
const Handlers wildcardHandlers{
    Command("WildcardClaim", ClaimWildcard),
};

}  // namespace

// Raises the stored counter first, so after 4 comes "wildcard-5".
std::string NextWildcard(AlbumProgress& progress) {
    progress.set_lastwildcard(progress.lastwildcard() + 1);
    return "wildcard-" + std::to_string(progress.lastwildcard());
}

pellavo::Items FindWildcard(Player& player, int rank, const pellavo::Items& beside) {
    if (!HasRead(player, "gc_album_icon") && !HasRead(player, "gc_collection")) return {};
    const int finest = static_cast<int>(std::size(Wildcards)) - 1;
    // Ranks 0 to 2 give fineness 0, rank 3 gives 1, and higher ranks give 2.
    return DrawWildcard(player, std::clamp(rank - LastRankWithCommonWildcard, 0, finest), beside);
}

}  // namespace practice
