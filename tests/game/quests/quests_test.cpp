// The notice board: its quests, their rewards, and changes while the board is open.
#include "content/gcMain.pb.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/inventory/rows/item_pair.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/quests/quest_board_popup.h"
#include "game/quests/quest_card_view.h"
#include "game/quests/quest_feature.h"
#include "game/quests/quest_progress_toaster.h"
#include "game/round/room_feature.h"
#include "practice/deeds.h"
#include "practice/features/lobby.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/quests.pb.h"
#include "practice/wallet.h"
#include "protocol/cmdDataQuestComplete.pb.h"
#include "protocol/cmdDataQuestFetch.pb.h"
#include "protocol/cmdDataQuestProgress.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "stage/system/preferences.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Each test gets its own game with its own practice server, and starts in the lobby. The fixed
// seed and level give the same quests on every run, so tests can name titles, amounts and the
// order of cards. Derived fixtures pass other options when they need a different level, start time
// or preparation.
class QuestsTest : public testing::Test {
protected:
    // The game is built before the body runs, so whatever "prepare" changes is already in place
    // when the lobby opens.
    explicit QuestsTest(practice::Options options = {.seed = 1, .level = 6}, std::function<void(Game&)> prepare = {})
        : _game(std::move(prepare), "assets", std::move(options)) {
        _game.EnterLobby(2);
    }

    // Looks the feature up at each call and returns it as const. Tests that fetch or claim get the
    // feature from Game themselves.
    static const QuestFeature& Quests() { return *Game::GetFeature<QuestFeature>(); }
    // Does everything that quests ask for.
    void DoAll() {
        // The deeds are counted on the server, so the game has to learn of them by itself. A count
        // of 1000 is far above the goals on the board, the highest of which is 20 for this
        // fixture's quests. Goals that are added with other deeds need their deed in this list, or
        // their quests stay incomplete.
        for (const char* const deed : {"rounds", "daubs", "bingos", "powerups", "finds", "chests", "columns",
                 "chests_found", "wins_with_four_cards", "quick_bingos", "first_places"})
            practice::Count(_game.OnServer(), deed, 1000);
        // Wait until the notes about the completed quests have disappeared.
        _game.Pass(30);
    }
    // Works only while the board is closed and its button can be pressed. The last two seconds let
    // the cards settle, so that pictures and rotations don't depend on the moment.
    void OpenBoard() {
        _game.Press("Board");
        _game.WaitFor("NewOnes");
        _game.Pass(2);
    }

    Game _game;
};

