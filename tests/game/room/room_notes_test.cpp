// Notes can appear at any time. They must never cover anything that the player needs, or catch a press. PICTURES=1
// saves pictures in build/pictures.
#include <cstdlib>

#include "framework/states/fsm.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/friends/buddy_toaster.h"
#include "game/inventory/rows/item_pair.h"
#include "game/mail/inbox_feature.h"
#include "game/quests/quest_feature.h"
#include "game/room/board/square_view.h"
#include "game/room/effects/round_anim_controller.h"
#include "game/room/hud/ball_board_view.h"
#include "game/room/hud/balls_line_view.h"
#include "game/room/hud/card_switch_view.h"
#include "game/round/room_feature.h"
#include "game/round_end/ride/end_game_reward.h"
#include "game/round_end/ride/end_game_top_panel_view.h"
#include "practice/deeds.h"
#include "practice/player.h"
#include "protocol/cmdDataQuestProgress.pb.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/screen/draw_list.h"
#include "stage/screen/painter.h"
#include "stage/screen/surface.h"
#include "stage/system/device.h"
#include "stage/system/format.h"
#include "stage/widgets/toggle.h"
#include "tests/game/room_player.h"
#include "tests/game/sample_round.h"
#include "tests/game/sample_summary.h"

namespace Engine {
namespace {

// The test name and the picture names use name. The fixture must be built with the same isLarge,
// because Hold changes only the size of the surface and its notches.
struct HeldDevice {
    const char* name;
    int width, height;
    bool isLarge;
};
// GoogleTest finds this function through the parameter's type, and prints the name in place of the
// raw bytes of the struct.
void PrintTo(const HeldDevice& device, std::ostream* out) { *out << device.name; }
constexpr HeldDevice HeldDevices[] = {{"phone", 2400, 1080, false}, {"upright", 1080, 2400, false},
    {"short", 1080, 1920, false}, {"tablet", 2048, 1536, true}, {"tabletupright", 1536, 2048, true},
    {"desktop", 1920, 1080, true}};

class NotesTest : public testing::Test {
protected:
    // The kind of device is chosen here, once for each test. Tests that go through HeldDevices
    // must therefore skip those of the other kind, or take isLarge from their parameter.
    explicit NotesTest(bool isLarge = false, int level = 6)
        : _game(
              [isLarge](Game&) {
                  if (isLarge) stage::Get<stage::Device>().Pretend(24, false);
              },
              "assets", {.seed = 1, .level = level}) {
        _game.EnterLobby(2);
    }

    void Hold(const HeldDevice& device) {
        auto& surface = stage::Get<stage::Surface>();
        surface.Resize(device.width, device.height);
        // Only a screen taller than 2100 pixels has notches: "upright" with 2400 gets 96 and 48,
        // but "tabletupright" with 2048 gets none. The zeros also remove the notches of the device
        // before.
        const bool hasNotch = device.height > 2100;
        surface.SetNotches(0, 0, hasNotch ? 96 : 0, hasNotch ? 48 : 0);
        _game.Pass(0.5);
    }

    // Shows a note, and checks the screen until the note has gone. Each call shows the next of four kinds of notes:
    // about a friend, a quest, an achievement or the game.
    void ReadNextNote(const std::string& moment) {
        SCOPED_TRACE(moment);
        const auto notes = Game::GetService<ToasterService>();
        // The counter goes on from note to note, so a test chooses its first kind by setting
        // _notes beforehand. With 3 it starts with the DefaultToaster, and then 4 % 4 = 0 brings
        // the friend's note.
        const int kind = _notes++ % 4;
        if (kind == 0) ShowBuddyToaster(*notes, "ToasterBuddyAsk", "Odile", {.UserId = 7});
        if (kind == 1) AddQuestProgress();
        if (kind == 2) notes->ShowToaster("ToasterAchievement", "Bingo winner");
        if (kind == 3) notes->ShowToaster("DefaultToaster", "Your new dauber did not arrive. You keep the one before.");
        // Check each frame from now on, also while the note moves in and out. The count of texts
        // is ignored here, and the faults gather in _faults until the end.
        _game.afterFrame = [this] { WatchNote(); };
        _game.Pass(1);
        EXPECT_GT(WatchNote(), 0) << "the note must show a text";
        // Inactive texts are left out, because the player can't see that they overflow.
        for (const stage::Text* const text : Layer().FindAllInChildren<stage::Text>())
            EXPECT_FALSE(text->GetObject().IsActiveInHierarchy() && text->IsOverflowing()) << text->GetText();
        // Unlike the faults of WatchNote, this is checked only now, a second after the note was
        // requested. The edges of a note that is still moving may pass over other things.
        EXPECT_EQ(BelowTheNote(), "");
        // Find may return nothing, as the button isn't on every screen. Where it exists, its group
        // may be transparent at this moment, and then it must not take presses either.
        if (const auto* const sale = stage::Get<stage::Scene>().Find("AutoDaub"); sale && sale->IsActiveInHierarchy()) {
            EXPECT_EQ(_game.CanPress(*sale), stage::GroupStateOf(*sale).alpha > 0)
                << "the button must react only while it is visible";
        }
        if (std::getenv("PICTURES")) {
            stage::Get<stage::Painter>().Paint();
            _game.Pass(0.02);
            _game.TakePicture("notes-" + moment);
        }
        // The next note must not start before this one has gone, or the checks would mix the two.
        _game.WaitUntil([] { return Layer().ChildCount() == 0; }, "the note to go");
        _game.afterFrame = {};
        _game.Pass(0.05);
        // Within a round, the counter of the bingos that are left must be fully opaque again
        // shortly after the note has gone.
        if (_game.Shows("Bingo 1")) {
            EXPECT_EQ(stage::GroupStateOf(*stage::Get<stage::Scene>().Find("BingosLeft")).alpha, 1);
        }
        // Take the faults and empty the set in one step, so that the next note doesn't report them
        // again.
        EXPECT_EQ(std::exchange(_faults, {}), std::set<std::string>());
    }

