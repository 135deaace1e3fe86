// Tests what the screen shows during a round. The test itself calls the balls, and gives the server's answers.
#include <filesystem>

#include "framework/core/action_service.h"
#include "framework/states/fsm.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/daubers/dauber_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/room/board/board_controller.h"
#include "game/room/board/board_view.h"
#include "game/room/board/square_neighbours.h"
#include "game/room/effects/collectibles_animation_controller.h"
#include "game/room/hud/room_popups.h"
#include "game/round/auto_daub_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "game/settings/settings_feature.h"
#include "practice/features/guides.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "protocol/cmdDataBingo.pb.h"
#include "protocol/cmdDataInstanceBingoChange.pb.h"
#include "protocol/cmdDataInstanceInfoChange.pb.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataPurchaseAutoDaub.pb.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "protocol/cmdDataRoomInfo.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/image.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "stage/sound/audio_source.h"
#include "stage/system/device.h"
#include "stage/system/preferences.h"
#include "stage/widgets/input.h"
#include "stage/widgets/toggle.h"
#include "tests/game/flight.h"
#include "tests/game/reading.h"
#include "tests/game/room/press_buy.h"
#include "tests/game/room_player.h"
#include "tests/game/sample_round.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Reads the room without what changes all the time, such as the player's items, the countdown and the chat.
std::vector<std::string> ReadRoom() {
    return ReadWidgets(
        stage::Get<stage::Scene>().Root(), {"Owned", "Shortcuts", "Marquee", "Messages", "Instance", "Pattern"});
}
std::string Changes(const std::vector<std::string>& before, const std::vector<std::string>& after) {
    std::string changes;
    // Lines are compared by index, and the shorter list is filled up with "nothing". From {a, b}
    // to {a}, the result is "b has become nothing". A widget added in the middle shifts the rest,
    // so the lines after it may be reported too. An empty result means that nothing differs.
    for (std::size_t i = 0; i < std::max(before.size(), after.size()); ++i) {
        const std::string was = i < before.size() ? before[i] : "nothing", is = i < after.size() ? after[i] : "nothing";
        if (was != is) changes += was + " has become " + is + "\n";
    }
    return changes;
}

// Fixture for tests inside a room. EnterRound leads from an open room to a running round, and the
// helpers then call balls, daub and read the screen. The balls come from the test through _round,
// so a test decides when each number appears.
class RoomTest : public testing::Test {
protected:
    explicit RoomTest(std::function<void(Game&)> prepare = {}) : _game(std::move(prepare)) {
        _game.EnterLobby();
        _game.Pass(0.5);
        // The cards start out in one row. Tests of the other layout set this to 0 themselves
        // before they enter the round.
        stage::Get<stage::Preferences>().SetInt(OneRowKey, 1);
    }
    // The size is set before the round is created, so the room is laid out for it from the start.
    // A test may call this several times, if it ends the round before and lets the game return to
    // the purchase of cards.
    void EnterRound(int cards, int width = 2400, int height = 1080) {
        stage::Get<stage::Surface>().Resize(width, height);
        _round.emplace();
        _game.WaitFor("Buy 1");
        _round->Buy(cards, [](auto& purchase) {
            // The server usually puts a collectible on the first card.
            purchase.mutable_cards(0)->mutable_shadow_card()->set_collectibleid(101201);
        });
        _round->Begin();
        // The first square of card 1 is the sign that the cards of the round are in place.
        _game.WaitFor("1:" + std::to_string(_round->NumberAt(1, 1)));
        _game.Pass(0.5);
    }
    std::string Square(int card, int position) {
        // The name under which the screen knows a square, such as "2:17" for the 17 on the second
        // card. Positions count from 1.
        return std::to_string(card) + ":" + std::to_string(_round->NumberAt(card, position));
    }
    // Calls a ball, unless its number was called before: the cards have some numbers in common.
    void Call(int number) {
        if (!Game::GetFeature<BallsLineFeature>()->IsAppearedNumber(number)) _round->CallBall(number);
    }
    void DaubColumn(int card) {
        // Positions run down the columns, so 1 to 5 are the whole first column. Daubing them
        // completes a pattern, and the card can claim a bingo.
        for (int position = 1; position <= 5; ++position) {
            Call(_round->NumberAt(card, position));
            _game.Press(Square(card, position));
        }
    }
    // Gives the player a booster that expires after two minutes.
    void AddBooster(const std::string& id, const std::string& variant) {
        pellavo::Items items;
        auto& booster = *items.mutable_container()->mutable_timedboosters()->add_data();
        booster.set_id(id);
        booster.set_variant(variant);
        booster.set_charges(1);
        // The time is taken from the server's clock, in milliseconds since the epoch. Time that
        // the test lets pass with Pass therefore counts towards the two minutes.
        booster.set_expiresat(std::chrono::duration_cast<std::chrono::milliseconds>(
            (_game.server.UtcNow() + std::chrono::minutes(2)).time_since_epoch())
                                  .count());
        Game::GetService<InventoryBingoService>()->Deposit(items);
    }
    void SendGuide(const char* guide) {
        pellavo::PlayerStateChange push;
        push.mutable_guides()->add_guides(guide);
        _game.OnServer().Push(push);
        // Leaves time for the message to arrive before the test goes on.
        _game.Pass(0.2);
    }
    static std::shared_ptr<BoardController> Board() {
        // Looked up in the state that is active now, so it is of use only while the room is open.
        // Tests ask again in each round instead of keeping the controller.
        return Game::GetService<ClientFSM>()->CurrentState()->Container().GetChildInHierarchy<BoardController>();
    }
    static RoomPlayer::Screen Look() { return RoomPlayer::Look(); }

    Game _game;
    std::optional<SampleRound> _round;
};

TEST_F(RoomTest, DaubAppearsInTheSameFrame) {
    EnterRound(4);
    SendGuide("daub");
    _round->CallBall(_round->NumberAt(2, 7));
    _game.Press(Square(2, 7));
    // The test lets no time pass between the press and this check, so a cover that appeared with a
    // delay would fail.
    EXPECT_TRUE(Look().Squares.at({2, 7}).IsCovered);
    const auto scaleOf = [](const std::string& name) {
        return stage::Get<stage::Scene>().Find(name)->GetTransform().LossyScale().x;
    };
    EXPECT_FLOAT_EQ(scaleOf("TextAnimation(Clone)"), scaleOf(Square(2, 7))) << "effects have the size of the squares";
    EXPECT_FALSE(Game::GetFeature<TooltipFeature>()->CheckShowTooltip("daub")) << "the player needs no guide any more";
    // This number wasn't called, so nothing happens.
    _game.Press(Square(2, 8));
    // Both the screen and the model are checked, because a square could look right while the game
    // has counted a daub, or the other way round.
    EXPECT_FALSE(Look().Squares.at({2, 8}).IsCovered);
    EXPECT_FALSE(Game::GetFeature<BoardFeature>()->FindCard(2)->FindSquare(8)->IsDaub);
}

// The player chooses a dauber in the lobby, and another one during the round.
TEST_F(RoomTest, SquaresShowTheChosenDauber) {
    const auto daubers = Game::GetFeature<DauberFeature>();
    const auto choose = [&](const char* name, int color) {
        // The name must exist, since the result of the search is used without a check.
        daubers->SelectDauber(std::ranges::find(daubers->Daubers(), name, &DauberModel::Name)->Id);
        daubers->SelectColor(daubers->Colors().at(static_cast<std::size_t>(color)).Id);
        daubers->UpdateDauber();
        _game.Pass(1);
    };
    choose("Little Star", 3);
    EnterRound(1);
    // Daubs a square and returns the name of its mark, so it can be called in the middle of a list
    // of expectations.
    const auto daub = [&](int position) {
        Call(_round->NumberAt(1, position));
        _game.Press(Square(1, position));
        _game.Pass(0.5);
        return Square(1, position) + "/Daub/Mark";
    };
    const std::string first = daub(1);
    EXPECT_EQ(CompareWithScreen({{first, "daubers/star"}}), "");
    // The same mark is looked at again after the change. It must take on the new colour, without a
    // new press.
    const auto* const mark = stage::Get<stage::Scene>().Find(Square(1, 1))->Descendant("Daub/Mark");
    EXPECT_EQ(mark->Find<stage::Image>()->GetColor(), daubers->Colors()[3].Color);
    choose("Classic Dot", 1);
    // Checks two things at once: the square daubed earlier changes to the new dauber, and a square
    // daubed from now on, the second, gets it too.
    EXPECT_EQ(CompareWithScreen({{first, "daubers/classic"}, {daub(2), "daubers/classic"}}), "");
    EXPECT_EQ(mark->Find<stage::Image>()->GetColor(), daubers->Colors()[1].Color);
}

