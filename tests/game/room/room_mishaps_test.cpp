// Effects and purchases in a round may be late, lost, refused or interrupted. The player must never lose anything that
// they have used or won.
#include <cstdlib>

#include "framework/assets/asset_folder_service.h"
#include "framework/states/fsm.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/inventory/items_by_id.h"
#include "game/room/hud/room_popups.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/power_ups_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "practice/features/mail.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "stage/assets/assets.h"
#include "stage/sound/audio_clip.h"
#include "stage/widgets/input.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sample_round.h"

namespace Engine {
namespace {

constexpr std::pair<PowerUpType, const char*> Commands[] = {
    {PowerUpType::Daub, "UsePowerupDaub"},
    {PowerUpType::DoublePayout, "UsePowerupDoublePayout"},
    {PowerUpType::Coins, "UsePowerupCoins"},
    {PowerUpType::Houses, "UsePowerupHouses"},
    {PowerUpType::DoubleDaub, "UsePowerupDoubleDaub"},
    {PowerUpType::DoubleXp, "UsePowerupDoubleXP"},
    {PowerUpType::BingoCredits, "UsePowerupBingoCredits"},
    {PowerUpType::Joker, "UsePowerupJoker"},
    {PowerUpType::Nitro, "UsePowerupNitro"},
    {PowerUpType::InstanceBingo, "UsePowerupInstantBingo"},
    {PowerUpType::Shuffler, "UsePowerupShuffle"},
};

class MishapsTest : public testing::Test {
protected:
    explicit MishapsTest(int level = 1) : _game({}, "assets", {.seed = 1, .level = level}) {
        _game.EnterLobby();
        _game.Pass(0.5);
    }
    void Begin(int room = 1) {
        _round.emplace(room);
        _game.WaitFor("Buy 1");
        _game.Pass(1);
        _round->Buy(3, _game.server);
        _round->Begin();
        _game.WaitFor("PowerUp");
        _game.Pass(6);
        _stock = Game::GetFeature<PowerUpItemFeature>()->GetAmount();
    }
    void Use(PowerUpType type) {
        ChargePowerUp(type, _game.server);
        _game.Press("PowerUp");
        if (type == PowerUpType::Shuffler) _game.Press("Choose");
        if (type != PowerUpType::Joker) return;
        for (const auto& [position, square] : Card(3).ShuffledSquares())
            if (!square->IsDaubOrFree()) return _game.Press("3:" + std::to_string(square->Number));
    }
    void UseAll() {
        for (const auto& [type, command] : Commands) Use(type);
    }

    static const CardData& Card(int position) { return *Game::GetFeature<BoardFeature>()->FindCard(position); }
    // Checks that the game and the server agree on the number of each power-up, and that the player has this many more
    // power-ups in total than at the beginning.
    void ExpectStock(std::int64_t more = 0) {
        const auto powerUps = Game::GetFeature<PowerUpItemFeature>();
        EXPECT_EQ(powerUps->GetAmount(), _stock + more);
        for (const auto& [type, command] : Commands) {
            const std::string id = PowerUpTypeUtils::ToId(type);
            EXPECT_EQ(powerUps->GetAmount(id), practice::Held(_game.OnServer(), "powerups/" + id)) << command;
        }
    }
    // Lists where the game and the server disagree about daubed squares and bonuses. Leaves out closed cards.
    std::string Differences() {
        std::string differences;
        const practice::Hand& hand =
            *_game.server.Part<practice::Rooms>().Of(_game.OnServer()).FindPlayed(_game.OnServer());
        for (const auto& [cardPosition, card] : Game::GetFeature<BoardFeature>()->Data()->Cards()) {
            const practice::PlayedCard& theirs = hand.cards[static_cast<std::size_t>(cardPosition) - 1];
            if (theirs.isClosed || Game::GetFeature<BingoFeature>()->CheckBingo(cardPosition)) continue;
            for (const auto& [dealt, square] : card->Squares()) {
                const std::string name = std::to_string(cardPosition) + ":" + std::to_string(square->Number) + " ";
                if (square->IsDaubOrFree() != theirs.IsCovered(dealt)) differences += "covered " + name;
                const auto bonus = theirs.bonuses.find(dealt);
                const std::string effect = bonus == theirs.bonuses.end() ? "" : bonus->second.effect;
                if (effect != (square->Bonus ? stage::EnumName(square->Bonus->Effect) : ""))
                    differences += effect + name;
            }
        }
        return differences;
    }

