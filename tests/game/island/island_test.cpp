// The treasure island: its keys, its chests, and its end.
#include "framework/assets/asset_folder_service.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "game/album/collectible_card.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/island/treasure_island_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/player/user_level_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "practice/island.pb.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataShopPurchase.pb.h"
#include "protocol/cmdDataTreasureIslandGet.pb.h"
#include "protocol/cmdDataTreasureIslandUnlockChest.pb.h"
#include "protocol/sharedBonus.pb.h"
#include "protocol/sharedTreasureIsland.pb.h"
#include "stage/core/stage.h"
#include "stage/motion/clip_player.h"
#include "stage/scene/scene.h"
#include "stage/screen/image.h"
#include "stage/screen/theme.h"
#include "stage/widgets/input.h"
#include "tests/game/foreign_server.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

using std::chrono::minutes;

// Pass takes seconds, whereas the fixture's start time is given in std::chrono::minutes.
constexpr double Minute = 60;
// The practice server knows items by name, and the client knows them by ItemType. This is the name
// that belongs to ItemType::TreasureIslandKeys.
constexpr const char* Keys = "treasureIslandKeys";

// Runs the whole game against a practice server, both held by _game. Tests act through buttons or
// features, let game time pass, and then compare the client with the screen or with the server.
// The clock starts at 00:50 plus `since`, and the fixed seed makes the contents of the chests
// repeatable, which the chest counts in the tests rely on.
class IslandTest : public testing::Test {
protected:
    // `since` says how long ago the island appeared.
    explicit IslandTest(minutes since = minutes(0), int level = 7)
        : _game({}, "assets",
              {.start = practice::UtcTime(std::chrono::sys_days{std::chrono::January / 1 / 2024}) + minutes(50) + since,
                  .seed = 1,
                  .level = level}) {
        // Popups that open on entering the lobby would cover the buttons, so each test starts
        // after they are closed.
        _game.EnterLobby();
        CloseAll();
    }

    static std::shared_ptr<TreasureIslandFeature> Island() { return Game::GetFeature<TreasureIslandFeature>(); }

    // Whether this object plays this clip now.
    static bool IsPlaying(const char* object, const char* clip) {
        auto* const found = stage::Get<stage::Scene>().Find(object);
        // An object that isn't in the scene yet counts as not playing, so waits can poll it early.
        // An object that is found must have a ClipPlayer, because that result isn't checked.
        return found && found->Find<stage::ClipPlayer>()->IsPlaying(clip);
    }
    // The first second lets popups open that are about to, and the last one lets them finish
    // closing. Each call therefore costs two seconds of game time, which matters in tests that run
    // close to the island's end.
    void CloseAll() {
        _game.Pass(1);
        Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
        _game.Pass(1);
    }
    void GiveKeys(int count) {
        // Grants the keys on the server alone, and then requests the island so that the client
        // learns about them. The count is added to the keys already there, so callers must not
        // take it for the new total. On return, client and server agree.
        practice::Grant(_game.OnServer(), {{Keys, count}});
        Island()->CallTreasureIslandGet();
        _game.WaitUntil(
            [&] { return Island()->GetTreasureIslandKeysAmount() == practice::Held(_game.OnServer(), Keys); },
            "the keys");
    }
    void EnterRoom(int room) {
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(room);
        // The room counts as entered once its buy button is there. Popups are closed after that,
        // because they may open together with the room.
        _game.WaitFor("Buy 2");
        CloseAll();
    }
    void EnterIslandFrom(const std::string& button) {
        _game.Press(button);
        // The state changes before the wave has uncovered the island, so waiting for the state
        // alone would be too early to press anything. CloseAll then removes the rules, which open
        // by themselves at the first visit.
        _game.WaitUntil([] { return IsIn(StateId::TreasureIsland); }, "the island to open");
        _game.WaitUntil([] { return IsPlaying("IslandWave(Clone)/Sea", "wave-falls"); }, "the wave to roll back");
        CloseAll();
    }
    // Presses a key every minute. Otherwise, the game would think that the player is away, and close the connection.
    void PassWithInput(int minutes) {
        for (; minutes > 0; --minutes) {
            _game.Pass(Minute);
            // Feeds the press and also the release, so that the key isn't still held down when the
            // next minute's press comes.
            for (const bool isDown : {true, false}) stage::Get<stage::Input>().FeedKey(stage::Key::A, isDown);
        }
    }
    // Opens chests until the idol appears, and claims the reward of the level.
    void CompleteLevel(int level, int chests, const std::function<void()>& onFound = {}) {
        // Chests are opened in order from Chest1, so `chests` must be the place at which the idol
        // turns up: 3, 4 and 5 on levels 1 to 3. The player needs that many keys. The label fixes
        // the island at three levels, so a test with another number of levels can't use this
        // method.
        _game.WaitFor("Level " + std::to_string(level) + "/3");
        for (int chest = 1; chest <= chests; ++chest) {
            _game.Pass(1.5);
            // The bonus chest opens after the fourth key used, counted across levels. Three keys
            // go into level 1, so the dialog appears after the first chest of level 2. It has to
            // be closed before the next chest can be pressed.
            if (_game.Shows("BonusOpened")) {
                EXPECT_TRUE(_game.Shows("0/4 keys used")) << "the count must restart when the bonus chest opens";
                _game.Press("GoOn");
            }
            _game.Pass(1);
            _game.Press("Chest" + std::to_string(chest));
        }
        _game.WaitFor("ClaimLevel");
        _game.Pass(1);
        // Runs while the dialog with the found idol is still open, since claiming the reward leads
        // on to the next level.
        if (onFound) onFound();
        _game.Press("ClaimLevel");
    }
    // Changes all answers about opened chests from now on.
    void ChangeChests(std::function<void(pellavo::TreasureIslandUnlockChestResponse&)> change) {
        // The hook receives messages of other types too, so the cast picks out the right ones. It
        // replaces a change that was set before instead of adding to it. Whatever `change`
        // captures by reference must live as long as the server may still answer.
        _game.server.quirks.change = [change = std::move(change)](google::protobuf::Message& message) {
            if (auto* const answer = dynamic_cast<pellavo::TreasureIslandUnlockChestResponse*>(&message))
                change(*answer);
        };
    }
    // Three seconds let rewards that are still pending or flying reach the client's count. Chests
    // aren't in the list, so tests that care about them must count them separately.
    void ExpectItemsMatchServer(const std::string& when) {
        _game.Pass(3);
        const std::pair<ItemType, const char*> all[] = {{ItemType::Coins, "coins"},
            {ItemType::BingoCredits, "bingoCredits"}, {ItemType::Gems, "gems"}, {ItemType::TreasureIslandKeys, Keys},
            {ItemType::TreasureIslandKeyFragments, "treasureIslandKeyFragments"}};
        for (const auto& [type, name] : all)
            EXPECT_EQ(Game::Held(type), practice::Held(_game.OnServer(), name)) << name << ' ' << when;
    }