    // Checks the current frame. Returns how many of the note's texts are visible.
    int WatchNote() {
        // The first pass collects every visible part of the note, and only then can the second
        // pass compare the other items with them. Without a note the list stays empty, so nothing
        // counts as covered and the result is 0.
        std::vector<stage::Rect> note;
        int texts = 0;
        const auto items = stage::Get<stage::DrawList>().Items();
        for (const auto& item : items) {
            if (!item.graphic->GetObject().IsChildOf(Layer()) || !IsSeen(item)) continue;
            note.push_back(PlaceOf(item));
            texts += dynamic_cast<const stage::Text*>(item.graphic) != nullptr;
            if (item.catchesPointer && item.graphic->CatchesPointer()) _faults.insert("it takes presses");
        }
        for (const auto& item : items) {
            const stage::Object& object = item.graphic->GetObject();
            // Parts that only touch at an edge have a common width or height of 0, and don't count
            // as covered.
            const auto isCovered = [place = PlaceOf(item)](const stage::Rect& part) {
                return Common(part, place).width > 0 && Common(part, place).height > 0;
            };
            // The order of drawing plays no role here: a needed object counts as covered even if
            // it is drawn above the note.
            if (IsSeen(item) && std::ranges::any_of(note, isCovered) && !object.IsChildOf(Layer()) && IsNeeded(object))
                _faults.insert("it covers " + object.Path());
        }
        return texts;
    }

    // Notes are children of this canvas, so it has no children when no note is left. ReadNextNote
    // waits for that.
    static stage::Object& Layer() { return *stage::Get<stage::Scene>().Root().Child("Toaster Service Canvas"); }

    Game _game;
    int _notes = 0;
    // A set, because the same fault usually returns in many frames and should be reported once.
    std::set<std::string> _faults;

private:
    void AddQuestProgress() {
        pellavo::QuestProgress push;
        const auto& quests = Game::GetFeature<QuestFeature>()->DailyBoard().Quests;
        // There must be at least one daily quest, as the maximum of an empty range is undefined. A
        // progress of 1 leaves the quest with the highest goal unfinished unless that goal is 1.
        const auto longest = std::ranges::max(quests, {}, [](const auto& quest) { return quest->MaxProgress(); });
        push.add_progress()->set_playerquestid(longest->PlayerQuestId());
        push.mutable_progress(0)->set_currentprogress(1);
        _game.OnServer().Push(push);
    }

    // Lists texts, buttons and level gifts behind the note, because their edges would be visible around it. Leaves out
    // everything that is behind a popup or the lobby's bar.
    static std::string BelowTheNote() {
        const auto items = stage::Get<stage::DrawList>().Items();
        const auto note = std::ranges::find_if(items, [](const stage::DrawList::Item& item) {
            return item.graphic->GetObject().Name() == "Note" && item.graphic->GetObject().IsChildOf(Layer());
        });
        // A text that isn't empty makes the caller's comparison with "" fail, so a missing note
        // can't pass as one with nothing behind it.
        if (note == items.end()) return "there is none";
        std::string below;
        for (const auto& item : items) {
            const stage::Object& object = item.graphic->GetObject();
            if (!IsSeen(item) || object.IsChildOf(Layer())) continue;
            const std::string path = object.Path();
            // Items come in the order in which they are drawn. What was listed before a popup's
            // blocker is hidden by it and is dropped, while the popup's own buttons come later and
            // stay in the list.
            if (path.starts_with("#PopupBlocker") || (path.starts_with("TopPanel") && object.Name() == "Bar"))
                below.clear();
            const stage::Rect common = Common(PlaceOf(*note), PlaceOf(item));
            // A text counts by itself, but buttons, toggles and gifts are also searched among the
            // parents, so that an icon inside a button counts too. Plain backgrounds may lie
            // behind the note.
            if (common.width > 0 && common.height > 0 &&
                (object.Find<stage::Text>() || object.FindInParents<stage::Button>() ||
                    object.FindInParents<stage::Toggle>() || object.FindInParents<LevelMilestoneView>()))
                below += path + "\n";
        }
        return below;
    }

