/*
 * Shows the latest balls in a row, with effects attached to their places, and handles the buttons
 * for leaving and skipping. The controller chooses the view for the card layout, loads the
 * template of a ball, and fills the row again each time a ball appears. Places, balls and effects
 * are matched by index, from the current ball to older ones. Effects wait in a queue with the
 * newest in front, and the oldest is the first to fly away.
 */
#include "game/room/hud/balls_line.h"

#include <algorithm>

#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/room.h"
#include "game/guide/tutorial_feature.h"
#include "game/room/hud/balls_line_view.h"
#include "game/room/hud/room_popups.h"
#include "game/round/board_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "game/session/state_ids.h"
#include "stage/motion/tween.h"

namespace Engine {

STAGE_REGISTER(BallView);
REGISTER_SCREEN(BallsLineView, BallsLineController);

const BallView::BallHeaderView& BallView::LookOf(BallHeader header) const {
    // The header serves as the index, so this order must match the values of BallHeader.
    const std::array looks{&_headerB, &_headerI, &_headerN, &_headerG, &_headerO};
    // Use the look of the last column for numbers above 75: no ball has them, but a square may.
    return *looks[std::min(static_cast<std::size_t>(header), looks.size() - 1)];
}

void BallView::SetBallNumber(const BallData& ball, bool showShadow) {
    const BallHeaderView& look = LookOf(ball.Header);
    SetShown(_shadow, showShadow);
    if (_icon) _icon->SetSprite(look.Sprite);
    // Each text is optional, so a ball without a letter or a number can use the same code.
    const auto write = [&look](const stage::Ref<stage::Text>& text, std::string words) {
        if (!text) return;
        text->SetText(std::move(words));
        text->SetColor(look.NumberColor);
    };
    write(_numberText, std::to_string(ball.Number));
    write(_letterText, look.Letter);
}

std::vector<stage::Ref<stage::RectTransform>> BallsLineView::Places() const {
    // The current ball comes first, so index 0 is the newest. Missing places are removed, which
    // leaves no gaps in the indexes that AddBalls and AddEffects use.
    std::vector<stage::Ref<stage::RectTransform>> places{_currentBall};
    places.insert(places.end(), _appearedBalls.begin(), _appearedBalls.end());
    std::erase_if(places, [](const auto& place) { return !place; });
    return places;
}

void BallsLineView::AddBalls(const stage::Template& ball) {
    for (const auto& place : Places()) {
        // An entry is added even if no BallView is found, so that later balls stay matched to
        // their places. SetBalls skips the empty entries.
        _balls.emplace_back(ball.Instantiate(&place->GetObject()).Find<BallView>());
        if (_balls.back()) _balls.back()->GetObject().Hide();
    }
}

void BallsLineView::SetBalls(const std::vector<BallData>& balls, bool playAnimation) {
    if (_animation) {
        _animation->Stop();
        // Without animation, each state is set to its end before Play, so the balls appear in
        // their final positions.
        if (!playAnimation)
            for (auto& state : _animation->States()) state.SetNormalizedTime(1);
        _animation->Play();
    }
    for (std::size_t i = 0; i < _balls.size(); ++i) {
        if (!_balls[i]) continue;
        // Expects the newest ball first. With three balls and five places, places 0 to 2 are shown
        // and 3 and 4 are hidden; balls beyond the last place are ignored.
        _balls[i]->GetObject().SetActive(i < balls.size());
        if (i < balls.size()) _balls[i]->SetBallNumber(balls[i], true);
    }
}

void BallsLineView::AddEffects(const std::deque<stage::Ref<stage::Object>>& effects) {
    const auto places = Places();
    // Adding an effect in front moves the others one place on: A on the current ball goes to the
    // next place when B arrives. If there are more effects than places, the oldest ones keep their
    // present parent.
    for (std::size_t i = 0; i < std::min(places.size(), effects.size()); ++i) {
        effects[i]->SetParent(&places[i]->GetObject(), stage::Reparent::KeepLocal);
        effects[i]->GetTransform().SetLocalPosition({});
        effects[i]->GetTransform().SetLocalScale({1, 1, 1});
    }
    if (_animation) _animation->Play();
}

void BallsLineView::RemoveEffect(stage::Object& effect, float duration, std::function<void()> onComplete) {
    // The effect leaves its place first, so that the ball there can move or hide without affecting
    // the flight.
    effect.SetParent(&GetObject());
    const auto target = _effectDisappearTarget ? _effectDisappearTarget : GetRect();
    // The reference is checked again after the callback, because the effect may be destroyed
    // before the flight ends or by the callback itself.
    stage::Tween::Move(effect, target->Position(), duration)
        .SetEase(stage::Ease::InQuart)
        .OnComplete([effect = stage::Ref<stage::Object>(&effect), onComplete = std::move(onComplete)] {
            if (onComplete) onComplete();
            if (effect) effect->Destroy();
        });
}

void BallsLineView::SetActiveSign(PowerUpType type) {
    const auto& sign = type == PowerUpType::DoublePayout ? _doublePayoutSign : _doubleXpSign;
    // The choice above yields the double XP sign for every other type, so this test keeps
    // unrelated power-ups from lighting it.
    const bool hasSign = type == PowerUpType::DoublePayout || type == PowerUpType::DoubleXp;
    if (hasSign && sign) sign->SetColor(_activeSignColor);
}

void BallsLineController::OnInitialize(ResultCallback operationComplete) {
    // The room's configuration is read next, so initialization fails here if there is no active
    // room.
    if (!GetFeature<RoomFeature>()->IsActiveRoom())
        return operationComplete(Result<>::Failure("The line of balls can't open: the player is not in a room"));
    const RoomIdConfigNew& config = *GetFeature<RoomFeature>()->Data()->RoomIdConfig;
    // The name must be set before the base class initializes, since it depends on whether the
    // cards lie in one row.
    SetDefaultAssetName(
        GetFeature<BoardFeature>()->IsOneRow() ? config.BallsLineAssetViewOneRowName : config.BallsLineAssetViewName);
    BaseViewController::OnInitialize(std::move(operationComplete));
}

void BallsLineController::OnViewLoaded() {
    const auto room = GetFeature<RoomFeature>();
    const auto& back = View()->BackButton();
    if (back) {
        back->GetObject().SetActive(ShowExitButton());
        Keep(back->OnClick.Subscribe([this] { OnBackButtonClicked(); }));
        Keep(room->OnGameSubStateChanged.Subscribe([this](GameSubState state) {
            // Once the round is over, the player can no longer open the question about leaving.
            if (state == GameSubState::RoundOver) View()->BackButton()->SetInteractable(false);
        }));
    }
    if (const auto& skip = View()->SkipRoundButton()) {
        skip->GetObject().Hide();
        Keep(skip->OnClick.Subscribe([room] { room->SkipRound(); }));
    }
    // The balls come from a separate asset that arrives later. If loading fails, MakeBalls does
    // not run and the row stays empty.
    GetAssetBundlesService()->LoadAsset<stage::Template>(
        room->Data()->RoomIdConfig->BallAssetViewName, WhileAlive([this](const auto& ball) {
            if (ball.Success()) MakeBalls(*ball.SharedData());
        }));
}

void BallsLineController::MakeBalls(const stage::Template& ball) {
    View()->AddBalls(ball);
    const auto line = GetFeature<BallsLineFeature>();
    // Balls that appeared while the asset was loading are shown at once, without animation. A
    // negative index means that there is no ball yet. The subscription follows, when the ball
    // views exist.
    if (line->Data() && line->Data()->CurrentBallIndex >= 0) AddBalls(false);
    Keep(line->OnBallAppeared.Subscribe([this](const BallsLineData&) { AddBalls(true); }));
}

void BallsLineController::AddBalls(bool playAnimation) {
    const auto& balls = GetFeature<BallsLineFeature>()->Data()->AppearedBallNumbers;
    GetSoundService()->LoadAndPlaySound("sfx_Ball_pop_up");
    // The data lists the oldest ball first, the view wants the newest: 5, 22, 61 becomes 61, 22,
    // 5, and 61 takes the current place.
    View()->SetBalls({balls.rbegin(), balls.rend()}, playAnimation);
}

bool BallsLineController::ShowExitButton() const {
    const auto room = GetFeature<RoomFeature>();
    const auto* const content = room->Data()->GcContinentRoom;
    // The catalogue entry may be missing; the room then counts as an ordinary one.
    const bool isTutorial = content && content->IsTutorialRoom;
    return room->CurrentRoomSubState() == RoomSubState::Game &&
           !(isTutorial && GetFeature<TutorialFeature>()->ShowOnlyTutorialRooms());
}

void BallsLineController::OnBackButtonClicked() {
    // A second click while the popup is open does nothing. Closing the popup clears the pointer,
    // so that the button works again.
    if (_leaveRoomController) return;
    _leaveRoomController = Create<LeaveRoomConfirmationPopupController>();
    Keep(_leaveRoomController->OnClose.Subscribe([this](PopupControllerBase&) { _leaveRoomController.reset(); }));
    GetPopupService()->Show(_leaveRoomController, {.AllowedStates = {StateId::Room}});
}

void BallsLineController::SetActiveSign(PowerUpType type) {
    // The view may not be loaded yet; the call then has no effect.
    if (View()) View()->SetActiveSign(type);
}

void BallsLineController::After(float delay, std::function<void()> action) {
    GetTimerService()->StartTimer(delay, WhileAlive([this, action = std::move(action)] {
        // The view is checked when the time is up, not when the timer starts, so the actions
        // passed in can use it without a check.
        if (View()) action();
    }),
        true, {}, TimeMode::RealTime);
}

void BallsLineController::AddEffect(std::shared_ptr<const stage::Template> effect, float delay) {
    // The action shares ownership of the template, which keeps it alive during the delay.
    After(delay, [this, effect = std::move(effect)] {
        _effects.emplace_front(&effect->Instantiate(&View()->GetObject()));
        View()->AddEffects(_effects);
    });
}

void BallsLineController::RemoveEffect(float delay, float duration, std::function<void()> onComplete) {
    After(delay, [this, duration, onComplete = std::move(onComplete)] {
        // The queue is checked after the delay, when earlier removals are done. If it is empty,
        // nothing moves and the callback is not called.
        if (_effects.empty()) return;
        const auto oldest = _effects.back();
        // Taken out before the flight starts, so that a new effect arriving meanwhile doesn't make
        // AddEffects put this one back in a place.
        _effects.pop_back();
        if (oldest) View()->RemoveEffect(*oldest, duration, onComplete);
    });
}

}  // namespace Engine
