// A player who has an album, on a morning with an event.
#pragma once

#include <map>
#include <string>

#include "game/album/global_collection_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "tests/game/game.h"

namespace Engine {

// Starts a game with a fixed date, seed and level and brings it to the lobby. Give changes the
// server's record first and passes the result to the game, so both sides get the same cards. Count
// and CountOnServer then read the two sides separately.
class AlbumTest : public testing::Test {
protected:
    using Cards = std::map<std::string, std::int64_t>;

    // The hours are added to midnight of 1 January, so they may exceed a day: 49 means one o'clock
    // on 3 January.
    explicit AlbumTest(int level = 20, int hour = 7, int minute = 0)
        : _game([](Game&) {}, "assets",
              practice::Options{.start = std::chrono::sys_days{std::chrono::January / 1 / 2025} +
                                         std::chrono::hours{hour} + std::chrono::minutes{minute},
                  .seed = 1,
                  .level = level}) {
        _game.EnterLobby(2);
    }

    static std::shared_ptr<GlobalCollectionFeature> Feature() { return Game::GetFeature<GlobalCollectionFeature>(); }

    // Grants cards as a chest would.
    void Give(const Cards& cards) {
        pellavo::Items items;
        for (const auto& [hri, count] : cards)
            items.MergeFrom(practice::MakeItems({{"globalCollectibles/" + hri, count}}));
        Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(_game.OnServer(), items));
    }
    // Names one copy of each card in the set. The set must be in a loaded album.
    static Cards CardsOf(const std::string& set) {
        Cards cards;
        for (const auto& card : Feature()->TryGetCollection(set)->Collectibles) cards[card.Hri] = 1;
        return cards;
    }
    std::int64_t CountOnServer(const std::string& card) {
        return practice::Held(_game.OnServer(), "globalCollectibles/" + card);
    }
    static std::int64_t Count(const std::string& card) { return Feature()->TryGetCollectible(card)->Count; }

    Game _game;
};

}  // namespace Engine