TEST_F(QuestsTest, PlayingAQuestsRoomMakesProgress) {
    // The recorder is optional so that it can be removed as soon as the sound of the opening board
    // has been checked.
    std::optional<SoundRecorder> sounds(_game);
    OpenBoard();
    EXPECT_TRUE(sounds->Heard("sfx_pin_in_cork"));
    sounds.reset();
    for (const auto* const card : stage::Get<stage::Scene>().Root().FindAllInChildren<QuestCardView>())
        EXPECT_EQ(card->GetTransform().Rotation(), 0) << "cards fall into place, and then hang straight";
    _game.CheckScreen("quests-new");
    // Bars separate the values of the cards. The first quest is done in the lobby, so its host is
    // empty, and there are only four "Play" captions for five cards. The three swap discs belong
    // to the three daily quests, because the two repeatable ones can't be swapped.
    EXPECT_EQ(CompareWithScreen({{"Stripe/Title", "What's inside?|Warm-up|Chest porter|Beachcomber|Lost your voice?"},
                  {"Face/Postcard",
                      "quests/deeds/chests|quests/deeds/rounds|quests/deeds/chests_found|"
                      "quests/deeds/finds|quests/deeds/bingos"},
                  {"Postcard/Host", "|hosts/b7|hosts/b7|hosts/b7|hosts/b7"}, {"Face/TimeLeft", ""},
                  {"LengthPlate/Length", "In the lobby|About 3 rounds|About 6 rounds|About 10 rounds"},
                  {"Prizes/InventoryItemPair/InventoryItemPair text", "2|2|400|2|400|2|400|1|2"},
                  {"Face/Play/Caption", "Play|Play|Play|Play"}, {"Face/Claim", ""},
                  {"Face/Swap/Disc", "disc|disc|disc"}, {"NewOnes/Time", "1d"}}),
        "");
    _game.Press("Play");
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    RoomPlayer player(_game, 1);
    player.Buy(4);
    EXPECT_EQ(CompareWithScreen({{"QuestsRoomButton/Badge", ""}}), "") << "there are no prizes yet";
    player.PlayRound();
    player.ClaimRewards();
    _game.Press("QuestsRoomButton");
    _game.WaitFor("NewOnes");
    _game.Pass(2);
    const auto& boards = _game.OnServer().Recall<practice::QuestBoards>();
    std::size_t cards = 0;
    for (const auto* const card : stage::Get<stage::Scene>().Root().FindAllInChildren<QuestCardView>()) {
        const auto reads = [&](const char* part) {
            return card->GetObject().Descendant(part)->Find<stage::Text>()->VisibleText();
        };
        // The texts on a card are compared with the server's own records, not with the game's copy
        // of them. A card is matched to its record by title, whichever of the two boards it comes
        // from.
        for (const auto* const board : {&boards.daily(), &boards.repeatable()})
            for (const auto& quest : *board) {
                // A card without data has no quest behind it, so it has no goal to compare.
                if (!card->Data() || quest.name() != reads("Title")) continue;
                const auto whole = card->Data()->MaxProgress();
                // The server goes on counting beyond the goal, but a card stops there: progress 25
                // with a goal of 20 must read "20/20".
                EXPECT_EQ(reads("HowFar"),
                    std::to_string(std::min<std::int64_t>(quest.progress(), whole)) + "/" + std::to_string(whole))
                    << quest.name();
                ++cards;
            }
    }
    // Without this count, a card whose title matched no record would be skipped silently, and the
    // loop would prove nothing.
    EXPECT_EQ(cards, 5u);
    EXPECT_GT(Quests().CooldownBoard().Quests.at(0)->CurrentProgress() +
                  Quests().CooldownBoard().Quests.at(1)->CurrentProgress(),
        0);
    // The round that was played and this one make two, which is the goal of "Warm-up". So exactly
    // one prize is waiting.
    practice::Count(_game.OnServer(), "rounds", 1);
    _game.Pass(1);
    EXPECT_EQ(TextAt("QuestsRoomButton"), "1");
    DoAll();
    EXPECT_EQ(TextAt("QuestsRoomButton"), "5") << "the room's button counts the prizes";
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(QuestsTest, QuestOutsideRoomsHasNoPlayButton) {
    const std::string openAChest = "What's inside?";
    // This changes only the server's record. The game sees the new name after the fetch that
    // follows, so the board must be opened after that.
    _game.OnServer().Change<practice::QuestBoards>().mutable_repeatable(0)->set_name(openAChest);
    Game::GetFeature<QuestFeature>()->FetchAllQuests();
    _game.Pass(1);
    OpenBoard();
    _game.CheckScreen("quests-chest");
    for (const auto* const card : stage::Get<stage::Scene>().Root().FindAllInChildren<QuestCardView>()) {
        if (!card->Data()) continue;
        // Checks both directions: the renamed quest must hide its "Play" button, and the other
        // quests must keep theirs.
        EXPECT_EQ(card->GetObject().Descendant("Play")->IsActive(), card->Data()->Message.title() != openAChest);
    }
}

TEST_F(QuestsTest, RepeatableQuestsCoolDownAfterClaiming) {
    DoAll();
    EXPECT_EQ(Quests().GetCompletedQuestsAmount(), 5);
    EXPECT_EQ(TextAt("Board/Prize"), "!");
    OpenBoard();
    _game.CheckScreen("quests-done");
    // The goals are 1, 2, 1, 6 and 20. Each deed was counted 1000 times, so these texts also show
    // that progress is cut off at the goal.
    EXPECT_EQ(CompareWithScreen({{"Object/HowFar", "1/1|2/2|1/1|6/6|20/20"},
                  {"Face/Rim", "notice-rim|notice-rim|notice-rim|notice-rim|notice-rim"},
                  {"Face/Claim/Caption", "Claim|Claim|Claim|Claim|Claim"}, {"Face/Play", ""}, {"Face/Swap/Disc", ""}}),
        "");
    // Each press claims one of the remaining prizes. The three seconds between them let the reward
    // finish, and they also set the cooldowns of the two repeatable quests apart.
    for (int i = 0; i < 5; ++i) {
        _game.Press("Claim");
        _game.Pass(3);
    }
    _game.Pass(3);
    _game.CheckScreen("quests-asleep");
    // A cooldown lasts half an hour. The first claim was about 18 seconds ago and the second about
    // 15, which leaves 29m 41s and 29m 44s.
    EXPECT_EQ(CompareWithScreen({{"Back/Time", "29m 41s|29m 44s"}, {"Asleep/Sleeper", "quests/sleeper"},
                  {"Face/Rim", ""}, {"Object/HowFar", ""}, {"Face/Claim", ""}, {"Face/Play", ""}, {"Board/Prize", ""}}),
        "");
    EXPECT_EQ(Quests().GetCompletedQuestsAmount(), 0);
    // The game adds rewards to its own amounts. They must agree with what the server holds, or a
    // prize was paid twice or not at all.
    EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(_game.OnServer(), "coins"));
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), practice::Held(_game.OnServer(), "bingoCredits"));
    EXPECT_EQ(Game::Held(ItemType::Gems), practice::Held(_game.OnServer(), "gems"));
    // Claimed daily quests leave the board for good, whereas claimed repeatable ones stay on it
    // and rest.
    EXPECT_EQ(Quests().DailyBoard().Quests.size(), 0u);

    // Leave the board open until the cooldowns of the repeatable quests are over.
    for (int i = 0; i < 3; ++i) {
        // Three times ten minutes, on top of the seconds that have passed since the claims, is
        // more than the half hour that both quests rest.
        _game.Pass(10 * 60);
        if (i == 0) {
            // The bar shows the share of the cooldown that remains. Ten minutes after 29m 41s,
            // about 1181 of 1800 seconds are left, which is 0.656. The second bar is three seconds
            // behind.
            EXPECT_EQ(
                CompareWithScreen({{"Object/Rest", "bar-purple filled to 0.656297|bar-purple filled to 0.658019"}}),
                "");
        }
        // Press something now and then. Otherwise the game would think that the player is away.
        _game.TryPress("Paper");
    }
    // The board has stayed open throughout, so its cards must wake up without being built anew by
    // a press of "Board".
    EXPECT_FALSE(_game.Shows("Asleep"));
    EXPECT_TRUE(_game.Shows("Play"));
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

// The same quests for a player of level 13, whose rewards differ from those at level 6: the cards
// also show a prize of 20.
class SeasonQuestsTest : public QuestsTest {
protected:
    SeasonQuestsTest() : QuestsTest({.seed = 1, .level = 13}) {}
};