    Game _game;
};

// Follows a player from room 1 through all three levels and back into the same room. The 12 keys
// are just enough: 3 + 4 + 5 chests are opened, and the server must hold none at the end.
TEST_F(IslandTest, IslandCanBeCompletedBetweenRounds) {
    _game.CheckScreen("island-lobby");
    // Compares the minutes alone, because the seconds depend on how long the lobby took to open.
    EXPECT_EQ(TextAt("Island/Plate").substr(0, 3), "49m");
    EnterRoom(1);
    _game.CheckScreen("island-medal");
    // CompareWithScreen returns a description of the differences, so an empty result means that
    // everything matches. An expected empty text means that nothing is shown at that place.
    EXPECT_EQ(CompareWithScreen({{"KeyMedal/Collecting/Amount", "0/6"}, {"KeyMedal/Open/Words", ""},
                  {"KeyMedal/KeyBadge/Number", ""}, {"KeyMedal/Time/Left", "49m"}}),
        "");
    // The second grant adds to the first, so the badge goes from 1 to 1 + 11 = 12. One key is
    // already enough to replace the progress "0/6" with "Dig".
    for (const int keys : {1, 11}) {
        GiveKeys(keys);
        EXPECT_EQ(CompareWithScreen({{"KeyMedal/Collecting/Amount", ""}, {"KeyMedal/Open/Words", "Dig"},
                      {"KeyMedal/KeyBadge/Number", keys == 1 ? "1" : "12"}}),
            "");
    }
    // The recorder must exist before the trip starts, or it would miss the sound of the wave.
    SoundRecorder sounds(_game);
    EnterIslandFrom("ToIsland");
    EXPECT_TRUE(sounds.Heard("sfx_island_wave"));
    // Turns the color of each dot into a word: green for a finished level, gold for the current
    // one, and any other color for a level still to come.
    const auto readDots = [] {
        std::string dots;
        for (const char* const dot : {"Dot1", "Dot2", "Dot3"}) {
            const stage::Color color = stage::Get<stage::Scene>().Find(dot)->Find<stage::Image>()->GetColor();
            const stage::Theme& theme = stage::Theme::Current();
            dots += color == theme.ColorOf("green") ? "done " : color == theme.ColorOf("gold") ? "here " : "coming ";
        }
        return dots;
    };
    EXPECT_EQ(readDots(), "here coming coming ");
    Game::GetService<ClientFSM>()->OnBackButtonPressed();
    _game.Pass(1);
    EXPECT_TRUE(IsIn(StateId::TreasureIsland)) << "the back key must not leave the island";
    _game.WaitFor("Level 1/3");
    _game.Pass(1);
    _game.CheckScreen("island-1");
    EXPECT_EQ(CompareWithScreen({{"AlbumTarget/Picture", ""}, {"Prizes/LevelReward", "3 credits"},
                  {"Prizes/silver", "chests/epic-closed"}, {"Prizes/golden", ""}, {"Bonus/BonusReward", "3 credits"},
                  {"ClosedBonus/Words", "Then you win"}, {"Keys/KeyCount", "12"},
                  {"Object/HostWords", "Pick a chest. It costs a key."}}),
        "");
    _game.Press("Rules");
    _game.WaitFor("Some hold treasure");
    CloseAll();
    // The album shows no picture yet, but flying cards must already find their target here.
    EXPECT_TRUE(Game::GetFeature<CurrencyAnimationEffectFeature>()->TryGetCurrencyTarget(ItemType::GlobalCollectible));
    CompleteLevel(1, 3, [&] {
        EXPECT_TRUE(sounds.Heard("sfx_island_idol"));
        _game.CheckScreen("island-found");
        EXPECT_EQ(CompareWithScreen({{"Dialog/FoundReward", "3 credits"}, {"Body/Idol", "island/idol"}}), "");
    });
    _game.Pass(2);
    _game.CheckScreen("island-2");
    EXPECT_EQ(readDots(), "done here coming ");
    // Level 1 took three keys, which leaves 12 - 3 = 9 and fills the bar to 3/4 = 0.75.
    EXPECT_EQ(CompareWithScreen({{"Prizes/LevelReward", "5 credits"}, {"BonusProgress/Words", "3/4 keys used"},
                  {"BonusProgress/Fill", "bar-gold filled to 0.75"}, {"Keys/KeyCount", "9"},
                  {"Body/Closed", "island/chest|island/chest|island/chest|island/chest"}}),
        "");
    // The first of these four chests takes the fourth key and thus opens the bonus chest.
    // Afterwards 9 - 4 = 5 keys remain, exactly what level 3 needs.
    CompleteLevel(2, 4);
    _game.Pass(2);
    _game.CheckScreen("island-3");
    EXPECT_EQ(CompareWithScreen({{"Prizes/LevelReward", "1 gems"}, {"BlueBonus/Chest", "chests/rare-closed"},
                  {"BlueBonus/Words", "Inside now"}, {"ClosedBonus/Words", ""}, {"Keys/KeyCount", "5"}}),
        "");
    CompleteLevel(3, 5);
    std::string finds;
    // The prefix has 11 characters, so "sfx_island_find" becomes "find ". The sounds are then
    // searched for one by one, because their order and number don't matter.
    for (const auto& [name, time] : sounds.Take())
        if (name.starts_with("sfx_island_")) finds += name.substr(11) + ' ';
    for (const char* const find : {"find ", "sand ", "idol "}) EXPECT_NE(finds.find(find), finds.npos) << find;
    _game.WaitFor("VizuzIdarivMegaRewardPopup");
    EXPECT_EQ(CompareWithScreen({{"IslandChest/Body/Closed", "chests/epic-closed"},
                  {"Object/HostWords", "You need a key. Your cards hide them."}}),
        "");
    _game.CheckScreen("island-whole");
    // The cards are visible just for a while as the chest is played through, so the wait below
    // watches for them at every poll and remembers that they were there.
    bool areCardsSeen = false;
    _game.WaitUntil(
        [&] {
            const auto* const card =
                stage::Get<stage::Scene>().Root().FindInChildren<GlobalCollectionCollectibleView>();
            const bool isSeen = card && card->GetObject().IsActiveInHierarchy();
            // The exchange lets the screen be checked at the first sight of the cards and not
            // again at later polls.
            if (isSeen && !std::exchange(areCardsSeen, true)) _game.CheckScreen("island-last-chest");
            // The button is pressed whenever it can be, because the chest may need several
            // presses. The comma operator makes the last operand, whether the room is open, the
            // result of the poll.
            return _game.TryPress("Rewards"), _game.Pass(0.5), IsIn(StateId::Room);
        },
        "the room to open again");
    EXPECT_TRUE(areCardsSeen) << "the last chest must show its album cards";
    EXPECT_TRUE(sounds.Heard("sfx_dp_chestMore"));
    // The island must return the player to the room that the trip started from.
    EXPECT_EQ(Game::GetFeature<RoomFeature>()->Data()->RoomId, 1);
    ExpectItemsMatchServer("after the island");
    EXPECT_EQ(practice::Held(_game.OnServer(), Keys), 0);
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(IslandTest, RatingAndEmailPopupsOpenOnIsland) {
    EnterIslandFrom("Island");
    for (const auto& [type, question] :
        {std::pair("rateUsPopup", "Do you like it here?"), std::pair("confirmEmail", "Your email address")}) {
        MailMessage letter;
        letter.featureType = type;
        // Raises the event directly, as if the letter had just arrived, so the test doesn't depend
        // on when the server sends such letters.
        Game::GetFeature<InboxFeature>()->OnFeatureFlagReceived.Raise(letter);
        _game.WaitFor(question);
        // The first popup must be gone before the next letter comes, or it could hide the second
        // question.
        _game.PressKey(stage::Key::Escape);
    }
}

TEST_F(IslandTest, KeyFragmentsAreCollectedFromCards) {
    // This assignment replaces all quirks, so it has to come before `change` is set, or the change
    // would be lost.
    _game.server.quirks = ForeignServer();
    // After the first round, each key needs more parts.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        if (auto* const summary = dynamic_cast<pellavo::GameSummaryResponse*>(&message))
            for (int& parts : *summary->mutable_treasureislandprogress()
                                   ->mutable_nextkeyprogress()
                                   ->mutable_keyfragmentcounttonextkeys())
                parts = 8;
    };
    // The first part that the player finds completes a key.
    constexpr int Before = 5;
    practice::Grant(_game.OnServer(), {{"treasureIslandKeyFragments", Before}});
    // The grant changed the server alone. The client must hear of it before the room opens, so
    // that the medal starts at 5/6.
    Island()->CallTreasureIslandGet();
    EnterRoom(1);
    EXPECT_EQ(CompareWithScreen({{"KeyMedal/Collecting/Amount", "5/6"}, {"KeyMedal/KeyBadge/Number", ""}}), "");
    RoomPlayer player(_game, 3);
    int parts = 0;
    // Adds up the parts as the bonuses are triggered, which gives a total that doesn't come from
    // the inventory under test. The subscription is kept in a variable for the whole test, so
    // parts found in every round are counted.
    const auto flying =
        Game::GetFeature<DaubFeature>()->OnBonusTriggered.Subscribe([&](int, int, const DaubFeature::Bonuses& bonuses) {
            for (const pellavo::SharedBonus& bonus : bonuses)
                if (bonus.effect() == "treasureIslandKeyFragments") parts += bonus.amount();
        });
    for (int round = 0; round < 3; ++round) {
        player.Buy(4);
        std::optional<SoundRecorder> sounds(_game);
        // Plays on until the first part is found. `parts` isn't reset between rounds, so later
        // rounds skip this loop and check just the new limit of 8.
        while (parts == 0) {
            _game.Pass(0.3);
            player.PlayOn();
        }
        EXPECT_TRUE(TextAt("KeyMedal/Collecting").ends_with(round == 0 ? "/6" : "/8"));
        if (round == 0) {
            const auto& medal = *stage::Get<stage::Scene>().Find("KeyMedal")->Descendant("Medal");
            bool hasHopped = false;
            // Six parts make the key, and the rest stays on the medal. If the first bonus brings 2
            // parts, 5 + 2 - 6 = 1, so the medal must read "1/6" and the badge "1".
            _game.WaitUntil(
                [&] {
                    // The hop is short and may be over before the numbers are right, so it's
                    // enough to see it at one of the polls.
                    hasHopped |= medal.Find<stage::ClipPlayer>()->IsPlaying();
                    return TextAt("KeyMedal/Collecting") == std::to_string(Before + parts - 6) + "/6" &&
                           TextAt("KeyMedal/KeyBadge") == "1";
                },
                "the medal to count the parts and the key");
            EXPECT_TRUE(hasHopped);
            EXPECT_TRUE(sounds->Heard("sfx_island_key"));
        }
        // Ends the recording before the rest of the round is played, as it was needed for the
        // first key alone.
        sounds.reset();
        player.PlayRound();
        player.ClaimRewards();
        ExpectItemsMatchServer("after round " + std::to_string(round));
    }
    EXPECT_GT(parts, 0);
    // No part may be lost or counted twice. A key stands for 6 parts, so one key and one loose
    // part are 7, which matches the 5 parts from the start and 2 found ones.
    EXPECT_EQ(
        Island()->GetTreasureIslandKeysAmount() * 6 + Island()->GetTreasureIslandKeyFragmentsAmount(), Before + parts);
    EXPECT_EQ(player.Faults(), "");
}

