// Tests which sounds are played, and whether they were loaded in time.
#include <algorithm>
#include <functional>
#include <optional>
#include <set>

#include "framework/ui/popups/popup_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/minigames/tokens/token_targets.h"
#include "game/round/balls_line_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "practice/wallet.h"
#include "protocol/cmdDataSquareMinigameRewardClaim.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/clock.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/surface.h"
#include "stage/sound/audio_source.h"
#include "stage/widgets/button.h"
#include "stage/widgets/double_tap.h"
#include "stage/widgets/input.h"
#include "stage/widgets/toggle.h"
#include "tests/game/game.h"
#include "tests/game/room_player.h"
#include "tests/game/sample_round.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Returns the names of the sounds that are playing now, with their folders.
std::set<std::string> PlayingSounds() {
    // This is a snapshot of one moment. To catch a short sound, callers take it after every frame
    // and add up the results. Without a SoundService object the set is empty, and a sound that
    // plays from two sources is named once.
    std::set<std::string> names;
    const auto* const sounds = stage::Get<stage::Scene>().Find("SoundService");
    for (const auto* source : sounds ? sounds->FindAll<stage::AudioSource>() : std::vector<stage::AudioSource*>())
        if (source->IsPlaying() && source->Clip()) names.insert(source->Clip()->AssetName());
    return names;
}

// Returns the widgets within reach that don't play exactly one sound when they are pressed.
std::vector<std::string> PressEverything(Game& game, SoundRecorder& recorder) {
    // Collects the widgets first and presses them later, because a press lets time pass and the
    // scene may change meanwhile. The refs let the loop below notice a widget that has gone.
    std::vector<stage::Ref<stage::Selectable>> widgets;
    stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
        if (object.Find<stage::Button>() || object.Find<stage::Toggle>())
            widgets.emplace_back(object.Find<stage::Selectable>());
    });
    std::vector<std::string> faults;
    int pressed = 0;
    for (const auto& widget : widgets) {
        while (stage::Get<stage::DoubleTap>().IsIgnored()) game.Pass(0.05);
        // Widgets that are gone, hidden, disabled or covered are skipped and don't count as
        // faults.
        if (!widget || !widget->GetObject().IsActiveInHierarchy() || !widget->CanBeUsed() ||
            !game.CanPress(widget->GetObject()))
            continue;
        recorder.Take();
        ++pressed;
        // Cancel the touch, so that the press has no effect.
        const stage::RectTransform& rect = *widget->GetObject().GetRect();
        const stage::Vector2 place = stage::Camera::WorldToScreen(rect.PointToWorld(rect.LocalRect().Center()));
        auto& input = stage::Get<stage::Input>();
        // The click must sound when the finger goes down, since the touch is cancelled a tenth of
        // a second later and isn't released in the normal way.
        input.FeedTouch(1, stage::TouchPhase::Began, place);
        game.Pass(0.1);
        input.FeedTouch(1, stage::TouchPhase::Cancelled, place);
        game.Pass(0.1);
        // Silence and a doubled click are both faults. A button named Back that plays two sounds
        // adds "Back: 2" to the list.
        if (const auto count = recorder.Take().size(); count != 1)
            faults.push_back(widget->GetObject().Name() + ": " + std::to_string(count));
    }
    // Keeps the test from passing without having tested anything: at least ten widgets must have
    // been pressed.
    EXPECT_GT(pressed, 9);
    return faults;
}

// Checks three screens one after the other. Popups are closed before the lobby and the room are
// tried, since widgets behind them can't be pressed and would be skipped.
TEST(HallSounds, EachPressClicksOnce) {
    Game game{{}, "assets", {.seed = 3, .level = 30, .more = {"--day 0"}}};
    SoundRecorder recorder(game);
    game.EnterLobby(2);
    const auto popups = Game::GetService<IPopupService>();
    popups->CloseAllPopups(PopupCloseCommand::Close);
    game.Pass(1);
    EXPECT_EQ(PressEverything(game, recorder), std::vector<std::string>()) << "in the lobby";
    game.Press("Settings");
    game.Pass(1);
    EXPECT_EQ(PressEverything(game, recorder), std::vector<std::string>()) << "in the settings";
    popups->CloseAllPopups(PopupCloseCommand::Close);
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    game.WaitFor("BallsTab");
    game.Pass(2);
    EXPECT_EQ(PressEverything(game, recorder), std::vector<std::string>()) << "in a room";
}