TEST_F(SeasonQuestsTest, NoteFitsFourPrizes) {
    // This is a copy, so the prizes and the progress that are set below don't touch the quest on
    // the board.
    QuestModel quest = *Quests().CooldownBoard().Quests.at(0);
    // Use large amounts, which need the most space on the note.
    *quest.Message.mutable_rewarditems() =
        practice::MakeItems({{"coins", 2400}, {"powerupRanks/1", 12}, {"gems", 150}, {"highwayPassPoints", 200}});
    ShowQuestProgress(*Game::GetService<ToasterService>(), quest, 0);
    _game.WaitFor("QuestProgressToaster");
    _game.Pass(0.3);
    _game.CheckScreen("quests-note");
    // The note arranges the prizes in its own order: the 150 gems come before the 12 power-up
    // ranks, although they were added after them.
    EXPECT_EQ(CompareWithScreen({{"Note/Object/Title", "What's inside?"},
                  {"Note/Object/Description", "Open a chest at the top of the screen"}, {"Note/HowFar", "0/1"},
                  {"InventoryItemPair/InventoryItemPair text", "2400|150|12|200"}}),
        "");
    const auto prizes = stage::Get<stage::Scene>().Root().Descendant("Note")->FindAllInChildren<ItemPair>();
    // With an empty list, the loop below would check nothing and still pass.
    ASSERT_EQ(prizes.size(), 4u);
    for (const ItemPair* const prize : prizes)
        EXPECT_NEAR(prize->GetTransform().Position().y, prizes.front()->GetTransform().Position().y, 0.01)
            << "all prizes must be in one row";
    // When the quest is complete, the note shows a tick instead of the prizes.
    quest.Message.set_currentprogress(quest.MaxProgress());
    // The first note must be gone before the second is shown. Otherwise the next wait could find
    // the old note, which still has its prizes.
    _game.WaitUntil([this] { return !_game.Shows("QuestProgressToaster"); }, "the note to disappear");
    ShowQuestProgress(*Game::GetService<ToasterService>(), quest, 0);
    _game.WaitFor("QuestProgressToaster");
    _game.Pass(1.2);
    EXPECT_EQ(CompareWithScreen({{"Reward/Done", "check"}, {"Reward/Prizes", ""}}), "");
}

// Small rewards are wrapped. Their parcel opens before they fly off.
TEST_F(SeasonQuestsTest, ClaimedParcelShowsItsContents) {
    DoAll();
    OpenBoard();
    // Only two of the five cards have a parcel. The amounts inside the parcels aren't listed until
    // they are opened.
    EXPECT_EQ(CompareWithScreen({{"Wages/Parcel", "quests/gift|quests/gift"},
                  {"Prizes/InventoryItemPair/InventoryItemPair text", "600|2|20|600|2|20|600|1|2|20"}}),
        "");
    _game.Press("Claim");
    // Half a second is enough for the parcel to open, but the prizes are still on the card.
    _game.Pass(0.5);
    // The amounts 2 and 5 at the front are the contents of the opened parcel. The rest of the list
    // is the same as before the claim.
    EXPECT_EQ(
        CompareWithScreen({{"Prizes/InventoryItemPair/InventoryItemPair text", "2|5|600|2|20|600|2|20|600|1|2|20"}}),
        "");
}

TEST_F(QuestsTest, QuestProgressShowsANote) {
    const auto quest = Quests().CooldownBoard().Quests.at(0);
    practice::Count(_game.OnServer(), "rounds", 1);
    practice::Count(_game.OnServer(), "chests", 2);
    for (int moment = 0; moment < 20; ++moment) {
        _game.Pass(0.1);
        // Pictures of the moving note are taken only if the environment variable PICTURES is set.
        // Time passes in the same twenty steps either way, so the later checks aren't affected.
        if (std::getenv("PICTURES")) _game.TakePicture("quests-note-" + std::to_string(moment));
    }
    _game.WaitFor("ToasterQuest");
    _game.Pass(0.5);
    _game.CheckScreen("quests-note-done");
}

TEST_F(QuestsTest, NotesAppearAboveTheOpenBoard) {
    OpenBoard();
    practice::Count(_game.OnServer(), "rounds", 1);
    _game.WaitFor("QuestProgressToaster");
    // This has to be read as soon as the note appears, because it counts up to "1/2" shortly
    // afterwards.
    EXPECT_EQ(CompareWithScreen({{"Note/HowFar", "0/2"}}), "") << "the note must begin with the earlier progress";
    _game.Pass(1.5);
    _game.CheckScreen("quests-note-over-the-board");
    // There are six bars for five cards, because the bar on the note comes first. It and the card
    // of "Warm-up" are both at one of two rounds, which is 0.5. The tick is absent because the
    // quest isn't complete.
    EXPECT_EQ(CompareWithScreen({{"Note/Object/Title", "Warm-up"}, {"Note/HowFar", "1/2"}, {"Reward/Done", ""},
                  {"Object/HowFar", "0/1|1/2|0/1|0/6|0/20"},
                  {"Object/Fill",
                      "bar-gold filled to 0.5|bar-gold filled to 0|bar-gold filled to 0.5|bar-gold filled to 0|"
                      "bar-gold filled to 0|bar-gold filled to 0"}}),
        "");
}

