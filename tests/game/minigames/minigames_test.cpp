// Plays the rooms' minigames as a player would. Afterwards, the game and the server must agree on what the player owns.
#include "content/gcMain.pb.h"
#include "framework/core/feature_resolver.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/friends/friends_feature.h"
#include "game/inventory/flights/currency_effect_view.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/minigames/item_views.h"
#include "game/minigames/memory/memory_cell.h"
#include "game/minigames/minigame_config.h"
#include "game/minigames/minigame_items.h"
#include "game/minigames/picks/pick_board.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/minigames/tokens/token_items.h"
#include "game/minigames/tokens/token_medal.h"
#include "game/room/board/board_view.h"
#include "game/round/room_feature.h"
#include "practice/player.h"
#include "practice/rooms/hand.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "protocol/cmdDataInstanceAboutToClose.pb.h"
#include "protocol/cmdDataRiskMinigameClaim.pb.h"
#include "protocol/cmdDataRiskMinigameRoll.pb.h"
#include "protocol/cmdDataSquareMinigameRewardClaim.pb.h"
#include "stage/core/clock.h"
#include "stage/core/json.h"
#include "stage/motion/clip_player.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "stage/widgets/button.h"
#include "stage/widgets/input.h"
#include "tests/game/game.h"
#include "tests/game/popup_buttons.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Runs one game at level 60 and holds the steps that the fixtures below share: enter a room, fill
// the medal, play, and compare the player's items with the server. The fields after `_game` carry
// over what PlayToTheEnd has seen on the way, so a test can check it once the popups are gone.
class MinigamesTest : public testing::Test {
protected:
    explicit MinigamesTest(practice::Options options = {.seed = 1, .level = 60, .more = {"--medals"}})
        : _game({}, "assets", std::move(options)) {
        _game.EnterLobby();
        _game.Pass(1);
    }

    // Waits for the state of the room and then for its buttons, because the state alone doesn't
    // prove that the widgets are there. Then it closes whatever has opened on arrival, which would
    // otherwise cover the medal.
    void Enter(int room) {
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(room);
        _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
        // Wait for the button that sells two cards: some rooms don't sell single cards.
        _game.WaitFor("Buy 2");
        CloseAll();
    }
    // The first second lets popups appear that are still on their way, and the last one lets the
    // closed popups leave the screen.
    void CloseAll() {
        _game.Pass(1);
        Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
        _game.Pass(1);
    }
    // Returns the feature's own pointer by reference. Ask again after a change of room or a
    // restart instead of keeping the result.
    static const std::shared_ptr<BaseMinigameController>& Minigame() {
        return Game::GetFeature<SquareMinigameFeature>()->ActiveMinigame();
    }
    // This is the client's number. The server's is read with practice::Held, which needs the
    // prefix "minigameTokens/" before the id.
    static std::int64_t Tokens(const std::string& id) {
        return Game::GetFeature<MinigameTokenFeature>()->GetAmount(id);
    }

    // Grants the tokens that the player still needs to reach this amount.
    void FillUp(const std::string& id, std::int64_t amount) {
        const std::string token = "minigameTokens/" + id;
        const std::int64_t missing = amount - Tokens(id);
        // Grants the tokens on the server and deposits the same amount in the client. If one of
        // the two were left out, ExpectItemsMatchServer would fail later.
        practice::Grant(_game.OnServer(), {{token, missing}});
        Game::GetService<InventoryBingoService>()->Deposit(practice::MakeItems({{token, missing}}));
    }
    // Fills the medal to exactly the price of one game, so a game that charges that price leaves
    // nothing over.
    void FillMedal() { FillUp(Minigame()->ProgressTokenId(), Minigame()->BaseData().ProgressTokensAmountRequired); }

    // Starts the minigame. If its tutorial appears first, presses "Start" there.
    void Play() {
        _game.Press("PlayMinigame");
        // "Rules" is a button of the minigame itself, so it proves that no tutorial is in front
        // any more. Trying "Start" at each look covers the games with a tutorial and those
        // without.
        const auto hasBegun = [&] {
            _game.TryPress("Start");
            return _game.Shows("Rules");
        };
        _game.WaitUntil(hasBegun, "the minigame to begin");
    }
    // Presses one of the buttons in the front popup, except for "Rules" and "ClimbDown".
    bool PressSomething() {
        auto buttons = PopupButtons(_game);
        // "Rules" would open another popup over the board, and "ClimbDown" would end a climb
        // early. Tests that want either of them press it themselves.
        std::erase_if(buttons,
            [](const stage::Object* button) { return button->Name() == "Rules" || button->Name() == "ClimbDown"; });
        // Steps of 7 spread the presses over the board in a fixed order, so a run can be repeated.
        // With 9 buttons the order is 0, 7, 5, 3, 1, 8, 6, 4, 2. The counter also rises when a
        // press fails, so a button that can't be pressed doesn't hold up the game.
        return !buttons.empty() && _game.TryPress(*buttons[_presses++ * 7 % buttons.size()]);
    }
    // Plays until the player has claimed everything, including mega rewards.
    void PlayToTheEnd(const std::string& name = {}) {
        // The condition below does the playing: each look checks the screen, presses one button
        // and lets 0.3 seconds pass. A name adds pictures and stricter checks. Without one, the
        // game is just played through.
        const auto popups = Game::GetService<IPopupService>();
        // Forget what the previous game has shown. `_hasWonEverything` is kept on purpose, since
        // it covers all games of a test.
        _coinsSoFar.clear();
        _hasFlown = false;
        int looks = 0;
        bool isRewardSeen = name.empty();
        _game.WaitUntil(
            [&] {
                // The exchange runs only once "Claim" is visible, so the flag isn't used up early,
                // and this block runs a single time. Without a name the flag is set from the
                // start, which skips the block.
                if (_game.Shows("Claim") && !std::exchange(isRewardSeen, true)) {
                    _game.PressKey(stage::Key::Escape);
                    _game.Pass(0.8);
                    EXPECT_TRUE(_game.Shows("Claim")) << "the back key must not close the prizes";
                    const MinigameBaseData& data = Minigame()->BaseData();
                    // The label must count from the tokens on the server, which already include
                    // this game's prize. With a first tier at 25 and 4 tokens held, it would say
                    // "21 to go".
                    const auto left = data.MegaRewardTiersTable.front().AmountRequired -
                                      practice::Held(_game.OnServer(), "minigameTokens/" + data.MegaTokenId);
                    EXPECT_EQ(CompareWithScreen({{"Mega/ToGo", std::to_string(left) + " to go"}}), "");
                    _game.CheckScreen(name + "-reward");
                }
                if (!name.empty()) {
                    EXPECT_EQ(CompareWithScreen({{"Prize/Other", ""}}), "") << "a prize that the game doesn't know";
                    const auto boards = stage::Get<stage::Scene>().Root().FindAllInChildren<MinigamePickerView>();
                    EXPECT_LE(std::ranges::count_if(
                                  boards, [](const auto* board) { return board->GetObject().IsActiveInHierarchy(); }),
                        1)
                        << "a finished board must disappear";
                }
                _hasWonEverything = _hasWonEverything || _game.Shows("AllOfIt");
                // Keep the latest total that was visible. The label disappears with the board,
                // long before the game is over.
                if (const std::string coins = TextAt("SoFar/Coins"); !coins.empty()) _coinsSoFar = coins;
                PressSomething();
                _game.Pass(0.3);
                _hasFlown |= stage::Get<stage::Scene>().Root().FindInChildren<CurrencyAnimationEffectView>() != nullptr;
                // Counting from 100 gives the names equally many digits, so the pictures sort in
                // the order in which they were taken.
                if (!name.empty() && std::getenv("PICTURES"))
                    _game.TakePicture(name + "-" + std::to_string(100 + looks++));
                // All three conditions are needed. Between the board and the reward, one popup may
                // have closed while the next is still loading, and a reward can stay open after
                // the game has ended.
                return !Minigame()->IsMinigameWorking() && !popups->IsActiveAnyPopup() && !popups->IsLoadingAnyPopup();
            },
            "the minigame to end");
    }
    // Lets three seconds pass first, so that rewards on their way can arrive. Then it compares the
    // currencies, both kinds of tokens and the number of claimed mega rewards. `when` tells in the
    // message which comparison has failed.
    void ExpectItemsMatchServer(const std::string& when) {
        _game.Pass(3);
        const std::pair<ItemType, const char*> currencies[] = {
            {ItemType::Coins, "coins"}, {ItemType::BingoCredits, "bingoCredits"}, {ItemType::Gems, "gems"}};
        for (const auto& [type, name] : currencies)
            EXPECT_EQ(Game::Held(type), practice::Held(_game.OnServer(), name)) << when;
        const MinigameBaseData& data = Minigame()->BaseData();
        for (const std::string& token : {data.ProgressTokenId, data.MegaTokenId})
            EXPECT_EQ(Tokens(token), practice::Held(_game.OnServer(), "minigameTokens/" + token)) << when;
        EXPECT_EQ(Game::GetFeature<MinigameMegaRewardProgressFeature>()->GetAmount(data.MegaRewardProgressId),
            practice::Held(_game.OnServer(), "squareMinigameRewardProgress/" + data.MegaRewardProgressId))
            << when;
    }