// The player has left a round early. Its summary arrives through the inbox while the images of the island are still
// loading.
TEST_F(IslandTest, IslandAppearsIfSummaryArrivesWhileLoading) {
    // A new answer replaces the data object, so a different pointer shows that the answer has
    // arrived, even if its contents are the same.
    const auto before = Island()->TryGetTreasureIslandData();
    bool isInSight = false;
    const auto enabled = Island()->OnTreasureIslandEnabled.Subscribe([&] { isInSight = true; });
    Island()->CallTreasureIslandGet();
    // Steps of a millisecond stop the loop right after the answer, before the images are there. A
    // longer step could skip that moment. The limit of 1000 steps, one second in all, keeps a lost
    // answer from hanging the test.
    for (int i = 0; i < 1000 && Island()->TryGetTreasureIslandData() == before; ++i) _game.Pass(0.001);
    ASSERT_FALSE(isInSight) << "the island must still be loading at this point";
    pellavo::GameSummaryResponse summary;
    // The summary must contain progress toward the next key, because this is the part that
    // concerns the island.
    summary.mutable_treasureislandprogress()->mutable_nextkeyprogress()->add_keyfragmentcounttonextkeys(6);
    Game::GetFeature<InboxFeature>()->OnGameSummaryReceive.Raise(summary, 1);
    _game.Pass(1);
    EXPECT_TRUE(isInSight);
}

TEST_F(IslandTest, IslandLeadsBackToTheSaga) {
    const auto sagas = Game::GetFeature<SagaFeature>();
    sagas->ShowSaga("fairytalesaga^2");
    _game.WaitUntil([] { return IsIn(StateId::Saga); }, "the saga to open");
    CloseAll();
    // Starts the trip from within the saga. Leaving must lead back to the state that the trip
    // started from, and not simply to the lobby.
    Island()->StartTreasureIslandLobbyTransitionIn();
    _game.WaitUntil([] { return IsIn(StateId::TreasureIsland); }, "the island to open");
    CloseAll();
    _game.Press("Leave");
    _game.WaitUntil([] { return !IsIn(StateId::TreasureIsland); }, "the island to close");
    EXPECT_TRUE(IsIn(StateId::Saga));
    // The state changes back at once, but the contents of the saga must be on screen again, too.
    _game.WaitFor("High water");
}