TEST_F(QuestsTest, BoardShowsNineQuestsOrNone) {
    // The reference leads to the server's own boards, which the test edits in several steps. The
    // game learns of each step only when it fetches the quests again.
    auto& boards = _game.OnServer().Change<practice::QuestBoards>();
    // Looks on both boards, so that no quest is added twice under the same name.
    const auto hangs = [&](const char* name) {
        const auto isIt = [&](const auto& quest) { return quest.name() == name; };
        return std::ranges::any_of(boards.daily(), isIt) || std::ranges::any_of(boards.repeatable(), isIt);
    };
    // Call this only while the board is closed, because it opens the board after fetching.
    const auto look = [&](const std::string& name) {
        Game::GetFeature<QuestFeature>()->FetchAllQuests();
        _game.Pass(1);
        OpenBoard();
        _game.CheckScreen("quests-" + name);
    };
    // There are more names than needed, because some of these quests hang on the board already. It
    // starts with five, so four are added: "Chest porter" and "Beachcomber" are skipped, and the
    // loop adds nothing after "First bell".
    for (const char* const name : {"Chest porter", "Four at a time", "Sea air", "Hands full", "Beachcomber",
             "First bell", "Colonnade", "Lost your voice?", "Curiosities"}) {
        if (hangs(name) || boards.daily_size() + boards.repeatable_size() == 9) continue;
        boards.add_daily()->set_name(name);
        // The new quest needs an id of its own. The size already includes it, so the first one
        // added to three daily quests gets "104", and the next "105".
        boards.mutable_daily()->rbegin()->set_id(std::to_string(100 + boards.daily_size()));
    }
    look("nine");
    // One press must be enough to reach the end of nine cards, and one press back to reach the
    // beginning.
    _game.Press("Right");
    _game.Pass(1);
    _game.TakePicture("quests-nine-end");
    EXPECT_EQ(CompareWithScreen({{"Right", ""}}), "") << "the board ends here";
    _game.Press("Left");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Left", ""}}), "") << "the board begins here";
    _game.Press("Close");
    boards.clear_repeatable();
    // Keeps only the first daily quest: with seven of them, six are deleted from index 1 on.
    // Together with the cleared repeatable quests, this leaves one card, which the next line makes
    // claimable.
    boards.mutable_daily()->DeleteSubrange(1, boards.daily_size() - 1);
    boards.mutable_daily(0)->set_progress(1000);
    Game::GetFeature<QuestFeature>()->FetchAllQuests();
    _game.Pass(1);
    OpenBoard();
    _game.Press("Claim");
    // The message must appear on the open board once the last card is claimed. The board is then
    // opened again with no quests from the start, which must show the same message.
    _game.WaitFor("AllDone");
    _game.Press("Close");
    boards.clear_daily();
    look("none");
    EXPECT_TRUE(_game.Shows("AllDone"));
}

// Some quests are impossible in the room that the player visited last.
TEST_F(QuestsTest, QuestsLeadToASuitableRoom) {
    constexpr int HarbourLight = 1, LemonSteps = 2, CaravanCourt = 4, QuietGrove = 5, DiceCellar = 8;
    practice::LiftToLevel(_game.OnServer(), 40);
    // Each row gives a quest, the room visited last, and the room that the quest must lead to. A
    // suitable last room is kept: "Sea air" stays in room 2, but after room 4 it leads to room 1.
    const struct {
        const char* name;
        int lastRoom, destination;
    } cases[] = {
        {"Early bird", DiceCellar, HarbourLight},
        {"Early bird", QuietGrove, QuietGrove},
        {"Sleight of hand", QuietGrove, HarbourLight},
        {"Sleight of hand", DiceCellar, DiceCellar},
        {"Hands full", QuietGrove, QuietGrove},
        {"Sea air", LemonSteps, LemonSteps},
        {"Sea air", CaravanCourt, HarbourLight},
        {"Roll of the dice", QuietGrove, DiceCellar},
    };
    auto& boards = _game.OnServer().Change<practice::QuestBoards>();
    for (const auto& c : cases) {
        // The visit must be recorded before the fetch, because the destination is read from the
        // quest that the fetch brings.
        practice::RememberVisit(_game.OnServer(), c.lastRoom);
        boards.clear_daily();
        boards.add_daily()->set_name(c.name);
        // The id is the same in every case, so each fetch must also replace what the game knew
        // about quest "7". The first two cases differ in nothing but the destination.
        boards.mutable_daily(0)->set_id("7");
        Game::GetFeature<QuestFeature>()->FetchAllQuests();
        _game.Pass(1);
        EXPECT_EQ(Quests().DailyBoard().Quests.at(0)->Message.location().id(), c.destination) << c.name;
    }
    OpenBoard();
    // The board still holds the quest of the last case, which leads to room 8.
    EXPECT_EQ(CompareWithScreen({{"Postcard/Host", "hosts/i22"}}), "") << "the host of the dice cellar";
}

TEST_F(QuestsTest, OneQuestADayCanBeSwapped) {
    OpenBoard();
    // The first "Swap" button belongs to the third daily quest, since the cards don't hang in the
    // order of the board's list.
    const auto hangs = [&] { return Quests().DailyBoard().Quests.at(2)->Message.title(); };
    const std::string before = hangs();
    // "Keep" sends no request, so the refusal meets the first "SwapIt", and the delay of four
    // seconds meets the second.
    _game.server.RefuseNext("QuestForfeit", 1);
    _game.server.DelayNext("QuestForfeit", 4);
    for (const char* const answer : {"Keep", "SwapIt", "SwapIt"}) {
        _game.Press("Swap");
        _game.WaitFor("ForfeitPopup");
        EXPECT_EQ(TextAt("Question"), "Swap \"Chest porter\" for another quest? You can do that once a day.");
        _game.TakePicture("quests-swap");
        _game.Press(answer);
        _game.Pass(1);
        // Only the refused swap brings up an alert. It has to be closed before "Swap" can be
        // pressed again.
        if (_game.Shows("DefaultSystemAlert")) _game.Press("Ok");
        _game.Pass(1);
    }
    EXPECT_FALSE(_game.TryPress("Swap")) << "one swap is still under way";
    // Two seconds have passed since the last request, so these three take the game past the delay
    // of four.
    _game.Pass(3);
    EXPECT_EQ(Quests().DailyBoard().ForfeitCount, 1);
    EXPECT_EQ(Quests().DailyBoard().Quests.size(), 3u);
    EXPECT_NE(hangs(), before);
    EXPECT_EQ(CompareWithScreen({{"Stripe/Title", hangs()}}), "");
    EXPECT_FALSE(_game.Shows("ForfeitPopup"));
    EXPECT_FALSE(_game.TryPress("Swap")) << "only one swap a day";
    _game.TakePicture("quests-swapped");
}