    Game _game;
    // Counts on through all games of a test, so a later game begins with another button than the
    // one before.
    std::size_t _presses = 0;
    // The coins that the player has won in the latest minigame, as the screen shows them. Empty if it shows no total.
    std::string _coinsSoFar;
    // Whether any prize of the latest minigame has flown to a counter.
    bool _hasFlown = false;
    // Whether the title of any reward has been "Everything!".
    bool _hasWonEverything = false;
};

// What one run of EachMinigameTest needs. `Name` goes into the names of the pictures and of the
// test, so it has to be unique and may contain only letters, digits and underscores.
struct RoomGame {
    int Room;
    const char* Name;
    // The pictures of the tokens that fill the medal, and of those that lead to the mega prize.
    std::string Token, MegaToken;
};
class EachMinigameTest : public MinigamesTest, public testing::WithParamInterface<RoomGame> {
protected:
    // Plays one game and compares two accounts of the coins: how much the player's own number has
    // risen, and the running total on the screen. The second check is left out for minigames that
    // show no total.
    void PlayAndCompare(const std::string& name = {}) {
        const std::int64_t coins = Game::Held(ItemType::Coins);
        PlayToTheEnd(name);
        const std::int64_t won = Game::Held(ItemType::Coins) - coins;
        // Flying is demanded only if there were coins to win: a game that pays none has nothing to
        // fly.
        EXPECT_TRUE(_hasFlown || won == 0) << "coins must fly to their counter";
        if (!_coinsSoFar.empty()) {
            EXPECT_EQ(std::to_string(won), _coinsSoFar) << "the minigame has added up something else";
        }
    }
};

// Plays nine games in one room. The first takes pictures and looks closely at the screen. The
// other eight follow without a name, to gather enough tokens for mega rewards.
TEST_P(EachMinigameTest, RewardsMatchTheServer) {
    const auto [room, name, token, megaToken] = GetParam();
    Enter(room);
    _game.CheckScreen(std::string(name) + "-medal");
    EXPECT_EQ(CompareWithScreen({{"Medal/Token", token}}), "");
    Play();
    // The back key must not close the minigame.
    _game.PressKey(stage::Key::Escape);
    // Give a wrongly closed minigame the time to disappear. The next check would then not find the
    // token at the top of its popup.
    _game.Pass(1.5);
    _game.CheckScreen(std::string(name) + "-begins");
    EXPECT_EQ(CompareWithScreen({{"Top/Mega/Token", megaToken}}), "");
    PlayAndCompare(name);
    EXPECT_FALSE(_game.Shows("PlayNow")) << "the medal must be empty after the game";
    EXPECT_EQ(Tokens(Minigame()->ProgressTokenId()), 0);
    ExpectItemsMatchServer("after the first game");
    // Play enough games to win mega rewards as well. Each costs the same, and leaves the rest of the tokens.
    for (int run = 0; run < 8; ++run) {
        // Fills in `run` tokens more than the price, which must still be there afterwards. The run
        // with 3 leaves 3 tokens, so the next one, which wants the price + 4, grants the price +
        // 1.
        FillUp(Minigame()->ProgressTokenId(), Minigame()->BaseData().ProgressTokensAmountRequired + run);
        // There is no need to wait for a tutorial here, since PressSomething also presses the
        // button of whatever popup is in front.
        _game.Press("PlayMinigame");
        PlayAndCompare();
    }
    ExpectItemsMatchServer("after nine games");
    // The seed is fixed, so whether one of the nine games in this room wins everything doesn't
    // change from run to run.
    if (std::string_view(name) == "tents") {
        EXPECT_TRUE(_hasWonEverything) << "the title must say when the player wins everything";
    }
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

// The function at the end names each test after its minigame, as in
// Rooms/EachMinigameTest.RewardsMatchTheServer/bottles.
INSTANTIATE_TEST_SUITE_P(Rooms, EachMinigameTest,
    testing::Values(RoomGame{1, "bottles", "minigames/shell", "minigames/pearl"},
        RoomGame{4, "tents", "minigames/date", "collectibles/little_bell"},
        RoomGame{5, "rings", "minigames/acorn", "minigames/glow-cap"},
        RoomGame{3, "mast", "minigames/knot", "collectibles/pocket_telescope"},
        RoomGame{2, "drawers", "minigames/lemon-seed", "minigames/golden-seed"},
        RoomGame{8, "cellar", "minigames/lemon-seed", "minigames/golden-seed"}),
    [](const auto& test) { return test.param.Name; });

// A bundle from the server can hold several things, but it becomes one item with one type and one
// amount.
TEST_F(MinigamesTest, EachBundleMapsToOneItem) {
    // "bell" is both a fail and the mega token. The table below expects Megatoken for it, so the
    // mega role has to be looked at first.
    const MinigameTokenRoles roles{
        .Fails = {"cork", "bell"}, .Jackpots = {"message"}, .Mega = "bell", .Bonus = "dew", .Roll = "look"};
    // Coins win over credits in the same bundle, and the credits don't show in the amount. Boosts
    // of different kinds are added up: 3 + 5 = 8. An empty bundle and an unknown token give None
    // with the amount 0, not an error.
    const struct {
        practice::Amounts Bundle;
        MinigameItemType Type;
        std::int64_t Amount;
    } Cases[] = {
        {{}, MinigameItemType::None, 0},
        {{{"coins", 100}}, MinigameItemType::Coins, 100},
        {{{"coins", 100}, {"bingoCredits", 4}}, MinigameItemType::Coins, 100},
        {{{"powerups/1", 3}, {"powerups/2", 5}}, MinigameItemType::PowerUp, 8},
        {{{"chests/copper", 1}}, MinigameItemType::Chest2, 1},
        {{{"chests/silver", 3}}, MinigameItemType::Chest3, 3},
        {{{"wheels/high", 1}}, MinigameItemType::HighSpin, 1},
        {{{"wheels/low", 2}}, MinigameItemType::LowSpin, 2},
        {{{"minigameTokens/cork", 1}}, MinigameItemType::Fail, 1},
        {{{"minigameTokens/message", 1}}, MinigameItemType::Jackpot, 1},
        {{{"minigameTokens/bell", 2}}, MinigameItemType::Megatoken, 2},
        {{{"minigameTokens/dew", 1}}, MinigameItemType::Bonus, 1},
        {{{"minigameTokens/look", 3}}, MinigameItemType::RollToken, 3},
        {{{"minigameTokens/unknown", 1}}, MinigameItemType::None, 0},
    };
    for (const auto& [bundle, type, amount] : Cases) {
        const MinigameItemData item =
            ToMinigameItem(practice::MakeItems(bundle), roles, *Game::GetService<FeatureResolver>());
        // An empty bundle has no first entry that could be named in the message.
        EXPECT_EQ(item.Type, type) << (bundle.size() ? bundle.begin()->first : "nothing");
        EXPECT_EQ(item.Amount, amount) << (bundle.size() ? bundle.begin()->first : "nothing");
    }
}

// In room 4, tokens from the first board give the player picks on the second board. In room 5, they open the second
// board.
TEST_F(MinigamesTest, TokenMeaningDependsOnTheMinigame) {
    const auto catalogue = Game::GetFeature<GameContentFeature>();
    // This is a copy, so the change below doesn't reach the catalogue that the running game uses.
    // It makes the second step of the rings get its number of picks from the lantern.
    auto content = catalogue->GameContent();
    for (auto& sequence : *content.mutable_rpgsequences())
        if (sequence.id() == "mushroom_rings")
            sequence.mutable_steps(1)->mutable_numrolls()->set_minigametoken("ring_lantern");
    const std::tuple<int, const char*, MinigameItemType> cases[] = {
        {4, "tent_peek", MinigameItemType::RollToken}, {5, "ring_lantern", MinigameItemType::Jackpot}};
    for (const auto& [room, token, meaning] : cases) {
        // Builds the data from the changed copy, without entering the room. The test then asks the
        // first step what the token means there.
        const MinigameBaseData data(*FindMinigameOfRoom(content, room), content, catalogue->GetGameContentModel());
        EXPECT_EQ(data.Steps[0].Of(token), meaning) << token;
    }
}

// An unknown booster gives None, so a booster that the server adds later doesn't break the game.
TEST_F(MinigamesTest, BoostersMapToTheirItemType) {
    for (const auto& [id, type] :
        {std::pair("daub_alert", MinigameItemType::TbDaubAlert), {"double_xp", MinigameItemType::TbDoubleXp},
            {"double_chests", MinigameItemType::TbDoubleChests}, {"nobody_knows_this_one", MinigameItemType::None}}) {
        pellavo::Items prize;
        auto& booster = *prize.mutable_container()->mutable_timedboosters()->add_data();
        booster.set_id(id);
        booster.set_amount(1);
        // The roles are empty, because they describe tokens, and these prizes contain none.
        EXPECT_EQ(ToMinigameItem(prize, {}, *Game::GetService<FeatureResolver>()).Type, type) << id;
    }
}

// The numbers of the rooms that the tests below play in. They match the rooms in the list for
// EachMinigameTest.
constexpr int Beach = 1, Drawers = 2, Mast = 3, Cellar = 8;

TEST_F(MinigamesTest, MedalShowsItsProgress) {
    Enter(Beach);
    const std::string token = Minigame()->ProgressTokenId();
    // Deposits the difference to the wanted number, which is negative when tokens have to go: from
    // 45 to 39 it is -6. Only the client's number changes. Then exactly one of the four texts may
    // be visible, so an old one that stays is noticed as well.
    const auto expect = [&](std::int64_t tokens, std::string_view shown) {
        Game::GetService<InventoryBingoService>()->Deposit(
            practice::MakeItems({{"minigameTokens/" + token, tokens - Tokens(token)}}));
        _game.Pass(0.1);
        for (const char* const words : {"0/40", "39/40", "Full", "PlayNow"})
            EXPECT_EQ(_game.Shows(words), shown == words) << tokens << ": " << words;
    };
    // The price is 40 tokens. Between rounds, a full medal offers the game at once, and tokens
    // beyond the price don't change that.
    const std::pair<std::int64_t, const char*> betweenRounds[] = {
        {0, "0/40"}, {39, "39/40"}, {40, "PlayNow"}, {45, "PlayNow"}};
    for (const auto& [tokens, shown] : betweenRounds) expect(tokens, shown);
    expect(39, "39/40");
    // With 39 of 40 tokens, the same button opens the list of rules instead of a game.
    _game.Press("PlayMinigame");
    _game.WaitFor("RuleList");
    _game.Press("Close");
    RoomPlayer player(_game, Beach);
    player.Buy(1);
    // Buying a card isn't enough: the medal changes its words only once the round itself runs.
    _game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game; },
        "the round to begin");
    _game.Pass(0.1);
    EXPECT_FALSE(_game.Shows("PlayNow")) << "a full medal has to wait until the round is over";
    expect(39, "39/40");
    // The same 40 tokens gave "PlayNow" before the round.
    expect(40, "Full");
}

