// The player looks through the album, trades duplicate cards, sends some to friends, and uses wildcards.
#include "game/album/global_collection_feature.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/buddy_user.h"
#include "practice/album.pb.h"
#include "practice/features/mail.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

// Plays with the album popups by pressing buttons by name, then compares what the game shows with
// what the server has stored. The functions in the activities table take an Evening, which
// supplies both the presses and the random choices. SendAllAlbumCards and SendACard don't rely on
// buttons alone: the first mails cards from the server, the second starts the sending through the
// feature itself. The comparisons pair a function that reads the game with one that reads the
// practice player, so both must use the same keys.
void LookThroughTheAlbum(Evening& evening) {
    if (!evening.Press("Albums")) return;
    for (int i = evening.Between(0, 3); i > 0; --i) {
        evening.Press(evening.Sometimes(0.5) ? "Harbour Tea" : "Spring Tour");
        if (evening.Sometimes(0.5)) evening.Press("Next");
        // Look at the car that is the prize for the album.
        if (evening.game.TryPress("About")) evening.Press("Close");
        // Close is pressed only after Card has worked, because a button of the same name closes
        // the whole album at the end of this function.
        if (evening.Sometimes(0.3) && evening.Press("Card")) evening.Press("Close");
        evening.Press("Back");
    }
    evening.Press("Close");
}

void TradeDoubles(Evening& evening) {
    if (!evening.Press("Albums") || !evening.Press("TradeDoubles")) return;
    // The loop belongs to this condition: tapping starts only if Trade could be pressed twice and
    // the draw in between came up. It ends when the text is gone or a tap fails.
    if (evening.Press("Trade") && evening.Sometimes(0.8) && evening.Press("Trade"))
        while (evening.game.Shows("TapText") && evening.Press("Tap")) {
        }
    if (evening.Sometimes(0.5)) evening.Press("Now");
    evening.Press("Close");
}

// Sends the player a letter with all cards of an album.
void SendAllAlbumCards(Evening& evening) {
    const auto albums = Game::GetFeature<GlobalCollectionFeature>()->Albums();
    // Without this check, an empty list would ask for a number from 0 to -1, and -1 as an index
    // would become a huge unsigned value.
    if (albums.empty()) return;
    pellavo::MailboxMessage letter;
    letter.set_type("deposit");
    const auto& album = albums[static_cast<std::size_t>(evening.Between(0, static_cast<int>(albums.size()) - 1))];
    // The number of copies is drawn anew for each card. A 2 yields a duplicate, which TradeDoubles
    // and SendACard need. MergeFrom adds to the items already in the letter, so a single letter
    // carries the whole album.
    for (const auto& collection : album->Collections)
        for (const auto& card : collection.Collectibles)
            letter.mutable_package()->mutable_items()->MergeFrom(
                practice::MakeItems({{"globalCollectibles/" + card.Hri, evening.Between(1, 2)}}));
    practice::SendMail(evening.game.OnServer(), letter);
}

void ReplayAlbum(Evening& evening) {
    if (!evening.Press("Albums") || !evening.Press("Spring Tour")) return;
    // A way to pay is chosen only if all three steps succeed. The album is closed either way.
    if (evening.game.Shows("Again") && evening.Press("Again") && evening.Press("Buy")) {
        evening.Press(evening.Sometimes(0.5) ? "Use" : "Pay");
        evening.Press("Thanks");
    }
    evening.Press("Close");
}

void ClaimAlbumRewards(Evening& evening) {
    // These checks follow each other instead of excluding each other, so a popup that appears once
    // an earlier one is dismissed can still be handled in the same call.
    if (evening.game.Shows("GlobalCollectionWildcardSelectPopup") && evening.Press("Take"))
        evening.Press(evening.Sometimes(0.8) ? "Yes" : "Another");
    if (evening.game.Shows("GlobalCollectionCompletePopup")) evening.Press("Claim");
    if (evening.game.Shows("Got it")) evening.Press("Got it");
}

void SendACard(Evening& evening) {
    const auto album = Game::GetFeature<GlobalCollectionFeature>();
    const auto doubles = album->GetCollectiblesWithDuplicates();
    const auto friends = Game::GetFeature<BuddyFeature>()->Friends();
    // Both lists must have an entry, because the lambda below indexes into them without checking.
    if (doubles.empty() || friends.empty()) return;
    const auto any = [&](const auto& all) {
        return all[static_cast<std::size_t>(evening.Between(0, static_cast<int>(std::size(all)) - 1))];
    };
    album->SendGlobalCollectibleToFriend(any(doubles));
    evening.game.Pass(1);
    // Friends from the social network have a tab of their own.
    if (!evening.Press("FacebookTab")) return;
    if (evening.Sometimes(0.5)) evening.Press("BuddiesTab");
    // Each draw is independent, so with two receivers the same name may be pressed twice.
    for (int receivers = evening.Between(1, 2); receivers > 0; --receivers) evening.Press(any(friends)->Name);
    evening.Press("Send");
    if (evening.game.Shows("SelectFriendsPopup")) evening.Press("Close");
}

const Activities activities{
    {"inherits all cards of an album", 0.1, StateId::Lobby, SendAllAlbumCards},
    {"fills a complete album again", 0.3, StateId::Lobby, ReplayAlbum},
    {"sends an album card", 1.5, StateId::Lobby, SendACard},
    {"looks through the album", 0.5, StateId::Lobby, LookThroughTheAlbum},
    {"trades duplicates for a chest", 0.4, StateId::Lobby, TradeDoubles},
    {"takes the rewards of the album", 2, StateId::Lobby, ClaimAlbumRewards},
};

// Returns the cards in the albums that the game knows.
Amounts Cards() {
    std::map<std::string, std::int64_t> cards;
    const auto feature = Game::GetFeature<GlobalCollectionFeature>();
    for (const auto& album : feature->Albums())
        for (const auto& collection : album->Collections)
            for (const auto& card : collection.Collectibles) cards[card.Hri] = card.Count;
    return cards;
}

Amounts CardsOnServer(practice::Player& player) {
    std::map<std::string, std::int64_t> cards;
    // The keys come from the game's own albums here too, so both sides list the same cards. The
    // prefix is needed only to look up the item; the key leaves it out to match Cards().
    const auto feature = Game::GetFeature<GlobalCollectionFeature>();
    for (const auto& album : feature->Albums())
        for (const auto& collection : album->Collections)
            for (const auto& card : collection.Collectibles)
                cards[card.Hri] = practice::Held(player, "globalCollectibles/" + card.Hri);
    return cards;
}

const Comparisons comparisons{
    {"cards", Cards, CardsOnServer, {"ShopPurchaseConsume"}},
    {"wildcards",
        [] {
            const auto feature = Game::GetFeature<GlobalCollectionFeature>();
            // An inactive feature gives empty Amounts, not a count of 0.
            return feature->IsActive() ? Amounts(static_cast<int>(feature->GetWildcardsCount())) : Amounts();
        },
        [](practice::Player& player) { return player.Recall<practice::AlbumProgress>().wildcards_size(); },
        {"ShopPurchaseConsume"}},
    {"seals",
        [] {
            const auto feature = Game::GetFeature<GlobalCollectionFeature>();
            return feature->IsActive() ? Amounts(feature->MegaReward().CurrentTokenCount) : Amounts();
        },
        [](practice::Player& player) { return practice::Held(player, "megaRewardTokens"); }},
};

}  // namespace
}  // namespace Engine