// On an upright tablet, the button "SwapIt" is in front of a quest's "Play" button. Further taps must not press "Play".
TEST_F(QuestsTest, RepeatedTapsAfterASwapPressNothing) {
    // The screen gets its upright shape before the board opens, so that both the cards and the
    // popup are laid out for it.
    stage::Get<stage::Surface>().Resize(1536, 2048);
    OpenBoard();
    _game.Press("Swap");
    _game.WaitFor("ForfeitPopup");
    _game.TapRepeatedly("SwapIt");
    // A tap that reached "Play" would have led into a room.
    EXPECT_TRUE(IsIn(StateId::Lobby));
}

TEST_F(QuestsTest, LateSwapIsShownEventually) {
    OpenBoard();
    _game.server.DelayNext("QuestForfeit", 40);
    _game.Press("Swap");
    _game.WaitFor("ForfeitPopup");
    _game.Press("SwapIt");
    // The answer is due after 40 seconds. Until then, the game must not count a swap that the
    // server hasn't confirmed.
    _game.Pass(35);
    EXPECT_EQ(Quests().DailyBoard().ForfeitCount, 0);
    _game.Pass(65);
    EXPECT_EQ(Quests().DailyBoard().ForfeitCount, 1);
}

TEST_F(QuestsTest, SwapSeenByAFetchCountsOnce) {
    OpenBoard();
    // The server carries out the swap, but its answer is lost. The fetch then brings a board that
    // already includes the swap, and the repeated request brings the old answer. Counting both
    // would give two swaps.
    _game.server.DropNextAnswer("QuestForfeit");
    _game.Press("Swap");
    _game.Press("SwapIt");
    _game.Pass(1);
    Game::GetFeature<QuestFeature>()->FetchAllQuests();
    _game.Pass(15);
    EXPECT_EQ(Quests().DailyBoard().ForfeitCount, 1);
    EXPECT_EQ(Quests().DailyBoard().Quests.size(), 3u);
}

TEST_F(QuestsTest, SwappedQuestShowsEarlierProgress) {
    OpenBoard();
    // The server swaps the quest and goes on to count deeds for the new one while the game still
    // waits for the answer. Progress that arrives before the quest itself must not be lost when
    // the answer comes.
    _game.server.DropNextAnswer("QuestForfeit");
    _game.Press("Swap");
    _game.Press("SwapIt");
    _game.Pass(1);
    DoAll();
    for (const QuestPtr& quest : Quests().DailyBoard().Quests)
        EXPECT_TRUE(quest->IsComplete()) << quest->Message.title();
}

// Some servers raise a reward as the quest progresses.
TEST_F(QuestsTest, OutdatedBoardDoesntLowerARaisedReward) {
    const std::string id = Quests().DailyBoard().Quests.at(0)->PlayerQuestId();
    // The server sends the higher reward only once: before the quest has any progress, or with the first of two steps.
    for (const std::vector<int>& steps : {std::vector{0}, {1, 2}}) {
        // A fetch asks for two boards, so two answers are delayed.
        for (int board = 0; board < 2; ++board) _game.server.DelayNext("QuestFetch", 4);
        Game::GetFeature<QuestFeature>()->FetchAllQuests();
        // The fetch is under way before the push is sent. Its answers therefore describe an
        // earlier state than the push does, but arrive after it.
        _game.Pass(1);
        pellavo::QuestProgress push;
        auto& progress = *push.add_progress();
        progress.set_playerquestid(id);
        *progress.mutable_rewarditems()->mutable_items() = practice::MakeItems({{"coins", 777}});
        for (const int step : steps) {
            progress.set_currentprogress(step);
            _game.OnServer().Push(push);
            // Only the first push of a series carries the reward. With the steps 1 and 2, the
            // second push has none, and must not erase the 777 coins either.
            progress.clear_rewarditems();
        }
        // The delayed boards arrive after four seconds, so the reward is checked after they have
        // been applied.
        _game.Pass(5);
        const auto& reward = Quests().DailyBoard().Find(id)->Message.rewarditems();
        EXPECT_EQ(reward.container().currencies().coins().data(0).amount(), 777) << "after step " << steps.back();
    }
}

TEST_F(QuestsTest, ProgressDuringADisconnectIsShown) {
    // The record is changed directly and the connection is dropped. The test neither presses nor
    // fetches anything afterwards, so the game has to catch up by itself when it is connected
    // again.
    auto& quest = *_game.OnServer().Change<practice::QuestBoards>().mutable_daily(0);
    quest.set_progress(1000);
    quest.set_told(1000);
    _game.OnServer().Drop();
    _game.Pass(5);
    EXPECT_EQ(Quests().GetCompletedQuestsAmount(), 1);
}