TEST_F(MinigamesTest, EachPickLeavesOneLess) {
    constexpr int Rings = 5;
    Enter(Rings);
    Play();
    // The sentence is made from the number of picks that are left: two at the start, and one after
    // the first cell.
    _game.WaitFor("Lift two mushrooms.");
    _game.Press("Cell1");
    _game.WaitFor("Lift one more mushroom.");
    EXPECT_EQ(
        CompareWithScreen({{"Dew1/Prize", "1 credits"}, {"Dew2/Prize", "2 credits"}, {"Dew3/Prize", "4 credits"}}), "");
}

// After a round, the player's car drives past the prizes. During this ride, a bar shows the progress of a medal that
// isn't full yet.
TEST(TokenBarTest, AppearsOnTheRideHome) {
    constexpr int CaptainsTable = 3;
    // Uses a game of its own without "--medals", since the bar appears only for a medal that isn't
    // full yet.
    Game game({}, "assets", {.seed = 1, .level = 12});
    game.EnterLobby();
    Game::GetFeature<RoomFeature>()->JoinRoom(CaptainsTable);
    game.WaitFor("Up the mast");
    game.Press("Close");
    RoomPlayer player(game, 1);
    player.Buy(4);
    player.PlayRound();
    game.WaitFor("TokenBar");
    EXPECT_TRUE(game.Shows("%"));
}

// Some tokens consist of pieces on different squares. The pieces meet halfway between their squares, or in the middle
// of the board.
class PiecesTest : public MinigamesTest, public testing::WithParamInterface<const char*> {
protected:
    // Start without the option "--medals" of the other tests: it fills the medal.
    PiecesTest() : MinigamesTest({.seed = 1, .level = 60}) {}
};

TEST_P(PiecesTest, MeetWhereTheConfigSays) {
    constexpr int Grove = 5;
    Enter(Grove);
    // The controller hands out its config as const, but the test has to change the one that the
    // game uses. This must happen before the round, in which the pieces fly.
    auto& config = const_cast<MinigameConfig&>(*Minigame()->MinigameConfig());
    ASSERT_TRUE(stage::FromJsonText(R"({ "_tokenJoinStrategy": ")" + std::string(GetParam()) + "\" }", config));
    RoomPlayer player(_game, 1);
    player.Buy(2);
    stage::Object& root = stage::Get<stage::Scene>().Root();
    // Where a flying piece was at the latest look. Empty while none is flying.
    std::optional<float> place;
    // Where the pieces start, from left to right.
    std::set<float> starts;
    // Plays on until a piece flies, and then follows it. The pieces have met when none is left
    // although one was there at the look before. `place` then gets this last position back for the
    // check below.
    const auto haveMet = [&] {
        if (!place) player.PlayOn();
        // Restore the size of the window, which RoomPlayer sometimes changes.
        stage::Get<stage::Surface>().Resize(1600, 720);
        // Short steps during the flight keep the last position that was seen close to the point
        // where the pieces meet.
        _game.Pass(place ? 0.02 : 0.1);
        const std::optional<float> before = std::exchange(place, std::nullopt);
        root.ForEach([&](const stage::Object& object) {
            if (object.Name().starts_with("TokenPieceFlight")) place = object.GetTransform().Position().x;
            // Only the look that first sees the pieces adds to the set, so it holds where they
            // started and not the points on their way.
            if (place && !before) starts.insert(*place);
        });
        if (place || !before) return false;
        place = before;
        return true;
    };
    _game.WaitUntil(haveMet, "two pieces of an acorn to meet");
    const float middle = root.FindAllInChildren<BoardBaseView>().front()->GetRect()->Position().x;
    const bool isInTheMiddle = GetParam() == std::string("CommonAnimation");
    // The set is sorted, so its first and last values are the outermost starts. Pieces that start
    // at 2 and 6 have to meet at 4, unless the config sends them to the middle of the board.
    EXPECT_NEAR(*place, isInTheMiddle ? middle : (*starts.begin() + *starts.rbegin()) / 2, 0.5f);
    stage::Object& medal = root.FindInChildren<MinigameTokenProgress>()->GetObject();
    _game.WaitUntil(
        [&] { return medal.Descendant("Medal")->Find<stage::ClipPlayer>()->IsPlaying(); }, "the medal to hop");
    // CompareWithScreen returns an empty text for a match. This demands a difference: the amount
    // must no longer be 0/60.
    EXPECT_NE(CompareWithScreen({{"Collecting/Amount", "0/60"}}), "") << "tokens count as soon as they are found";
}

INSTANTIATE_TEST_SUITE_P(Ways, PiecesTest, testing::Values("Simple", "CommonAnimation"));

TEST_F(MinigamesTest, TemplateDecidesWhetherTwoDrawersOpen) {
    Enter(Cellar);
    // Both runs play the game of the same room, and only the name of the popup's template differs.
    // So the template has to be what allows or forbids a second open drawer.
    for (const auto& [popup, opensBoth] : {std::pair("CellarPopup", true), {"OneDrawerAtATime", false}}) {
        SCOPED_TRACE(popup);
        auto& config = const_cast<MinigameConfig&>(*Minigame()->MinigameConfig());
        ASSERT_TRUE(stage::FromJsonText(R"({ "_minigamePopupAssetName": ")" + std::string(popup) + "\" }", config));
        FillMedal();
        Play();
        stage::Object& root = stage::Get<stage::Scene>().Root();
        const auto drawers = root.FindAllInChildren<MinigameMemoryCell>();
        // The loop below reaches drawers[3], the neighbour of its third drawer.
        ASSERT_GE(drawers.size(), 4);
        // Wait until the player has seen all drawers, and may begin.
        _game.Pass(7);
        // Try three times to open a second drawer while the first one is open. This never works if the first drawer
        // contains what the player is looking for.
        bool areBothOpen = false;
        for (std::size_t i = 0; i < 3; ++i) {
            // A drawer may refuse the press while the one before is still closing, so try until it
            // works. The neighbour gets a single try a moment later, and may refuse it.
            _game.WaitUntil([&] { return _game.TryPress(drawers[i]->GetObject()); }, "a drawer that can be opened");
            _game.Pass(0.42);
            _game.TryPress(drawers[i + 1]->GetObject());
            areBothOpen = areBothOpen || (drawers[i]->IsOpen() && drawers[i + 1]->IsOpen());
            // Time for the drawers to close again, so that the next try starts with none of them
            // open.
            _game.Pass(2);
        }
        EXPECT_EQ(areBothOpen, opensBoth);
        // End this game, or the next template couldn't be tried in the same room.
        PlayToTheEnd();
    }
}

// Starts with an empty medal, so each test decides when a game can begin. The helpers bring a
// minigame to a known point, script the server's answer, or prove that nothing is stuck after a
// mishap.
class MinigameMishapsTest : public MinigamesTest {
protected:
    MinigameMishapsTest() : MinigamesTest({.seed = 1, .level = 60}) {}

