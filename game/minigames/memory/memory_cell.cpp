/*
 * Opens and closes a memory drawer, and briefly shows a won reward. A press only raises OnClick,
 * and the drawer changes when its owner calls Select or Unselect. The button works only while
 * clicks are enabled, the drawer is closed and its closing time is over, so each method that
 * changes one of these calls UpdateButton.
 */
#include "game/minigames/memory/memory_cell.h"

#include "framework/ui/sound_service.h"
#include "stage/core/clock.h"
#include "stage/motion/tween.h"

namespace Engine {

STAGE_REGISTER(MinigameMemoryCell);
STAGE_REGISTER(MemoryRoundReward);

void MinigameMemoryCell::Init() {
    _clicks = _button->OnClick.Subscribe([this] { OnClick.Raise(*this); });
    EnableClicks(false);
    _events.OnInit.Raise();
}

void MinigameMemoryCell::SetSkin(int skin, const std::shared_ptr<const stage::Sprite>& picture) {
    _skin = skin;
    _picture->SetSprite(picture);
}

void MinigameMemoryCell::EnableClicks(bool areEnabled) {
    _allowClicks = areEnabled;
    UpdateButton();
}

void MinigameMemoryCell::Select() {
    GetSoundService()->LoadAndPlaySound("sfx_minigame_drawer");
    _isOpen = true;
    UpdateButton();
    _events.OnSelect.Raise();
}

void MinigameMemoryCell::Unselect() {
    _isOpen = false;
    // Set this before UpdateButton, so that the button stays off until OnUpdate has counted the
    // time down.
    _animationTimer = _unselectAnimationTime;
    UpdateButton();
    _events.OnUnselect.Raise();
}

void MinigameMemoryCell::OnUpdate() {
    if (_animationTimer <= 0) return;
    _animationTimer -= static_cast<float>(stage::Get<stage::Clock>().DeltaTime());
    if (_animationTimer <= 0) UpdateButton();
}

void MinigameMemoryCell::Match(const MinigameItemData& reward) { _events.OnMatch.Raise(reward); }

void MinigameMemoryCell::TimeLeft(const MinigameItemData& reward) {
    // A drawer that is already open must not play its sound and raise OnSelect again.
    if (!_isOpen) Select();
    _events.OnTimeLeft.Raise(reward);
}

void MinigameMemoryCell::MoveFrom(const MinigameMemoryCell& other, float duration) {
    // Only the body jumps to the other drawer's position. It then slides back to its anchored zero
    // point within this drawer.
    _body->GetObject().GetTransform().SetPosition(other.GetRect()->Position());
    Tweens().Register(stage::Tween::MoveAnchored(_body, {0, 0}, duration).SetEase(stage::Ease::InOutQuad));
}

void MemoryRoundReward::Show(const MinigameItemData& reward) {
    GetObject().Show();
    _item->Init(reward);
    GetTransform().SetLocalScale({0.6f, 0.6f, 1});
    Tweens().Register(stage::Tween::Scale(*this, 1, 0.3f).SetEase(stage::Ease::OutBack));
    // Stop the earlier wait, or it would hide the new reward too soon: with 1.5 seconds and calls
    // at 0 and 1, at 1.5 instead of 2.5.
    std::exchange(_stay, {}).Stop();
    _stay = stage::StartRoutine(*this, Stay());
}

stage::Routine MemoryRoundReward::Stay() {
    co_await stage::WaitForSeconds(_showTime);
    GetObject().Hide();
}

}  // namespace Engine