TEST_F(IslandTest, MailedRideStartsAfterLeavingIsland) {
    EnterIslandFrom("Island");
    Game::GetFeature<InboxFeature>()->OnGameSummaryReceive.Raise({}, 1);
    // The player is still on the island two seconds later, as the Leave button can be pressed. The
    // summary must wait for that instead of pulling the player away.
    _game.Pass(2);
    _game.Press("Leave");
    _game.WaitUntil([] { return IsIn(StateId::EndGame); }, "the ride home to begin");
}

// Plays two islands in the same way and lets them end differently: the first during a visit, with
// the free bonus claimed, and the second while the game is closed, with the better bonus bought.
TEST_F(IslandTest, EndedIslandPaysBonusChestAndSpareKeys) {
    const auto play = [&] {
        // Of the six keys, three go into level 1 and the fourth into the first chest of level 2,
        // which opens the bonus chest. The two left over are the spare keys that `settle` expects
        // to be paid out.
        GiveKeys(6);
        EnterIslandFrom("Island");
        CompleteLevel(1, 3);
        _game.Pass(2);
        _game.Press("Chest1");
        _game.WaitFor("BonusOpened");
        EXPECT_EQ(CompareWithScreen({{"BlueBonus/Words", "Inside now"}, {"Chest1/Body/Idol", ""},
                      {"Chest1/Body/Open", "island/chest-open"}, {"Dialog/Object", "chests/rare-closed"}}),
            "");
        _game.CheckScreen("island-bonus");
        _game.Press("GoOn");
    };
    const auto settle = [&](const std::string& when, bool isBoosted) {
        // Must be read before anything is claimed, because the final check measures the gain. The
        // free way brings 3 + 2 = 5 credits, and the boosted way 5 * 3 + 2 = 17.
        const std::int64_t credits = practice::Held(_game.OnServer(), "bingoCredits");
        _game.WaitFor("IslandHasGone");
        _game.Pass(1);
        _game.CheckScreen("island-gone");
        EXPECT_EQ(CompareWithScreen({{"Object/BlueChest", "chests/rare-closed"}, {"FreeReward", "3 credits"},
                      {"PaidReward", "15 credits"}, {"Row/Price", "$0.99"}}),
            "");
        if (isBoosted) {
            _game.Press("Boost");
            _game.Press("Pay");
            _game.WaitFor("ShopPurchaseConfirmPopup");
            _game.Pass(1);
            _game.CheckScreen("island-boosted");
            EXPECT_EQ(CompareWithScreen({{"Paper/Goods", "15 credits, times-five"}}), "");
            _game.Press("Claim");
        } else {
            // The player doesn't want to pay with vouchers.
            _game.Press("Boost");
            _game.WaitFor("VoucherPopup");
            _game.Press("Close");
            // The claim stays unanswered for three seconds. Boost is pressed one second after it
            // and checked another second later, so both happen while the claim is still on its
            // way.
            _game.server.DelayNext("TreasureIslandClaimBonusChest", 3);
            _game.Press("ClaimFree");
            _game.Pass(1);
            _game.TryPress("Boost");
            _game.Pass(1);
            EXPECT_FALSE(_game.Shows("Pay")) << "a claimed chest must not be offered for sale again";
        }
        _game.WaitFor("Spare");
        EXPECT_EQ(CompareWithScreen({{"Spare/SpareKeys", "2"}}), "");
        _game.CheckScreen("island-spare-keys");
        // The keys are turned into credits step by step, so the final numbers have to be waited
        // for.
        _game.WaitUntil(
            [] {
                return CompareWithScreen({{"Spare/SpareReward", "2 credits"}, {"Spare/SpareKeys", "0"}}).empty();
            },
            "the two keys to become two credits");
        // The data of the island must outlast the popups that pay from it. That's why the checks
        // for its end come after this wait.
        _game.WaitUntil([&] { return !Game::GetService<IPopupService>()->IsActiveAnyPopup(); }, "all popups to close");
        EXPECT_EQ(practice::Held(_game.OnServer(), "bingoCredits"), credits + (isBoosted ? 5 * 3 : 3) + 2) << when;
        ExpectItemsMatchServer(when);
        EXPECT_EQ(Island()->TryGetTreasureIslandData(), nullptr);
        EXPECT_EQ(CompareWithScreen({{"RightColumn/Island", ""}}), "") << "the lobby must not lead to a sunken island";
    };
    play();
    // About 49 minutes were left at the start of the test, so the island ends during this time,
    // with the player still on it.
    PassWithInput(50);
    _game.WaitFor("TideIsIn");
    _game.CheckScreen("island-tide");
    _game.Press("SailBack");
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to open");
    settle("after a visit to the island", false);

    // Play on the next island, too. This one ends while the player is offline.
    PassWithInput(101);
    _game.WaitUntil([&] { return Island()->TryGetTreasureIslandData() != nullptr; }, "the next island to appear");
    CloseAll();
    play();
    _game.Press("Leave");
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to open");
    // The player doesn't touch the screen for an hour, so the game closes the connection. The island ends in the
    // meantime.
    _game.Pass(60 * Minute);
    // Starts the client again while the server keeps its state. The bonus chest and the spare keys
    // must now be offered from what the server reports, since the client saw nothing of the end.
    _game.StartAgain();
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to open");
    settle("after the game was closed", true);
}