    // Returns when the board is there and has had time to settle, so that a test can press its
    // buttons at once.
    void Begin(int room) {
        Enter(room);
        FillMedal();
        Play();
        _game.Pass(1.5);
    }
    // Starts the minigame with the bottles, in which the player will find these prizes, and then see the others.
    void PlayOnBeach(const std::vector<practice::Amounts>& finds, const std::vector<practice::Amounts>& others = {},
        const pellavo::Items& reward = practice::MakeItems({{"coins", 100}})) {
        Enter(Beach);
        FillMedal();
        // The rolls are what the player finds, in the order of the picks, whichever bottles they
        // choose. The reveals are what the remaining bottles show at the end.
        pellavo::SquareMinigameRewardClaimResponse answer;
        auto& step = *answer.add_steps();
        for (const auto& prize : finds)
            *step.add_rolls()->mutable_package()->mutable_items() = practice::MakeItems(prize);
        for (const auto& prize : others)
            *step.add_reveals()->mutable_package()->mutable_items() = practice::MakeItems(prize);
        *answer.mutable_items() = practice::Grant(_game.OnServer(), reward);
        // The answer has to be in place before the button sends the request. Its reward has really
        // been granted on the server, so the items of both sides can still be compared afterwards.
        _game.server.AnswerNext("SquareMinigameRewardClaim", answer);
        _game.Press("PlayMinigame");
    }
    // Checks that the last minigame has ended completely: the player can start the next one, and leave the room.
    void ExpectThatPlayCanContinue(const std::string& when) {
        // An alert about the mishap may still be open. Close it if it's there, and go on if it
        // isn't.
        _game.Pass(1);
        _game.TryPress("Ok");
        _game.Pass(1);
        EXPECT_FALSE(Minigame()->IsMinigameWorking()) << when;
        // Playing a whole further game shows more than the state alone: the start, the picks and
        // the claim have to work again. Afterwards the player is in the lobby, so a test that goes
        // on has to enter a room again.
        FillMedal();
        Play();
        PlayToTheEnd();
        ExpectItemsMatchServer(when);
        Game::GetFeature<RoomFeature>()->LeaveRoom();
        _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    }
};

// A game that never began must cost nothing. The medal stays full in the client, and the server
// still has the same number of tokens.
TEST_F(MinigameMishapsTest, ARefusedStartLeavesTheMedalFull) {
    Enter(Beach);
    FillMedal();
    _game.server.RefuseNext("SquareMinigameRewardClaim", 3);
    _game.Press("PlayMinigame");
    _game.Press("Ok");
    EXPECT_TRUE(Minigame()->IsCompleteProgress());
    ExpectItemsMatchServer("after the refusal");
    ExpectThatPlayCanContinue("after a refused start");
}

TEST_F(MinigameMishapsTest, ARefusedStartAfterTheRideLeadsToTheLobby) {
    Enter(Beach);
    FillMedal();
    RoomPlayer player(_game, 1);
    player.Buy(1);
    player.PlayRound();
    // Set this up only after the round. Claiming its rewards leads to the request that starts the
    // minigame.
    _game.server.RefuseNext("SquareMinigameRewardClaim", 3);
    player.ClaimRewards();
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    // Back in the room, the medal must still be full: the refusal sent the player to the lobby but
    // didn't take the tokens.
    Enter(Beach);
    EXPECT_TRUE(Minigame()->IsCompleteProgress());
    ExpectThatPlayCanContinue("after the ride");
}

TEST_F(MinigameMishapsTest, ARefusalInTheGameEndsIt) {
    // Each pair names a request in the middle of a minigame. The mast asks the server at each
    // pick, while the drawers send one request at the start and one at the end.
    constexpr struct {
        int Room;
        const char* Command;
    } Refusals[] = {{Mast, "RiskMinigameRoll"}, {Mast, "RiskMinigameClaim"}, {Drawers, "AbstractMinigameStart"},
        {Drawers, "AbstractMinigameClaim"}};
    for (const auto& [room, command] : Refusals) {
        SCOPED_TRACE(command);
        Begin(room);
        _game.server.RefuseNext(command, 1);
        // Only a refused roll means that the player has gained nothing yet, so only there do the
        // tokens come back. The command is compared with a std::string, because == on two char
        // pointers would compare addresses.
        const bool hasPicked = command != std::string("RiskMinigameRoll");
        const auto isTold = [&] {
            PressSomething();
            return _game.Shows("DefaultSystemAlert");
        };
        // The first pick has to be made before its refusal can be seen. In the other cases,
        // PlayToTheEnd reaches the refused request by itself.
        if (!hasPicked) _game.WaitUntil(isTold, "an alert about the refusal");
        PlayToTheEnd();
        ExpectItemsMatchServer("after the refusal");
        EXPECT_EQ(Minigame()->IsCompleteProgress(), !hasPicked) << "a refused first pick returns the tokens";
        ExpectThatPlayCanContinue("after a refused " + std::string(command));
    }
}

// On a slow connection, the room appears before the prize. The buttons that sell cards are then where the player has
// just tapped.
TEST_F(MinigameMishapsTest, CardsCantBeBoughtBeforeThePrizeShows) {
    Begin(Cellar);
    _game.server.DelayNext("AbstractMinigameClaim", 4);
    // The board has gone, but the answer to the claim takes another few seconds. This is the gap
    // in which the room lies open.
    _game.WaitUntil([&] { return !_game.Shows("Rules"); }, "the minigame to end");
    const std::int64_t coins = Game::Held(ItemType::Coins);
    // Eight taps with 0.3 seconds between them take 2.4 seconds, which fits into the delay of 4.
    for (int tap = 0; tap < 8; ++tap) {
        _game.TryPress("Buy 2");
        _game.Pass(0.3);
    }
    PlayToTheEnd();
    // The test has opened no drawer, so a lower number would mean that one of the taps has bought
    // cards.
    EXPECT_EQ(Game::Held(ItemType::Coins), coins);
    ExpectThatPlayCanContinue("after a late answer");
}

// The player has paid for the playing time, so it must not pass while the rules are open.
TEST_F(MinigameMishapsTest, RulesPauseTheDrawerGame) {
    for (const int room : {Drawers, Cellar}) {
        SCOPED_TRACE(room);
        Begin(room);
        bool isClaimed = false;
        _game.server.onTraffic = [&](const practice::Traffic& traffic) {
            isClaimed = isClaimed || traffic.name == "AbstractMinigameClaim";
        };
        // Open the rules twice: before the player can begin, and after 15 seconds of play.
        for (const double played : {0, 15}) {
            _game.Pass(played);
            _game.Press("Rules");
            // A minute is longer than the whole playing time in either room, 45 and 25 seconds. If
            // the clock ran on behind the rules, the claim would have been sent.
            _game.Pass(60);
            EXPECT_FALSE(isClaimed) << "after " << played << " seconds";
            _game.Press("Close");
        }
        // The player has now had 15 + 5 = 20 seconds, which is less than the shorter time of 25.
        _game.Pass(5);
        EXPECT_FALSE(isClaimed) << "the game must not end before the time is up";
        _game.WaitUntil([&] { return isClaimed; }, "the player's time to run out");
        // The handler refers to the flag of this turn of the loop, so it has to go before that
        // variable does.
        _game.server.onTraffic = {};
        PlayToTheEnd();
        ExpectItemsMatchServer("after the game");
    }
}

// The clock doesn't run while the player reads the tutorial. The game skips the tutorial if its template is missing, or
// if the player has already found something in this minigame.
TEST_F(MinigameMishapsTest, TutorialPausesTheClock) {
    const struct {
        int Room;
        const char* Name;
        double Seconds;
    } Games[] = {{Drawers, "drawers", 45}, {Cellar, "cellar", 25}};
    // When each request was first sent. emplace leaves an existing entry alone, so a repeated
    // request doesn't change the time. `begin` clears the map for each game.
    std::map<std::string, double> sentAt;
    _game.server.onTraffic = [&](const practice::Traffic& traffic) {
        sentAt.emplace(traffic.name, stage::Get<stage::Clock>().Time());
    };
    const auto begin = [&] {
        FillMedal();
        sentAt.clear();
        _game.Press("PlayMinigame");
    };
    for (const auto& [room, name, seconds] : Games) {
        SCOPED_TRACE(name);
        Enter(room);
        begin();
        _game.WaitFor("Start");
        _game.Pass(1);
        _game.CheckScreen(std::string(name) + "-tutorial");
        // Five minutes are far more than any playing time. No request may be sent meanwhile, since
        // the clock starts with the game and not with its tutorial.
        _game.Pass(300);
        EXPECT_FALSE(sentAt.contains("AbstractMinigameStart"));
        _game.Press("Start");
        _game.Pass(10);
        // The clock also stops while the connection is lost, because nothing can be pressed.
        constexpr double Break = 30;
        _game.network->SetReachable(false);
        _game.Pass(Break);
        _game.network->SetReachable(true);
        _game.WaitUntil([&] { return sentAt.contains("AbstractMinigameClaim"); }, "the player's time to run out");
        // The break has to be added in full: at least 45 + 30 = 75 seconds for the drawers, and 25
        // + 30 = 55 for the cellar.
        EXPECT_GE(sentAt["AbstractMinigameClaim"] - sentAt["AbstractMinigameStart"], seconds + Break);
        PlayToTheEnd();

        // Now make the game open without its tutorial. In the cellar, remove the template of the tutorial. In the
        // drawers, play another game, so that the player has already found something.
        if (room == Cellar) {
            auto& config = const_cast<MinigameConfig&>(*Minigame()->MinigameConfig());
            ASSERT_TRUE(stage::FromJsonText(R"({ "_tutorialPopupAssetName": "Lost" })", config));
        } else {
            begin();
            _game.Press("Start");
            _game.WaitFor("Now find a pair!");
            const auto drawers = stage::Get<stage::Scene>().Root().FindAllInChildren<MinigameMemoryCell>();
            for (MinigameMemoryCell* const drawer : drawers)
                for (MinigameMemoryCell* const other : drawers) {
                    // Skips the drawer itself, drawers with other contents and those already open.
                    // Once a pair is open, neither of its drawers is pressed again, although the
                    // loops meet each pair twice.
                    if (drawer == other || drawer->Skin() != other->Skin() || drawer->IsOpen()) continue;
                    for (MinigameMemoryCell* const each : {drawer, other}) _game.Press(each->GetObject());
                    _game.Pass(0.5);
                }
            EXPECT_TRUE(_game.Shows("Everything in its place!"));
            PlayToTheEnd();
        }
        begin();
        // Waiting presses nothing, so a tutorial would stay in front and the wait would fail.
        _game.WaitFor("Rules");
        PlayToTheEnd();
        ExpectItemsMatchServer("after the games");
        Game::GetFeature<RoomFeature>()->LeaveRoom();
        _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    }
    _game.server.onTraffic = {};
}