// Nothing of a round may be left in the next one.
TEST_F(RoomTest, NextRoundLooksLikeTheFirst) {
    std::vector<std::string> first, second;
    const auto musicVolume = [] {
        // The music is the second of the audio sources below this object.
        return stage::Get<stage::Scene>().Find("SoundService")->FindAll<stage::AudioSource>().at(1)->Volume();
    };
    float volumeInRound = 0;
    // The first pass takes a reading early in the round, and then uses as much of the room as it
    // can: bonuses, effects, auto daub and claims. The second pass takes its reading at the same
    // point. Whatever the first round has left behind shows up as a difference.
    for (const bool isFirst : {true, false}) {
        _round.emplace();
        _game.WaitFor("Buy 2");
        _game.Pass(1);
        if (!isFirst) {
            // Gives the music time to become louder again after the first round.
            _game.Pass(2);
            EXPECT_GT(musicVolume(), volumeInRound) << "the music is quiet only during a round";
        }
        PressBuy(_game, *_round, 2);
        _game.Pass(1);
        _round->Begin();
        _game.WaitFor("Bingo 2");
        _game.Pass(1);
        Call(_round->NumberAt(1, 1));
        _game.Pass(1);
        (isFirst ? first : second) = ReadRoom();
        _round->PlaceBonus(BonusEffectType::houses);
        _game.Pass(1);
        _round->CallBonuses();
        for (const auto& [position, square] : Game::GetFeature<BoardFeature>()->FindCard(1)->ShuffledSquares())
            if (square->Bonus) _game.Press(Square(1, position));
        // Checked in both passes. In the second one, a count that went on from the first round
        // would show 2.
        EXPECT_EQ(CompareWithScreen({{"HouseTakeAnim(Clone)/Carried/Count", "1"}}), "")
            << "the first house of the round";
        _game.Pass(1);
        // The second pass has its reading and needs nothing more. The rest serves to leave traces
        // for a round that follows.
        if (!isFirst) break;
        volumeInRound = musicVolume();
        pellavo::PurchaseAutoDaubResponse autoDaub;
        autoDaub.set_usercoins(19'000);
        _game.server.AnswerNext("purchase_auto_daub", autoDaub);
        Game::GetFeature<AutoDaubFeature>()->BuyAutoDaub();
        for (const auto effect : {BonusEffectType::doublePayout, BonusEffectType::doubleXp, BonusEffectType::nitro})
            _round->TriggerEffect(effect);
        _game.Pass(5);
        EXPECT_TRUE(Game::GetFeature<PowerUpsFeature>()->Data()->IsNitro) << "power-ups charge faster";
        for (int position = 1; position <= 5; ++position) Call(_round->NumberAt(1, position));
        _game.Pass(1);
        _game.Press("Bingo 1");
        _round->AnswerBingo(1);
        _game.Press("Bingo 2");
        _game.Pass(1);
        _round->End();
        // Checked right after the end, before the next purchase could hide that the count was
        // kept.
        EXPECT_EQ(Game::GetFeature<RoomFeature>()->Data()->TakenHouses, 0) << "the next round counts its own houses";
        _game.WaitFor("DefaultSystemAlert");
        _game.Press("Close");
        _game.Pass(2);
    }
    EXPECT_EQ(Changes(first, second), "");
}

// When the round begins, the bingo button appears where something was for sale. The player may still be tapping there.
TEST_F(RoomTest, BingoButtonIgnoresPressesAtFirst) {
    _round.emplace();
    _game.WaitFor("Buy 1");
    _round->Buy(1);
    _game.Pass(2);
    _round->Begin();
    _game.WaitFor("Bingo 1");
    const stage::Object& sign = *stage::Get<stage::Scene>().Find("Bingo 1");
    // Two short steps enclose the limit: at 0.2 seconds the button must still ignore presses, and
    // at 0.4 seconds it must accept them. A much longer pause would annoy a player with a quick
    // bingo.
    _game.Pass(0.2);
    EXPECT_FALSE(_game.CanPress(sign));
    _game.Pass(0.2);
    EXPECT_TRUE(_game.CanPress(sign));
}

TEST_F(RoomTest, BuyButtonsDontFlicker) {
    _round.emplace();
    bool isSeen = false;
    for (int frame = 0; frame < 30; ++frame) {
        _game.Pass(0.01);
        // Here isSeen still holds the result of the previous frame. Once the button has been seen,
        // it must be there in each of the following frames. Before that, its absence is accepted.
        EXPECT_TRUE(!isSeen || _game.Shows("Buy 1")) << frame;
        isSeen = _game.Shows("Buy 1");
    }
    // Without this, the test would also pass if the button did not appear at all during the 30
    // frames.
    EXPECT_TRUE(isSeen);
}

TEST_F(RoomTest, SpecialRoomsExplainTheirRules) {
    for (const int room : {8, 9, 10, 11, 12, 13, 14, 15}) {
        const auto config = stage::Get<stage::Assets>().Load<RoomIdConfigNew>("rooms/RoomId_" + std::to_string(room));
        // The popup is created from the room's configuration and shown directly, so the test
        // needn't enter these rooms one after another.
        const auto popup = Game::GetService<IControllerFactory>()->Create<RoomInfoPopupController>();
        popup->SetDefaultAssetName(config->RoomInfoPopupAssetName);
        Game::GetService<IPopupService>()->Show(popup);
        _game.WaitFor("Got it");
        _game.Pass(0.5);
        _game.CheckScreen(config->RoomInfoPopupAssetName);
        _game.Press("Ok");
        _game.Pass(0.5);
    }
}

TEST_F(RoomTest, EveryRoomLightsUpBingoWithoutDaubAlerts) {
    // Reads the folder instead of a list of rooms, so a new room is covered without a change here.
    // The path is relative, which means that the test must run in the folder that contains the
    // assets.
    for (const auto& file : std::filesystem::directory_iterator("assets/rooms")) {
        const std::string name = file.path().stem();
        if (!name.starts_with("RoomId_")) continue;
        const auto config = stage::Get<stage::Assets>().Load<RoomIdConfigNew>("rooms/" + name);
        // One of the two is enough: either the card shows its bingo, or the game claims it for the
        // player.
        EXPECT_TRUE(config->ShowBingoAlert || config->AutoBingo) << name;
    }
}

TEST_F(RoomTest, CardShowsItsCollectible) {
    EnterRound(1);
    // EnterRound has put the collectible on the first card. The animation is started directly
    // instead of waiting for the game to play it.
    Game::GetService<ClientFSM>()
        ->CurrentState()
        ->Container()
        .GetChildInHierarchy<CollectiblesAnimationController>()
        ->Animate(0, 0, 1);
    _game.WaitFor("You found a souvenir!");
    EXPECT_EQ(CompareWithScreen(
                  {{"Which", "1"}, {"CardCollectibleAnimation(Clone)/Piece/Icon", "collectibles/log_of_calm_days"}}),
        "");
    // The place on the card where the flight must end. It starts at the view of the whole board.
    const stage::Object& place = Board()->GetCard(1)->GetCardBaseView()->CollectibleAnimTarget()->GetObject();
    EXPECT_EQ(CompareFlight(_game, "CardCollectibleAnimation(Clone)", Board()->View()->GetObject(), place), "");
    _game.Pass(0.2);
    // The collectible's image is drawn last, in front of a disc.
    const auto pictures = place.FindAllInChildren<stage::Image>();
    // Stops here if there is no picture, because back() must not be called on an empty list.
    ASSERT_FALSE(pictures.empty());
    const std::string name = pictures.back()->GetSprite()->AssetName();
    EXPECT_TRUE(name.ends_with("log_of_calm_days")) << name;
    // A tap on the collectible must explain it, and not claim a bingo.
    _game.Press("PieceFrame");
    // The card has no bingo, so a press that reached the bingo button would count as a wrong claim
    // and start the cooldown.
    EXPECT_FALSE(Game::GetFeature<BoardFeature>()->CheckCooldown(1));
}

TEST_F(RoomTest, CalledBallHighlightsItsColumn) {
    EnterRound(1);
    const auto& head = stage::Get<stage::Scene>().Find("ColumnG")->Descendant("Head")->GetTransform();
    // Both numbers are in column G, which holds 46 to 60. The head must grow for the second ball
    // as well, though the column is the same.
    for (const int number : {50, 51}) {
        Call(number);
        _game.Pass(0.1);
        EXPECT_GT(head.LocalScale().x, 1.05f) << number;
        _game.Pass(0.5);
        EXPECT_FLOAT_EQ(head.LocalScale().x, 1) << number;
    }
}

TEST_F(RoomTest, OneBingoOrPlayerIsSingular) {
    EnterRound(1);
    const auto room = Game::GetFeature<RoomFeature>();
    // These values lie on both sides of the limit: four bingos left are not yet few, three are.
    for (const int left : {4, 3}) {
        room->Data()->BingoesLeft = left;
        // The data is changed in place and the event raised by hand, which stands for a message
        // from the server.
        room->OnChangeInfoCompleted.Raise(*room->Data());
        EXPECT_EQ(_game.Shows("Few"), left == 3);
    }
    // Sets both counts to 1, so that neither plural label may be visible.
    room->Data()->BingoesLeft = room->Data()->PlayersCount = 1;
    room->OnChangeInfoCompleted.Raise(*room->Data());
    EXPECT_FALSE(_game.Shows("bingos") || _game.Shows("players"));
    EXPECT_TRUE(_game.Shows("Few")) << "the last bingos glow";
    room->Data()->ServerRoomState = ServerRoomState::InterMission;
    room->OnChangeStateCompleted.Raise(*room->Data());
    EXPECT_FALSE(_game.Shows("Few"));
    EXPECT_EQ(CompareWithScreen({{"BingosLeft/NoRound", "No"}, {"BingosLeft/BingosTitle", "bingos left"}}), "");
}

// One lamp burns for each bingo that is left.
TEST_F(RoomTest, LampsBurnAgainInTheNextRound) {
    EnterRound(1);
    const auto room = Game::GetFeature<RoomFeature>();
    const auto countLamps = [] {
        int lamps = 0;
        stage::Get<stage::Scene>().Root().ForEach([&](const stage::Object& object) {
            // A lamp burns if it is active together with its parents and has a size. The size
            // matters, because a lamp that has shrunk to nothing is still active but can't be
            // seen.
            lamps += object.Name() == "Lit" && object.IsActiveInHierarchy() && object.GetTransform().LossyScale().x > 0;
        });
        return lamps;
    };
    // The number falls from 10 to 7 and then rises to 9. The rise is what happens when a new round
    // brings new bingos, and the lamps that went out must burn again.
    for (const int left : {10, 7, 9}) {
        room->Data()->BingoesLeft = left;
        room->OnChangeInfoCompleted.Raise(*room->Data());
        _game.Pass(2);
        EXPECT_EQ(countLamps(), left);
    }
    room->Data()->ServerRoomState = ServerRoomState::InterMission;
    room->OnChangeStateCompleted.Raise(*room->Data());
    // No time has passed since the change of state, so the lamps must go out at once.
    EXPECT_EQ(countLamps(), 0) << "between two rounds";
}

// A missed number turns white. Without the mark behind it, the player couldn't read it.
TEST_F(RoomTest, AMissedNumberIsMarkedUntilItIsDaubed) {
    EnterRound(2);
    const stage::Object* const mark = stage::Get<stage::Scene>().Find(Square(1, 2))->Descendant("Frame");
    // The newest ball isn't missed yet. When the second ball comes, the mark appears on the first
    // number, while the second one still waits.
    _round->CallBall(_round->NumberAt(1, 2));
    EXPECT_FALSE(mark->IsActive()) << "the mark must wait for the next ball";
    _round->CallBall(_round->NumberAt(1, 7));
    EXPECT_FALSE(stage::Get<stage::Scene>().Find(Square(1, 7))->Descendant("Frame")->IsActive());
    // Looks 40 times within 1.2 seconds, to make sure that the mark stays and doesn't blink.
    for (int frame = 0; frame < 40; ++frame) {
        EXPECT_TRUE(mark->IsActive()) << frame;
        _game.Pass(0.03);
    }
    const auto fill = [](const std::string& square) {
        return stage::Get<stage::Scene>().Find(square)->Descendant("Frame/Fill")->Find<stage::Image>();
    };
    // The colour for the first column. The 7th square is in the second column, and must differ.
    const stage::Color blue = fill(Square(1, 2))->GetColor();
    _game.Press(Square(1, 2));
    EXPECT_FALSE(mark->IsActive());
    // The 7th square's number was the newest ball until now. Another ball is needed before it
    // counts as missed and its mark can be compared.
    _round->CallBall(_round->NumberAt(1, 3));
    EXPECT_NE(fill(Square(1, 7))->GetColor(), blue) << "the mark has the colour of the ball";
    // The second card has the last number of a column.
    const int last = _round->NumberAt(2, 10), other = _round->NumberAt(2, 6);
    // The check below depends on this number. 30 is the last of the second column, where a plain
    // division is off by one: 30 / 15 gives 2, the index of the third column, while 29 / 15 gives
    // 1.
    ASSERT_EQ(last, 30);
    // The number of position 1 comes last, so that the two before it are no longer the newest ball
    // and have their marks.
    for (const int number : {last, other, _round->NumberAt(2, 1)}) Call(number);
    EXPECT_EQ(fill(Square(2, 10))->GetColor(), fill(Square(2, 6))->GetColor());
    // A wrong claim hides the marks for a while, a bingo for good, and the end of the round hides those of all cards.
    const auto isMarked = [this](int card, int position) {
        return stage::Get<stage::Scene>().Find(Square(card, position))->Descendant("Frame")->IsActive();
    };
    _game.Press("Bingo 2");
    // The claim concerns the second card only, so the mark on the first card must stay.
    EXPECT_TRUE(isMarked(1, 7) && !isMarked(2, 10));
    // Longer than the three seconds for which a wrong claim blocks the card.
    _game.Pass(3.5);
    EXPECT_TRUE(isMarked(1, 7) && isMarked(2, 10));
    _round->AnswerBingo(2);
    EXPECT_TRUE(isMarked(1, 7) && !isMarked(2, 10));
    Game::GetFeature<RoomFeature>()->SkipRound();
    EXPECT_FALSE(isMarked(1, 7));
}

TEST_F(RoomTest, JoinedRoomOpensDuringAnotherTransition) {
    // The player joins a room, and a transition to the lobby is requested immediately afterwards.
    // The room must still open in the end.
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    Game::GetService<ClientFSM>()->PerformTransition(StateTransitionId::ToLobby);
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
}

// The bingo button works while the player chooses a card to shuffle.
TEST_F(RoomTest, WinningCardCanNoLongerBeChosen) {
    EnterRound(2);
    DaubColumn(1);
    Board()->ActivateSelectCardState(ShuffleButtonState::StartChoosing);
    // This button covers a card while the player may choose it. Its state shows whether the first
    // card can be picked.
    const auto& choice = Board()->GetCard(1)->GetCardBaseView()->CardButton()->GetObject();
    EXPECT_TRUE(choice.IsActive());
    _game.Press("Bingo 1");
    Board()->ActivateSelectCardState(ShuffleButtonState::StopChoosing);
    // Choosing is stopped between the claim and its answer, so that the check after the answer
    // begins with an inactive button and sees whether starting again activates it.
    EXPECT_FALSE(choice.IsActive());
    _round->AnswerBingo(1);
    Board()->ActivateSelectCardState(ShuffleButtonState::StartChoosing);
    EXPECT_FALSE(choice.IsActive()) << "a shuffle would be wasted on a card that has won";
}

TEST(StakesTest, RaisingTheStakeSkipsItsGuide) {
    // Without a press on "Plus" the guide must be sent once, and after the press not at all. The
    // first run proves that the guide is due at this level.
    for (const bool raises : {false, true}) {
        Game game({}, "assets", {.seed = 1, .level = 5});
        game.EnterLobby(0.5);
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(1);
        if (raises) game.Press("Plus");
        RoomPlayer(game, 1).Buy(1);
        game.OnServer().Change<pellavo::UserStateGetBeforeResponse>().mutable_tutorialv2();
        pellavo::PlayerStateChange push;
        // The guides are requested directly from the practice server. This shows its decision
        // without waiting for the next level or round.
        practice::AddGuides(game.OnServer(), 5, false, push);
        EXPECT_EQ(std::ranges::count(push.guides().guides(), "newlobby_shadowtier"), raises ? 0 : 1);
    }
}

// Without a daub alert, only a card with a bingo lights up.
TEST(BingoAlertTest, CardWithABingoLightsUpWithoutADaubAlert) {
    Game game({}, "assets", {.seed = 1, .level = 12});
    game.EnterLobby();
    // The game begins with a daub alert for five minutes.
    game.Pass(5 * 60);
    SampleRound round;
    game.WaitFor("Buy 1");
    round.Buy(2);
    round.Begin();
    game.WaitFor("Bingo 2");
    game.Pass(1);
    std::string numbers;
    const auto& sign = *stage::Get<stage::Scene>().Find("Bingo 1")->Descendant("Enamel")->Find<stage::ClipPlayer>();
    for (int position = 1; position <= 5; ++position) {
        const int number = round.NumberAt(1, position);
        // Builds the expected text for several widgets of the same name, whose values are joined
        // with "|", such as "3|7|9|11|14".
        numbers += (position > 1 ? "|" : "") + std::to_string(number);
        round.CallBall(number);
        // Checked before each press, also before the fifth: four daubs and a called number are not
        // yet a bingo.
        EXPECT_EQ(CompareWithScreen({{"Enamel/Ready", ""}, {"Winning/Text", ""}}), "");
        EXPECT_FALSE(sign.IsPlaying());
        game.Press("1:" + std::to_string(number));
    }
    // The fifth daub has completed the column, and no time has passed since.
    EXPECT_TRUE(sign.IsPlaying()) << "the sign jumps";
    const auto winning = [&](int position) {
        return "1:" + std::to_string(round.NumberAt(1, position)) + "/Winning/Text";
    };
    EXPECT_EQ(CompareWithScreen({{winning(1), std::to_string(round.NumberAt(1, 1))}, {winning(2), ""}}), "")
        << "the numbers light up one after the other";
    // After a second, all five numbers are lit. The first button is ready, while the second card,
    // which has no bingo, stays dark.
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"AlertTag/AlertLeft", ""}, {"Bingo 1/Enamel/Ready", "button"},
                  {"Bingo 2/Enamel/Ready", ""}, {"Winning/Text", numbers}}),
        "");
}