// The island's time is up, but the server hasn't said that the event has ended.
TEST_F(IslandTest, IslandEndsAfterBonusChestOrServerMessage) {
    // With a key, the tile calls the player to dig, and a stamp marks the rooms. Both are checked
    // here because they must be gone later.
    GiveKeys(1);
    EXPECT_EQ(TextAt("Island/Call"), "Dig");
    EXPECT_TRUE(_game.Shows("Stamp"));
    // Taken once, so the end stays in the past however often the client asks. The count is in
    // milliseconds: the 300'000 added below are five minutes.
    const std::int64_t now = _game.server.UtcNow().time_since_epoch().count();
    // The hook captures both flags by reference. Changing them later changes the next answers
    // without a new hook.
    bool isOpen = false, isEnded = false;
    _game.server.quirks.change = [&](google::protobuf::Message& message) {
        auto* const answer = dynamic_cast<pellavo::TreasureIslandGetResponse*>(&message);
        // An answer without an island is left alone, because mutable_treasureisland would create
        // one.
        if (!answer || !answer->has_treasureisland()) return;
        answer->mutable_treasureisland()->set_endsat(now);
        answer->mutable_treasureisland()->set_isended(isEnded);
        answer->mutable_treasureisland()->mutable_bonuschest()->set_isunlocked(isOpen);
        auto& tier = *answer->mutable_treasureisland()->mutable_bonuschest()->mutable_currenttier();
        tier.set_tier(2);
        *tier.mutable_paidreward()->mutable_items() = practice::MakeItems({{"gems", 9}});
        answer->mutable_treasureisland()->mutable_bonuschest()->set_expiresat(now + 300'000);
    };
    int ends = 0;
    const auto ended = Island()->OnTreasureIslandEnded.Subscribe([&] { ++ends; });
    Island()->CallTreasureIslandGet();
    _game.Pass(90);
    // The key is still there, but with the time up the tile must no longer invite the player to
    // dig.
    EXPECT_EQ(TextAt("Island/Call"), "");
    _game.Press("Island");
    _game.Pass(5);
    EXPECT_TRUE(IsIn(StateId::Lobby)) << "players can't go to the island any more";
    // Running out of time isn't the end. The event comes after the bonus is settled or the server
    // says that the island has ended.
    EXPECT_EQ(ends, 0);
    isOpen = true;
    _game.Pass(70);
    EXPECT_FALSE(_game.Shows("IslandHasGone"));
    // The player has already paid for a better bonus.
    Game::GetService<InventoryBingoService>()->Deposit(
        practice::MakeItems({{"treasureIslandBonusChestPaidRewardEntitlements", 1}}));
    // So far 90 + 5 + 70 = 165 seconds have passed, and the popup wasn't there. Another 150 make
    // 315, which is past the 300 seconds after which the chest expires.
    _game.Pass(150);
    _game.WaitFor("IslandHasGone");
    // The better bonus is already paid for, so neither the free one nor the purchase may be
    // offered. What remains is a button to claim the 9 gems.
    EXPECT_EQ(
        CompareWithScreen({{"Object/FivePurple", "island/epic-times-five"}, {"Object/FiveBlue", ""}, {"Paid/Boost", ""},
            {"Object/PaidReward", "9 gems"}, {"Paid/ClaimPaid", "button"}, {"Offers/Free", ""}}),
        "");
    EXPECT_GT(_game.server.UtcNow().time_since_epoch().count(), now + 300'000);
    CloseAll();

    // Now there is no bonus chest to claim, and the server's word alone must end the island.
    isOpen = false;
    isEnded = true;
    Island()->CallTreasureIslandGet();
    _game.WaitUntil([&] { return ends > 0; }, "the island to end");
    EXPECT_FALSE(_game.Shows("Stamp")) << "rooms no longer lead to the island";
}

TEST_F(IslandTest, BonusChestIsOfferedOnceEvenIfPopupClosesBeforeAnswer) {
    // Every answer reports an ended island with an open bonus chest, even after the claim. A
    // client that trusted a repeated answer would offer the same chest again.
    _game.server.quirks.change = [&](google::protobuf::Message& message) {
        auto* const answer = dynamic_cast<pellavo::TreasureIslandGetResponse*>(&message);
        if (!answer || !answer->has_treasureisland()) return;
        answer->mutable_treasureisland()->set_isended(true);
        answer->mutable_treasureisland()->mutable_bonuschest()->set_isunlocked(true);
    };
    Island()->CallTreasureIslandGet();
    _game.WaitFor("IslandHasGone");
    _game.server.DelayNext("TreasureIslandClaimBonusChest", 3);
    _game.Press("ClaimFree");
    // The claim needs three seconds, so the popup closes while it is on its way. The five seconds
    // below outlast the delay, and by then the island must be gone.
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    _game.Pass(5);
    EXPECT_EQ(Island()->TryGetTreasureIslandData(), nullptr);
}

TEST_F(IslandTest, ChestOpensOnlyIfServerConfirms) {
    GiveKeys(2);
    EnterIslandFrom("Island");
    // Contains the island and even coins, but leaves the flag for an unlocked chest unset. The
    // client must take that as a refusal and keep both keys, whatever else the answer contains.
    pellavo::TreasureIslandUnlockChestResponse answer;
    *answer.mutable_treasureisland() = *Island()->TryGetTreasureIslandData();
    *answer.mutable_receivedunlockchestitems() = practice::MakeItems({{"coins", 200}});
    // Replaces one answer. When the same chest is pressed again, the practice server answers as
    // usual and the key is spent.
    _game.server.AnswerNext("TreasureIslandUnlockChest", answer);
    _game.Press("Chest1");
    _game.Press("Ok");
    _game.Pass(2);
    EXPECT_EQ(Island()->GetTreasureIslandKeysAmount(), 2);
    EXPECT_EQ(TextAt("KeyCount"), "2");
    _game.Press("Chest1");
    _game.WaitUntil([&] { return Island()->GetTreasureIslandKeysAmount() == 1; }, "the chest to be opened");
    _game.Pass(2);
    // One of four keys is used, so the bar is at 1/4 = 0.25. The bar check below builds on this
    // value.
    EXPECT_EQ(
        CompareWithScreen({{"Keys/KeyCount", "1"}, {"Chest1/Body/Open", "island/chest-open"},
            {"Object/HostWords", "Pick a chest. It costs a key."}, {"Body/Content", "5 credits"}, {"Body/Idol", ""},
            {"BonusProgress/Words", "1/4 keys used"}, {"BonusProgress/Fill", "bar-gold filled to 0.25"}}),
        "");
    _game.Press("Chest2");
    _game.WaitUntil([] { return IsPlaying("Level1/Chest2/Body", "chest-trembles"); }, "the chest to tremble");
    const auto& bar = *stage::Get<stage::Scene>().Find("BonusProgress")->Descendant("Fill")->Find<stage::Image>();
    // Runs at every poll, so a bar that started again from zero would be noticed on its way. The
    // target is 2/4 = 0.5, which a float holds exactly, so comparing with == is fine.
    const auto isFilled = [&] {
        EXPECT_GE(bar.FillAmount(), 0.25f) << "the bar must go on from where it was";
        return bar.FillAmount() == 0.5f;
    };
    _game.WaitUntil(isFilled, "the bar to count the second key");
    EXPECT_EQ(CompareWithScreen({{"Plate/Sand", "Sand"}}), "") << "the second chest is empty";
}

// When the last chest completes the island, some servers report neither the open chest nor the end of the level.
TEST_F(IslandTest, LastChestOpensWhenServerReportsCompletion) {
    // Joins the badge and the call with a space, so a tile that shows neither reads " ".
    const auto readTile = [] { return TextAt("Island/Badge") + " " + TextAt("Island/Call"); };
    EXPECT_EQ(readTile(), " ") << "without a key, players can't dig";
    GiveKeys(1);
    _game.Pass(1);
    EXPECT_EQ(readTile(), "1 Dig");
    EnterIslandFrom("Island");
    // Grant books the silver chest on the server and also returns it as items for the answer. This
    // way, both sides know of the same reward.
    ChangeChests([&](auto& answer) {
        answer.clear_ischestunlocked();
        answer.set_istreasureislandcompleted(true);
        *answer.mutable_receivedtreasureislandcompleteditems() =
            practice::Grant(_game.OnServer(), {{"chests/silver", 1}});
    });
    _game.Press("Chest1");
    _game.WaitFor("VizuzIdarivMegaRewardPopup");
    // Gives the chest time to open and show its contents before Escape closes it.
    _game.Pass(4);
    _game.PressKey(stage::Key::Escape);
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to open");
    ExpectItemsMatchServer("after the last chest");
}

// Here the bonus chest has no next tier, so there is no bar to fill. The other chests contain keys, and the last level
// uses the same places as the first one.
TEST_F(IslandTest, OtherServersMayHaveOtherChests) {
    GiveKeys(1);
    EnterIslandFrom("Island");
    // Decides whether the next answer opens the bonus chest. It is true for the second chest
    // alone, or the dialog would come back after the third one.
    bool isOpen = false;
    ChangeChests([&](auto& answer) {
        auto& island = *answer.mutable_treasureisland();
        auto& chest = *island.mutable_bonuschest();
        chest.clear_nexttier();
        chest.mutable_currenttier()->set_tier(1);
        chest.set_isunlocked(isOpen);
        // The player has already paid for a better bonus.
        chest.set_ispaidrewardentitled(true);
        *chest.mutable_currenttier()->mutable_paidreward()->mutable_items() = practice::MakeItems({{"gems", 9}});
        island.set_levelcount(4);
        island.mutable_currentlevel()->set_chestcount(3);
        // A finished level leads straight to the fourth and last one, with two chests. The early
        // return keeps the extra key and coins out of this answer.
        if (answer.islevelcompleted()) {
            island.mutable_currentlevel()->set_level(4);
            return island.mutable_currentlevel()->set_chestcount(2);
        }
        // Each chest on the first level returns the key that it cost: 1 - 1 + 1 = 1. One key is
        // therefore enough for all three.
        answer.mutable_receivedunlockchestitems()->MergeFrom(
            practice::Grant(_game.OnServer(), {{Keys, 1}, {"coins", 100}}));
        // Must come after the grant. Otherwise, the answer would report the count without the new
        // key, and the player couldn't open the next chest.
        island.set_keycount(static_cast<int>(practice::Held(_game.OnServer(), Keys)));
    });
    _game.Press("Chest1");
    _game.Pass(2);
    EXPECT_EQ(CompareWithScreen({{"Keys/KeyCount", "1"}}), "") << "the player can use the key immediately";
    isOpen = true;
    _game.Press("Chest2");
    _game.WaitFor("BonusOpened");
    _game.Press("GoOn");
    _game.Pass(1);
    // The bonus is already paid for, so the panel must show the paid reward and not the free one.
    EXPECT_EQ(CompareWithScreen({{"Bonus/BonusReward", "9 gems"}}), "");
    isOpen = false;
    _game.Press("Chest3");
    _game.Press("ClaimLevel");
    _game.WaitFor("Level 4/4");
    _game.Pass(1);
    // Both places were used on the first level, so opened chests or their contents could be left
    // over from there.
    EXPECT_EQ(CompareWithScreen({{"Body/Closed", "island/chest|island/chest"}, {"Body/Content", ""}}), "");
    ExpectItemsMatchServer("after the level");
}

TEST_F(IslandTest, IslandCanBeLeftExceptWhileChestOpens) {
    GiveKeys(3);
    EnterIslandFrom("Island");
    _game.Press("Chest1");
    // The count drops when the answer arrives, but the chest is still opening on screen. This is
    // the moment in which leaving must be refused.
    _game.WaitUntil([] { return Game::GetFeature<TreasureIslandFeature>()->GetTreasureIslandKeysAmount() == 2; },
        "the chest to be opened");
    _game.TryPress("Leave");
    _game.Pass(4);
    ASSERT_TRUE(IsIn(StateId::TreasureIsland)) << "the island can't be left while a chest opens";
    // A refused chest costs nothing. After "Ok", two keys are left, and the same chest can be
    // tried again.
    _game.server.RefuseNext("TreasureIslandUnlockChest", 1);
    _game.Press("Chest2");
    _game.Press("Ok");
    // The answer takes three seconds, so the player is already in the lobby when it comes. The key
    // must still be counted: 3 - 1 - 1 = 1.
    _game.server.DelayNext("TreasureIslandUnlockChest", 3);
    _game.Press("Chest2");
    _game.Press("Leave");
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to open");
    _game.Pass(4);
    ExpectItemsMatchServer("after the visit");
    EXPECT_EQ(TextAt("Island/Badge"), "1") << "two of three keys are used up";
    // Doesn't use EnterIslandFrom, because that closes all popups and would hide rules that open
    // again by mistake.
    _game.Press("Island");
    _game.WaitUntil([] { return IsIn(StateId::TreasureIsland); }, "the island to open again");
    _game.Pass(2);
    EXPECT_FALSE(_game.Shows("Some hold treasure")) << "the rules open only at the first visit";
    EXPECT_EQ(TextAt("TimeLeft/Time").substr(0, 3), "49m");
    _game.Press("Chest1");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("DefaultSystemAlert")) << "an open chest needs no key";
    // Chest 2 was opened while the player was leaving, and it still has to be shown open and
    // empty. Just one of the three chests is closed.
    EXPECT_EQ(CompareWithScreen({{"Keys/KeyCount", "1"}, {"Chest1/Body/Open", "island/chest-open"},
                  {"Body/Content", "5 credits"}, {"Chest2/Body/Open", "island/chest-open"}, {"Plate/Sand", "Sand"},
                  {"Body/Closed", "island/chest"}}),
        "")
        << "chests stay open";
}

// The player presses the back key either before the last chest opens, or while it shows its contents.
TEST_F(IslandTest, BackKeyClosesTheLastChest) {
    // The client's count of chests minus the silver ones on the server. It stays the same if each
    // silver chest is booked once on both sides. If the client booked one twice, it would grow by
    // one.
    const auto otherChests = [&] {
        return Game::Held(ItemType::Chest) - practice::Held(_game.OnServer(), "chests/silver");
    };
    const std::int64_t others = otherChests();
    for (const double seconds : {0.5, 4.0}) {
        SCOPED_TRACE(seconds);
        // Puts the island on its last level directly, so that each pass needs five keys instead of
        // twelve. GiveKeys has to follow, because it makes the client fetch the changed island.
        _game.OnServer().Change<practice::Island>().set_level(3);
        GiveKeys(5);
        EnterIslandFrom("Island");
        CompleteLevel(3, 5);
        _game.WaitFor("VizuzIdarivMegaRewardPopup");
        _game.Pass(seconds);
        _game.PressKey(stage::Key::Escape);
        _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to open");
        CloseAll();
        ExpectItemsMatchServer("after the last chest");
        EXPECT_EQ(otherChests(), others) << "the last chest must be paid exactly once";
    }
}

// When the player enters a room, the server says whether that room's cards have parts of keys.
TEST_F(IslandTest, IslandMedalAppearsInParticipatingRooms) {
    for (const bool isEnabled : {true, false}) {
        // Captures by value, since the hook stays in place after the loop variable is gone.
        _game.server.quirks.change = [=](google::protobuf::Message& message) {
            if (auto* const joined = dynamic_cast<pellavo::JoinRoomResponse*>(&message))
                joined->set_istreasureislandenabled(isEnabled);
        };
        EnterRoom(1);
        EXPECT_EQ(_game.Shows("ToIsland"), isEnabled);
        if (!isEnabled) {
            // The first answer contains no island, and the second one a new island.
            _game.server.AnswerNext("TreasureIslandGet", pellavo::TreasureIslandGetResponse());
            for (int answer = 0; answer < 2; ++answer) {
                Island()->CallTreasureIslandGet();
                _game.Pass(1);
            }
            EXPECT_TRUE(_game.Shows("ToIsland")) << "a new island appears in open rooms, too";
        }
        Game::GetFeature<RoomFeature>()->LeaveRoom();
        _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to open");
    }
    // In the lobby, a stamp marks the postcards of these rooms.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        if (auto* const answer = dynamic_cast<pellavo::TreasureIslandGetResponse*>(&message)) {
            answer->mutable_treasureisland()->clear_activeinroomids();
            for (const int room : {1, 2}) answer->mutable_treasureisland()->add_activeinroomids(room);
        }
    };
    Island()->CallTreasureIslandGet();
    _game.Pass(1);
    // Pressing the arrow moves on by one postcard. Rooms 1 and 2 were named as active, so the
    // first two cards have a stamp and the third has none.
    for (const char* const stamp : {"island/stamp", "island/stamp", ""}) {
        EXPECT_EQ(CompareWithScreen({{"Header/Stamp", stamp}}), "");
        _game.Press("RightArrow");
        _game.Pass(1);
    }
}