    Game _game;
    std::optional<SampleRound> _round;
    std::int64_t _stock = 0;
};

// The server deals too few cards, a card that is larger than any template, or cards with an unknown pattern.
TEST_F(MishapsTest, UnplayableCardsAreRefunded) {
    auto& deal = _game.server.Part<practice::Rooms>().rigging.deal;
    const auto buy = [&] {
        _game.Press("Play");
        _game.Press("Buy 2");
        _game.Pass(5);
    };
    for (const auto& wrong :
        std::initializer_list<std::function<void(std::vector<practice::Card>&)>>{[](auto& cards) { cards.pop_back(); },
            [](auto& cards) { *cards[0].add_card() = practice::Card(cards[0]).card(0); }}) {
        deal = wrong;
        buy();
        _game.Press("Close");
        _game.Pass(1);
        EXPECT_TRUE(_game.Shows("Buy 2"));
        Game::GetFeature<RoomFeature>()->LeaveRoom();
        // A popup gives the player back the price of the cards.
        _game.Press("Claim");
        _game.Pass(2);
    }

    deal = [](std::vector<practice::Card>& cards) {
        for (practice::Card& card : cards)
            for (auto& target : *card.mutable_patterntargets()) target.set_pattern("of another version");
    };
    buy();
    EXPECT_TRUE(IsIn(StateId::Lobby));
    EXPECT_TRUE(_game.Shows("Oops..."));
    _game.Press("Close");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("DefaultSystemAlert")) << "the alert must appear only once";
}

TEST_F(MishapsTest, PowerUpsSurviveLateLostOrRefusedRequests) {
    Begin();
    for (const auto& [type, command] : Commands) _game.server.DelayNext(command, 3);
    UseAll();
    _game.Pass(8);
    ExpectStock();
    EXPECT_EQ(Differences(), "");

    for (const auto& [type, command] : Commands) _game.server.DropNextAnswer(command);
    UseAll();
    _game.Pass(20);
    ExpectStock();
    EXPECT_EQ(Differences(), "");

    // The server refuses all power-ups, but the player has used all of them before the first refusal arrives.
    for (const auto& [type, command] : Commands) _game.server.RefuseNext(command, 1);
    _game.network->SetFaults({.shortestDelay = 2, .longestDelay = 2});
    UseAll();
    _game.Pass(8);
    ExpectStock(std::size(Commands));
    EXPECT_EQ(Differences(), "");
}

// All effects are under way when the interruption happens, each at a different stage.
TEST_F(MishapsTest, InterruptedEffectsLoseNoPowerUps) {
    const auto leave = [] { Game::GetFeature<RoomFeature>()->LeaveRoom(); };
    const struct {
        const char* what;
        std::function<void()> happens;
        bool goesOn = true;
    } Interruptions[] = {
        {"a card is won", [&] { _round->AnswerBingo(1); }},
        {"a card is shuffled", [&] { Use(PowerUpType::Shuffler); }},
        {"the connection is lost",
            [&] {
                _game.network->SetReachable(false);
                _game.Pass(4);
                _game.network->SetReachable(true);
            }},
        {"the player leaves", leave, false},
        {"the round ends", [&] { _round->End(); }, false},
    };
    for (const auto& interruption : Interruptions) {
        SCOPED_TRACE(interruption.what);
        Begin();
        _game.network->SetFaults({.shortestDelay = 0.1, .longestDelay = 0.5});
        UseAll();
        _game.Pass(0.3);
        interruption.happens();
        _game.Pass(25);
        _game.network->EndFaults();
        ExpectStock();
        EXPECT_EQ(interruption.goesOn ? Differences() : "", "");
    }
}

// The player gets the power-up back even if they have left before the refusal arrives.
TEST_F(MishapsTest, RefusalAfterLeavingReturnsThePowerUp) {
    Begin();
    _game.server.RefuseNext("UsePowerupNitro", 1);
    _game.network->SetFaults({.shortestDelay = 1, .longestDelay = 1});
    Use(PowerUpType::Nitro);
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    _game.Pass(10);
    ExpectStock(1);
}

// The templates of all effects, cursors and callouts are missing. With PELLAVO_ROUNDS, the test also runs with only one
// of them missing at a time.
TEST_F(MishapsTest, EffectsWorkWithoutTheirTemplates) {
    std::vector<std::string> missing{"room/"};
    if (std::getenv("PELLAVO_ROUNDS")) {
        for (const auto& file : std::filesystem::directory_iterator("assets/room/effects"))
            missing.push_back("room/effects/" + file.path().stem().string());
        for (const char* const file : {"JokerCursor", "ShuffleCursor", "DoubleXp", "DoublePayout", "NitroCallout"})
            missing.push_back(std::string("room/") + file);
    }
    std::string lost;
    const auto files =
        std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<Foundation::IAssetBundlesService>());
    files->DebugDelivery = [&](const std::string& file) {
        return file.starts_with(lost) && !lost.empty() ? std::optional<double>() : 0;
    };
    for (const std::string& file : missing) {
        SCOPED_TRACE(file);
        Begin();
        lost = file;
        UseAll();
        for (const BonusEffectType bonus : {BonusEffectType::coins, BonusEffectType::houses}) _round->PlaceBonus(bonus);
        _game.Pass(5);
        lost.clear();
        ExpectStock();
    }
}