TEST(StakesTest, ChosenStakeIsKeptForTheNextVisit) {
    Game game({}, "assets", {.seed = 1, .level = 8});
    game.EnterLobby(1);
    // The first visit begins at the lowest stake and raises it before leaving. The second visit
    // must open with the raised stake.
    for (const bool isFirst : {true, false}) {
        game.Press("Play");
        game.WaitFor("Buy 1");
        game.Pass(1);
        // The price per card doubles from 250 to 500, and each button multiplies it by its number
        // of cards: 250, 500, 750 and 1000 at first, twice as much on the second visit.
        EXPECT_EQ(
            CompareWithScreen({{"Coins/CoinPrice", isFirst ? "250|500|750|1000" : "500|1000|1500|2000"},
                {"Tier1/Chosen", isFirst ? "button-gold" : ""}, {"Tier2/Chosen", isFirst ? "" : "button-gold"},
                {"Tier2/Lock", ""}, {"Tier3/Lock", "padlock"}, {"Extras/Object/Chest1", ""},
                {"Extras/Object/Chest2", ""}, {"Button/Rim", isFirst ? "" : "stake-2|stake-2|stake-2|stake-2"},
                {"Object/Reached", isFirst ? "pill filled to 0.125" : "pill filled to 0.25"},
                {"Object/Within", "pill filled to 0.25"}, {"Tier1/Doubled", isFirst ? "boosters/double-chests" : ""},
                {"Tier2/Doubled", isFirst ? "" : "boosters/double-chests"},
                {"Stake/Minus", isFirst ? "button-white-disabled disabled" : "button-white"},
                {"Stake/Plus", isFirst ? "button-white" : "button-white-disabled disabled"}}),
            "");
        // The list of players shows the prizes for this stake.
        game.Press("RanksTab");
        game.Pass(0.5);
        EXPECT_EQ(CompareWithScreen({{"Prize/Coins/Amount", isFirst ? "1050|130|100" : "2100|260|200"},
                      {"Row(Clone)/Trophy", "cup|cup|cup"},
                      {"Row(Clone)/Place", "badge-gold|badge-silver|badge-bronze"}, {"Row(Clone)", "row-own"}}),
            "");
        EXPECT_EQ(game.Shows("TinRunabout"), isFirst) << "the player has switched off the cars since then";
        if (isFirst) {
            SoundRecorder sounds(game);
            game.Press("Plus");
            game.Pass(0.5);
            EXPECT_TRUE(sounds.Heard("sfx_dp_up_1"));
            EXPECT_EQ(CompareWithScreen({{"Prize/Coins/Amount", "2100|260|200"}}), "");
            EXPECT_TRUE(stage::Get<stage::Scene>().Find("Buy 1")->Descendant("Sparks")->IsActive());
            // Goes down once and then up again below, so both directions are tried and the room is
            // left at the second stake.
            game.Press("Minus");
            game.Pass(0.5);
            EXPECT_TRUE(sounds.Heard("sfx_dp_down_2"));
            EXPECT_EQ(CompareWithScreen({{"Coins/CoinPrice", "250|500|750|1000"}}), "");
            game.Press("Plus");
            // Switched off during the first visit. The second visit must therefore show no car.
            Game::GetFeature<SettingsFeature>()->OnDriveBy(false);
        }
        game.Press("Leave");
        game.WaitFor("WorldTour");
        game.Pass(1);
    }
}