TEST(HallSounds, DailyWheelTicksAtEachSlice) {
    Game game{{}, "assets", {.seed = 3, .level = 16, .more = {"--day 3"}}};
    SoundRecorder recorder(game);
    game.EnterLobby();
    game.WaitFor("OpenDay");
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    game.Press("DailyRewards");
    game.Press("ClaimDaily");
    game.Press("SpinDaily");
    game.WaitFor("SpinPrize");
    // The recorder is emptied here for the first time, so effects covers everything since it was
    // created, and the counts of one below hold for that whole time.
    const std::vector<SoundRecorder::Effect> effects = recorder.Take();
    const auto isTick = [](const SoundRecorder::Effect& effect) { return effect.name == "sfx_wheelSpinTic"; };
    const auto last = std::find_if(effects.rbegin(), effects.rend(), isTick);
    const auto prize = std::ranges::find(effects, "sfx_spin_blink_prize", &SoundRecorder::Effect::name);
    // Three turns past twelve slices must give 3 * 12 = 36 ticks.
    constexpr int Turns = 3, Slices = 12;
    EXPECT_EQ(std::ranges::count_if(effects, isTick), Turns * Slices);
    for (const char* const sound : {"sfx_Claim_click", "sfx_dailyspin"})
        EXPECT_EQ(std::ranges::count(effects, sound, &SoundRecorder::Effect::name), 1) << sound;
    // Stops here if either sound is missing, because the next line reads both iterators.
    ASSERT_TRUE(last != effects.rend() && prize != effects.end());
    EXPECT_GT(prize->time - last->time, 1);
    game.WaitFor("SpinGolden");
    const std::vector<SoundRecorder::Effect> then = recorder.Take();
    for (const char* const sound : {"sfx_dailyspin_bonus_pop", "sfx_goldenSpin_new"})
        EXPECT_TRUE(std::ranges::count(then, sound, &SoundRecorder::Effect::name)) << sound;
}

TEST(HallSounds, RoundSoundsArePreloadedAndMainMomentsHeard) {
    Game game;
    game.EnterLobby(1);
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    RoomPlayer player(game, 1);
    std::set<std::string> heard, unprepared;
    // While cards are being bought, sounds are noted but their folder isn't checked. The second
    // hook, set once the cards are bought, also collects what comes from sounds/popups/.
    game.afterFrame = [&] { heard.merge(PlayingSounds()); };
    player.Buy(4);
    game.afterFrame = [&] {
        const std::set<std::string> now = PlayingSounds();
        heard.insert(now.begin(), now.end());
        std::ranges::copy_if(now, std::inserter(unprepared, unprepared.end()),
            [](const std::string& name) { return name.starts_with("sounds/popups/"); });
    };
    player.PlayRound();
    game.Pass(20);
    EXPECT_EQ(unprepared, std::set<std::string>()) << "sounds of a round belong in sounds/round";
    for (const char* const sound : {"voices/male_voice_ready321go", "sounds/round/sfx_Game_round_starts",
             "voices/male_voice_number_7", "sounds/round/sfx_Game_daub_correct", "voices/male_voice_bingo",
             "sounds/round/sfx_Game_bingo", "sounds/round/sfx_Dashboard_countdown_9", "voices/male_voice_roundOver"})
        EXPECT_TRUE(heard.contains(sound)) << sound;
    EXPECT_FALSE(heard.contains("sounds/round/sfx_Dashboard_countdown_10")) << "the first bingo leaves nine";
}

TEST(HallSounds, AMedalChimesOnlyWhenATokenFillsIt) {
    constexpr int Beach = 1;
    Game game({}, "assets", {.seed = 1, .level = 60, .more = {"--medals"}});
    game.EnterLobby();
    Game::GetFeature<RoomFeature>()->JoinRoom(Beach);
    RoomPlayer player(game, Beach);
    player.Buy(1);
    SoundRecorder recorder(game);
    // Each call waits half a second and empties the recorder, so the next call counts only the
    // chimes that come after it.
    const auto chimes = [&] {
        game.Pass(0.5);
        return std::ranges::count(recorder.Take(), "sfx_progress_full", &SoundRecorder::Effect::name);
    };
    game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game; },
        "the round to begin");
    EXPECT_EQ(chimes(), 0) << "a medal that was already full must not chime";
    const std::string token = Game::GetFeature<SquareMinigameFeature>()->ActiveMinigame()->ProgressTokenId();
    // Takes one token away and puts it back, so the balance ends where it was. The medal is then
    // filled by the first token that lands, which must chime, and is already full for the second,
    // which must not.
    for (const int amount : {-1, 1})
        Game::GetService<InventoryBingoService>()->Deposit(practice::MakeItems({{"minigameTokens/" + token, amount}}));
    for (const int expected : {1, 0}) {
        Game::GetFeature<TokenTargets>()->Find(token)->OnLanded(1);
        EXPECT_EQ(chimes(), expected);
    }
}