// Extras that are sold before a round, and auto daub.
class ExtrasMishapsTest : public MishapsTest {
protected:
    ExtrasMishapsTest() : MishapsTest(60) {}
};

// A purchase may be answered late, never, or with a refusal. The player must get everything that they have paid for,
// and pay for it only once.
TEST_F(ExtrasMishapsTest, ExtrasSurviveLateLostOrRefusedRequests) {
    using Happens = std::function<void(const char* command)>;
    const Happens late = [&](const char* command) { _game.server.DelayNext(command, 8); };
    const Happens lost = [&](const char* command) { _game.server.DropNextAnswer(command); };
    const Happens refused = [&](const char* command) { _game.server.RefuseNext(command, 1); };
    constexpr int Pickers = 8, Serials = 9, LuckyNumbers = 10;
    const std::pair<int, Happens> Purchases[] = {
        {Pickers, late}, {Pickers, lost}, {Serials, lost}, {LuckyNumbers, lost}, {LuckyNumbers, refused}};
    for (const auto& [room, happens] : Purchases) {
        SCOPED_TRACE(room);
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(room);
        happens("PregameShopPurchase");
        happens("purchase_auto_daub");
        RoomPlayer(_game, 1).Buy(2);
        _game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game; },
            "the round to begin");
        _game.Pass(2);
        _game.Press("AutoDaub");
        _game.Pass(25);
        EXPECT_FALSE(_game.Shows("LineDaubs(Clone)")) << "the extra has left the balls for the cards";
        EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(_game.OnServer(), "coins"));
        // Send the latest daubs now. The game would wait for the next ball.
        Game::GetFeature<DaubFeature>()->RequestDaub();
        _game.Pass(0.2);
        EXPECT_EQ(Differences(), "");
        Game::GetFeature<RoomFeature>()->LeaveRoom();
        _game.WaitFor("WorldTour");
        _game.Pass(1);
    }
}

// The player buys a card, and then has coins for only one more. The server gives them some only after they have left,
// because the card that they bought may still win.
TEST(RoomMishaps, LeavingWithoutCoinsBringsSomeHelp) {
    Game game;
    game.EnterLobby(1);
    practice::Charge(game.OnServer(), {{"coins", practice::Held(game.OnServer(), "coins") - 525}});
    game.Press("Play");
    game.Press("Buy 1");
    game.WaitUntil([&] { return practice::Held(game.OnServer(), "coins") == 275; }, "the bought card");
    game.WaitUntil([] { return RoomPlayer::Look().NewestBall > 0; }, "the first ball");
    game.Pass(1);
    EXPECT_FALSE(practice::HasMail(game.OnServer(), "deposit"));
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    game.Press("Claim");
    game.WaitUntil([] { return Game::Held(ItemType::Coins) == 1275; }, "coins for the next cards");
}