// Starts one level below the one that unlocks the island, so tests can reach it at a moment of
// their choice.
class NewLevelTest : public IslandTest {
protected:
    NewLevelTest() : IslandTest(minutes(0), 6) {}

    // Hands a ride summary directly to the feature that keeps the level. The practice server isn't
    // told, so this changes the client alone.
    static void ReachLevelSeven() {
        pellavo::GameSummaryResponse summary;
        summary.mutable_finaluserstate()->mutable_level()->set_current(7);
        Game::GetFeature<UserLevelFeature>()->OnRideFinished(summary);
    }
};

TEST_F(NewLevelTest, LevelUpInRoomAddsIslandMedal) {
    EXPECT_EQ(CompareWithScreen({{"Lock/Object/Level", "Level 7"}}), "");
    EnterRoom(1);
    EXPECT_FALSE(_game.Shows("ToIsland"));
    // The medal must appear in the room that is already open, without entering it again.
    ReachLevelSeven();
    EXPECT_TRUE(_game.Shows("ToIsland"));
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to open");
    EXPECT_EQ(CompareWithScreen({{"Lock/Object/Level", ""}}), "");
}

TEST_F(NewLevelTest, MedalAddedDuringRoundShowsProgress) {
    practice::Grant(_game.OnServer(), {{"treasureIslandKeyFragments", 4}});
    // The client fetches the four parts while the island is still locked, so they are already
    // known when the medal is added.
    Island()->CallTreasureIslandGet();
    EnterRoom(1);
    RoomPlayer(_game, 1).Buy(1);
    // The level has to rise while the round is running, because a medal that is added then must
    // start from the current progress and not from zero.
    _game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game; },
        "the round to begin");
    ReachLevelSeven();
    EXPECT_TRUE(_game.Shows("4/6"));

    // Let the server report first that there is no island, and then that there is one again.
    _game.server.AnswerNext("TreasureIslandGet", pellavo::TreasureIslandGetResponse());
    // The empty answer takes the island away, and the next request brings it back with one more
    // part. The medal must then show 4 + 1 = 5 instead of the old count.
    Island()->CallTreasureIslandGet();
    _game.Pass(1);
    practice::Grant(_game.OnServer(), {{"treasureIslandKeyFragments", 1}});
    Island()->CallTreasureIslandGet();
    _game.Pass(1);
    EXPECT_TRUE(_game.Shows("5/6"));
}