// The player visits a room, another one, and the first one again.
TEST(RoomVisitsTest, EachRoomShowsItsOwnData) {
    Game game({}, "assets", {.seed = 1, .level = 30});
    game.EnterLobby(1);
    std::vector<std::string> first;
    // Room 1 comes first and last. Its two readings must be equal, so nothing from rooms 4 and 7
    // may remain. Those two are checked for what belongs to them alone.
    for (const int room : {1, 4, 7, 1}) {
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(room);
        game.WaitFor("Buy 1");
        game.Pass(1);
        if (room == 7) {
            EXPECT_EQ(CompareWithScreen(
                          {{"Lines/Object/Logo", "lobby/titles/midnight-carousel"}, {"Lines/Object/RoomName", ""}}),
                "");
            game.Press("Got it");
            game.Pass(1);
        } else if (room == 4) {
            EXPECT_EQ(CompareWithScreen({{"Object/RoomName", "Caravan Court"}, {"Chat/Where", "Caravan Court"},
                          {"Headline/Host", "hosts/i19"}, {"Medal/Token", "minigames/date"},
                          {"Collecting/Amount", "0/50"}, {"Look/Things", "0/6"}}),
                "");
            game.Press("Collection");
            game.WaitFor("Packed for the Dunes");
            game.Press("Close");
            game.Pass(1);
            pellavo::InstanceStateChange idle;
            // The state is sent by the test, to see the text for a room without enough players.
            idle.set_state(static_cast<int>(ServerRoomState::Idle));
            game.OnServer().Push(idle);
            game.Pass(0.2);
            EXPECT_EQ(CompareWithScreen({{"Marquee/What", "Waiting for players"}}), "");
        } else if (first.empty()) {
            // This branch is for the first visit to room 1, when there is nothing to compare with
            // yet.
            first = ReadRoom();
        } else {
            EXPECT_EQ(Changes(first, ReadRoom()), "");
        }
        game.Press("Leave");
        game.WaitFor("WorldTour");
        game.Pass(1);
        EXPECT_EQ(game.Shows("Caravan Court"), room == 4) << "the lobby shows the continent of the last room";
    }
}

TEST(StakesTest, HighestStakeCanBePlayed) {
    Game game({}, "assets", {.seed = 1, .level = 72});
    game.EnterLobby(0.5);
    // This creates the round in room 3, so the test needn't go through the lobby.
    SampleRound round(3);
    game.WaitFor("Buy 4");
    // Close the explanation of the room's minigame.
    game.Press("Close");
    // At the highest stake, three or four cards are sure to have a chest. Only the button for four cards shows it.
    const auto room = Game::GetFeature<RoomFeature>()->Data();
    // The data is changed in a copy, which then replaces the original as a whole. Anyone who still
    // holds the old pointer sees no change.
    const auto told = std::make_shared<pellavo::RoomInfoResponse_RoomData>(*room->ServerRoomData);
    // The last entry belongs to the highest stake. The indices below count from 0, so 2 and 3 mean
    // three and four cards.
    auto& chests = *told->mutable_chestcardmin()->rbegin();
    for (const int cards : {2, 3}) chests.mutable_cardsnums(cards)->set_value(1);
    // At the same stake, more cards carry more souvenirs.
    auto& souvenirs = *told->mutable_shadowcardsmin()->rbegin()->mutable_cardsnums();
    // One card gets 1 souvenir, four cards get 4. At the lowest stake the numbers stay at 1 for
    // each button, and the text must change with the stake.
    for (int cards = 0; cards < souvenirs.size(); ++cards) souvenirs[cards].set_value(cards + 1);
    room->ServerRoomData = told;
    EXPECT_EQ(CompareWithScreen({{"Body/Count", "1 card|2 cards|3 cards|4 cards"},
                  {"Coins/CoinPrice", "500|1000|1500|2000"}, {"Cards/Card2/Object", "card|card|card"},
                  {"Cards/Card4/Object", "card"}, {"Tokens/Number", "4|8|12|16"}, {"Pieces/PiecesNumber", "1|1|1|1"},
                  {"Lines/Object/RoomName", "The Captain's Table"}, {"Collection/Pieces", "0/6"},
                  {"Marquee/What", "Time to pick cards"}, {"Stake/Minus", "button-white-disabled disabled"},
                  {"Stake/Plus", "button-white"}, {"Tier1/Chosen", "button-gold"}, {"Tier2/Chosen", ""}}),
        "");
    // Seven presses lead from the first stake to the eighth. The price of one card grows with it,
    // from 500 to 8 × 500 = 4000.
    for (int tier = 2; tier <= 8; ++tier) game.Press("Plus");
    game.Pass(0.5);
    EXPECT_EQ(
        CompareWithScreen({{"Coins/CoinPrice", "4000|8000|12K|16K"}, {"Button/Rim", "stake-8|stake-8|stake-8|stake-8"},
            {"Pieces/PiecesNumber", "1|2|3|4"}, {"Stake/Minus", "button-white"},
            {"Stake/Plus", "button-white-disabled disabled"}, {"Tier1/Chosen", ""}, {"Tier", "of set 1"}}),
        "");
    auto& scene = stage::Get<stage::Scene>();
    EXPECT_TRUE(scene.Find("Tier8")->Descendant("Chosen")->IsActiveInHierarchy());
    EXPECT_TRUE(scene.Find("Buy 4")->Descendant("Chest5")->IsActiveInHierarchy());
    EXPECT_FALSE(scene.Find("Buy 3")->Descendant("Chest5")->IsActiveInHierarchy());
    game.CheckScreen("room-highest-stake");
    EXPECT_FALSE(scene.Find("AutoDaub")->IsActiveInHierarchy());
    // The shop opens if the player can't pay for this stake.
    const auto inventory = Game::GetService<InventoryBingoService>();
    const std::int64_t coins = Game::Held(ItemType::Coins);
    // Less than the price of a single card at this stake, so the purchase of four can't succeed.
    inventory->SetBalance(ItemType::Coins, 3450);
    game.Press("Buy 4");
    game.WaitFor("Pocket of coins");
    game.Pass(0.5);
    game.Press("Close");
    inventory->SetBalance(ItemType::Coins, coins);
    // Auto daub is offered before the first ball.
    const auto& bought = scene.Find("Buy 4")->GetTransform();
    const stage::Object& other = *scene.Find("Buy 1");
    // A copy of the position before the purchase. The same button then holds the bought cards, and
    // must begin its move from here.
    const stage::Vector3 place = bought.Position();
    PressBuy(game, round, 4);
    EXPECT_NEAR(bought.Position().x, place.x, 1) << "the bought cards fly from their button";
    game.Pass(1.5);
    // Checks both, since a button that is invisible but can still be pressed would sell cards in
    // the wrong phase.
    EXPECT_FALSE(game.Shows("Buy 1") || game.CanPress(other));
    EXPECT_TRUE(game.CanPress(*scene.Find("AutoDaub")));
    EXPECT_EQ(CompareWithScreen({{"Marquee/What", "Your round starts in"}, {"Body/Count", "4 cards"},
                  {"Coins/CoinPrice", ""}, {"Extras/Tokens", ""}, {"Offer/AutoDaubPrice", "1.3K"}}),
        "");
    game.CheckScreen("room-highest-pregame");
    // A label below the balls shows how long the daub alert lasts, which lights up called squares.
    round.Begin();
    game.Pass(1);
    EXPECT_EQ(
        CompareWithScreen({{"AlertTag/AlertLeft", "04m"}, {"BingosLeft/Bingos", "10"}, {"Object/Players", "9"}}), "");
    game.CheckScreen("room-highest-round");
    round.CallBall(round.NumberAt(1, 1));
    game.Press("1:" + std::to_string(round.NumberAt(1, 1)));
    game.Pass(0.3);
    EXPECT_EQ(CompareWithScreen({{"TextAnimation(Clone)/Words", "+9"}}), "") << "experience";
    // The shop also opens if the player can't pay for auto daub.
    inventory->SetBalance(ItemType::Coins, 0);
    // With no coins, the press must lead to the shop and must not buy. The balance is restored
    // below, before the real purchase.
    game.Press("AutoDaub");
    game.WaitFor("Pocket of coins");
    game.Press("Close");
    game.Pass(1);
    inventory->SetBalance(ItemType::Coins, coins);
    // A double tap counts as one press. The first press buys auto daub, a later one switches it off.
    game.server.AnswerNext("purchase_auto_daub", pellavo::PurchaseAutoDaubResponse());
    SoundRecorder sounds(game);
    game.Press("AutoDaub");
    const auto autoDaub = Game::GetFeature<AutoDaubFeature>();
    game.WaitUntil([&] { return autoDaub->Data().IsAutoDaubBought; }, "the server's answer");
    // This press comes directly after the purchase and belongs to it, so auto daub must stay on.
    game.Press("AutoDaub");
    EXPECT_TRUE(autoDaub->Data().IsAutoDaub);
    game.Pass(0.5);
    EXPECT_TRUE(sounds.Heard("sfx_Generic_click_purchase"));
    EXPECT_EQ(CompareWithScreen({{"AutoDaub/On", "On"}, {"AutoDaub/Off", ""}, {"Offer/AutoDaubPrice", ""}}), "");
    // After a pause, two quick taps must switch it off. If they counted separately, the second
    // would switch it on again.
    for (int tap = 0; tap < 2; ++tap) game.Press("AutoDaub");
    EXPECT_FALSE(autoDaub->Data().IsAutoDaub);
    EXPECT_EQ(CompareWithScreen({{"AutoDaub/On", ""}, {"AutoDaub/Off", "Off"}}), "");
}

// The player presses the back key again while they are leaving the room. This must do no harm, whether or not the key
// is blocked at that moment.
TEST_F(RoomTest, BackKeyIsSafeWhileLeaving) {
    _round.emplace();
    _game.WaitFor("Buy 1");
    // Used as the condition of WaitUntil, so the key is pressed again each time the condition is
    // checked. The short pauses spread the presses over the whole way to the lobby.
    const auto goBack = [this] {
        Game::GetService<ClientFSM>()->OnBackButtonPressed();
        _game.Pass(0.02);
        return IsIn(StateId::Lobby);
    };
    _game.WaitUntil(goBack, "the lobby to appear");
}

TEST_F(RoomTest, SlowLeavingShowsTheLoadingScreen) {
    _round.emplace();
    _game.WaitFor("Buy 1");
    // The answer takes 5 seconds. After 2 of them, the player must see that something is going on.
    _game.server.DelayNext("leave_room", 5);
    _game.Press("Leave");
    _game.Pass(2);
    EXPECT_TRUE(_game.Shows("LoadingScreen(Clone)"));
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    // Gives the loading screen time to go. It must not stay in front of the lobby.
    _game.Pass(2);
    EXPECT_FALSE(_game.Shows("LoadingScreen(Clone)"));
}