    // Whether the player needs this object: squares, called balls, bingo and power-up buttons, and prizes. After a
    // round also the counters to which the prizes fly: first those of the ride, then those of the lobby's bar.
    static bool IsNeeded(const stage::Object& object) {
        // Once the lobby's bar exists, the prizes fly there, and the counters of the ride may be
        // covered.
        const bool isHome = stage::Get<stage::Scene>().Find("TopPanel(Clone)") != nullptr;
        // Walk up from the graphic, because the view that marks a needed object may sit on any of
        // its parents.
        for (const stage::Object* part = &object; part; part = part->Parent())
            if (part->Find<SquareBaseView>() || part->Find<MiniSquareView>() || part->Find<BallView>() ||
                part->Find<BallBoardItemView>() || part->Name().starts_with("Bingo ") || part->Name() == "PowerUp" ||
                part->Find<EndGameRewardView>() || (part->Find<EndGameCurrencyView>() && !isHome) ||
                (part->Name() == "Currencies" && IsIn(StateId::EndGame)) || part->Find<ItemPair>())
                return true;
        return false;
    }
    static bool IsSeen(const stage::DrawList::Item& item) {
        constexpr float TopOfScreen = 5;
        const stage::Rect place = PlaceOf(item);
        // Both opacities count: 0.5 for the item and 0.08 for its colour give 0.04, which is too
        // faint to be seen. An item whose lower edge is at TopOfScreen or higher is outside the
        // screen.
        return item.alpha * item.graphic->ShownColor().a > 0.05f && place.width > 0 && place.y < TopOfScreen;
    }
    static stage::Rect PlaceOf(const stage::DrawList::Item& item) {
        const stage::RectTransform* const rect = item.graphic->GetRect();
        // An object without a rectangle gets an empty place, which IsSeen rejects.
        if (!rect) return {};
        // A rolling ball doesn't take more space than a still one, so ignore its rotation.
        const stage::Vector2 middle = rect->PointToWorld(rect->LocalRect().Center()).XY(),
                             half = rect->Size() * (0.5f * std::abs(rect->LossyScale().y));
        const stage::Rect whole = stage::Rect::FromCorners(middle - half, middle + half);
        // Only the part inside the clip can be seen, for example in a scrolled list.
        return item.clip ? Common(whole, *item.clip) : whole;
    }
    // For rectangles that lie apart, the lower corner ends up beyond the upper one: 0 to 2 and 3
    // to 5 give the corners 3 and 2. Callers must therefore check that the size is above 0.
    static stage::Rect Common(const stage::Rect& a, const stage::Rect& b) {
        return stage::Rect::FromCorners(
            {std::max(a.x, b.x), std::max(a.y, b.y)}, {std::min(a.Max().x, b.Max().x), std::min(a.Max().y, b.Max().y)});
    }
};

TEST_F(NotesTest, AchievementNotesAppearDuringTheRound) {
    _game.Press("Play");
    RoomPlayer(_game, 1).Buy(4);
    const auto room = Game::GetFeature<RoomFeature>();
    _game.WaitUntil([&] { return room->CurrentRoomSubState() == RoomSubState::Game; }, "the round to begin");
    _game.afterFrame = [this] { WatchNote(); };
    // This one count on the server must bring both notes below, in this order.
    practice::Count(_game.OnServer(), "bingos", 20);
    for (const char* const note : {"ToasterAchievement", "BadgeToasterNotification"}) {
        _game.WaitFor(note);
        _game.Pass(1);
        EXPECT_GT(WatchNote(), 0) << note;
        _game.CheckScreen(std::string("notes-") + note);
    }
    // The round must still be going on, or the notes would not have been tested over its cards.
    EXPECT_EQ(room->CurrentRoomSubState(), RoomSubState::Game);
    EXPECT_EQ(_faults, std::set<std::string>());
}

TEST_F(NotesTest, ANoteMakesRoomForACallout) {
    _game.Press("Play");
    RoomPlayer(_game, 1).Buy(1);
    const auto room = Game::GetFeature<RoomFeature>();
    _game.WaitUntil([&] { return room->CurrentGameSubState() == GameSubState::Round; }, "the round to begin");
    Game::GetService<ToasterService>()->ShowToaster("ToasterAchievement", "Bingo winner");
    _game.Pass(0.5);
    EXPECT_GT(WatchNote(), 0);
    const auto& round = Game::GetService<ClientFSM>()->CurrentState()->Container();
    round.GetChildInHierarchy<RoundAnimController>()->ShowNitroAnimation();
    _game.Pass(0.5);
    // The note's texts must be invisible during the callout, and visible again 1.2 s later. The
    // same note returns, as no other is requested.
    EXPECT_EQ(WatchNote(), 0);
    _game.Pass(1.2);
    EXPECT_GT(WatchNote(), 0);
}

// The parameters are the number of cards, and whether the device is large.
class RoundNotesTest : public NotesTest, public testing::WithParamInterface<std::tuple<int, bool>> {
protected:
    RoundNotesTest() : NotesTest(std::get<bool>(GetParam())) {}
};

// Each device shows two notes, first with the balls closed and then open. With one card the phone
// gets kinds 1 and 2, with two cards 2 and 3, so four numbers of cards are enough to bring every
// kind to each screen.
TEST_P(RoundNotesTest, CoverNoSquaresBallsOrButtons) {
    const auto [cards, isLarge] = GetParam();
    SampleRound round;
    _game.WaitFor("Buy 1");
    round.Buy(cards);
    round.Begin();
    _game.WaitFor("Bingo 1");
    for (int ball = 0; ball < 4; ++ball) {
        round.CallNextBall();
        _game.Pass(0.5);
    }
    // ReadNextNote shows four kinds of notes in turn. Start with a different kind for each number of cards, so that
    // every screen is tested with every kind.
    _notes = cards;
    for (const HeldDevice& device : HeldDevices) {
        // The fixture has already settled the kind of device, so the others belong to the test
        // with the other value of isLarge.
        if (device.isLarge != isLarge) continue;
        Hold(device);
        for (const bool isOpen : {false, true}) {
            stage::Get<stage::Scene>().Find("BallsToggle")->Find<stage::Toggle>()->SetOn(isOpen);
            _game.Pass(0.5);
            ReadNextNote(stage::Format("{0}-{1}-{2}", device.name, cards, isOpen ? "open" : "closed"));
        }
    }
}

// Range leaves out its end, so this makes 1 to 6 cards on both kinds of devices, which is 12
// tests.
INSTANTIATE_TEST_SUITE_P(Cards, RoundNotesTest, testing::Combine(testing::Range(1, 7), testing::Bool()));

class RideNotesTest : public NotesTest, public testing::WithParamInterface<HeldDevice> {
protected:
    RideNotesTest() : NotesTest(GetParam().isLarge) {}
};

TEST_P(RideNotesTest, CoverNoPrize) {
    Hold(GetParam());
    // Raise the summary directly, so that the ride starts without a round being played.
    Game::GetFeature<InboxFeature>()->OnGameSummaryReceive.Raise(FullSummary(), 1);
    _game.WaitFor("FastForward");
    // isHome is read before the note appears. The loop therefore shows one more note while the
    // claim button is there, and then ends.
    for (bool isHome = false; !isHome;) {
        isHome = _game.Shows("ClaimButton");
        ReadNextNote(stage::Format("ride-{0}-{1}", GetParam().name, _notes));
        // The counter starts at 0 here, so the test gives up after the twentieth note.
        ASSERT_LT(_notes, 20) << "the ride doesn't end";
    }
}

INSTANTIATE_TEST_SUITE_P(Devices, RideNotesTest, testing::ValuesIn(HeldDevices));

class PopupNotesTest : public NotesTest, public testing::WithParamInterface<HeldDevice> {
protected:
    PopupNotesTest() : NotesTest(GetParam().isLarge, 26) {}
};

TEST_P(PopupNotesTest, HideNoNameTabOrButton) {
    Hold(GetParam());
    // Begin with the longest note, which covers the most.
    _notes = 3;
    ReadNextNote(stage::Format("lobby-{0}", GetParam().name));
    // The lobby took kind 3, so Shop gets kind 0, Friends 1, Inbox 2, Quests 3, and so on. A new
    // popup in the middle shifts the kinds of those after it.
    for (const char* const popup : {"Shop", "Friends", "Inbox", "Quests", "Albums", "Settings", "Player"}) {
        _game.Press(popup);
        _game.WaitFor("Close");
        _game.Pass(1);
        ReadNextNote(stage::Format("{0}-{1}", popup, GetParam().name));
        // Close the popup before the next one is opened, because the buttons that open them belong
        // to the lobby behind it.
        _game.Press("Close");
        _game.Pass(1);
    }
}

INSTANTIATE_TEST_SUITE_P(Devices, PopupNotesTest, testing::ValuesIn(HeldDevices));

}  // namespace
}  // namespace Engine