// Some servers have quests in several stages.
TEST_F(QuestsTest, NextStageAppearsFirst) {
    DoAll();
    OpenBoard();
    // The change is offered messages of various types, so the cast picks out the answers to claims
    // and leaves the others as they are.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        auto* const answer = dynamic_cast<pellavo::QuestCompleteResponse*>(&message);
        if (!answer) return;
        // Without a cooldown in the answer, the claimed quest doesn't stay on the board to rest.
        answer->clear_cooldowns();
        *answer->mutable_nextstage() = Quests().CooldownBoard().Quests.at(0)->Message;
        answer->mutable_nextstage()->set_playerquestid("next");
        answer->mutable_nextstage()->set_title("The next one");
        *answer->mutable_newquest() = answer->nextstage();
        // The new quest begins as a copy of the next stage. It needs its own id, or the game would
        // take the two for one quest.
        answer->mutable_newquest()->set_playerquestid("new");
        answer->mutable_newquest()->set_title("A new one");
    };
    ASSERT_EQ(Quests().CooldownBoard().Quests.size(), 2u);
    const stage::Object& cards = *stage::Get<stage::Scene>().Find("NewOnes")->Parent()->Descendant("Content");
    // The claim is made on the second card, so that a next stage on the first card shows that it
    // was moved to the front and didn't just take the place of the claimed one.
    _game.Press(*cards.Child(1)->Descendant("Claim"));
    _game.Pass(5);
    EXPECT_EQ(cards.Child(0)->Descendant("Title")->Find<stage::Text>()->VisibleText(), "The next one");
    EXPECT_EQ(cards.Child(1)->Descendant("Title")->Find<stage::Text>()->VisibleText(), "A new one");
}

TEST_F(QuestsTest, FollowingQuestAppearsOnce) {
    DoAll();
    const auto quests = Game::GetFeature<QuestFeature>();
    const QuestPtr claimed = Quests().CooldownBoard().Quests.at(0);
    pellavo::Quest next = claimed->Message;
    next.set_playerquestid("next");
    // The same quest arrives in two ways: with the answer to the claim, and on each repeatable
    // board that is fetched. The type is checked because daily boards use the same message.
    _game.server.quirks.change = [&](google::protobuf::Message& message) {
        if (auto* const answer = dynamic_cast<pellavo::QuestCompleteResponse*>(&message))
            *answer->mutable_newquest() = next;
        auto* const board = dynamic_cast<pellavo::QuestFetchResponse*>(&message);
        if (board && board->type() == "cooldown") *board->add_quests() = next;
    };
    // The answer to the claim is lost at first, so the fetched board brings the quest before the
    // repeated claim does.
    _game.server.DropNextAnswer("QuestComplete");
    quests->CompleteQuest(*claimed, [](const auto&) {});
    _game.Pass(1);
    quests->FetchAllQuests();
    _game.Pass(15);
    // These are the claimed quest, which rests, the other repeatable one and the one that follows.
    // A duplicate would make four.
    EXPECT_EQ(Quests().CooldownBoard().Quests.size(), 3u);
}

TEST_F(QuestsTest, ClaimingTwiceBeforeTheAnswerPaysOnce) {
    DoAll();
    const std::int64_t credits = Game::Held(ItemType::BingoCredits);
    // The delay outlasts closing and reopening the board, so the second press comes from a newly
    // built card while the first claim is still unanswered.
    _game.server.DelayNext("QuestComplete", 8);
    OpenBoard();
    _game.Press("Claim");
    _game.Press("Close");
    OpenBoard();
    _game.Press("Claim");
    _game.Pass(15);
    EXPECT_FALSE(_game.Shows("DefaultSystemAlert"));
    EXPECT_EQ(Quests().GetCompletedQuestsAmount(), 4);
    // The reward of this quest is two credits. A second payment would make four.
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 2);
}

TEST_F(QuestsTest, OutdatedBoardTakesNothingBack) {
    const auto quests = Game::GetFeature<QuestFeature>();
    _game.OnServer().Change<practice::QuestBoards>().mutable_daily(0)->set_progress(1000);
    quests->FetchAllQuests();
    _game.Pass(2);
    // When the game repeats these requests, it receives the old answers, which are out of date by then.
    for (int board = 0; board < 2; ++board) _game.server.DropNextAnswer("QuestFetch");
    quests->FetchAllQuests();
    _game.Pass(2);
    const std::string claimed = Quests().DailyBoard().Quests.at(0)->PlayerQuestId();
    // The quest is claimed while the old boards, which still contain it, are on their way. They
    // must neither bring it back nor lower the progress that DoAll makes meanwhile.
    quests->CompleteQuest(*Quests().DailyBoard().Quests.at(0), [](const auto&) {});
    DoAll();
    EXPECT_EQ(Quests().DailyBoard().Find(claimed), nullptr);
    for (const QuestBoardModel* const board : {&Quests().DailyBoard(), &Quests().CooldownBoard()})
        for (const QuestPtr& quest : board->Quests) EXPECT_TRUE(quest->IsComplete()) << quest->Message.title();
}

class QuestsAtMidnightTest : public QuestsTest {
protected:
    // The game starts at 23:50 UTC, ten minutes before the daily quests are replaced.
    QuestsAtMidnightTest()
        : QuestsTest({.start = practice::UtcTime(
                          std::chrono::sys_days(std::chrono::January / 10 / 2027) + std::chrono::minutes(23 * 60 + 50)),
              .seed = 1,
              .level = 8}) {}
};

