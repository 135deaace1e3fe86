/*
 * Shows the same error alert after two recorded command exchanges, once with a refusal among the
 * answers and once without, and expects the reader to complain only when no answer explains the
 * alert.
 */
#include "tests/game/evening_reader.h"

#include "framework/ui/popups/system_alerts_service.h"
#include "practice/player.h"
#include "protocol/cmdDataTreasureIslandUnlockChest.pb.h"

namespace Engine {
namespace {

TEST(EveningReaderTest, UnjustifiedErrorAlertIsReported) {
    for (const bool hasIslandSunk : {false, true}) {
        Game game;
        game.EnterLobby(20);
        // Declared inside the loop, so a complaint from the first round cannot leak into the
        // second, and before the reader, whose callback writes to it.
        std::string complaint;
        EveningLedger ledger(game.server, [](const std::string&) {});
        EveningReader reader(game, ledger, [&](const std::string& what) { complaint = what; });
        const auto ask = [&](const std::string& command, const std::string& answer) {
            practice::Traffic traffic{.userId = game.OnServer().Id(), .name = command, .msgId = command};
            traffic.kind = practice::Traffic::Request;
            ledger.Record(traffic);
            traffic.kind = practice::Traffic::Response;
            traffic.payload = answer;
            ledger.Record(traffic);
        };
        ask("QuestComplete", "");
        pellavo::TreasureIslandUnlockChestResponse chest;
        if (hasIslandSunk) chest.set_error(pellavo::TREASURE_ISLAND_ERROR_FEATURE_ENDED);
        ask("TreasureIslandUnlockChest", chest.SerializeAsString());
        Game::GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
        game.Pass(2);
        // Without the error, `complaint` must hold text, so false equals false; with it,
        // `complaint` must stay empty, so true equals true.
        EXPECT_EQ(complaint.empty(), hasIslandSunk) << complaint;
    }
}

}  // namespace
}  // namespace Engine