// Returns the picture that the player sees in this part of an object. Empty if it is hidden.
std::string PictureIn(const std::string& place, const std::string& part) {
    // A line holds the path of a widget, a space and what it shows. For the part "Thing", the line
    // "Drawer1/Body/Thing some/picture" gives "some/picture": the 2 skips the slash and the space
    // around the name. The first match counts.
    for (const std::string& line : ReadWidgets(*stage::Get<stage::Scene>().Find(place)))
        if (const std::size_t at = line.find("/" + part + " "); at != line.npos)
            return line.substr(at + part.size() + 2);
    return "";
}

// The player remembers what is in each drawer, and then has to find one thing after the other.
TEST_F(MinigameMishapsTest, FindingTheRightDrawerWins) {
    Begin(Cellar);
    EXPECT_EQ(CompareWithScreen({{"Drawer1/Body/Press", "disabled"}, {"Board/Ready", ""}, {"Clock/Time", "25s"}}), "");
    // Maps each picture to its drawer. It can be filled now because the drawers stand open for a
    // look at the start. Later the pictures are hidden, and the test needs this memory just as a
    // player does.
    std::map<std::string, std::string> drawers;
    for (int i = 1; i <= 6; ++i) {
        const std::string drawer = "Drawer" + std::to_string(i);
        drawers[PictureIn(drawer, "Thing")] = drawer;
    }
    // With two equal pictures, one drawer would have replaced the other in the map, and the steps
    // below might press the wrong one.
    ASSERT_EQ(drawers.size(), 6u) << "each drawer holds something else";
    SoundRecorder sounds(_game);
    const auto wanted = [] { return PictureIn("Ask", "Wanted"); };
    _game.WaitUntil([&] { return !wanted().empty(); }, "the first question");
    const std::string first = wanted(), right = drawers[first];
    // The question appears only after the drawers have shut, and the right one must not show what
    // is in it.
    EXPECT_EQ(CompareWithScreen({{right + "/Body/Shut", "minigames/drawer"}, {right + "/Body/Inside", ""},
                  {"Board/Go", ""}, {"Board/Over", ""}}),
        "");
    _game.Press(right);
    _game.WaitFor("Reward");
    EXPECT_EQ(CompareWithScreen({{right + "/Body/Found", "check"}, {"Count/Finds", "1"}, {"Number/Amount", "700"},
                  {"Speech/Words", "There!"}}),
        "");
    _game.WaitFor("Question");  // A question mark, until the player has to find the next thing.
    _game.WaitUntil([&] { return !wanted().empty() && wanted() != first; }, "the next question");
    // Looks for a drawer that is neither the one already found nor the wanted one, and tries just
    // that one. The number of finds must stay at 1.
    for (const auto& [thing, drawer] : drawers) {
        if (drawer == right || thing == wanted()) continue;
        _game.Press(drawer);
        _game.Pass(3);
        EXPECT_EQ(CompareWithScreen({{drawer + "/Body/Shut", "minigames/drawer"}, {"Count/Finds", "1"},
                      {"Speech/Words", "Not in there."}}),
            "");
        break;
    }
    _game.Press(drawers[wanted()]);
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Count/Finds", "2"}}), "");
    // The recorder has listened since before the first question, so a tick that came too early
    // would show up here.
    EXPECT_FALSE(sounds.Heard("sfx_Lobby_Continent_switch"));
    _game.WaitFor("Time's up!");
    EXPECT_TRUE(sounds.Heard("sfx_Lobby_Continent_switch")) << "the last seconds tick";
    PlayToTheEnd();
    ExpectItemsMatchServer("after the game");
}

TEST_F(MinigameMishapsTest, PairsStayOpenAndOthersClose) {
    Begin(Drawers);
    const auto drawers = stage::Get<stage::Scene>().Root().FindAllInChildren<MinigameMemoryCell>();
    EXPECT_EQ(
        CompareWithScreen({{"Drawer1/Body/Press", "disabled"}, {"Clock/Time", "45s"}, {"TimeBar/Fill", "bar-gold"}}),
        "");
    MinigameMemoryCell& first = *drawers.front();
    SoundRecorder sounds(_game);
    // Returns the drawer with the same contents as the first one, or any drawer with other
    // contents. It leaves out the first drawer itself, which would otherwise count as its own
    // pair.
    const auto find = [&](bool isPair) {
        return *std::ranges::find_if(drawers,
            [&](const auto* drawer) { return drawer != &first && (drawer->Skin() == first.Skin()) == isPair; });
    };
    float farthest = 0;
    const auto canBegin = [&] {
        // While the drawers are mixed, each body is moved away from its place. The largest
        // distance that was seen tells whether the player could follow the movement.
        farthest = std::max(farthest, first.GetObject().Descendant("Body")->GetRect()->AnchoredPosition().Length());
        return _game.Shows("Now find a pair!");
    };
    _game.WaitUntil(canBegin, "the player's turn");
    EXPECT_GT(farthest, 100) << "players can see where each drawer goes";
    _game.Press(first.GetObject());
    for (const bool isPair : {false, true}) {
        // In the first turn, the drawer is still open from the press above. The wrong partner has
        // made it close again, so the second turn has to open it anew.
        if (isPair) _game.Press(first.GetObject());
        MinigameMemoryCell& second = *find(isPair);
        _game.Press(second.GetObject());
        _game.Pass(0.5);
        EXPECT_EQ(CompareWithScreen({{"Number/Amount", isPair ? "700" : ""},
                      {"Speech/Words", isPair ? "A pair! Find the next." : "Not that one."}}),
            "");
        EXPECT_EQ(sounds.Heard("sfx_minigame_found"), isPair);
        _game.Pass(2);
        EXPECT_EQ(CompareWithScreen({{"Board/Reward", ""}}), "");
        // After two seconds, a pair still stands open, and two different drawers have both closed.
        EXPECT_EQ(first.IsOpen(), isPair);
        EXPECT_EQ(second.IsOpen(), isPair);
    }
    // Takes the first drawer that is still closed and opens everything with the same contents,
    // which is the second pair. Unlike the first, it pays credits, so the bubble must change its
    // picture too.
    MinigameMemoryCell& next = **std::ranges::find_if(drawers, [](const auto* drawer) { return !drawer->IsOpen(); });
    for (MinigameMemoryCell* const drawer : drawers)
        if (drawer->Skin() == next.Skin()) _game.Press(drawer->GetObject());
    _game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"Reward/Reward/Coins", ""}, {"Reward/Reward/Credits", "icons/credits"}}), "");
    // Read the prize now. The bubble has gone by the time the missed pairs appear, and the
    // comparison below needs its text.
    const std::string won = TextAt("Board/Reward");
    _game.WaitFor("Missed");
    _game.Pass(3);
    EXPECT_EQ(CompareWithScreen({{"TimeBar/Fill", "bar-gold filled to 0"}}), "");
    const std::vector<std::string> seen = ReadWidgets(stage::Get<stage::Scene>().Root());
    std::set<std::string> missed;
    // The set drops equal lines, so its size is the number of different prizes. If each pair
    // showed the same one, it would be 1.
    for (const std::string& line : seen)
        if (line.starts_with("Missed/Number/Amount")) missed.insert(line);
    EXPECT_GT(missed.size(), 2u) << "each pair shows its own prize";
    EXPECT_EQ(std::ranges::count(seen, "Missed/Number/Amount \"" + won + '"'), 0)
        << "the player hasn't missed the prize of the found pair";
    PlayToTheEnd();
    ExpectItemsMatchServer("after the game");
}

TEST_F(MinigameMishapsTest, OpeningTheRulesHidesTheDrawers) {
    Begin(Cellar);
    const auto areOpen = [] {
        return std::ranges::any_of(stage::Get<stage::Scene>().Root().FindAllInChildren<MinigameMemoryCell>(),
            [](const MinigameMemoryCell* drawer) { return drawer->IsOpen(); });
    };
    // At the start all players get a short look into the drawers. Reading the rules must not make
    // it longer, so the drawers shut behind the popup, and the look begins again afterwards.
    _game.WaitUntil(areOpen, "the drawers to open for a look");
    _game.Press("Rules");
    EXPECT_FALSE(areOpen());
    _game.Press("Close");
    _game.WaitUntil(areOpen, "the drawers to open again");
    _game.Pass(2);
    EXPECT_FALSE(areOpen());
    PlayToTheEnd();
}