// The island appeared 49 minutes before the start, so about one minute is left. Time spent in
// popups and rooms counts against it.
class LastMinuteTest : public IslandTest {
protected:
    LastMinuteTest() : IslandTest(minutes(49)) {}
};

TEST_F(LastMinuteTest, IslandEndsAfterTheRunningRound) {
    GiveKeys(2);
    EnterRoom(1);
    RoomPlayer player(_game, 3);
    player.Buy(2);
    player.PlayRound();
    // The time runs out during the round, but the data must stay until the rewards are claimed.
    // IsOver and a missing island are therefore two different states.
    EXPECT_TRUE(Island()->IsOver());
    EXPECT_NE(Island()->TryGetTreasureIslandData(), nullptr);
    player.ClaimRewards();
    _game.WaitUntil([&] { return !Island()->TryGetTreasureIslandData(); }, "the island to end");
    // The two keys were never used. Once the island ends, they must be gone on the server as well,
    // and the client must agree.
    EXPECT_EQ(practice::Held(_game.OnServer(), Keys), 0);
    ExpectItemsMatchServer("after the round");
}

// The answer to a request is lost, and the player opens a chest. When the game repeats the request, the server sends
// the old answer, which still contains the key that the player has used.
TEST_F(IslandTest, OutdatedAnswerRestoresNoUsedKey) {
    GiveKeys(2);
    _game.server.DropNextAnswer("TreasureIslandGet");
    Island()->CallTreasureIslandGet();
    // Calls the feature directly, so the chest is opened right after the lost request without a
    // trip to the island.
    Island()->UnlockChest(1, [](const auto&) {});
    // Long enough for the request to be repeated. Its old answer speaks of 2 keys, but the chest
    // has used one, so both sides must stay at 2 - 1 = 1.
    _game.Pass(15);
    EXPECT_EQ(Island()->GetTreasureIslandKeysAmount(), 1);
    EXPECT_EQ(practice::Held(_game.OnServer(), Keys), 1);
}