TEST_F(RoomTest, ARefusedPurchaseCanBeTriedAgain) {
    _round.emplace();
    _game.WaitFor("Buy 2");
    _game.Pass(1);
    // The server refuses the purchase: SampleRound has put the player into the room without the server's knowledge.
    for (int attempt = 0; attempt < 2; ++attempt) {
        _game.Press("Buy 2");
        _game.WaitFor("Ok");
        _game.Press("Close");
        _game.Pass(1);
    }
    // After two refusals, an accepted purchase must still lead to the break before the round.
    _round->Buy(2);
    EXPECT_EQ(Game::GetFeature<RoomFeature>()->CurrentRoomSubState(), RoomSubState::PreGame);
}

TEST_F(RoomTest, ChestsAppearOnTheOuterSides) {
    EnterRound(4);
    std::string sides;
    // Adds two letters per card, first for the chest and then for the souvenir. "LRRLLRRL" means
    // that cards 1 and 3 have the chest on the left and the souvenir on the right, and cards 2 and
    // 4 the other way round.
    for (const auto& card : Board()->CardControllers())
        for (const char* const part : {"ChestPlace", "Piece"})
            sides += card->GetCardBaseView()->GetObject().Descendant(part)->GetRect()->AnchorMin().x > 0 ? 'R' : 'L';
    EXPECT_EQ(sides, "LRRLLRRL");
}

// The room's headline shows how long the prize for its souvenirs is doubled.
TEST_F(RoomTest, DoubledCollectionShowsItsTimeLeft) {
    // Added before the round is created, so the room opens with the booster already active.
    AddBooster("double_achievement", "10201");
    _round.emplace(2);
    _game.WaitFor("DoubledFor");
    _game.Pass(1);
    // A little of the two minutes has passed already, and the label shows whole minutes, rounded
    // down.
    EXPECT_EQ(TextAt("DoubledFor"), "01m");
    _game.CheckScreen("room-doubled");
    // With the time spent above, this is more than two minutes, so the booster has expired while
    // the room stayed open.
    _game.Pass(120);
    EXPECT_FALSE(_game.Shows("DoubledFor"));
}

// A discount can begin while the room is open. Each discount has its own prices.
TEST_F(RoomTest, DiscountChangesThePricesUntilItExpires) {
    _round.emplace(2);
    _game.WaitFor("Lemon Steps");
    _game.Pass(1);
    const auto& room = Game::GetFeature<RoomFeature>()->Data();
    const auto told = std::make_shared<pellavo::RoomInfoResponse_RoomData>(*room->ServerRoomData);
    // Sets the prices of the other discounts to 0. A room that took the first discount it finds
    // would then show wrong prices, and the discount used at the end must show "Free".
    for (auto& tier : *told->mutable_cardprice())
        for (auto& price : *tier.mutable_cardsnums())
            for (auto& discounted : *price.mutable_discountedvalues())
                if (discounted.roomdiscount() != "coast_at_half_price") discounted.set_value(0);
    room->ServerRoomData = told;
    AddBooster("room_discount", "coast_at_half_price");
    // Each price is half of the old one: 500 becomes 250, 750 becomes 375, 1000 becomes 500 and
    // 1500 becomes 750.
    EXPECT_EQ(CompareWithScreen({{"Coins/CoinPrice", "250|375|500|750"}, {"Price/OldPrice", "500|750|1000|1500"},
                  {"Price/Free", ""}}),
        "");
    _game.CheckScreen("room-discount");
    // One second more than the booster lasts. The usual prices must return without a new message
    // from the server.
    _game.Pass(121);
    EXPECT_EQ(CompareWithScreen({{"Coins/CoinPrice", "500|750|1000|1500"}, {"Price/OldPrice", ""}}), "");
    AddBooster("room_discount", "a_round_on_the_house");
    EXPECT_EQ(CompareWithScreen({{"Coins/CoinPrice", ""}, {"Price/Free", "Free|Free|Free|Free"}}), "");
}

TEST_F(RoomTest, ShuffledCardShowsTheNewPositions) {
    EnterRound(1);
    // Daubed squares are needed, so that the test sees whether the covers move together with the
    // numbers.
    DaubColumn(1);
    Game::GetFeature<BoardFeature>()->Shuffle(1, {{"1", 2}, {"3", 1}});
    // The model is shuffled first, and the card on the screen follows. The order matters, because
    // the card shows the positions that the model holds.
    Board()->GetCard(1)->Shuffle();
    _game.Pass(1.5);
    const auto screen = Look();
    // For each position, the number and the cover on the screen must match the square that the
    // model has there after the shuffle.
    for (const auto& [position, square] : Game::GetFeature<BoardFeature>()->FindCard(1)->ShuffledSquares()) {
        EXPECT_EQ(screen.Squares.at({1, position}).Number, std::to_string(square->Number)) << position;
        EXPECT_EQ(screen.Squares.at({1, position}).IsCovered, square->IsDaubOrFree()) << position;
    }
}

TEST_F(RoomTest, WrongClaimDisablesOnlyTheBingoButton) {
    EnterRound(2);
    _game.Press("Bingo 1");
    EXPECT_FALSE(Look().BingoButtons.at(1).CanBePressed);
    // The first button counts down from 3, and the second one keeps its title and stays usable.
    EXPECT_EQ(
        CompareWithScreen({{"Enamel/Title", "3|B I N G O"}, {"Enamel/Face", "button-purple-disabled|button-purple"}}),
        "")
        << "the seconds left";
    EXPECT_TRUE(_game.Shows("Cooling"));
    const auto& paper = *Board()->GetCard(1)->GetCardBaseView()->GetObject().Descendant("Paper");
    EXPECT_EQ(paper.Find<stage::Animator>()->CurrentState().Name, "Small") << "the card shakes";
    _round->CallBall(_round->NumberAt(1, 3));
    // During the countdown, squares on the same card can still be daubed.
    _game.Press(Square(1, 3));
    EXPECT_TRUE(Look().Squares.at({1, 3}).IsCovered);
    _game.Pass(3.2);
    EXPECT_TRUE(Look().BingoButtons.at(1).CanBePressed);
    EXPECT_FALSE(_game.Shows("Cooling"));

    _game.Press("Bingo 2");
    // Two of the three seconds are over, so the title shows 1.
    _game.Pass(2);
    EXPECT_EQ(CompareWithScreen({{"Enamel/Title", "B I N G O|1"}}), "");
    // The round ends in the middle of the countdown. After another 1.2 seconds the countdown would
    // be over, at 3.2 seconds in all, but it must not enable the button again.
    _round->End();
    _game.Pass(1.2);
    EXPECT_EQ(CompareWithScreen(
                  {{"Enamel/Face", "button-purple-disabled|button-purple-disabled"}, {"Safe/PowerUp", "disabled"}}),
        "")
        << "the round is over";
}

// Nothing can be pressed until the claim is answered. Then the card shows the result, and balls called in the meantime
// can still be daubed.
TEST_F(RoomTest, RoundContinuesAfterAnyClaimAnswer) {
    EnterRound(3);
    // Each card gets a complete column, so that the three claims below differ only in their
    // answers.
    for (const int card : {1, 2, 3}) DaubColumn(card);
    // Delay the server's answers by a minute, because the test gives the answers itself.
    _game.network->SetFaults({.shortestDelay = 60, .longestDelay = 60});
    // Claims a bingo, and calls a number of the same card while the claim is pending. The square
    // must refuse the press, and the button must stop asking for attention. Each answer below then
    // decides what becomes of the card.
    const auto claim = [&](int card) {
        _game.Press("Bingo " + std::to_string(card));
        Call(_round->NumberAt(card, 10));
        _game.Pass(1.5);
        EXPECT_FALSE(_game.TryPress(Square(card, 10)));
        EXPECT_FALSE(Board()->GetCard(card)->GetCardBaseView()->BingoButtonAlertAnim()->IsPlaying());
    };

    claim(1);
    // The request itself has failed, which isn't the player's mistake. The button must work again
    // without a cooldown.
    Game::GetFeature<BingoFeature>()->OnBingoResponse(Result<pellavo::BingoResponse>::Failure("refused"), 1);
    _game.Press(Square(1, 10));
    EXPECT_TRUE(Look().Squares.at({1, 10}).IsCovered);
    EXPECT_TRUE(Look().BingoButtons.at(1).CanBePressed);

    claim(2);
    // The server has rejected the claim. Squares can be daubed at once, but the button returns
    // only after the three seconds of the cooldown.
    _round->AnswerBingo(2, false);
    _game.Press(Square(2, 10));
    EXPECT_TRUE(Look().Squares.at({2, 10}).IsCovered);
    _game.Pass(3.2);
    EXPECT_TRUE(Look().BingoButtons.at(2).CanBePressed);

    claim(3);
    _round->AnswerBingo(3);
    _game.Pass(0.5);
    EXPECT_TRUE(_game.Shows("Bingo!"));
    // A card that has won has no bingo button any more, unlike the two cases above.
    EXPECT_FALSE(Look().BingoButtons.contains(3));
    _game.Press(Square(2, 9));
    _game.Pass(1);
    EXPECT_TRUE(_game.Shows("1st"));
}

TEST_F(RoomTest, FreeDaubsLightUpBingo) {
    EnterRound(1);
    const auto bingo = Game::GetFeature<BingoFeature>();
    // The server chooses the squares, so the number of daubs that complete a pattern isn't known.
    // The limit is one less than the 25 squares, and ends the loop even if no pattern appears.
    for (int daubs = 0; daubs < 24 && !bingo->AvailablePatterns(1).Successful; ++daubs) {
        _round->TriggerEffect(BonusEffectType::daubs);
        _game.Pass(1.5);
    }
    stage::Object& card = Board()->GetCard(1)->GetCardBaseView()->GetObject();
    // The player has pressed nothing, so the alert must react to free daubs as well.
    EXPECT_TRUE(card.Find<CardBaseView>()->BingoButtonAlertAnim()->IsPlaying());
    EXPECT_EQ(card.Descendant("Paper")->Find<stage::Animator>()->CurrentState().Name, "Small") << "each hit shakes it";
}