// After a round, the minigame opens by itself, in the same place as the buttons that sell cards. The player sees these
// buttons first only if the connection is slow.
TEST_F(MinigameMishapsTest, TapMeantForCardsOpensNoBottle) {
    Enter(Beach);
    RoomPlayer player(_game, 1);
    // The first turn has a fast answer, and the second one comes six seconds late. The bottles
    // must ignore an early tap in both cases.
    for (const double delay : {0, 6}) {
        SCOPED_TRACE(delay);
        FillMedal();
        player.Buy(1);
        player.PlayRound();
        if (delay > 0) _game.server.DelayNext("SquareMinigameRewardClaim", delay);
        player.ClaimRewards();
        bool hasSeenPrices = false;
        const auto hasCome = [&] {
            // Checked at each look until the bottles come, because the prices are visible for a
            // while at most and would be gone afterwards.
            hasSeenPrices = hasSeenPrices || _game.Shows("Buy 1");
            return _game.Shows("Cell1");
        };
        _game.WaitUntil(hasCome, "the bottles to appear");
        EXPECT_EQ(hasSeenPrices, delay > 0);
        // The bottles have appeared, but the player can't have seen them yet. A tap must not open any.
        _game.Pass(0.2);
        // The button takes the press, but the game must not act on it. An open bottle can't be
        // pressed any more, so if all of them still can, none was opened.
        EXPECT_TRUE(_game.TryPress("Cell1"));
        const auto bottles = stage::Get<stage::Scene>().Root().FindAllInChildren<MinigameItemCellView>();
        EXPECT_TRUE(std::ranges::all_of(bottles, [](const MinigameItemCellView* bottle) {
            return bottle->GetObject().Find<stage::Button>()->IsInteractable();
        }));
        PlayToTheEnd();
        // The next turn buys a card, so the buttons for that have to be back.
        _game.WaitFor("Buy 1");
    }
}

TEST_F(MinigameMishapsTest, TappingShowsThatALateGameIsComing) {
    Enter(Beach);
    FillMedal();
    // The answer has to stay away during all the checks. Each of the two buttons takes about 6
    // seconds and the friend 1 more, about 13 in all.
    _game.server.DelayNext("SquareMinigameRewardClaim", 20);
    Minigame()->StartMinigame();
    for (const char* const button : {"Leave", "PlayMinigame"}) {
        // Several taps in a row must lead to one note that goes away, so it has to be gone five
        // seconds later.
        for (int tap = 0; tap < 3; ++tap) _game.Press(button);
        _game.Pass(1);
        EXPECT_TRUE(_game.Shows("Your game is on its way.")) << button;
        _game.Pass(5);
        EXPECT_FALSE(_game.Shows("Your game is on its way.")) << button;
    }
    // A player who wants to join a friend can't leave either, and gets the same note.
    Game::GetFeature<FriendsFeature>()->JoinRoomInstance(2, {});
    _game.Pass(1);
    EXPECT_TRUE(_game.Shows("Your game is on its way."));
    // Both reasons to wait could apply here. The note about the minigame has to win, since no
    // round is about to start.
    EXPECT_FALSE(_game.Shows("Your round is about to start. Join your friend after it."));
    PlayToTheEnd();
}

// The player can't leave a round while a minigame is waiting for the end of that round.
TEST_F(MinigameMishapsTest, LateGameStartsAfterTheNextRound) {
    Enter(Mast);
    FillMedal();
    _game.server.DelayNext("SquareMinigameRewardClaim", 3);
    Minigame()->StartMinigame();
    // The card is bought while the answer is still on its way. The round therefore comes first,
    // and the minigame has to wait for its end.
    _game.Press("Buy 1");
    _game.Press("Leave");
    _game.WaitFor("Your game starts after your round.");
    // Keep the data of this round. A different object later shows that the room has been entered
    // anew, which the state alone wouldn't tell.
    const auto round = Game::GetFeature<RoomFeature>()->Data();
    _game.server.RefuseNext("GameSummary", 3);
    RoomPlayer(_game, 1).PlayRound();
    _game.Press("Ok");
    _game.WaitUntil([&] { return IsIn(StateId::Room) && Game::GetFeature<RoomFeature>()->Data() != round; },
        "a new instance of the room");
    // The minigame must still open, even though the summary of the round was refused and the room
    // was replaced.
    _game.WaitFor("Rules");
    PlayToTheEnd();
    ExpectItemsMatchServer("after a refused summary");
}

// The answer that starts the minigame arrives while the settings are open. The minigame opens when they close.
TEST_F(MinigameMishapsTest, LateGameOpensWhenSettingsClose) {
    Enter(Beach);
    FillMedal();
    _game.server.DelayNext("SquareMinigameRewardClaim", 3);
    Minigame()->StartMinigame();
    _game.Press("Settings");
    // The answer takes 3 seconds, so after 5 it has arrived while the settings are still open.
    _game.Pass(5);
    _game.Press("ToLobby");
    _game.WaitFor("Cell1");
    // That note is for players with a card in a round, and this player has bought none.
    EXPECT_FALSE(_game.Shows("Your game starts after your round."));
}

// The room is about to close. Once the player has claimed the prize, the game takes them to a new instance of the room,
// where they also get the mega reward.
TEST_F(MinigameMishapsTest, ClosingRoomStillAllowsTheMinigame) {
    Enter(Mast);
    RoomPlayer player(_game, 1);
    FillMedal();
    const MinigameBaseData& data = Minigame()->BaseData();
    // With enough tokens for the first tier, a mega reward is due as well. It has to survive the
    // change to the new instance.
    FillUp(data.MegaTokenId, data.MegaRewardTiersTable.front().AmountRequired);
    player.Buy(2);
    player.PlayRound();
    // The news comes after the round and before the rewards are claimed, so the room is already
    // closing when the minigame opens.
    _game.OnServer().PushInRoom(pellavo::InstanceAboutToClose());
    player.ClaimRewards();
    _game.WaitFor("Rules");
    // Time in which the closing room could wrongly take the minigame away.
    _game.Pass(5);
    EXPECT_TRUE(_game.Shows("Rules"));
    PlayToTheEnd();
    // Wait for the lobby first. The player is still in the old room here, so waiting for a room
    // would succeed at once and prove nothing.
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby, on the way to the new instance");
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the new instance of the room");
    _game.WaitFor("Claim");
    PlayToTheEnd();
    _game.WaitFor("Buy 2");
    ExpectItemsMatchServer("in the fresh room");
}

// The player closed the client before they could claim the reward, or the connection was lost.
TEST_F(MinigameMishapsTest, UnclaimedMegaRewardAppearsInItsRoom) {
    Enter(Beach);
    // This is a copy, because the restart destroys the game that owns the original.
    const MinigameBaseData data = Minigame()->BaseData();
    // Grants the tokens on the server only, as the client has no part in this. It finds out when
    // it loads the player's data after the restart.
    practice::Grant(
        _game.OnServer(), {{"minigameTokens/" + data.MegaTokenId, data.MegaRewardTiersTable.front().AmountRequired}});
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(Beach);
    _game.WaitFor("Claim");
    _game.Pass(1);
    // The back key must not close the reward.
    _game.PressKey(stage::Key::Escape);
    _game.Press("Claim");
    // The server counts the mega rewards that were claimed, so 1 means that the press has reached
    // it.
    EXPECT_EQ(practice::Held(_game.OnServer(), "squareMinigameRewardProgress/" + data.MegaRewardProgressId), 1);
    ExpectItemsMatchServer("in the room");
}

// On a bad connection, the minigame opens late. If another popup closes before that, the game must not think that the
// minigame has ended.
TEST_F(MinigameMishapsTest, ClosingRoomKeepsCardsBoughtBeforeTheGame) {
    Enter(Cellar);
    RoomPlayer player(_game, 1);
    FillMedal();
    player.Buy(2);
    player.PlayRound();
    _game.OnServer().PushInRoom(pellavo::InstanceAboutToClose());
    _game.server.DelayNext("SquareMinigameRewardClaim", 10);
    player.ClaimRewards();
    // The player buys cards while the minigame is still on its way, and then opens and closes the
    // settings. That is the other popup whose end must not be taken for the end of the minigame.
    _game.Press("Buy 2");
    _game.Press("Settings");
    _game.Press("Close");
    // These cards can only be played if the closing room hasn't sent the player away too early.
    player.PlayRound();
    player.ClaimRewards();
    _game.WaitFor("Start");
}

TEST_F(MinigameMishapsTest, PicksWorkRightAfterClosingTheRules) {
    Begin(Beach);
    _game.Press("Rules");
    _game.Pass(1);
    _game.Press("Close");
    _game.Press("Cell1");
    // An opened bottle can no longer be pressed, so the first pick after the rules has worked.
    EXPECT_FALSE(stage::Get<stage::Scene>().Find("Cell1")->Find<stage::Button>()->IsInteractable());
    PlayToTheEnd();
}

TEST_F(MinigameMishapsTest, EarlyTapDoesntSkipTheTutorial) {
    Enter(Drawers);
    FillMedal();
    Minigame()->StartMinigame();
    // Presses the button at the first moment at which that is possible, when the player can't have
    // read anything. The tutorial has to stay open, and a later press has to close it.
    _game.WaitUntil([&] { return _game.TryPress("Start"); }, "the tutorial");
    _game.Pass(2);
    EXPECT_TRUE(_game.Shows("Start"));
    _game.Press("Start");
    _game.WaitFor("Rules");
}

TEST_F(MinigameMishapsTest, TheDrawersAreClaimedWhenTimeIsUp) {
    Begin(Drawers);
    bool isClaimed = false;
    _game.server.onTraffic = [&](const practice::Traffic& traffic) {
        isClaimed = isClaimed || traffic.name == "AbstractMinigameClaim";
    };
    _game.WaitFor("Missed");
    _game.Pass(0.3);
    EXPECT_TRUE(isClaimed) << "the claim must not wait until the missed pairs have been shown";
    _game.server.onTraffic = {};
    _game.Pass(3);
    _game.CheckScreen("drawers-missed");
    _game.WaitUntil([&] { return !_game.Shows("Missed"); }, "the reward to appear");
    PlayToTheEnd();
    ExpectItemsMatchServer("after the game");
}