TEST_F(IslandTest, EnteringRoomCancelsTripToIsland) {
    const auto rooms = Game::GetFeature<RoomFeature>();
    Island()->StartTreasureIslandLobbyTransitionIn();
    // Stops in the middle of the transition, when the trip has begun but the island isn't open
    // yet.
    _game.Pass(0.3);
    rooms->JoinRoom(1);
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    // Gives a trip that wasn't canceled the time to finish, which would take the player out of the
    // room.
    _game.Pass(3);
    EXPECT_TRUE(IsIn(StateId::Room));
    EXPECT_TRUE(rooms->IsActiveRoom());
}

// Without a key, pressing a chest leads to the sale. Each of the three purchases brings 12 keys,
// and the fourth attempt must find nothing left to buy.
TEST_F(IslandTest, KeysCanBeBoughtThreeTimes) {
    EnterIslandFrom("Island");
    for (int left = 3; left > 0; --left) {
        _game.Press("Chest1");
        // The chest must react before the offer opens, so that the player sees that it needs a
        // key.
        _game.WaitUntil([] { return IsPlaying("Level1/Chest1/Body", "chest-stays-closed"); }, "the chest to react");
        _game.WaitFor(std::to_string(left) + "/3 left");
        _game.Pass(1);
        if (left == 3) _game.CheckScreen("island-sale");
        EXPECT_EQ(CompareWithScreen({{"Offer/Amount", "12 keys"}, {"Row/Price", "$0.99"}}), "");
        _game.Press("Buy");
        _game.Press("Pay");
        _game.WaitFor("Claim");
        EXPECT_EQ(CompareWithScreen({{"Host/Parcel", "island/keys"}}), "");
        _game.Press("Claim");
        _game.WaitUntil([&] { return Island()->GetTreasureIslandKeysAmount() == 12; }, "twelve keys");
        EXPECT_EQ(TextAt("KeyCount"), "12");
        ExpectItemsMatchServer("after a purchase");
        // Takes the keys away on the server instead of opening twelve chests. The chest then lacks
        // a key again at the next pass, and no level is played in between.
        practice::Charge(_game.OnServer(), {{Keys, 12}});
        Island()->CallTreasureIslandGet();
        _game.WaitUntil([&] { return Island()->GetTreasureIslandKeysAmount() == 0; }, "the keys to be used up");
    }
    _game.Press("Chest1");
    _game.WaitFor("SoldOut");
    _game.CheckScreen("island-sold-out");
    EXPECT_EQ(CompareWithScreen({{"Offer/Left", "0/3 left"}, {"Offer/Buy", ""}}), "");
}

TEST_F(IslandTest, CoinPacksIncludeKeysDuringIsland) {
    // Buys the same pack with or without an island, and returns the keys that the server holds
    // afterwards. This is a total and not just what the pack contained.
    const auto buy = [&] {
        _game.Press("Shop");
        _game.Press("CoinsTab");
        _game.Pass(1);
        if (Island()->TryGetTreasureIslandData()) _game.CheckScreen("island-coins");
        _game.Press("Buy purse_of_coins");
        _game.Press("Claim");
        // Close the shop, and the stamp card that shows the new stamps.
        CloseAll();
        ExpectItemsMatchServer("after buying coins");
        return practice::Held(_game.OnServer(), Keys);
    };
    // The island has a tile of its own, so its sales aren't on the sales tile.
    EXPECT_FALSE(_game.Shows("Sales"));
    EXPECT_EQ(buy(), 2);
    // The island ends within these 51 minutes. For the second purchase to leave 0 keys, the first
    // two must be gone and the pack must no longer contain any.
    PassWithInput(51);
    _game.WaitUntil([&] { return !Island()->TryGetTreasureIslandData(); }, "the island to end");
    EXPECT_EQ(buy(), 0);
}

// The island's time has run out, but the open shop still offers coins with keys. The popup with the bonus chest waits
// until the player has left the shop.
TEST_F(LastMinuteTest, CoinPackWithExpiredKeysIsNotSold) {
    // Four used keys fill the bonus chest, so its popup is due as soon as the time is up. It must
    // not get in the way of the purchase.
    _game.OnServer().Change<practice::Island>().set_usedkeys(4);
    GiveKeys(1);
    _game.Press("Shop");
    _game.Press("CoinsTab");
    _game.WaitUntil([] { return Island()->IsOver(); }, "the island's time to run out");
    // The pack on screen was offered with keys that are now worthless, so the first attempt is
    // refused and nothing may be booked. After that, the offer is up to date, and the second
    // attempt reaches the confirmation.
    EXPECT_TRUE(_game.TryPress("Buy purse_of_coins"));
    _game.WaitFor("PurchaseNotAllowedPopup");
    ExpectItemsMatchServer("after a refusal");
    _game.Press("Got it");
    _game.Press("Buy purse_of_coins");
    _game.WaitFor("ShopPurchaseConfirmPopup");
}

TEST_F(LastMinuteTest, CoinPacksAreSoldWhileIslandImagesLoad) {
    _game.StartAgain();
    // Gives files with SandIsland in their name a delay of 3600 and all others none, so the images
    // of the island stay out while everything else loads. It must be set right after the start,
    // before time passes.
    std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>())->DebugDelivery =
        [](const std::string& file) { return file.find("SandIsland") == file.npos ? 0 : 3600; };
    // About a minute was left, so the island's time runs out while its images are still loading.
    // The first attempt to buy is refused here, too, and the second one must go through.
    _game.Pass(75);
    CloseAll();
    _game.Press("Shop");
    _game.Press("CoinsTab");
    _game.Press("Buy purse_of_coins");
    _game.Press("Got it");
    _game.Press("Buy purse_of_coins");
    _game.WaitFor("ShopPurchaseConfirmPopup");
}

// The player pays, and closes the game before anything has arrived.
TEST_F(IslandTest, PaidKeysArriveBeforeIslandImagesLoad) {
    _game.Press("Shop");
    _game.Press("CoinsTab");
    // An empty response stands for the answer that brings no goods. The purchase is thus still
    // open when the game is closed two seconds later.
    _game.server.AnswerNext("ShopPurchase", pellavo::ShopPurchaseResponse());
    _game.Press("Buy purse_of_coins");
    _game.Pass(2);
    _game.StartAgain();
    std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>())->DebugDelivery =
        [](const std::string& file) { return file.find("SandIsland") == file.npos ? 0 : 3600; };
    // After the restart, the open purchase is delivered without another payment. It must not wait
    // for the images of the island, which are held back here.
    _game.Press("Claim");
    CloseAll();
    ExpectItemsMatchServer("before the images have loaded");
    // The pack contains two keys, and they must be booked once, although the purchase was handled
    // in two runs of the game.
    EXPECT_EQ(practice::Held(_game.OnServer(), Keys), 2);
}

}  // namespace
}  // namespace Engine