// Players can join a round until a few balls have been called.
TEST_F(RoomTest, WatchersSeeHowTheRoundGoesOn) {
    // Two bots and the player make the 3 players that the screen shows below.
    _game.server.Part<practice::Rooms>().bots = 2;
    _game.Press("Play");
    _game.WaitFor("Buy 1");
    _game.Pass(1);
    EXPECT_EQ(
        CompareWithScreen({{"Object/Players", "3"}, {"Object/PlayersTitle", "players"}, {"Marquee/When", "00:18"}}),
        "");
    _game.Pass(3);
    EXPECT_EQ(CompareWithScreen({{"Marquee/When", "00:15"}}), "");
    // The shop stays open while the countdown goes from 15 to 3 seconds. A player with cards would
    // be told about the start, but this one has bought none.
    _game.Press("Shop");
    _game.Pass(12);
    EXPECT_FALSE(_game.Shows("Round starts in")) << "it isn't the player's round";
    _game.Press("Close");
    // Starts the round on the server, though the player has no cards for it.
    _game.server.Part<practice::Rooms>().Of(_game.OnServer()).StartGame();
    _game.Pass(4);
    EXPECT_EQ(CompareWithScreen({{"Marquee/What", "Balls left to join"}, {"Marquee/When", "5"}}), "");
    _game.Pass(5);
    EXPECT_EQ(CompareWithScreen({{"Marquee/When", "4"}}), "");
    // Enough balls have been called by now that nobody can join any more. The headline changes
    // from the balls left to the bingos left.
    _game.Pass(12);
    EXPECT_EQ(CompareWithScreen({{"Marquee/What", "Bingos left"}, {"Marquee/When", "10"}}), "");
    // Two different messages are prepared. The first carries only the bingos, so the number of
    // players must stay at 3 until the second one brings 5.
    pellavo::InstanceBingoChange bingo;
    bingo.set_bingos_left(8);
    _game.OnServer().PushInRoom(bingo);
    pellavo::InstanceInfoChange info;
    info.set_players(5);
    info.set_bingos_left(8);
    _game.Pass(0.2);
    EXPECT_EQ(CompareWithScreen({{"Marquee/When", "8"}, {"Object/Players", "3"}}), "");
    _game.OnServer().PushInRoom(info);
    _game.Pass(0.2);
    EXPECT_EQ(CompareWithScreen({{"Marquee/When", "8"}, {"Object/Players", "5"}}), "");
    // The board with all numbers marks those of this round, until the next one begins.
    _game.Press("BallsTab");
    _game.Pass(0.5);
    const auto countMarked = [] {
        const auto board = Look().Board;
        // The number 75 serves as the example of a number that isn't marked, and those that look
        // different are counted.
        return std::ranges::count_if(board, [&](const auto& entry) { return entry.second != board.at(75); });
    };
    EXPECT_GT(countMarked(), 0);
    // A new round on the server must clear the marks of the previous one.
    _game.server.Part<practice::Rooms>().Of(_game.OnServer()).StartGame();
    _game.Pass(2);
    EXPECT_EQ(countMarked(), 0);
}

TEST_F(RoomTest, JoiningARunningRoundDaubsEarlierNumbers) {
    auto& rooms = _game.server.Part<practice::Rooms>();
    // Ascending balls and a first column of 1 to 5 make the course of the round known: the first
    // two balls, 1 and 2, are both on the player's card.
    rooms.rigging.draw = [](std::vector<int>& balls) { std::ranges::sort(balls); };
    rooms.rigging.deal = [](std::vector<practice::Card>& cards) {
        for (int row = 0; row < 5; ++row) cards[0].mutable_card(0)->set_numbers(row, row + 1);
    };
    _game.Press("Play");
    _game.WaitFor("Buy 1");
    rooms.Of(_game.OnServer()).StartGame();
    // The cards are bought only after these balls, so both numbers were called before the player
    // had a card.
    _game.WaitUntil([] { return Game::GetFeature<BallsLineFeature>()->IsAppearedNumber(2); }, "the second ball");
    _game.Press("Buy 1");
    _game.WaitFor("Bingo 1");
    _game.Pass(4);
    // 1 and 2 are daubed without a press, while 5, which wasn't called before the purchase, is
    // not.
    EXPECT_EQ(CompareWithScreen({{"1:1/Daub/Text", "1"}, {"1:2/Daub/Text", "2"}, {"1:5/Daub/Text", ""}}), "");
}

// The cards carry a chest, a souvenir, and bonuses on their squares.
TEST_F(RoomTest, CardsShowWhatTheyCarry) {
    int first = 0;
    auto& rigging = _game.server.Part<practice::Rooms>().rigging;
    rigging.deal = [&](std::vector<practice::Card>& cards) {
        // The card is an index from 0, but the square counts from 1. The order of the two calls to
        // add_square matters, because the list holds the amount first and then the square.
        const auto add = [&](std::size_t card, const char* type, int amount, int square) {
            auto& bonus = *cards[card].add_bonuses();
            bonus.set_type(type);
            bonus.add_square(amount);
            bonus.add_square(square);
        };
        // Removes the bonuses that were dealt by chance, so that the three below are the only
        // ones.
        for (auto& card : cards) card.clear_bonuses();
        add(0, "coins", 20, 1);
        add(0, "daub_bombs", 1, 7);
        add(1, "house", 1, 3);
        cards[0].mutable_shadow_card()->set_collectibleid(101201);
        cards[1].set_chest("copper");
        // Remembered for the draw, which must come after the deal. The number becomes the first
        // ball.
        first = cards[0].card(0).numbers(0);
    };
    // Swaps two balls instead of overwriting one, so each number still occurs exactly once.
    rigging.draw = [&](std::vector<int>& balls) { std::iter_swap(balls.begin(), std::ranges::find(balls, first)); };
    _game.Press("Play");
    RoomPlayer(_game, 1).Buy(2);
    SoundRecorder sounds(_game);
    _game.WaitFor("Bingo 2");
    // The coin comes first. At this moment the bomb must not have appeared.
    _game.WaitFor("CoinAppearAnim(Clone)");
    EXPECT_FALSE(_game.Shows("BombAppearAnimation(Clone)")) << "one bonus after the other";
    _game.Pass(4);
    EXPECT_EQ(sounds.Missing({"sfx_chest_land", "sfx_Game_start_treasures"}), std::vector<std::string>());
    const auto bonusOn = [](int card, int position) {
        const int number = Game::GetFeature<BoardFeature>()->FindCard(card)->FindSquare(position)->Number;
        return std::to_string(card) + ":" + std::to_string(number) + "/Bonus/Icon";
    };
    EXPECT_EQ(
        CompareWithScreen({{bonusOn(1, 1), "icons/coins"}, {bonusOn(1, 7), "bomb"}, {bonusOn(2, 3), "icons/houses"},
            {"Bingo 1/Piece/CardCollectible(Clone)", "collectibles/log_of_calm_days"},
            {"Bingo 2/Piece/CardCollectible(Clone)", ""}, {"Bingo 1/ChestPlace/Chest", ""},
            {"Bingo 2/ChestPlace/Chest", "chests/rare-closed"}}),
        "");
    _game.WaitUntil([&] { return Game::GetFeature<BallsLineFeature>()->IsAppearedNumber(first); }, "the first ball");
    _game.Press("1:" + std::to_string(first));
    // The amount of the coins, 20, floats up from the square, and the bonus is gone from it.
    _game.Pass(0.3);
    EXPECT_EQ(CompareWithScreen({{"TextAnimation(Clone)/Words", "+20"}, {bonusOn(1, 1), ""}}), "");
}

TEST_F(RoomTest, TabsAndButtonsOpenWhatTheyShow) {
    _game.Press("Play");
    _game.WaitFor("Buy 1");
    _game.Pass(1);
    // Each tab is pressed in turn, so every page must replace the one before it.
    for (const auto& [tab, page] : {std::pair("BallsTab", "BallBoard"), {"RanksTab", "RanksPage"},
             {"WheelTab", "RoomWheel"}, {"ChatTab", "ChatPage"}}) {
        _game.Press(tab);
        _game.Pass(0.3);
        EXPECT_TRUE(_game.Shows(page)) << tab;
    }
    // The last two buttons are in different places, but open the same collection.
    for (const auto& [button, title] : {std::pair("DauberButton", "Your dauber"),
             {"RoomCollection", "The Keeper's Shelf"}, {"Collection", "The Keeper's Shelf"}}) {
        _game.Press(button);
        _game.WaitFor(title);
        _game.Pass(0.5);
        EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", title}}), "") << button;
        _game.Press("Close");
        _game.Pass(1);
    }
    // Read before the gift, since the test only needs to know that both counts change while the
    // room stays open.
    const std::string pieces = TextAt("Collection/Pieces"), things = TextAt("Look/Things");
    Game::GetService<InventoryBingoService>()->Deposit(
        practice::MakeItems({{"collectibles/101102", 1}, {"collectibles/101103", 1}}));
    _game.Pass(0.5);
    EXPECT_NE(TextAt("Collection/Pieces"), pieces) << "the player has found more souvenirs";
    EXPECT_NE(TextAt("Look/Things"), things);
}

TEST_F(RoomTest, LeavingTheRoundIsAskedEachTime) {
    EnterRound(1);
    // The second pass makes sure that the answer "Stay" isn't remembered, and that the popup can
    // be opened again.
    for (int time = 0; time < 2; ++time) {
        _game.Press("Back");
        _game.WaitFor("Leave the round?");
        _game.Press("Stay");
        _game.Pass(1);
    }
}

TEST_F(RoomTest, RoundLastsUntilTheLastBingo) {
    EnterRound(1);
    const auto room = Game::GetFeature<RoomFeature>();
    SoundRecorder sounds(_game);
    // With one bingo left the round goes on and the countdown sound is played. With none left, the
    // round is over and the sound must not come again.
    for (const int left : {1, 0}) {
        room->Data()->BingoesLeft = left;
        room->OnChangeBingoCompleted.Raise(*room->Data());
        _game.Pass(0.1);
        EXPECT_EQ(sounds.Heard("sfx_Dashboard_countdown_1"), left == 1);
        EXPECT_EQ(room->CurrentGameSubState() == GameSubState::Round, left > 0) << left;
    }
}