// The server's answer to a pick says whether the climb goes on. If the player has fallen, the game ignores all rungs
// after the one where they fell.
TEST_F(MinigameMishapsTest, ServerStatusDecidesTheClimb) {
    // The status alone says whether the climb goes on, so the first case continues although its
    // result is "failed". In the third case, the player falls on the first rung, and the two rungs
    // after it must change nothing. In the fourth, a threat of 3 blows the player off while the
    // status still says "inProgress". `winds` holds the change of the threat at each rung.
    const struct {
        const char *status, *result;
        int threat;
        std::vector<int> winds;
        const char *told, *title;
    } picks[] = {
        {"inProgress", "failed", 0, {0}, "One more, or keep what you have?", "Safely down"},
        {"inProgress", "none", 1, {1}, "Hold on!", "Safely down"},
        {"done", "failed", 2, {2, 0, 0}, "Blown off! Only a rope can save you now.", "Blown off"},
        {"inProgress", "none", 3, {3}, "Blown off! Only a rope can save you now.", "Blown off"},
        {"done", "none", 0, {0}, "The top! What a view.", "The top of the mast!"},
    };
    for (const auto& [status, result, threat, winds, told, title] : picks) {
        SCOPED_TRACE(told);
        Begin(Mast);
        pellavo::RiskMinigameRollResponse roll;
        auto& climb = *roll.mutable_riskminigame();
        climb.set_status(status);
        climb.set_result(result);
        climb.set_threat(threat);
        for (const int wind : winds) {
            auto& rung = *climb.add_tiers();
            // The rung has already been added, so the size counts it too, and the tiers become 1,
            // 2, 3.
            rung.set_tier(climb.tiers_size());
            rung.set_threatdelta(wind);
            *rung.mutable_package()->mutable_items() = practice::MakeItems({{"coins", 100}});
        }
        pellavo::RiskMinigameClaimResponse claim;
        *claim.mutable_items() = practice::MakeItems({{"bingoCredits", 1}});
        // Both answers have to be ready before the pick, because a fall or the top leads to the
        // claim without another press. The credit in the claim is made up and not granted on the
        // server, so this test doesn't compare the items.
        _game.server.AnswerNext("RiskMinigameRoll", roll);
        _game.server.AnswerNext("RiskMinigameClaim", claim);
        _game.Press("Porthole1");
        _game.WaitFor(told);
        // Only here does the player still have a choice and can climb down. In the other cases the
        // climb has ended by itself.
        if (std::string_view(title) == "Safely down") {
            _game.Press("ClimbDown");
            _game.WaitFor("Down");
            _game.Pass(0.5);
            _game.PressKey(stage::Key::Escape);
            _game.Pass(0.5);
            EXPECT_TRUE(_game.Shows("Down")) << "the back key must not answer a question";
            _game.Press("Down");
        }
        _game.WaitFor(title);
        PlayToTheEnd();
        Game::GetFeature<RoomFeature>()->LeaveRoom();
        _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    }
}

TEST_F(MinigameMishapsTest, ClimbingDownPaysWhatItsButtonNames) {
    Begin(Mast);
    for (const char* const porthole : {"Porthole1", "Porthole2"}) {
        _game.Press(porthole);
        _game.Pass(3);
    }
    // After two picks, the first rung is ticked off and the player stands on the second. A
    // porthole that was used can't be chosen again.
    EXPECT_EQ(CompareWithScreen({{"Rung1/Plate/Passed", "check"}, {"Rung1/Plate/Here", ""}, {"Rung2/Plate/Passed", ""},
                  {"Rung2/Plate/Here", "button-gold"}, {"Rung3/Plate/Here", ""}, {"Plate/Credits", "30|17|11|7|5"},
                  {"Rung5/Mega/MegaAmount", "3"}, {"Rung4/Mega", ""}, {"Portholes/Porthole1", "disabled"}}),
        "");
    // The same prize has to appear in three places: on the button, in the question that follows,
    // and as the credits that the server really adds. Read it now, as the button disappears with
    // the climb.
    const std::string prize = TextAt("ClimbDown/Amount");
    const std::int64_t before = practice::Held(_game.OnServer(), "bingoCredits");
    _game.Press("ClimbDown");
    _game.WaitFor("Down");
    EXPECT_EQ(TextAt("Paper/Amount"), prize);
    _game.Press("Down");
    _game.WaitFor("A wise sailor.");
    EXPECT_EQ(CompareWithScreen({{"Rung1/Plate/Passed", ""}, {"Rung2/Plate/Here", ""}}), "");
    _game.WaitFor("Safely down");
    EXPECT_EQ(std::to_string(practice::Held(_game.OnServer(), "bingoCredits") - before), prize);
}

TEST_F(MinigameMishapsTest, FallWithoutPrizesIsExplained) {
    // The player falls from the first rung both times. Only the claim differs: without items,
    // nothing was saved, and the game has to say so.
    for (const bool hasCoins : {false, true}) {
        SCOPED_TRACE(hasCoins);
        Begin(Mast);
        pellavo::RiskMinigameRollResponse roll;
        auto& climb = *roll.mutable_riskminigame();
        climb.set_status("done");
        climb.set_result("failed");
        climb.add_tiers()->set_tier(1);
        pellavo::RiskMinigameClaimResponse claim;
        if (hasCoins) *claim.mutable_items() = practice::MakeItems({{"coins", 100}});
        _game.server.AnswerNext("RiskMinigameRoll", roll);
        _game.server.AnswerNext("RiskMinigameClaim", claim);
        _game.Press("Porthole1");
        _game.WaitFor("Blown off");
        _game.WaitFor("Claim");
        _game.Pass(1);
        EXPECT_EQ(_game.Shows("The wind took everything."), !hasCoins);
        // The button is called "Claim" in both cases, but its words change when there is nothing
        // to claim.
        EXPECT_EQ(_game.Shows("Continue"), !hasCoins);
        _game.CheckScreen(hasCoins ? "mast-blown-off" : "mast-empty-pockets");
        PlayToTheEnd();
        Game::GetFeature<RoomFeature>()->LeaveRoom();
        _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    }
}

// The server decides whether there is wind before the first pick, and whether a game costs all tokens.
TEST_F(MinigameMishapsTest, ClimbStartsAsTheServerSays) {
    // Changes the game's content on its way to the client and leaves other messages as they are.
    // The client has already loaded its content, so it has to start again to see the change.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        auto* const content = dynamic_cast<pellavo::GameContent*>(&message);
        if (!content) return;
        for (auto& climb : *content->mutable_riskminigames()) climb.set_initialthreat(2);
        for (auto& game : *content->mutable_squareminigames())
            for (auto& reward : *game.mutable_rewards()) reward.mutable_price()->set_reset(true);
    };
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    Enter(Mast);
    // Three tokens more than the price. Normally they would be left over, but this price takes
    // whatever the player has, so the number below is 0.
    FillUp(Minigame()->ProgressTokenId(), Minigame()->BaseData().ProgressTokensAmountRequired + 3);
    Play();
    _game.Pass(1.5);
    EXPECT_EQ(Tokens(Minigame()->ProgressTokenId()), 0);
    stage::Scene& scene = stage::Get<stage::Scene>();
    // A threat of 2 lights the second sign of wind and not the third.
    EXPECT_TRUE(scene.Find("Wind2/Blows")->IsActiveInHierarchy());
    EXPECT_FALSE(scene.Find("Wind3/Blows")->IsActiveInHierarchy());
}

TEST_F(MinigameMishapsTest, MastShowsExtraRungsFromTheServer) {
    constexpr int Rungs = 7;
    // Adds rungs until there are seven, while the mast usually has five. The 77 credits mark the
    // new ones, so the text at the end can only come from one of them.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        if (auto* const content = dynamic_cast<pellavo::GameContent*>(&message))
            for (auto& climb : *content->mutable_riskminigames())
                while (climb.tiers_size() < Rungs) climb.add_tiers()->set_bingocredits(77);
    };
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    Begin(Mast);
    pellavo::RiskMinigameRollResponse roll;
    // The player lands directly on the last of the new rungs, and a rope is tied there as well, so
    // the rung has to be complete.
    auto& rung = *roll.mutable_riskminigame()->add_tiers();
    rung.set_tier(Rungs);
    rung.set_safetynet(true);
    _game.server.AnswerNext("RiskMinigameRoll", roll);
    _game.Press("Porthole1");
    _game.WaitFor("77");
}