// One step of ExpectOwnSounds. What appears in the message of a failure, Happen is run, and Sound
// is the name of the effect without its folder.
struct Moment {
    const char* What;
    std::function<void()> Happen;
    const char* Sound;
};

// Lets the moments happen one after the other. Each must have its own sound, and none of the other moments' sounds.
void ExpectOwnSounds(Game& game, const std::vector<Moment>& moments) {
    SoundRecorder sounds(game);
    for (const Moment& moment : moments) {
        // Late sounds of the moment before end up in the Take that is thrown away, so that they
        // don't count for this one.
        game.Pass(0.5);
        sounds.Take();
        moment.Happen();
        game.Pass(0.5);
        std::set<std::string> heard;
        // Sounds that belong to no moment of the list are ignored. If a daub also played
        // sfx_Ball_pop_up, heard would hold two names and the check would fail. The daub's own
        // sound played twice would still count as one.
        for (const SoundRecorder::Effect& effect : sounds.Take())
            if (std::ranges::find(moments, effect.name, &Moment::Sound) != moments.end()) heard.insert(effect.name);
        EXPECT_EQ(heard, std::set<std::string>{moment.Sound}) << moment.What;
    }
}

TEST(HallSounds, RoundMomentsHaveTheirOwnSounds) {
    Game game;
    game.EnterLobby(1);
    SampleRound round(1, [](RoomIdConfigNew& config) { config.ShowFakeDaub = true; });
    game.WaitFor("Buy 1");
    round.Buy(2);
    round.Begin();
    // Builds the name of a square from card 1 and the number on it: if position 1 holds 7, the
    // square is called "1:7".
    const auto square = [&](int position) { return "1:" + std::to_string(round.NumberAt(1, position)); };
    game.WaitFor(square(1));
    // Position 1 is called before the recording starts, so that pressing it later is a correct
    // daub and its ball isn't mixed up with the next one.
    round.CallBall(round.NumberAt(1, 1));
    // The type is copied, because the action runs after this lambda has returned and its parameter
    // is gone. The round outlives the actions, so a reference is enough.
    const auto effect = [&](BonusEffectType type) { return [&round, type] { round.TriggerEffect(type); }; };
    // The order matters: the power-up must be charged before it is pressed, and the wrong claim
    // uses 2, so that 1 is left for the bingo.
    ExpectOwnSounds(
        game, {
                  {"the next ball", [&] { round.CallNextBall(); }, "sfx_Ball_pop_up"},
                  {"a daub", [&] { game.Press(square(1)); }, "sfx_Game_daub_correct"},
                  {"a number that wasn't called", [&] { game.Press(square(2)); }, "sfx_Game_daub_wrong"},
                  {"a wrong claim", [&] { round.AnswerBingo(2, false); }, "sfx_Game_wrong_bingo"},
                  {"a bingo", [&] { round.AnswerBingo(1); }, "sfx_Game_bingo"},
                  {"a power-up", [&] { ChargePowerUp(PowerUpType::Joker, game.server); }, "sfx_Dashboard_PU_ready"},
                  {"its use", [&] { game.Press("PowerUp"); }, "sfx_activatePowerUpGeneral"},
                  {"double XP", effect(BonusEffectType::doubleXp), "sfx_Game_PU_double_XP"},
                  {"double payout", effect(BonusEffectType::doublePayout), "sfx_Game_PU_double_payout"},
                  {"nitro", effect(BonusEffectType::nitro), "sfx_Game_PU_nitro"},
              });
}