TEST_F(RoomTest, LastBingoIsShownBeforeTheRoundEnds) {
    EnterRound(1);
    DaubColumn(1);
    // A cursor points to a number on the same card.
    SendGuide("daub");
    Call(_round->NumberAt(1, 10));
    _game.WaitFor("guide.daub");
    // Keeps the practice server's own answer away, so that the claim is answered by the test
    // below.
    _game.network->SetFaults({.shortestDelay = 60, .longestDelay = 60});
    _game.Press("Bingo 1");
    // The button is kept and asked before and after the answer. The last bingo must block it even
    // before the end of the round is announced.
    const auto* const autoDaub = stage::Get<stage::Scene>().Find("AutoDaub")->Find<stage::Button>();
    EXPECT_TRUE(autoDaub->IsInteractable());
    _round->AnswerBingo(1);
    EXPECT_FALSE(autoDaub->IsInteractable()) << "nothing may be sold for a round that is over";
    // The end follows the bingo immediately. The player's place must still be shown first, and the
    // message about the end has to wait for it.
    _round->End();
    _game.Pass(1.5);
    EXPECT_TRUE(_game.Shows("1st"));
    EXPECT_FALSE(_game.Shows("guide.daub"));
    EXPECT_FALSE(_game.Shows("RoundOverAnim"));
    _game.WaitFor("RoundOverAnim");
    _game.Pass(0.3);
    EXPECT_TRUE(_game.Shows("RoundOverAnim"));
    EXPECT_FALSE(_game.Shows("1st")) << "both are in the same place";
    // The room is about to show its results, so the way back is closed for the moment.
    EXPECT_EQ(CompareWithScreen({{"Safe/Back", "disabled"}}), "");
}

TEST_F(RoomTest, BingoAlertStopsWhenTheRoundEnds) {
    EnterRound(2);
    // Both cards have a bingo. The first claims it and is rejected, the second doesn't claim, so
    // the end of the round meets both cases.
    for (const int card : {1, 2}) DaubColumn(card);
    const auto isAlerted = [](int card) {
        return Board()->GetCard(card)->GetCardBaseView()->BingoButtonAlertAnim()->IsPlaying();
    };
    EXPECT_TRUE(isAlerted(1) && isAlerted(2));
    _game.network->SetFaults({.shortestDelay = 60, .longestDelay = 60});
    _game.Press("Bingo 1");
    _round->AnswerBingo(1, false);
    _round->End();
    // Looks for 4 seconds, which is longer than the cooldown of the rejected claim. An alert that
    // started again when the cooldown ran out would be found.
    for (int look = 0; look < 40; ++look) {
        _game.Pass(0.1);
        EXPECT_FALSE(isAlerted(1)) << "claimed";
        EXPECT_FALSE(isAlerted(2)) << "not claimed";
    }
}

TEST_F(RoomTest, SquaresAreLargeEnoughOnEveryScreen) {
    // One line per layout: the size of the screen, the number of cards, the player's choice of one
    // row, and the smallest width allowed for a square. On a wide phone, four cards need 90 in one
    // row, but 120 if they are in two.
    constexpr struct {
        int width, height, cards;
        bool isOneRow;
        float square;
    } Cases[] = {
        {2400, 1080, 1, true, 120},
        {2400, 1080, 2, true, 120},
        {2400, 1080, 3, true, 90},
        {2400, 1080, 4, true, 90},
        {2400, 1080, 4, false, 120},
        {2400, 1080, 6, true, 120},
        {1920, 1080, 4, true, 90},
        {1920, 1080, 2, true, 120},
        {2048, 1536, 4, false, 100},
        {2048, 1536, 6, true, 100},
        {1440, 900, 4, true, 90},
        {1080, 2400, 1, true, 120},
        {1080, 2400, 2, true, 90},
        {1080, 2400, 4, true, 90},
        {1080, 2400, 6, true, 90},
    };
    for (const auto& c : Cases) {
        stage::Get<stage::Preferences>().SetInt(OneRowKey, c.isOneRow);
        EnterRound(c.cards, c.width, c.height);
        const auto board = Board();
        const auto& square = *board->GetCard(1)->GetSquare(1)->View();
        // Dividing by the scale of the board removes the scaling of the whole screen. The sizes
        // are then in the units of the layout, and one limit fits screens with different numbers
        // of pixels.
        const float scale = square.GetTransform().LossyScale().x / board->View()->GetTransform().LossyScale().x;
        EXPECT_GE(square.GetRect()->Width() * scale, c.square) << c.width << "x" << c.height << ", " << c.cards;
        EXPECT_GE(board->GetCard(1)->GetCardBaseView()->BingoButton()->GetRect()->Height() * scale, 116);
        // Ends the round, so that the next case can buy cards again.
        _round->End();
        _game.Pass(3);
    }
}

// Cards and panel are side by side or, on an upright screen, one above the other.
TEST_F(RoomTest, RotationHidesNoPartOfTheRoom) {
    EnterRound(1);
    const auto find = [](const char* name) { return stage::Get<stage::Scene>().Find(name)->GetRect(); };
    // Places are measured relative to the scenery, so they can be compared although the size of
    // the screen changes.
    const auto placeOfPanel = [&] { return find("Panel")->BoundsIn(*find("Scenery")); };
    const stage::Rect before = placeOfPanel();
    // The last size is the one with which the round began. The panel must then be back in its
    // first place, which the end of the test checks.
    for (const auto& [width, height] : {std::pair(1080, 2400), {1536, 2048}, {2400, 1080}}) {
        stage::Get<stage::Surface>().Resize(width, height);
        _game.Pass(0.2);
        const stage::Rect panel = placeOfPanel();
        for (const auto& part : {Board()->GetCard(1)->GetCardBaseView()->GetRect(), find("Dashboard")}) {
            const stage::Rect place = part->BoundsIn(*find("Scenery"));
            // The part must be to the left of the panel or above it. An overlap of up to 4 units
            // is accepted.
            const bool isApart = place.Max().x <= panel.x + 4 || place.y + 4 >= panel.Max().y;
            EXPECT_TRUE(isApart) << part->GetObject().Name() << " at " << width << " x " << height;
        }
    }
    EXPECT_EQ(placeOfPanel().Min(), before.Min());
}

// The phone is turned while the panel is closed. The cards must then be as large as on a phone that was held like this
// from the start.
TEST_F(RoomTest, RotatedPhoneShowsCardsInTheirUsualSize) {
    EnterRound(6, 1080, 2400);
    const auto sizeOfCards = [] { return Board()->GetCard(1)->GetCardBaseView()->GetTransform().LossyScale().x; };
    // The phone is turned in the middle of the round. The second round below starts sideways, and
    // provides the size to compare with.
    stage::Get<stage::Surface>().Resize(2400, 1080);
    _game.Pass(0.5);
    const float turned = sizeOfCards();
    _round->End();
    _game.Pass(3);
    EnterRound(6, 2400, 1080);
    EXPECT_FLOAT_EQ(turned, sizeOfCards());
}

// The player opens the panel while the round goes on.
TEST_F(RoomTest, SquaresStayReadableAboveAnOpenPanel) {
    EnterRound(4, 1080, 2160);
    const auto sizeOfSquare = [] { return Board()->GetCard(1)->GetSquare(1)->View()->GetTransform().LossyScale().x; };
    // Measured while the panel is closed. With the panel open, the cards have less room, but the
    // squares must keep more than three quarters of this size.
    const float alone = sizeOfSquare();
    _game.Press("BallsToggle");
    _game.Pass(0.5);
    EXPECT_GT(sizeOfSquare(), 0.75f * alone);
}

// An offer that leads to the wheel must also open the panel, which contains the wheel.
TEST_F(RoomTest, WayToTheWheelOpensThePanel) {
    EnterRound(4, 1080, 2160);
    // The panel is closed at first on this screen, so the action has something to open.
    EXPECT_FALSE(_game.Shows("RoomWheel"));
    Game::GetService<IActionService>()->RunAction(BingoActions::GoToWheelOfFortuneLow);
    _game.Pass(0.5);
    EXPECT_TRUE(_game.Shows("RoomWheel"));
}

class LargeScreenTest : public RoomTest {
protected:
    LargeScreenTest() : RoomTest([](Game&) { stage::Get<stage::Device>().Pretend(24, false); }) {}
};

TEST_F(LargeScreenTest, AllCardsAreVisible) {
    for (const int cards : {3, 4, 5, 6}) {
        EnterRound(cards);
        for (const auto& [width, height] :
            {std::pair(2048, 1536), {1536, 2048}, {1280, 800}, {1920, 1080}, {2560, 1080}}) {
            stage::Get<stage::Surface>().Resize(width, height);
            for (const bool isPanelOpen : {false, true}) {
                // Sets the toggle directly, so that each size is tested with the panel closed and
                // open, whatever the state left by the size before.
                stage::Get<stage::Scene>().Find("BallsToggle")->Find<stage::Toggle>()->SetOn(isPanelOpen);
                _game.Pass(0.2);
                const std::string size = std::to_string(width) + "x" + std::to_string(height);
                // Pictures are taken only if this variable is set in the environment. They are for
                // people to look at, and the checks don't depend on them.
                if (std::getenv("PICTURES"))
                    _game.TakePicture("cards-" + std::to_string(cards) + "-" + size + (isPanelOpen ? "-panel" : ""));
                const stage::RectTransform& screen = *Board()->View()->GetRect();
                float left = 0, right = 0, sum = 0;
                for (const auto& card : Board()->CardControllers()) {
                    const stage::Rect place = card->GetCardBaseView()->GetRect()->BoundsIn(screen);
                    left = std::min(left, place.Min().x);
                    right = std::max(right, place.Max().x);
                    sum += place.Center().x;
                    // If two opposite corners of a card are on the screen, the whole card is,
                    // because both rectangles have the same axes.
                    EXPECT_TRUE(card->GetCardBaseView()->IsVisible && screen.LocalRect().Contains(place.Min()) &&
                                screen.LocalRect().Contains(place.Max()))
                        << card->Data()->CardPosition << " of " << cards << " at " << size;
                }
                // The mean of the centres must be the middle of the whole group. Take five cards,
                // 100 wide, in rows of three and two: with the second row at -50 and 50 the mean
                // is 0, the middle. With that row at -100 and 0, the mean is -20, and the check
                // fails.
                EXPECT_NEAR(sum / static_cast<float>(cards), (left + right) / 2, 1)
                    << "a row of " << cards << " cards isn't centred at " << size;
            }
        }
        _round->End();
        _game.WaitFor("DefaultSystemAlert");
        _game.Press("Close");
    }
}