// The rope is tied to the second rung. It catches players who fall, but not those who climb down.
TEST_F(MinigameMishapsTest, RopeCatchesTheClimber) {
    Enter(Mast);
    // With a fall, the player makes three picks and is blown off at the third. Without one, they
    // make two and then climb down. The rope is on the second rung in both cases.
    for (const bool falls : {true, false}) {
        FillMedal();
        Play();
        _game.Pass(1.5);
        pellavo::RiskMinigameRollResponse roll;
        // One answer is used for all picks and gains a rung before each of them, so each answer
        // repeats the climb so far.
        auto& climb = *roll.mutable_riskminigame();
        for (int tier = 1; tier <= (falls ? 3 : 2); ++tier) {
            auto& rung = *climb.add_tiers();
            rung.set_tier(tier);
            rung.set_safetynet(tier == 2);
            climb.set_status(tier == 3 ? "done" : "inProgress");
            climb.set_result(tier == 3 ? "failed" : "none");
            _game.server.AnswerNext("RiskMinigameRoll", roll);
            _game.Press("Porthole" + std::to_string(tier));
            _game.Pass(tier == 3 ? 2 : 3);
            if (falls && tier == 2) {
                EXPECT_EQ(TextAt("Speech/Words"), "Now a rope will catch you. One more?");
            }
        }
        EXPECT_EQ(CompareWithScreen({{"Rung2/Rope", "collectibles/coil_of_rope"}}), "");
        pellavo::RiskMinigameClaimResponse claim;
        *claim.mutable_items() = practice::MakeItems({{"bingoCredits", 1}});
        _game.server.AnswerNext("RiskMinigameClaim", claim);
        if (!falls) {
            _game.Press("ClimbDown");
            _game.Press("Down");
            _game.WaitFor("A wise sailor.");
            _game.Pass(0.5);
        }
        // After a fall, the player is back on the rung with the rope and not on the third. After
        // climbing down, they are on the deck and no rung is marked.
        EXPECT_EQ(CompareWithScreen({{"Rung2/Plate/Here", falls ? "button-gold" : ""}, {"Rung3/Plate/Here", ""}}), "");
        EXPECT_EQ(stage::Get<stage::Scene>().Find("Climber")->Parent()->Name(), falls ? "Stand" : "Deck");
        PlayToTheEnd();
    }
}

TEST_F(MinigameMishapsTest, NumberOfPicksFollowsTheServer) {
    pellavo::Items boosters;
    for (const char* const id : {"double_xp", "daub_alert"}) {
        auto& booster = *boosters.mutable_container()->mutable_timedboosters()->add_data();
        booster.set_id(id);
        booster.set_amount(60);
    }
    // The server's answer holds only two finds, and the second is the cork that ends the game. So
    // the game is over after two picks, although the first sentence speaks of four bottles.
    PlayOnBeach({{{"coins", 100}}, {{"minigameTokens/bottle_cork", 1}}}, {}, boosters);
    _game.WaitFor("Open four bottles.");
    _game.Press("Cell1");
    _game.Press("Cell2");
    // The second bottle is still opening at this moment.
    _game.Pass(0.1);
    EXPECT_FALSE(_game.Shows("Stuck! The beach closes.")) << "the message must wait until the last bottle is open";
    _game.WaitFor("Stuck! The beach closes.");
    _game.WaitFor("Claim");
    _game.Pass(1);
    EXPECT_EQ(
        CompareWithScreen({{"Card(Clone)/DoubleXpName", "Double XP"}, {"Card(Clone)/DaubAlertName", "Daub alert"}}),
        "");
    PlayToTheEnd();
}

TEST_F(MinigameMishapsTest, BoardEndsWhenAllCellsAreOpen) {
    // The first argument makes fifty finds with nothing in them, so the closed bottles run out
    // before the finds do. The reward is empty as well.
    PlayOnBeach({50, {}}, {}, {});
    // The comma operator runs all three parts, and only the last one decides whether the wait is
    // over.
    _game.WaitUntil([&] { return PressSomething(), _game.Pass(0.3), _game.Shows("Empty-handed"); }, "the bad news");
    PlayToTheEnd();
}

// When the game is over, the other bottles open, too. The player wins what is in them only if they have found the
// message.
TEST_F(MinigameMishapsTest, OnlyTheMessageWinsTheOtherBottles) {
    const practice::Amounts message{{"minigameTokens/bottle_message", 1}}, coins{{"coins", 100}};
    for (const bool hasMessage : {false, true}) {
        SCOPED_TRACE(hasMessage);
        // The two cases swap the message and the 100 coins: one is found, and the other is
        // revealed at the end. The 300 coins are never picked, so they show whether a revealed
        // prize counts.
        PlayOnBeach({{{"minigameTokens/pearl", 4}}, hasMessage ? message : coins},
            {hasMessage ? coins : message, {{"coins", 300}}},
            practice::MakeItems({{"coins", 100}, {"bingoCredits", 2}, {"gems", 3}, {"powerups/1", 4}}));
        _game.Press("Cell1");
        _game.Pass(1);
        EXPECT_EQ(
            CompareWithScreen({{"Mega/Bar/Words", "1/5"}, {"SoFar/Mega/Amount", "4"}, {"Mega/Prize", "3 gems"}}), "");
        _game.Press("Cell2");
        _game.WaitFor(hasMessage ? "The message! It's all yours." : "That was the last one.");
        _game.WaitFor("300");
        // With the message, the revealed bottles count: 100 + 300 = 400. Without it, only the 100
        // coins from the second pick do.
        EXPECT_EQ(CompareWithScreen({{"SoFar/Coins/Amount", hasMessage ? "400" : "100"}}), "");
        EXPECT_EQ(PictureIn("Cell2", "Prize/Number").empty(), hasMessage) << "a message has no number";
        // Listen only from here on, so that sounds from opening the bottles don't count.
        SoundRecorder sounds(_game);
        _game.WaitFor("Claim");
        _game.Pass(1);
        EXPECT_TRUE(sounds.Heard("sfx_congratulations_popups"));
        EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", hasMessage ? "" : "From the sea"},
                      {"Ribbon/AllOfIt", hasMessage ? "Everything!" : ""}, {"Card(Clone)/CoinsName", "Coins"}}),
            "");
        // Collects the heights at which the visible cards lie. One value means one row, and a card
        // that had slipped into a second row would add another.
        std::set<float> rows;
        const stage::Object& cards = *stage::Get<stage::Scene>().Find("HostUp")->Parent()->Descendant("Cards");
        for (std::size_t i = 0; i < cards.ChildCount(); ++i)
            if (cards.Child(i)->IsActive()) rows.insert(cards.Child(i)->GetRect()->AnchoredPosition().y);
        EXPECT_EQ(rows.size(), 1u) << "the page must be wide enough for all prizes";
        PlayToTheEnd();
        EXPECT_TRUE(sounds.Heard("sfx_Claim_click"));
        Game::GetFeature<RoomFeature>()->LeaveRoom();
        _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    }
}

TEST_F(MinigameMishapsTest, RestartDuringAMinigameLosesNothing) {
    // Restarts in three rooms, each before any pick and after three, because the server knows a
    // different amount about each of these games.
    for (const int room : {Beach, Drawers, Mast})
        for (const int presses : {0, 3}) {
            SCOPED_TRACE("room " + std::to_string(room) + " after " + std::to_string(presses));
            Begin(room);
            // Read the price before the restart, while the minigame still exists.
            const std::int64_t price = Minigame()->BaseData().ProgressTokensAmountRequired;
            for (int press = 0; press < presses; ++press) {
                PressSomething();
                _game.Pass(0.8);
            }
            // Doesn't keep the feature alive. If it hasn't expired after the restart, something in
            // the old game still holds on to it.
            const std::weak_ptr before = Game::GetFeature<SquareMinigameFeature>();
            _game.StartAgain();
            EXPECT_TRUE(before.expired()) << "the old game is still in memory";
            _game.WaitFor("WorldTour");
            _game.Pass(1);
            Enter(room);
            ExpectItemsMatchServer("after the restart");
            // The server returns the tokens unless it knows of a pick. In the drawers, it hears of picks only at the
            // end. On the beach, it has decided all picks at the start.
            const bool isPaidBack = room == Drawers || (room == Mast && presses == 0);
            EXPECT_EQ(Tokens(Minigame()->ProgressTokenId()), isPaidBack ? price : 0);
            ExpectThatPlayCanContinue("after a restart");
        }
}

TEST_F(MinigameMishapsTest, FullMedalStartsItsGameAfterTheRide) {
    Enter(Beach);
    FillMedal();
    const std::string token = "minigameTokens/" + Minigame()->ProgressTokenId();
    // Takes one token away on both sides, so that they still agree. The medal is one short, and
    // the last token has to come from the round itself.
    practice::Charge(_game.OnServer(), {{token, 1}});
    Game::GetService<InventoryBingoService>()->Deposit(practice::MakeItems({{token, -1}}));
    ASSERT_FALSE(Minigame()->IsCompleteProgress());
    RoomPlayer player(_game, 1);
    player.Buy(4);
    _game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game; },
        "the round to begin");
    _game.Pass(2);
    _game.CheckScreen("minigame-round");
    player.PlayRound();
    player.ClaimRewards();
    _game.WaitFor("Rules");
    // Plays until the label about the mega prize appears, which belongs to the reward. Stopping
    // there allows a picture before PlayToTheEnd claims it.
    const auto isAtTheReward = [&] {
        if (_game.Shows("to go")) return true;
        PressSomething();
        _game.Pass(0.3);
        return false;
    };
    _game.WaitUntil(isAtTheReward, "the reward to appear");
    _game.Pass(1);
    _game.CheckScreen("minigame-reward");
    PlayToTheEnd();
    EXPECT_EQ(Tokens(Minigame()->ProgressTokenId()), 0);
    ExpectItemsMatchServer("after the game");
    EXPECT_EQ(player.Faults(), "");
}

}  // namespace
}  // namespace Engine
