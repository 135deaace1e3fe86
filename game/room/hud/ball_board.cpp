/*
 * Shows the numbers 1 to 75 in columns and marks them as balls appear. Once the view is loaded,
 * the controller has it create the labels, then updates them when a ball appears, the server's
 * state changes or the player's round starts. Each update sets the type of a label, and the label
 * works out its colours from type, column and theme. During play, a new ball also starts a short
 * timer for the voice, replacing the timer of the ball before.
 */
#include "game/room/hud/ball_board.h"

#include "framework/ui/sound_service.h"
#include "game/room/find_in_room.h"
#include "game/room/hud/ball_board_view.h"
#include "game/room/room_screen_feature.h"
#include "game/room/room_states_controller.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"

namespace Engine {

STAGE_REGISTER(BallBoardItemView);
STAGE_REGISTER(BallBoardView);

namespace {

constexpr int LastNumber = 75, NumbersInColumn = 15;
// Seconds between a ball's appearance and the voice that calls it. After the device was suspended, the missed balls
// appear quickly, one per frame. Because of this delay, the voice calls only the last of them.
constexpr double VoiceDelay = 0.08;

}  // namespace

void BallBoardItemView::SetNumber(int number) {
    // Subtracting one first keeps the last number of a column in it: 15 gives 14 / 15 = 0, 16
    // gives 1, and 75 gives 4.
    _column = static_cast<std::size_t>((number - 1) / NumbersInColumn);
    _text->SetText(std::to_string(number));
    GetObject().SetName("Label " + std::to_string(number));
    SetType(BallBoardItemType::Usual);
}

void BallBoardItemView::SetType(BallBoardItemType type) {
    _type = type;
    SetColor();
}

void BallBoardItemView::SetTheme(const BallBoardThemeItemConfig& theme) {
    // Only a pointer is kept, into the view's list of themes. That list must not change while
    // labels use it.
    _theme = &theme;
    SetColor();
}

void BallBoardItemView::SetColor() {
    // Until a theme is set, a change of type is only stored; SetTheme applies the colours later.
    if (!_theme) return;
    // A called number whose column has no entry in the theme falls back to the usual look.
    const bool isCalled = _type == BallBoardItemType::Appeared && _column < _theme->AppearedConfig.size();
    const BallBoardItemConfig& look = isCalled                               ? _theme->AppearedConfig[_column]
                                      : _type == BallBoardItemType::LNumbers ? _theme->LuckyNumbersConfig
                                                                             : _theme->UsualConfig;
    _text->SetColor(look.TextColor);
    _bg->SetColor(look.BgColor);
}

void BallBoardView::SetNumbers() {
    // Needs the label to copy and enough columns: four would hold only 60 numbers. Otherwise no
    // labels exist, and LabelOf returns null for every number.
    if (!_label || _columns.size() * NumbersInColumn < LastNumber) return;
    for (int number = 1; number <= LastNumber; ++number) {
        auto& column = *_columns[static_cast<std::size_t>((number - 1) / NumbersInColumn)];
        auto* const label = _label->GetObject().Clone(&column).Find<BallBoardItemView>();
        label->GetObject().Show();
        label->SetNumber(number);
        // Labels are added in ascending order, so that LabelOf can find number n at index n - 1.
        _labels.emplace_back(label);
    }
    _label->GetObject().Hide();
}

void BallBoardView::SetRoomTheme(const std::string& theme) {
    // The fallback to the first theme below needs a list that is not empty.
    if (_colorConfigs.empty()) return;
    const auto found = std::ranges::find(_colorConfigs, theme, &BallBoardThemeItemConfig::ThemeName);
    const auto& config = found == _colorConfigs.end() ? _colorConfigs.front() : *found;
    for (const auto& label : _labels) label->SetTheme(config);
}

BallBoardItemView* BallBoardView::LabelOf(int number) const {
    return number >= 1 && number <= static_cast<int>(_labels.size())
               ? _labels[static_cast<std::size_t>(number - 1)].Get()
               : nullptr;
}

void BallBoardView::MarkBall(const BallData& ball, bool replaceLucky) {
    const auto column = static_cast<std::size_t>(ball.Header);
    // The animation plays even if the label then stays lucky. A hidden board skips the animation
    // but still marks the label.
    if (_animator && GetObject().IsActiveInHierarchy() && column < _ballTriggers.size())
        _animator->SetTrigger(_ballTriggers[column]);
    auto* const label = LabelOf(ball.Number);
    if (label && (replaceLucky || label->Type() != BallBoardItemType::LNumbers))
        label->SetType(BallBoardItemType::Appeared);
}

void BallBoardView::SetLNumber(int number) {
    if (auto* const label = LabelOf(number)) label->SetType(BallBoardItemType::LNumbers);
}

void BallBoardView::HideAppearedBallLabels() {
    // Lucky numbers keep their look; only called ones go back to usual.
    for (const auto& label : _labels)
        if (label->Type() == BallBoardItemType::Appeared) label->SetType(BallBoardItemType::Usual);
}

void BallBoardView::StopTitleAnim() {
    if (_animator && GetObject().IsActiveInHierarchy()) _animator->SetTrigger(_idleTrigger);
}

void BallBoardController::OnViewLoaded() {
    const auto line = GetFeature<BallsLineFeature>();
    Keep(line->OnBallAppeared.Subscribe([this](const BallsLineData&) { OnBallAppeared(); }));
    Keep(GetFeature<RoomFeature>()->OnChangeStateCompleted.Subscribe([this](RoomData& room) {
        // Outside the Game state the marks of the last round stay visible. They are cleared when
        // the next Game state arrives.
        if (room.ServerRoomState != ServerRoomState::Game) return View()->StopTitleAnim();
        View()->HideAppearedBallLabels();
        // Mark the balls that appeared while the player was still buying cards.
        MarkAppearedBalls();
    }));
    if (const auto states = FindInRoom<RoomStatesController>(*this))
        Keep(states->OnStateInitialized.Subscribe([this](RoomSubState state) {
            if (state == RoomSubState::Game) SetLuckyNumbers();
        }));
    // The labels must exist first, because the theme and the marks are applied to existing labels
    // only.
    View()->SetNumbers();
    SetBallItemsRoomTheme();
    MarkAppearedBalls();
}

void BallBoardController::MarkAppearedBalls() {
    const auto line = GetFeature<BallsLineFeature>();
    if (!line->Data()) return;
    for (const BallData& ball : line->Data()->AppearedBallNumbers) View()->MarkBall(ball, true);
}

void BallBoardController::SetBallItemsRoomTheme() {
    View()->SetRoomTheme(GetFeature<RoomScreenFeature>()->ChosenRoomTheme());
}

void BallBoardController::OnBallAppeared() {
    const BallData ball = GetFeature<BallsLineFeature>()->LastBall();
    // While the player only watches, a called ball leaves lucky numbers as they are and no voice
    // is heard.
    const bool isPlaying = GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game;
    View()->MarkBall(ball, isPlaying);
    if (isPlaying) PlayNumberVoice(ball.Number);
}

void BallBoardController::PlayNumberVoice(int number) {
    // Stopping the earlier timer drops its voice. With balls at 0 and 0.03 seconds, the first
    // voice, due at 0.08, is cancelled, and the second plays at 0.11.
    if (_voice) _voice->StopTimer();
    const auto speak = [this, number] {
        // Don't call a ball that has ended the round: the player would hear its number after "Round over".
        if (GetFeature<RoomFeature>()->CurrentGameSubState() != GameSubState::RoundOver)
            GetSoundService()->LoadAndPlayVoice("_voice_number_" + std::to_string(number));
    };
    _voice = GetTimerService()->StartTimer(VoiceDelay, WhileAlive(speak), TimeMode::RealTime);
}

void BallBoardController::SetLuckyNumbers() {
    const auto& shop = GetFeature<PregameShopFeature>()->Data();
    if (!shop) return;
    for (const int number : shop->LuckyNumberBalls) View()->SetLNumber(number);
    // SetLNumber overwrites any type, so balls that have already appeared are marked again: a
    // lucky 12 that was called ends up as called.
    MarkAppearedBalls();
}

}  // namespace Engine

namespace stage {

STAGE_COMPILE(Engine::BallBoardView);

}  // namespace stage