TEST_F(LargeScreenTest, BannersCoverNoCard) {
    EnterRound(6);
    const stage::RectTransform& screen = *Board()->View()->GetRect();
    for (const auto& [width, height] : {std::pair(2048, 1536), {1536, 2048}, {1920, 1080}}) {
        stage::Get<stage::Surface>().Resize(width, height);
        _round->TriggerEffect(BonusEffectType::doublePayout);
        _game.WaitFor("Bingos pay double");
        _game.Pass(0.6);
        if (std::getenv("PICTURES")) _game.TakePicture("double-payout-" + std::to_string(width));
        // Becomes the upper edge of the highest card. Each visible ribbon must begin at this
        // height or above.
        float top = 0;
        for (const auto& card : Board()->CardControllers())
            top = std::max(top, card->GetCardBaseView()->GetRect()->BoundsIn(screen).Max().y);
        stage::Get<stage::Scene>().Root().ForEach([&](const stage::Object& object) {
            if (object.Name() != "Ribbon" || !object.IsActiveInHierarchy()) return;
            EXPECT_GE(object.GetRect()->BoundsIn(screen).y, top) << width;
        });
        // Lets the banner go before the next size triggers another one.
        _game.Pass(4);
    }
}

// Turning the phone hides some cards, or shows them all.
TEST_F(RoomTest, MoreCardsButtonAppearsForHiddenCards) {
    stage::Get<stage::Preferences>().SetInt(OneRowKey, 0);
    EnterRound(4, 1080, 2400);
    EXPECT_FALSE(_game.Shows("More cards"));
    // Shown must be the opposite of upright in each pass, so the button has to appear, disappear
    // and appear again.
    for (const bool isUpright : {false, true, false}) {
        stage::Get<stage::Surface>().Resize(isUpright ? 1080 : 2400, isUpright ? 2400 : 1080);
        _game.Pass(0.5);
        EXPECT_NE(_game.Shows("More cards"), isUpright);
    }
}

// Two of the three rows of bingo cards are out of view, and the small preview shows only one of them.
TEST_F(RoomTest, ABingoOutOfSightIsShown) {
    EnterRound(6);
    // Columns have five squares, so these positions are the first square of each column, which
    // together form the top row of the card.
    for (const int position : {1, 6, 11, 16, 21}) {
        Call(_round->NumberAt(1, position));
        _game.Press(Square(1, position));
    }
    // Moves one row on, so that the first card is out of view. The cast throws if the board uses
    // another kind of view, and the test then fails here.
    dynamic_cast<BoardPanelMobileView&>(*Board()->View()).Move(1);
    _game.Pass(0.3);
    EXPECT_FALSE(_game.Shows("BingoWaits"));
    // The second square is called and not daubed. The preview below therefore shows three kinds of
    // squares: the first daubed, the second called, and the third neither.
    Call(_round->NumberAt(1, 2));
    _game.Pass(0.3);
    EXPECT_TRUE(_game.Shows("BingoWaits"));
    EXPECT_EQ(CompareWithScreen({{"More cards/Object/Row", "1"}, {"Left/BingoWaits", "focus-gold"},
                  {"Right/BingoWaits", ""}, {"More cards/Others", "badge"}, {"Squares/1/Daub", "daub"},
                  {"Squares/1/Alert", ""}, {"Squares/2/Alert", "cell"}, {"Squares/3/Daub", ""}}),
        "");
    // The daub moves from the first square to the third. No time passes before the check, so the
    // preview must follow the model at once.
    Game::GetFeature<BoardFeature>()->Shuffle(1, {{"1", 2}});
    EXPECT_EQ(CompareWithScreen({{"Squares/1/Daub", ""}, {"Squares/3/Daub", "daub"}}), "")
        << "it shows the shuffled card";
}

// Two of the three rows of bingo cards are out of view. After the last row, the first one follows.
TEST_F(RoomTest, SixCardsScrollInAnEndlessLoop) {
    EnterRound(6);
    // Returns the positions of the visible cards as digits, such as "34" for the second row.
    const auto seen = [] {
        std::string cards;
        for (const auto& card : Board()->CardControllers())
            if (card->GetCardBaseView()->IsVisible) cards += std::to_string(card->Data()->CardPosition);
        return cards;
    };
    auto& rows = dynamic_cast<BoardPanelMobileView&>(*Board()->View());
    std::string way = seen();
    auto& input = stage::Get<stage::Input>();
    // The pointer is placed on the board first, so that the wheel acts on the cards.
    input.FeedMouseMove({1600, 540});
    // Three notches down lead from 12 through 34 and 56 around to 12. One notch up then goes back
    // over the same seam to 56.
    for (const float notches : {-1, -1, -1, 1}) {
        input.FeedWheel({0, notches});
        _game.Pass(0.02);
        const auto height = [&] { return rows.CardsGrid().GetTransform().Position().y; };
        // Measured shortly after the notch, when the movement has begun, and not before it. Only
        // the direction of the remaining way is compared.
        const float before = height();
        _game.Pass(0.3);
        EXPECT_EQ(height() > before, notches < 0) << "the next cards come from below";
        way += " " + seen();
    }
    EXPECT_EQ(way, "12 34 56 12 56");
    EXPECT_EQ(rows.CurrentUpperRow(), 3);
    // Row 3 is the last one, so moving on by a swipe must also lead around to the first.
    _game.Swipe({1000, 700}, 200);
    EXPECT_EQ(seen(), "12") << "the cards follow the finger";
}

TEST_F(RoomTest, BonusesDontFlyToHiddenCards) {
    EnterRound(6);
    SoundRecorder sounds(_game);
    _round->PlaceBonus(BonusEffectType::coins);
    for (const auto& card : Board()->CardControllers())
        for (const auto& [position, square] : card->Data()->ShuffledSquares()) {
            if (!square->Bonus) continue;
            const stage::Object& bonus = *card->GetSquare(position)->View()->GetObject().Descendant("Bonus");
            // On a hidden card the bonus is there at once. On a visible card its square stays
            // empty until the bonus has flown in, so the two values must differ.
            EXPECT_NE(bonus.IsActive(), card->GetCardBaseView()->IsVisible) << card->Data()->CardPosition;
        }
    _game.Pass(0.1);
    EXPECT_EQ(CompareWithScreen({{"CoinAppearAnim(Clone)/Icon", "icons/coins|icons/coins"}}), "") << "two are in view";
    EXPECT_TRUE(sounds.Heard("sfx_Game_PU_coins"));
    _game.Pass(1);
    _round->TriggerEffect(BonusEffectType::daubs);
    _game.Pass(0.1);
    // Free daubs follow the same rule: two explosions for the two visible cards, and none for the
    // other four.
    EXPECT_EQ(CompareWithScreen({{"BombExplosionAnimation(Clone)/Spark", "star|star"}}), "");
}

// A small view beside the cards shows a row that is out of view, and a tap shows that row.
TEST_F(RoomTest, PreviewShowsTheNextCards) {
    stage::Get<stage::Preferences>().SetInt(OneRowKey, 0);
    EnterRound(6);
    // Searches for the label again at each call, so the answer belongs to the row that the preview
    // shows at that moment.
    const auto next = [] {
        return stage::Get<stage::Scene>().Find("More cards")->Descendant("Row")->Find<stage::Text>();
    };
    EXPECT_EQ(next()->GetText(), "2");
    const auto countWon = [] {
        // Counts the lines whose path contains a won card, in the preview alone and not on the
        // whole screen.
        return std::ranges::count_if(ReadWidgets(*stage::Get<stage::Scene>().Find("More cards")),
            [](const std::string& line) { return line.find("/Won ") != line.npos; });
    };
    EXPECT_EQ(countWon(), 0);
    // Card 3 is in the second row, which the preview shows, so the win must be visible there
    // although the card itself is out of view.
    _round->AnswerBingo(3);
    EXPECT_EQ(countWon(), 1);
    _game.Press("More cards");
    _game.Pass(0.5);
    // Cards 3 and 4 have come into view, and the preview goes on to the third row.
    EXPECT_TRUE(Board()->GetCard(4)->GetCardBaseView()->IsVisible);
    EXPECT_EQ(next()->GetText(), "3");
}

// Players who find the other cards without the guide don't need it any more.
TEST_F(RoomTest, SwipingEndsTheScrollGuide) {
    stage::Get<stage::Preferences>().SetInt(OneRowKey, 0);
    SendGuide("scroll_down");
    EnterRound(6);
    _game.WaitFor("guide.scroll_down");
    const auto guides = Game::GetFeature<TooltipFeature>();
    // Moves the rows directly, as a swipe would. The guide is then done without a tap on it.
    dynamic_cast<BoardPanelMobileView&>(*Board()->View()).Move(1);
    EXPECT_FALSE(guides->CheckShowTooltip("scroll_down"));
}

TEST(SquareNeighbours, TheObjectThatCoversMostSidesIsShown) {
    // This test needs no game, but the objects it creates belong to a stage, so one must exist
    // first.
    stage::Stage stage{{.drivenClocks = true}};
    SquareGOPerNeighbours objects;
    const auto make = [](const char* name) { return stage::Ref<stage::Object>(&stage::Object::Create(name)); };
    // Only three of the objects are set. The choice has to be made among those that exist.
    objects.None = make("None"), objects.Top = make("Top"), objects.BottomLeftRight = make("BottomLeftRight");
    using Sides = SquareSidesPerNeighbours;
    // With all sides, BottomLeftRight covers three and Top only one, so the former wins. With top
    // and left, BottomLeftRight would cover sides that aren't asked for, and Top is chosen. With
    // left alone, neither fits, and None remains.
    for (const auto& [sides, name] :
        {std::pair{Sides::AllSides, "BottomLeftRight"}, {Sides::TopLeft, "Top"}, {Sides::Left, "None"}}) {
        ActivateGOPerNeighbours(objects, sides);
        EXPECT_EQ(objects.Active->Name(), name);
    }
    // Top was active in the pass before the last. Choosing another object must switch it off, so
    // that a square doesn't show two at once.
    EXPECT_FALSE(objects.Top->IsActive());
}

}  // namespace
}  // namespace Engine
