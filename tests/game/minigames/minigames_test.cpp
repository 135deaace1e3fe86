// The small games of the rooms, played as a player does. At their end he has what the server says.
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/popup_view.h"
#include "game/inventory/counted_features.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round/room_feature.h"
#include "practice/player.h"
#include "practice/rooms/hand.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "stage/scene/scene.h"
#include "stage/widgets/button.h"
#include "tests/game/game.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

class MinigamesTest : public testing::Test {
protected:
    explicit MinigamesTest(practice::Options options = {.seed = 1, .level = 60, .more = {"--medals"}})
        : _game({}, "assets", std::move(options)) {
        _game.EnterLobby();
        _game.Pass(1);
    }

    void Enter(int room) {
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(room);
        _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room");
        // Some rooms sell two cards at least.
        _game.WaitFor("Buy 2");
        CloseAll();
    }
    void CloseAll() {
        _game.Pass(1);
        Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
        _game.Pass(1);
    }
    practice::Player& OnServer() { return *_game.server.FindPlayer(Game::GetFeature<UserStateFeature>()->GetUserId()); }
    static const std::shared_ptr<BaseMinigameController>& Minigame() {
        return Game::GetFeature<SquareMinigameFeature>()->ActiveMinigame();
    }
    static std::int64_t Tokens(const std::string& id) { return Game::GetFeature<MinigameTokenFeature>()->GetAmount(id); }

    void Look(const std::string& name) { EXPECT_EQ(_game.LookAtAllSizes(name), std::vector<std::string>()) << name; }

    // Whatever the popup in front has to press, without its rules and its way out.
    bool PressSomething() {
        std::vector<const stage::Object*> buttons;
        stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
            const auto* const button = object.IsActiveInHierarchy() ? object.Find<stage::Button>() : nullptr;
            if (button && button->CanBeUsed() && object.Name() != "Rules" && object.Name() != "ClimbDown" &&
                object.FindInParents<PopupViewBase>() && _game.CanPress(object))
                buttons.push_back(&object);
        });
        return !buttons.empty() && _game.TryPress(*buttons[_presses++ * 7 % buttons.size()]);
    }
    // Until he has claimed all that it brings, mega rewards too.
    void PlayToTheEnd(const std::string& name = {}) {
        const auto popups = Game::GetService<IPopupService>();
        int looks = 0;
        _game.WaitUntil(
            [&] {
                PressSomething();
                _game.Pass(0.3);
                if (!name.empty() && std::getenv("PICTURES")) _game.TakePicture(name + "-" + std::to_string(100 + looks++));
                return !Minigame()->IsMinigameWorking() && !popups->IsActiveAnyPopup() && !popups->IsLoadingAnyPopup();
            },
            "the end of the game");
    }
    void ExpectTheServersItems(const std::string& when) {
        _game.Pass(3);
        const std::pair<ItemType, const char*> currencies[] = {
            {ItemType::Coins, "coins"}, {ItemType::BingoCredits, "bingoCredits"}, {ItemType::Gems, "gems"}};
        for (const auto& [type, name] : currencies)
            EXPECT_EQ(Game::GetService<InventoryBingoService>()->GetAmount(type)->GetAmount(),
                      practice::Held(OnServer(), name))
                << when;
        const MinigameBaseData& data = Minigame()->BaseData();
        for (const std::string& token : {data.ProgressTokenId, data.MegaTokenId})
            EXPECT_EQ(Tokens(token), practice::Held(OnServer(), "minigameTokens/" + token)) << when;
        EXPECT_EQ(Game::GetFeature<MinigameMegaRewardProgressFeature>()->GetAmount(data.MegaRewardProgressId),
                  practice::Held(OnServer(), "squareMinigameRewardProgress/" + data.MegaRewardProgressId))
            << when;
    }

    Game _game;
    std::size_t _presses = 0;
};

struct RoomGame {
    int Room;
    const char* Name;
};
class EachMinigameTest : public MinigamesTest, public testing::WithParamInterface<RoomGame> {};

TEST_P(EachMinigameTest, BringsWhatTheServerSays) {
    const auto [room, name] = GetParam();
    Enter(room);
    Look(std::string(name) + "-medal");
    _game.Press("PlayMinigame");
    _game.WaitFor("Rules");
    _game.Pass(1.5);
    Look(std::string(name) + "-begins");
    PlayToTheEnd(name);
    EXPECT_EQ(Tokens(Minigame()->ProgressTokenId()), 0);
    ExpectTheServersItems("after the first game");
    // Eight more bring mega rewards.
    for (int run = 0; run < 8; ++run) {
        practice::Grant(OnServer(), {{"minigameTokens/" + Minigame()->ProgressTokenId(), 80}});
        Game::GetService<InventoryBingoService>()->Deposit(
            practice::MakeItems({{"minigameTokens/" + Minigame()->ProgressTokenId(), 80}}));
        _game.Press("PlayMinigame");
        PlayToTheEnd();
    }
    ExpectTheServersItems("after nine games");
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

INSTANTIATE_TEST_SUITE_P(Rooms, EachMinigameTest,
                         testing::Values(RoomGame{1, "bottles"}, RoomGame{4, "tents"}, RoomGame{5, "rings"},
                                         RoomGame{3, "mast"}, RoomGame{2, "drawers"}, RoomGame{8, "cellar"}),
                         [](const auto& test) { return test.param.Name; });

}  // namespace
}  // namespace Engine