TEST_F(QuestsAtMidnightTest, OpenBoardClosesForNewQuests) {
    const std::string yesterday = Quests().DailyBoard().Quests.at(0)->PlayerQuestId();
    OpenBoard();
    // The game has used four of its ten minutes before midnight. There are two timers, one for
    // each repeatable quest.
    EXPECT_EQ(CompareWithScreen({{"TimeLeft/Time", "09m 56s|09m 56s"}}), "") << "only repeatable quests run out";
    // Twelve minutes lead about two minutes past midnight.
    _game.Pass(12 * 60);
    EXPECT_FALSE(_game.Shows("NewOnes"));
    // At midnight, the calendar opens as well. Claim its reward first.
    _game.Press("Open day 2");
    _game.Press("Tap");
    _game.Pass(5);
    _game.TakePicture("quests-day");
    OpenBoard();
    EXPECT_EQ(Quests().DailyBoard().Find(yesterday), nullptr);
    EXPECT_EQ(Quests().DailyBoard().Quests.size(), 3u);
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(QuestsAtMidnightTest, BoardWithACooldownStaysOpen) {
    const std::string yesterday = Quests().DailyBoard().Quests.at(0)->Message.title();
    DoAll();
    // The claimed repeatable quest rests, so the board still has a card that outlasts midnight.
    // This is the difference from the board that closes.
    Game::GetFeature<QuestFeature>()->CompleteQuest(*Quests().CooldownBoard().Quests.at(0), [](const auto&) {});
    OpenBoard();
    EXPECT_TRUE(_game.Shows(yesterday));
    // Idle frames are skipped only during the long wait, and drawn again before the screen is
    // read.
    _game.skipsIdleFrames = true;
    _game.Pass(12 * 60);
    _game.skipsIdleFrames = false;
    EXPECT_TRUE(_game.Shows("NewOnes"));
    for (const QuestPtr& quest : Quests().DailyBoard().Quests) EXPECT_TRUE(_game.Shows(quest->Message.title()));
    _game.TakePicture("quests-after-midnight");
}

// Yesterday's quests can be claimed until the new ones arrive.
TEST_F(QuestsAtMidnightTest, ClaimAfterMidnightDoesntDelayNewQuests) {
    const std::string yesterday = Quests().DailyBoard().Quests.at(0)->PlayerQuestId();
    DoAll();
    // Ends 30 seconds after midnight, however long the steps before took. If 40 seconds have
    // passed since the start, this waits for 590 more, up to second 630.
    _game.Pass(10 * 60 - _game.network->Now() + 30);
    // Claims a different quest from the one whose id was kept. The kept one must disappear because
    // new quests arrive, not because it was claimed.
    Game::GetFeature<QuestFeature>()->CompleteQuest(*Quests().DailyBoard().Quests.at(1), [](const auto&) {});
    _game.Pass(40);
    EXPECT_EQ(Quests().DailyBoard().Find(yesterday), nullptr);
}

TEST_F(QuestsTest, UnknownDestinationKeepsTheBoardOpen) {
    _game.server.quirks.change = [&](google::protobuf::Message& message) {
        auto* const board = dynamic_cast<pellavo::QuestFetchResponse*>(&message);
        if (!board) return;
        for (auto& quest : *board->mutable_quests()) {
            quest.mutable_location()->set_destination("moon");
            quest.set_showexpirationtimer(false);
            // The time is worked out for each answer, so the quests end 30 seconds after they were
            // fetched.
            quest.set_endsat((_game.server.UtcNow() + std::chrono::seconds(30)).time_since_epoch().count());
        }
    };
    Game::GetFeature<QuestFeature>()->FetchAllQuests();
    _game.Pass(1);
    OpenBoard();
    _game.Press("Play");
    _game.Pass(2);
    EXPECT_TRUE(_game.Shows("NewOnes"));
    // Pressing "Play" must report the unknown destination once, and leave the board as it was.
    EXPECT_EQ(_game.TakeErrors().size(), 1u);
    const std::string title = Quests().CooldownBoard().Quests.at(0)->Message.title();
    EXPECT_TRUE(_game.Shows(title));
    // A few seconds have passed since the fetch, so this goes beyond the end of the quests. They
    // must leave both the list and the open board.
    _game.Pass(30);
    EXPECT_TRUE(Quests().CooldownBoard().Quests.empty());
    EXPECT_FALSE(_game.Shows(title));
}

class AutomaticQuestBoardTest : public QuestsTest {
protected:
    AutomaticQuestBoardTest()
        : QuestsTest({.seed = 1, .level = 7}, [isFirstStart = true](Game&) mutable {
              // The preparation runs again when the game is restarted. The exchange returns true
              // only the first time, so the record of the last display is deleted once. Deleting
              // it again would open the board at each start.
              if (std::exchange(isFirstStart, false)) stage::Get<stage::Preferences>().Delete("questsLastDisplay");
          }) {}
};

TEST_F(AutomaticQuestBoardTest, TheBoardOpensOnceADay) {
    _game.WaitFor("NewOnes");
    _game.Press("Close");
    _game.Pass(2);
    EXPECT_FALSE(_game.Shows("NewOnes"));
    for (const int hours : {0, 3}) {
        // The hours add up: the first restart follows at once, and the second three hours later.
        stage::Get<stage::Clock>().Pass(hours * 3600);
        _game.StartAgain();
        // The absence of the board means something only when the lobby has been built, so wait for
        // one of its parts first.
        _game.WaitFor("WorldTour");
        _game.Pass(2);
        EXPECT_FALSE(_game.Shows("NewOnes")) << hours << " hours later";
    }
}

TEST(QuestBoardTest, FailedFetchIsRetried) {
    Game game([](Game& starting) { starting.server.RefuseNext("QuestFetch", 1); }, "assets", {.seed = 1, .level = 6});
    game.EnterLobby(2);
    EXPECT_FALSE(game.TryPress("Board")) << "there are no quests to show";
    // The game must repeat the refused fetch by itself within this time.
    game.Pass(70);
    game.server.RefuseNext("QuestFetch", 1);
    Game::GetFeature<QuestFeature>()->FetchAllQuests();
    game.Pass(1);
    EXPECT_TRUE(game.TryPress("Board")) << "quests that were loaded must stay";
}

TEST(QuestBoardTest, LateButtonFindsItsPlaceInTheRoom) {
    Game game([](Game& starting) { starting.server.RefuseNext("QuestFetch", 1); }, "assets", {.seed = 1, .level = 6});
    game.EnterLobby(2);
    // The player enters the room while there are still no quests, so the button has to be added to
    // a row that is already on the screen.
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    game.Pass(70);
    stage::Object& row = *stage::Get<stage::Scene>().Find("Shortcuts");
    const auto place = [&](const char* button) { return row.Descendant(button)->GetTransform().Position().x; };
    // "Settings" is between the other two. Equal distances show that the late button got a regular
    // place and doesn't overlap its neighbour.
    EXPECT_NEAR(place("Settings") - place("QuestsRoomButton"), place("Albums") - place("Settings"), 0.01);
}

TEST(QuestBoardTest, BoardIsLockedBelowItsLevel) {
    Game game;
    game.EnterLobby(2);
    EXPECT_TRUE(game.Shows("Level 6"));
    game.Press("Board");
    game.Pass(1);
    EXPECT_FALSE(game.Shows("NewOnes"));
}

TEST(QuestBoardTest, BoardWithoutALevelIsOpenToAll) {
    Game game([](Game& starting) {
        // This answer states only when the board ends. It names no level, and a board without one
        // must not be locked.
        pellavo::QuestFetchResponse open;
        open.set_endsat((starting.server.UtcNow() + std::chrono::hours(1)).time_since_epoch().count());
        starting.server.AnswerNext("QuestFetch", open);
    });
    game.EnterLobby(2);
    game.Press("Board");
    game.WaitFor("NewOnes");
}

TEST(QuestBoardTest, UnknownQuestsInAPushAreIgnored) {
    Game game({}, "assets", {.seed = 1, .level = 6});
    game.EnterLobby(2);
    const auto quests = Game::GetFeature<QuestFeature>();
    // Keeps hold of the quest itself, so the check below also shows that the push updates this
    // object and doesn't replace it with another.
    const QuestPtr known = quests->DailyBoard().Quests.at(1);
    pellavo::QuestProgress push;
    // The unknown id comes first, so the known quest gets its progress only if the game goes on
    // after it.
    for (const std::string& id : {std::string("nobody's"), known->PlayerQuestId()}) {
        push.add_progress()->set_playerquestid(id);
        push.mutable_progress()->rbegin()->set_currentprogress(1);
    }
    game.OnServer().Push(push);
    game.Pass(1);
    EXPECT_EQ(known->CurrentProgress(), 1);
}

TEST(QuestBoardTest, ExpiredQuestsHaveNoCardUnlessClaimable) {
    constexpr std::int64_t Now = 1000;
    // The time is 1000 and the goal is 5. A quest that ended at 900 keeps its card if it is
    // complete, so that its prize can be claimed. A rest until 1500 shows a card but prevents a
    // claim, even with progress 5. A rest until 950 is over and has no effect.
    const struct {
        const char* what;
        std::int64_t endsAt, restsUntil, progress;
        bool hasCard, canClaim;
    } cases[] = {
        {"to be done", 2000, 0, 3, true, false},
        {"done", 2000, 0, 5, true, true},
        {"over", 900, 0, 3, false, false},
        {"done in time", 900, 0, 5, true, true},
        {"rests", 900, 1500, 0, true, false},
        {"has rested", 900, 950, 0, false, false},
        {"done, and rests", 2000, 1500, 5, true, false},
    };
    for (const auto& row : cases) {
        pellavo::Quest quest;
        // The quest needs a template here, because without one it has no card whatever its times
        // are.
        quest.mutable_asset()->set_name("QuestCard");
        quest.set_maxprogress(5);
        quest.set_currentprogress(row.progress);
        quest.set_endsat(row.endsAt);
        quest.set_cooldownexpiresat(row.restsUntil);
        EXPECT_EQ(HasCard(QuestModel(quest), Now), row.hasCard) << row.what;
        EXPECT_EQ(QuestModel(quest).CanClaim(Now), row.canClaim) << row.what;
    }
    EXPECT_FALSE(HasCard(QuestModel(), Now)) << "a quest without a template has no card";
}

TEST(QuestBoardTest, ScrollingStopsAtWholeCards) {
    // Cards are 400 wide. From 130, five cards on is 2130, which is nearest to 2000, and from 270
    // it is 2270, which is nearest to 2400. The result stays between 0 and the furthest position,
    // even if that isn't a whole card: 2000 becomes 1600 in the first row, and 380 in the last.
    const struct {
        float scrolled, furthest;
        int cards;
        float expected;
    } cases[] = {
        {0, 1600, 5, 1600},
        {0, 2500, 5, 2000},
        {130, 2500, 5, 2000},
        {270, 2500, 5, 2400},
        {2500, 2500, -5, 400},
        {400, 2500, -5, 0},
        {0, 380, 5, 380},
    };
    for (const auto& row : cases)
        EXPECT_EQ(PageScroll(row.scrolled, 400, row.furthest, row.cards), row.expected) << row.scrolled;
}

}  // namespace
}  // namespace Engine