// The player leaves while the room is loading, or while it waits for its minigame's files.
TEST(RoomMishaps, LeavingWhileTheRoomLoadsReturnsToTheLobby) {
    for (const double seconds : {0, 2}) {
        Game game({}, "assets", {.seed = 1, .level = 12});
        game.EnterLobby(1);
        std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>())->DebugDelivery =
            [seconds](const std::string& file) { return file.starts_with("minigames/") ? seconds : 0; };
        game.Press("Play");
        const auto room = Game::GetFeature<RoomFeature>();
        game.WaitUntil([&] { return room->IsActiveRoom(); }, "the player's seat");
        game.Pass(seconds / 2);
        ASSERT_TRUE(Game::GetService<ClientFSM>()->IsInTransition());
        room->LeaveRoom();
        game.Pass(8);
        EXPECT_TRUE(IsIn(StateId::Lobby)) << seconds;
        EXPECT_FALSE(Game::GetService<ClientFSM>()->IsInTransition()) << seconds;
    }
}

// A link may open a room while the lobby is still appearing.
TEST(RoomMishaps, RoomCanOpenWhileTheLobbyAppears) {
    Game game;
    game.Press("Guest");
    game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(1);
    game.WaitFor("Buy 1");
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

TEST(RoomMishaps, BackKeyDoesntLeaveTheRoomBehindAPopup) {
    Game game;
    game.EnterLobby(1);
    game.Press("Play");
    game.WaitFor("Buy 1");
    game.Pass(1);
    const auto popup = Game::GetService<IControllerFactory>()->Create<RoomInfoPopupController>();
    const auto config = stage::Get<stage::Assets>().Load<RoomIdConfigNew>("rooms/RoomId_8");
    popup->SetDefaultAssetName(config->RoomInfoPopupAssetName);
    Game::GetService<IPopupService>()->Show(popup, PopupOptions{.AllowedClosingByHotkey = false});
    game.Pass(1);
    game.PressKey(stage::Key::Escape);
    game.Pass(1);
    EXPECT_TRUE(Game::GetService<IPopupService>()->IsActiveAnyPopup());
    EXPECT_TRUE(Game::GetFeature<RoomFeature>()->IsActiveRoom());
}

// The countdown must appear directly after the note that is visible now, even if other notes are waiting.
TEST(RoomMishaps, CountdownNoteDisappearsWhenTheRoundStarts) {
    Game game;
    game.EnterLobby(1);
    game.Press("Play");
    RoomPlayer(game, 1).Buy(1);
    game.Press("Shop");
    const auto room = Game::GetFeature<RoomFeature>();
    game.WaitUntil([&] { return room->Data()->IntermissionTimer == 6; }, "the last seconds");
    for (int i = 0; i < 5; ++i) Game::GetService<ToasterService>()->ShowToaster("DefaultToaster", "Ada is online");
    game.WaitFor("Round starts in");
    EXPECT_GT(room->Data()->IntermissionTimer, 0);
    EXPECT_TRUE(game.Shows("ToasterIntermissionTimer")) << "and not just any note";
    EXPECT_EQ(
        CompareWithScreen({{"Note/Message", "Round starts in " + std::to_string(room->Data()->IntermissionTimer)}}),
        "");
    game.WaitFor("Round starts in 1");
    game.WaitUntil([&] { return room->CurrentRoomSubState() == RoomSubState::Game; }, "the round to begin");
    for (int frame = 0; frame < 100; ++frame, game.Pass(0.1)) ASSERT_FALSE(game.Shows("Round starts in")) << frame;
}

// A round that stays in memory would keep the whole catalogue.
TEST(RoomMishaps, RoundLeftWhileLoadingIsReleased) {
    Game game;
    game.EnterLobby(1);
    for (const double moment : {0.0, 0.03, 0.1, 0.3, 0.6, 1.0}) {
        game.Press("Play");
        RoomPlayer(game, 1).Buy(1);
        game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game; },
            "the round to begin");
        game.Pass(moment);
        const std::weak_ptr<GameContentFeature> content = Game::GetFeature<GameContentFeature>();
        game.StartAgain();
        EXPECT_TRUE(content.expired()) << "after " << moment << " s";
        game.WaitFor("WorldTour");
        game.Pass(1);
    }
}

}  // namespace
}  // namespace Engine
