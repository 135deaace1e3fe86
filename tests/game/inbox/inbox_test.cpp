// The letter box, as the player opens it.
#include "game/inbox/inbox_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/player/user_state_feature.h"
#include "practice/company.h"
#include "practice/mail.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

class InboxTest : public testing::Test {
protected:
    InboxTest() { game.EnterLobby(); }

    practice::Player& OnServer() { return *game.server.FindPlayer(Game::GetFeature<UserStateFeature>()->GetUserId()); }
    std::shared_ptr<InboxFeature> Inbox() { return Game::GetFeature<InboxFeature>(); }
    std::int64_t Amount(ItemType type) {
        return Game::GetService<InventoryBingoService>()->GetAmount(type)->GetAmount();
    }
    void SendPresents(int count, const std::string& giftType, practice::Amounts items) {
        for (int i = 0; i < count; ++i) {
            pellavo::MailboxMessage letter;
            letter.set_type("gift");
            letter.set_gifttype(giftType);
            practice::Sign(game.server, practice::RegularId(i), letter);
            *letter.mutable_package()->mutable_items() = practice::MakeItems(items);
            practice::SendMail(OnServer(), letter);
        }
    }
    void Open() {
        game.Press("Inbox");
        game.WaitFor("ClaimAll");
        game.Pass(1);
    }

    Game game{{}, "assets", {.seed = 1, .more = {"--letters"}}};
};

TEST_F(InboxTest, EveryKindOfLetterHasItsPlace) {
    SendPresents(7, "coin", {{"coins", 200}});
    game.Pass(5);
    for (int popup = 0; popup < 12 && !game.TryPress("Inbox"); ++popup) {
        game.TakePicture("letter-" + std::to_string(popup));
        EXPECT_EQ(game.LookAtAllSizes("letter-" + std::to_string(popup)), std::vector<std::string>());
        if (!game.TryPress("GotIt")) game.TryPress("Close") || game.TryPress("Claim");
        game.Pass(3);
    }
    game.Pass(1);
    EXPECT_EQ(game.LookAtAllSizes("inbox"), std::vector<std::string>());
    game.Press("GiftsTab");
    game.Pass(0.5);
    EXPECT_EQ(game.LookAtAllSizes("gifts"), std::vector<std::string>());
    game.Press("Send");
    game.WaitFor("Who gets it?");
    game.Pass(0.5);
    EXPECT_EQ(game.LookAtAllSizes("who-gets-it"), std::vector<std::string>());
}

}  // namespace
}  // namespace Engine