TEST(HallSounds, PrizesAndPurchasesHaveTheirOwnSounds) {
    Game game({}, "assets", {.seed = 1, .level = 60, .more = {"--medals"}});
    game.EnterLobby(1);
    const auto press = [&](const char* button) { return [&game, button] { game.Press(button); }; };
    const auto wait = [&](const char* sight) { return [&game, sight] { game.WaitFor(sight); }; };
    game.Press("Chests");
    game.WaitFor("OpenButton");
    ExpectOwnSounds(game, {
                              {"a chest", press("OpenButton"), "sfx_dp_chestMore"},
                              {"its prizes", wait("TapText"), "sfx_Generic_card_flip"},
                          });
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    game.Press("Coins");
    game.Press("Buy purse_of_coins");
    game.WaitFor("ShopPurchaseConfirmPopup");
    ExpectOwnSounds(game, {{"a purchase", press("Claim"), "sfx_claimGoods"}});
    game.Pass(3);
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);

    // The prepared answer holds one step of two rolls. The first gives a coin and the second a
    // cork, so Cell1 must sound like a find and Cell2 like a cork. It must be set before the game
    // sends its claim.
    pellavo::SquareMinigameRewardClaimResponse finds;
    *finds.mutable_items() = practice::MakeItems({{"coins", 100}});
    auto& board = *finds.add_steps();
    for (const char* const find : {"coins", "minigameTokens/bottle_cork"})
        *board.add_rolls()->mutable_package()->mutable_items() = practice::MakeItems({{find, 1}});
    game.server.AnswerNext("SquareMinigameRewardClaim", finds);
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(1);
    game.Press("PlayMinigame");
    game.WaitFor("Cell1");
    ExpectOwnSounds(game, {
                              {"a find", press("Cell1"), "sfx_minigame_found"},
                              {"a cork", press("Cell2"), "sfx_minigame_knock"},
                              {"the prizes of the game", wait("Claim"), "sfx_congratulations_popups"},
                              {"claiming them", press("Claim"), "sfx_Claim_click"},
                              {"a bingo card", press("Buy 1"), "sfx_Generic_click_purchase"},
                          });
}

// A room with a player who listens to the caller.
class CallerTest : public testing::Test {
protected:
    CallerTest() {
        game.EnterLobby(1);
        // The round is created here and not together with the game, since the lobby has to be
        // entered first. That is why the member is optional.
        round.emplace();
        game.WaitFor("Buy 1");
        // lastCall keeps its value after a voice has ended, so the tests can ask for it later. If
        // two voices play at once, the name that sorts last wins.
        game.afterFrame = [this] {
            for (const std::string& name : PlayingSounds())
                if (name.starts_with("voices/")) lastCall = name;
        };
    }

    Game game;
    std::optional<SampleRound> round;
    std::string lastCall;
};

TEST_F(CallerTest, PlayersWithoutCardsHearOnlyTheWelcome) {
    game.Pass(18);
    EXPECT_EQ(lastCall, "voices/male_voice_ladiesAnd") << "players without cards needn't get ready";
    round->Begin();
    round->CallNextBall();
    game.Pass(0.5);
    EXPECT_EQ(lastCall, "voices/male_voice_ladiesAnd") << "players without cards need no numbers";
}

TEST_F(CallerTest, EndsWithRoundOver) {
    round->Buy(1);
    round->Begin();
    game.WaitFor("1:" + std::to_string(round->NumberAt(1, 1)));
    game.Pass(1);
    round->AnswerBingo(1, false);
    game.Pass(0.5);
    EXPECT_EQ(lastCall, "voices/male_voice_wrongBingo");
    // With the list cut to one ball, the next ball must be followed by the end of the round.
    Game::GetFeature<BallsLineFeature>()->Data()->Balls.resize(1);
    round->CallNextBall();
    game.Pass(3);
    EXPECT_EQ(lastCall, "voices/male_voice_roundOver");
}

// The animation of a bingo delays the caller's "round over". By then, the player may have left the room.
TEST(HallSounds, CallerIsSilentAfterLeavingRoom) {
    Game game;
    game.EnterLobby(1);
    SampleRound round;
    game.WaitFor("Buy 1");
    round.Buy(2);
    round.Begin();
    game.WaitFor("1:" + std::to_string(round.NumberAt(1, 1)));
    round.AnswerBingo(1);
    game.Press("Back");
    game.Pass(0.4);
    // The round ends less than a second after the bingo was confirmed, while its animation still
    // holds back the call.
    round.End();
    game.Press("Leave");
    game.WaitFor("WorldTour");
    // Listening starts when the player is back in the lobby, and three seconds leave time for a
    // delayed call to come through.
    std::set<std::string> heard;
    game.afterFrame = [&] { heard.merge(PlayingSounds()); };
    game.Pass(3);
    EXPECT_FALSE(heard.contains("voices/male_voice_roundOver"));
}

TEST(HallSounds, PopupSoundPlaysInShopAndGarage) {
    Game game;
    game.EnterLobby(1);
    const auto popups = Game::GetService<IPopupService>();
    for (const char* const door : {"Shop", "MyCar"}) {
        std::set<std::string> heard;
        game.afterFrame = [&] { heard.merge(PlayingSounds()); };
        game.Press(door);
        game.Pass(1);
        EXPECT_TRUE(heard.contains("sounds/lobby/sfx_Popup_In")) << door;
        // The hook refers to heard, which is destroyed at the end of this pass of the loop, so it
        // must be removed first.
        game.afterFrame = {};
        popups->CloseAllPopups(PopupCloseCommand::Close);
        game.Pass(1);
    }
}

}  // namespace
}  // namespace Engine
