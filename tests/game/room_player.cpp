/*
 * Drives the game through its real buttons and squares, and notes every mismatch it detects
 * between the screen, the game's data and the practice server. Look turns the scene into a Screen,
 * a snapshot that the other methods read instead of searching again; its pointers lead to live
 * objects, so it goes stale once a press, a swipe or passing time changes the scene. Buy must come
 * first, because it resets _called, the record that lets PlayOn react once to a ball. PlayOn then
 * checks the snapshot, plays the cards and may use a power-up. Mismatches collect as text in
 * _faults, while a round that never ends throws.
 */
#include "tests/game/room_player.h"

#include <charconv>
#include <set>

#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "game/room/board/card_view.h"
#include "game/room/hud/ball_board_view.h"
#include "game/room/hud/balls_line_view.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/power_ups_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "game/session/login_feature.h"
#include "practice/player.h"
#include "practice/rooms/hand.h"
#include "practice/rooms/power_ups.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "stage/widgets/pointer.h"
#include "tests/game/popup_buttons.h"

namespace Engine {

namespace {

// Reads the number at the beginning of a text or name. Returns 0 if there is none.
int NumberIn(std::string_view text) {
    int number = 0;
    // On failure from_chars leaves the number as it was, so the 0 above is the answer for a text
    // without a leading number. It takes the end of the text explicitly, since a string_view need
    // not end in a null character.
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

// Whether a part of the object is active. The part may not exist, if the template was missing and something else is
// shown in its place.
bool IsShown(const stage::Object& object, std::string_view part) {
    const stage::Object* const found = object.Child(part);
    return found && found->IsActive();
}

// Whether the square is covered. Each kind of card shows this in its own way, and on some the square disappears.
bool IsCovered(const stage::Object& square) {
    const auto shows = [&](std::string_view part) { return IsShown(square, part); };
    const bool isOpen = shows("Number") || shows("Wrapper") || shows("Bonus") || shows("Wins") || shows("Empty");
    // A square counts as open only if it is active, shows one of the parts above and has no mark
    // on it. A square with both "Number" and "Daub" is therefore covered.
    return !square.IsActive() || !isOpen || shows("Daub") || shows("Winning");
}

// Tests the object's position only, not its edges: an object that is half outside still passes if
// its position is inside. A position exactly on the border fails.
bool IsOnScreen(const stage::Object& object) {
    const stage::Vector2 place = stage::Camera::WorldToScreen(object.GetTransform().Position());
    const auto& surface = stage::Get<stage::Surface>();
    return place.x > 0 && place.y > 0 && place.x < static_cast<float>(surface.Width()) &&
           place.y < static_cast<float>(surface.Height());
}

std::string TextOf(const stage::Object& object) {
    std::string words;
    object.ForEach([&](stage::Object& part) {
        const auto* text = part.IsActiveInHierarchy() ? part.Find<stage::Text>() : nullptr;
        // The first text that is not empty wins, and later ones are ignored. Parts hidden by an
        // inactive parent do not count, so a switched-off object gives an empty string.
        if (text && words.empty()) words = text->GetText();
    });
    return words;
}

// Closes popups that may open after a round, such as rewards and news. A chest closes when it is tapped.
void PressContinue(Game& game) {
    // News is closed before the claim buttons are tried, and neither loop stops at the first hit,
    // so one call can get through several popups. Callers repeat the call until the state they
    // wait for is reached.
    for (const char* const news : {"RateUsPopup", "EditProfileEmailPopup", "BulletinPopup", "PiggyBankClaimPopup",
             "LanternCup", "LanternPier", "LanternsWon", "LoyaltyReachTierPopup", "LoyaltyReachMilestonePopup",
             "LoyaltyInfoPopup", "HighwayPassPopup"})
        if (game.Shows(news)) game.TryPress("Close");
    for (const char* const way : {"ClaimButton", "Ok", "Tap", "Take", "Yes", "Claim", "Got it", "ShowRoad"})
        if (game.Shows(way)) {
            game.Pass(0.5);
            game.TryPress(way);
        }
}

}  // namespace

// The same seed gives the same sequence of random choices. The handler keeps a pointer to this
// player, so the player must not move to another address while the subscription lives. _wins is
// declared after _bingos, so the counter exists before the handler and outlives it.
RoomPlayer::RoomPlayer(Game& game, std::uint32_t seed)
    : _game(game),
      _chance(seed),
      _wins(Game::GetFeature<BingoFeature>()->OnBingoAchieved.Subscribe([this](int, int) { ++_bingos; })) {}

RoomPlayer::Screen RoomPlayer::Look() {
    Screen screen;
    // A lambda held in auto can't call itself by name, so the walk down the scene needs a
    // std::function.
    const std::function<void(stage::Object&)> look = [&](stage::Object& object) {
        // Leaves out the whole branch below an inactive object. What is hidden this way has no
        // entry in the Screen, which is how Compare notices a missing square.
        if (!object.IsActive()) return;
        const std::string& name = object.Name();
        if (const auto* card = object.Find<CardBaseView>(); card && card->Data()) {
            // Positions count from 1 in the order of the square views. Compare looks squares up
            // with the same pair of card and position, so the two numberings must stay in step.
            int position = 0;
            for (const auto& square : card->SquareViews()) {
                stage::Object& seen = square->GetObject();
                // A square whose own object is switched off still gets an entry, with an empty
                // number and marked as covered. The check of seen.IsActive() is needed because
                // IsShown looks only at the part itself, which can be active under an inactive
                // parent.
                screen.Squares[{card->Data()->CardPosition, ++position}] = {
                    seen.IsActive() && IsShown(seen, "Centre") ? "0" : TextOf(seen), IsCovered(seen), card->IsVisible,
                    &seen};
            }
        }
        if (name.starts_with("Bingo ")) {
            const auto* button = object.Find<stage::Button>();
            // "Bingo " has six characters, so "Bingo 3" gives card 3.
            screen.BingoButtons[NumberIn(std::string_view(name).substr(6))] = {button && button->CanBeUsed(), &object};
        }
        if (name == "Newest")
            if (const auto* number = object.Descendant("Number")) screen.NewestBall = NumberIn(TextOf(*number));
        if (name == "Bingos") screen.BingosLeft = TextOf(object);
        if (object.Find<BallView>() && object.FindInParents<BallsLineView>()) {
            const std::string& place = object.Parent()->Name();
            // Place 0 is the newest ball. Other places take the last character of the parent's
            // name as a digit, so a name ending in 3 gives place 3; only places from 0 to 9 can be
            // told apart this way.
            screen.Balls[place == "Newest" ? 0 : static_cast<std::size_t>(place.back() - '0')] =
                TextOf(*object.Descendant("Letter")) + " " + TextOf(*object.Descendant("Number"));
        }
        // Letters on the board have no number to compare, so they are left out.
        if (const auto* const label = object.Find<BallBoardItemView>();
            label && label->Type() != BallBoardItemType::LNumbers)
            screen.Board[NumberIn(TextOf(object))] = object.FindInChildren<stage::Image>()->GetColor();
        for (std::size_t i = 0; i < object.ChildCount(); ++i) look(*object.Child(i));
    };
    look(stage::Get<stage::Scene>().Root());
    return screen;
}

void RoomPlayer::Buy(int cards) {
    const std::string button = "Buy " + std::to_string(cards);
    // The 0 stands for "no ball yet", as in Screen::NewestBall. With it in the set from the start,
    // PlayOn does not take an empty screen for a new ball.
    _called = {0};
    ClaimRewards();
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    const auto room = Game::GetFeature<RoomFeature>();
    // Press the button until the cards are dealt. First deal with any minigame, popup or guide that is in the way.
    _game.WaitUntil(
        [&, step = std::size_t(0)]() mutable {
            _game.Pass(0.5);
            // The step lives in the mutable lambda and grows with every poll, so a minigame gets a
            // new step number each time. As long as a step was played, the buying below waits.
            if (PlayMinigameStep(_game, step++)) return false;
            if (Game::GetService<IPopupService>()->IsActiveAnyPopup()) PressContinue(_game);
            else if (_game.Shows("Got it")) _game.TryPress("Ok");
            else if (!Game::GetFeature<CardPurchaseFeature>()->IsPurchasingCards()) _game.TryPress(button);
            // The state is read again after the presses, since one of them may have completed the
            // purchase. Asking IsPurchasingCards first keeps a second press from following while a
            // purchase is still running.
            return room->CurrentRoomSubState() != RoomSubState::PurchaseCards;
        },
        "the cards to be dealt");
    // Prizes that are still flying may be missing on the counters, but the price must have been subtracted. Benchmarks
    // can't check this: their server runs in another process.
    practice::Player* const player = _game.server.FindPlayer(Game::GetFeature<LoginFeature>()->UserId());
    // Only a counter that is too high is a fault. If the server holds 900 coins after the
    // purchase, a counter of 1000 is reported, but 850 passes, as 50 may still be on their way.
    for (const auto& [type, name] : {std::pair(ItemType::Coins, "coins"), {ItemType::BingoCredits, "bingoCredits"}})
        if (player && Game::Held(type) > practice::Held(*player, name))
            Fault("the cards are bought, but the counter of " + std::string(name) + " has not changed");
    if (room->CurrentRoomSubState() == RoomSubState::PreGame) BuyExtras();
}

// Buys extras, if the room sells any and there is time.
void RoomPlayer::BuyExtras() {
    if (!Game::GetFeature<PregameShopFeature>()->IsShop()) return;
    _game.Pass(1);
    if (_game.Shows("PregameLuckyNumbers")) {
        _game.TryPress("Choose");
        _game.Pass(0.7);
        for (const char* const number : {"Lucky 7", "Lucky 22", "Lucky 61"}) _game.TryPress(number);
    }
    _game.TryPress("Buy");
    _game.Pass(0.3);
}

// Returns at once if no end screen is open, so Buy can call it before the first round too. The
// state is checked before each press, and nothing more is pressed once the screen has closed.
void RoomPlayer::ClaimRewards() {
    const auto hasGoneOn = [this] {
        if (!IsIn(StateId::EndGame)) return true;
        PressContinue(_game);
        return false;
    };
    _game.WaitUntil(hasGoneOn, "the round's rewards to be claimed");
}

void RoomPlayer::PlayRound() {
    const auto room = Game::GetFeature<RoomFeature>();
    _game.WaitUntil([&] { return room->CurrentRoomSubState() == RoomSubState::Game; }, "the round to begin");
    // Inside this method the constant hides the method Look. Only these steps are counted, not the
    // time that PlayOn itself lets pass, so the limit is reached after about 4000 turns.
    constexpr double Look = 0.3, LongestRound = 1200;
    for (double passed = 0; IsIn(StateId::Room) && room->CurrentRoomSubState() == RoomSubState::Game; passed += Look) {
        if (passed > LongestRound)
            throw std::runtime_error("the round never ends. The screen shows: " + _game.ReadScreen());
        _game.Pass(Look);
        PlayOn();
    }
    if (IsServerPlaying()) Fault("the round is over, but the server plays on");
}

// Whether the player could still win a bingo, if the game had not ended the round.
bool RoomPlayer::IsServerPlaying() {
    practice::Player& player = _game.OnServer();
    practice::Instance* const seat = _game.server.Part<practice::Rooms>().FindSeat(player);
    const practice::Hand* const hand = seat ? seat->FindPlayed(player) : nullptr;
    // A hand is found only through a seat, so the seat exists whenever the hand does. The server
    // plays on only if a card is still open and there are balls left to draw; having no seat or no
    // hand counts as over.
    return hand && hand->HasOpenCard() && !seat->GetDraw().coming.empty();
}

bool RoomPlayer::PlayOn() {
    if (Game::GetFeature<RoomFeature>()->CurrentGameSubState() != GameSubState::Round) return false;
    // Resizing comes before Look, so that the snapshot describes the window the player is about to
    // use.
    if (Sometimes(0.03)) ResizeWindow();
    const Screen screen = Look();
    // insert reports whether the number is new, which makes the player handle a ball once, however
    // often it is seen. If two balls come between two looks, only the later one gets into _called.
    if (!_called.insert(screen.NewestBall).second) return false;
    // Compares before anything is pressed, while the snapshot and the game's data still describe
    // the same moment.
    Compare(screen);
    PlayBall();
    if (!IsIn(StateId::Room)) return true;
    UsePowerUp();
    // The first press buys the automatic dauber, which daubs what the player has missed. Later presses switch it off
    // and on.
    if (Sometimes(0.03)) _game.TryPress("AutoDaub");
    return true;
}

// Uses a power-up as soon as it is ready. If the player has to choose something, takes anything that works, or
// sometimes cancels.
void RoomPlayer::UsePowerUp() {
    const auto powerUps = Game::GetFeature<PowerUpsFeature>();
    // Asked again before each press, since the press before it may have used up the power-up,
    // ended the round or left the room.
    const auto isIn = [&](PowerUpState state) {
        return IsIn(StateId::Room) && powerUps->Data() && powerUps->Data()->State == state;
    };
    if (!isIn(PowerUpState::Ready)) return;
    _game.TryPress("PowerUp");
    // Still being in Using after the press means that a choice is wanted. One time in ten the
    // player skips it, and the press at the end of the method cancels.
    if (isIn(PowerUpState::Using) && !Sometimes(0.1)) {
        _game.TryPress("Choose");
        for (const auto& [place, square] : Look().Squares)
            if (isIn(PowerUpState::Using) && !square.IsCovered) _game.TryPress(*square.Object);
    }
    if (isIn(PowerUpState::Using)) _game.TryPress("PowerUp");
}

// Goes through the cards page by page. With four cards, two of them in sight, the first pass plays
// two and swipes, and the second brings the count to four and stops.
void RoomPlayer::PlayBall() {
    std::set<int> played;
    for (Screen screen = Look();; screen = Look()) {
        std::set<int> all;
        const std::size_t before = played.size();
        for (const auto& [place, square] : screen.Squares) {
            all.insert(place.first);
            if (square.IsInSight) played.insert(place.first);
        }
        PlayCardsInSight(screen);
        // The last condition ends the loop when a swipe has brought no new card. It also
        // guarantees that at least one card is in sight when SwipeToOtherCards is called, which
        // that method relies on.
        if (!IsIn(StateId::Room) || played.size() == all.size() || played.size() == before) return;
        SwipeToOtherCards(screen);
    }
}

void RoomPlayer::PlayCardsInSight(const Screen& screen) {
    for (const auto& [place, square] : screen.Squares) {
        // The game may have restarted in the meantime, and the squares may be gone.
        if (!IsIn(StateId::Room)) return;
        if (!square.IsInSight || square.IsCovered) continue;
        // A square without a readable number gives 0. As 0 is in _called from the start, such a
        // square is treated like a number that was called.
        const int number = NumberIn(square.Number);
        // The player misses a number now and then, sees it later, and sometimes hits the wrong square.
        const double chance = number == screen.NewestBall ? 0.95 : _called.contains(number) ? 0.5 : 0.01;
        // If the newest ball is 22 and 7 came before it, an open 22 is tapped 95 times in 100, an
        // open 7 every second time, and a number not yet seen once in 100.
        if (Sometimes(chance)) _game.TryPress(*square.Object);
    }
    // Looks again, because the taps above may have changed the bingo buttons. A claim without a
    // finished pattern is made on purpose once in a hundred times.
    for (const auto& [card, sign] : Look().BingoButtons) {
        if (!IsIn(StateId::Room)) return;
        const bool isReady = Game::GetFeature<BingoFeature>()->AvailablePatterns(card).Successful;
        if (sign.CanBePressed && (isReady || Sometimes(0.01))) _game.TryPress(*sign.Object);
    }
}

void RoomPlayer::SwipeToOtherCards(const Screen& screen) {
    const auto cardsInSight = [](const Screen& seen) {
        std::set<int> cards;
        for (const auto& [place, square] : seen.Squares)
            if (square.IsInSight) cards.insert(place.first);
        return cards;
    };
    // Starts the swipe on square 13 of the lowest card in sight. The set must not be empty here,
    // and at() throws if the card has no such square.
    const stage::Object& square = *screen.Squares.at({*cardsInSight(screen).begin(), 13}).Object;
    const stage::Vector2 from = stage::Camera::WorldToScreen(square.GetTransform().Position());
    // A claim that is not answered yet covers all cards.
    const stage::Object* const touched = stage::Get<stage::Pointers>().ObjectAt(from);
    if (!touched || !touched->IsChildOf(square)) return;
    _game.Swipe(from, static_cast<float>(stage::Get<stage::Surface>().Height()) * 0.2f);
    const Screen now = Look();
    // Without squares the round has left the screen, and that is no fault of the swipe.
    if (!now.Squares.empty() && cardsInSight(now) == cardsInSight(screen)) Fault("a swipe did not show other cards");
}

void RoomPlayer::ResizeWindow() {
    constexpr std::pair<int, int> Sizes[] = {
        {2400, 1080}, {2048, 1536}, {1920, 1080}, {1440, 900}, {1280, 960}, {1080, 2400}};
    // Both ends of the distribution are included, hence the size minus one.
    const auto [width, height] = Sizes[std::uniform_int_distribution<std::size_t>(0, std::size(Sizes) - 1)(_chance)];
    stage::Get<stage::Surface>().Resize(width, height);
    _game.Pass(0.1);
}

void RoomPlayer::Compare(const Screen& screen) {
    const auto board = Game::GetFeature<BoardFeature>();
    const auto line = Game::GetFeature<BallsLineFeature>();
    const RoomData& room = *Game::GetFeature<RoomFeature>()->Data();
    for (const auto& [cardPosition, card] : board->Data()->Cards())
        for (const auto& [position, square] : card->ShuffledSquares()) {
            const auto seen = screen.Squares.find({cardPosition, position});
            // Faults name a square by its card and its dealt number, such as "2:14", even where
            // the square shows another number. The checks below form one chain, so a square gives
            // at most one fault per comparison.
            const std::string name = std::to_string(cardPosition) + ":" + std::to_string(square->Number);
            const int number = square->ShownNumber();
            if (seen == screen.Squares.end()) Fault(name + " is missing");
            // An image may have replaced the number.
            else if (!seen->second.Number.empty() && seen->second.Number != std::to_string(number))
                Fault(name + " shows " + seen->second.Number);
            // A free daub takes a moment to appear.
            else if (seen->second.IsCovered != (square->IsDaubOrFree() || square->FakeDaub) && !square->IsFreeDaub)
                Fault(name + (seen->second.IsCovered ? " looks daubed" : " looks open"));
            else if (seen->second.IsInSight && !IsOnScreen(*seen->second.Object))
                Fault(name + " is outside the screen");
        }
    if (line->Data() && line->Data()->CurrentBallIndex >= 0 && screen.NewestBall != line->LastBall().Number)
        Fault("the screen does not show the newest ball, " + std::to_string(line->LastBall().Number));
    if (line->Data() && line->Data()->CurrentBallIndex >= 0) CompareBalls(screen);
    // The data may fall below zero, but the screen is expected to stop at "0". The fault gives the
    // raw value.
    if (screen.BingosLeft != std::to_string(std::max(room.BingoesLeft, 0)))
        Fault("bingos left: " + screen.BingosLeft + ", not " + std::to_string(room.BingoesLeft));
}

void RoomPlayer::CompareBalls(const Screen& screen) {
    const auto& balls = Game::GetFeature<BallsLineFeature>()->Data()->AppearedBallNumbers;
    for (const auto& [place, ball] : screen.Balls) {
        // The list runs from oldest to newest, so place 0 is its last entry. Checking the size
        // first keeps the unsigned subtraction from wrapping around. A place beyond the list
        // expects "B 0", which no called ball matches.
        const int number = place < balls.size() ? balls[balls.size() - 1 - place].Number : 0;
        const std::string expected =
            std::string(1, "BINGO"[std::max(number - 1, 0) / 15]) + " " + std::to_string(number);
        if (ball != expected) Fault("ball " + std::to_string(place) + " is " + ball + ", not " + expected);
    }
    std::set<int> called;
    for (const auto& ball : balls) called.insert(ball.Number);
    // The colour of the first number not called yet serves as the sample for open numbers, so no
    // colour has to be written down here. Without such a number, or with the board out of view,
    // nothing is compared.
    const auto open =
        std::ranges::find_if(screen.Board, [&](const auto& entry) { return !called.contains(entry.first); });
    for (const auto& [number, color] : screen.Board)
        if (open != screen.Board.end() && (color == open->second) == called.contains(number))
            Fault("on the board, " + std::to_string(number) +
                  (called.contains(number) ? " looks open" : " looks called"));
}

void RoomPlayer::Fault(const std::string& what) {
    // The length is checked before adding, so the last message is kept whole and the text can end
    // somewhat above 1000 characters. Later faults are dropped until TakeFaults empties the text.
    if (_faults.size() < 1000) _faults += what + "\n";
}

}  // namespace Engine
