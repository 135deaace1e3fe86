/*
 * Draws the separate layers of a bingo square: numbers, daubs, bonuses, patterns, looks that
 * depend on daubed neighbours, selection marks and the alert for a missed number. The two pattern
 * views find their settings by group id through FindGroup. An alert passes from SquareAlertView to
 * its SquareAlertAnimationViews, which ask the shared AnimationSync where in the clip to begin.
 * That in turn asks the first view in AlertViews, so a new alert joins the rhythm of the running
 * one.
 */
#include "game/room/board/square_components.h"

#include <algorithm>

#include "framework/core/utilities.h"
#include "framework/logs/debugger.h"
#include "framework/ui/shown.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"

namespace Engine {

STAGE_REGISTER(SquareComponentView);
STAGE_REGISTER(SquareBonusView);
STAGE_REGISTER(SquareCompoundPatternView);
STAGE_REGISTER(SquareRandomPatternView);
STAGE_REGISTER(SquareCustomDauberComponentView);
STAGE_REGISTER(SquareNeighboursComponentView);
STAGE_REGISTER(SquareRandomEmptyComponentView);
STAGE_REGISTER(SquareRotateComponentView);
STAGE_REGISTER(SquareShadowComponentView);
STAGE_REGISTER(SquareSelectView);
STAGE_REGISTER(SquareAlertAnimationView);
STAGE_REGISTER(SquareAlertView);

namespace {

void SetAllActive(const std::vector<stage::Ref<stage::Object>>& objects, bool active) {
    for (const auto& object : objects) SetShown(object, active);
}

template <class Config>
auto FindGroup(const std::vector<Config>& configs, const std::string& groupId) {
    // Returns the end iterator after logging an unknown id, so callers must compare the result
    // with end() before they use it.
    const auto found =
        std::find_if(configs.begin(), configs.end(), [&](const Config& c) { return c.GroupId == groupId; });
    if (found == configs.end())
        Debugger::LogError("[View][SquareComponent] There is no sprite for group id", "Id: " + groupId);
    return found;
}

}  // namespace

void SquareComponentView::SetNumber(int number) {
    if (_numberText) _numberText->SetText(std::to_string(number));
}

void SquareComponentView::ShowText(bool active) { SetShown(_numberText, active); }

void SquareComponentView::SetTrigger(const std::string& trigger) {
    if (_animator) _animator->SetTrigger(trigger);
}

void SquareComponentView::SetColor(stage::Color color) {
    if (_image) _image->SetColor(color);
}

void SquareComponentView::SetTextColor(stage::Color color) {
    if (_numberText) _numberText->SetColor(color);
}

void SquareComponentView::SetSprite(const std::shared_ptr<const stage::Sprite>& sprite) {
    // A null sprite keeps the current picture. SquareBonusView::SetBonus relies on this for
    // bonuses without an image of their own.
    if (_image && sprite) _image->SetSprite(sprite);
}

void SquareComponentView::SetSize(stage::Vector2 squareSize) {
    // Both anchors meet in the middle before the size is set, so that squareSize is the full size
    // and not an addition to the parent's.
    GetRect()->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    GetRect()->SetSizeDelta(squareSize);
}

void SquareBonusView::SetBonus(BonusEffectType bonusType, std::shared_ptr<const stage::Sprite> sprite) {
    // The colour is applied even if both sprites are null and the picture stays as it was.
    const auto show = [&](const std::shared_ptr<const stage::Sprite>& own, stage::Color color) {
        SetSprite(sprite ? sprite : own);
        SetColor(color);
    };
    switch (bonusType) {
        case BonusEffectType::bingoCredits: return show(_creditSprite, _houseCoinCreditColor);
        case BonusEffectType::coins: return show(_coinSprite, _houseCoinCreditColor);
        case BonusEffectType::houses: return show(_houseSprite, _houseCoinCreditColor);
        case BonusEffectType::daubs: return show(_bombSprite, _bombColor);
        case BonusEffectType::bonusSquares: return show({}, {1, 1, 1, 1});
        case BonusEffectType::minigameTokens: return show({}, _tokenColor);
        case BonusEffectType::treasureIslandKeyFragments: return show({}, _treasureIslandFragmentColor);
        // Other kinds change neither picture nor colour, even if a sprite was passed.
        default: return;
    }
}

void SquareBonusView::StartTokenAnimation() {
    if (_tokenAnimation) _tokenAnimation->Play();
}

void SquareCompoundPatternView::SetPattern(const std::string& groupId, int width, int height, int xPos, int yPos) {
    const auto config = FindGroup(_configs, groupId);
    if (config == _configs.end()) return;
    if (!_image)
        return Debugger::LogError("[View][SquareComponent] There is no image for group id", "group id: " + groupId);
    _image->SetSprite(config->Sprite);
    const stage::Vector2 squares{static_cast<float>(width), static_cast<float>(height)};
    stage::RectTransform& rect = *_image->GetRect();
    rect.SetSizeDelta(_squareSize * squares);
    // The pivot is the centre of this square within the whole image, which shifts the image so
    // that the right part lies here. For an image 3 wide and 2 high, xPos 1 and yPos 0 give 1.5 /
    // 3 = 0.5 and 0.5 / 2 = 0.25. Width and height must be above zero, as they are divisors.
    rect.SetPivot({(static_cast<float>(xPos) + 0.5f) / squares.x, (static_cast<float>(yPos) + 0.5f) / squares.y});
    config->Event.Raise();
}

void SquareCompoundPatternView::AnimateBingoAlert(bool active) { SetShown(_patternAlert, active); }

void SquareRandomPatternView::SetPattern(const std::string& groupId, int viewIndex) {
    const auto config = FindGroup(_configs, groupId);
    // Points into _configs, so that list must not change while the pattern is in use. An unknown
    // group clears the pointer, and AnimateBingoAlert then does nothing.
    _config = config == _configs.end() ? nullptr : &*config;
    if (!_config) return;
    // A negative viewIndex becomes a huge number here and so fails both range checks below, which
    // leaves the current look in place.
    const auto index = static_cast<std::size_t>(viewIndex);
    if (_animator && index < _config->AnimationNames.size()) _animator->SetTrigger(_config->AnimationNames[index]);
    // With an animator, the trigger alone decides the look and the objects are left untouched.
    if (_animator || index >= _config->GameObjectsByGroup.size()) return;
    SetAllActive(_config->GameObjectsByGroup, false);
    _config->GameObjectsByGroup[index]->Show();
}

void SquareRandomPatternView::AnimateBingoAlert(bool active) {
    if (_config && _config->PatternAlert) _config->PatternAlert->SetActive(active);
}

void SquareCustomDauberComponentView::SetDauber(const CardData& card) {
    // The stocking card is tested before the single collectible, so it wins if both apply. The
    // chosen look is shown, but the other two aren't hidden.
    const auto& chosen = card.HasStockingCard()      ? _bonusCardView
                         : card.HasRoomCollectible() ? _collectibleView
                                                     : _defaultView;
    if (chosen) chosen->Show();
}

void SquareNeighboursComponentView::OnEnable() {
    // Undoes what SetDaubedNeighbours did. That method only adds changes for daubed neighbours, so
    // it has to be called again each time the square is enabled.
    for (const auto& neighbour : _daubedNeighbours) {
        SetAllActive(neighbour.ActivateObjects, false);
        SetAllActive(neighbour.HideObjects, true);
    }
}

void SquareNeighboursComponentView::SetDaubedNeighbours(const std::vector<SquareOffset>& daubedPositions) {
    const auto isDaubed = [&](const DaubedNeighbour& neighbour) {
        return std::any_of(daubedPositions.begin(), daubedPositions.end(), [&](SquareOffset daubed) {
            return daubed.x == neighbour.GridPosition.x && daubed.y == neighbour.GridPosition.y;
        });
    };
    // Everything is activated in one pass and hidden in a second, so that hiding wins. In a single
    // pass, an object hidden for one neighbour could be shown again by a later neighbour that
    // lists it in ActivateObjects.
    for (const auto& neighbour : _daubedNeighbours)
        if (isDaubed(neighbour)) SetAllActive(neighbour.ActivateObjects, true);
    for (const auto& neighbour : _daubedNeighbours)
        if (isDaubed(neighbour)) SetAllActive(neighbour.HideObjects, false);
}

void SquareRandomEmptyComponentView::OnEnable() {
    if (!_empties.empty()) GetRandom(_empties)->Show();
}

void SquareRotateComponentView::OnWake() {
    // The angle is negated to turn clockwise, and each loop goes on from where the last one ended.
    // With 30 degrees in 0.2 seconds, a full turn takes 12 loops, or 2.4 seconds.
    if (!Picture()) return;
    Tweens().Register(stage::Tween::Rotate(Picture(), -_angle, _duration, stage::Turn::WholeTurns)
                          .SetLoops(stage::Tween::Endless, stage::LoopType::Incremental));
}

void SquareSelectView::ShowChoice(bool isChoosing, bool isSelectable) {
    SetEnabled(isChoosing && isSelectable);
    // A square that can no longer be chosen drops its hover highlight here, without waiting for
    // OnPointerExit.
    if (!IsEnabled()) SetActivated(false);
    SetShown(_selectableObject, isChoosing && isSelectable);
    SetShown(_dimmedObject, isChoosing && !isSelectable);
}

void SquareSelectView::SetActivated(bool activated) { SetShown(_activatedObject, activated); }

float AnimationSync::NormalizedTime() const {
    // The first view sets the time for all others. StartAlert and StopAlert don't change this
    // list, so its owner must keep it up to date.
    return AlertViews.empty() || !AlertViews.front() ? 0 : AlertViews.front()->NormalizedTime();
}

bool SquareAlertAnimationView::IsPlaying() const {
    // A player inside an inactive object doesn't count as playing, so
    // SquareAlertView::NormalizedTime passes over it.
    return _animation && _animation->IsPlaying() && GetObject().IsActiveInHierarchy();
}

void SquareAlertAnimationView::Animate(std::shared_ptr<const AnimationSync> animationSync) {
    // The flag and the sync are stored even if there is no player, and OnEnable uses them to
    // resume the alert.
    _animate = true;
    _animationSync = std::move(animationSync);
    StartInPhase();
}

void SquareAlertAnimationView::StopAnimate() {
    // Cleared first, so that OnEnable doesn't start the alert again.
    _animate = false;
    if (!_animation) return;
    _animation->Stop();
    // Applies the stopped clip to the square, which would otherwise keep the look of the moment
    // when it stopped.
    _animation->Sample();
}

// Continues the alert in time with those of other squares, after the card was out of view.
void SquareAlertAnimationView::OnEnable() {
    if (_animate) StartInPhase();
}

void SquareAlertAnimationView::StartInPhase() {
    if (!_animation) return;
    // Without a shared sync the clip begins at 0. The time is set on the states before Play, so
    // that the first visible frame is already in step.
    const float time = _animationSync ? _animationSync->NormalizedTime() : 0;
    for (auto& state : _animation->States()) state.SetNormalizedTime(time);
    _animation->Play();
}

void SquareAlertView::StartAlert(const std::shared_ptr<const AnimationSync>& animationSync, int number) {
    constexpr int NumbersInColumn = 15;
    // Numbers 1 to 15 give column 0, 16 gives 15 / 15 = 1 and 75 gives 74 / 15 = 4. A number below
    // 1 counts as column 0, and a column without a listed colour leaves the fill as it is.
    const auto column = static_cast<std::size_t>(std::max(number - 1, 0) / NumbersInColumn);
    if (_fill && column < _ballColors.size()) _fill->SetColor(_ballColors[column]);
    if (_frame) _frame->Show();
    for (const auto& animation : _alertAnimations)
        if (animation) animation->Animate(animationSync);
}

void SquareAlertView::StopAlert() {
    if (_frame) _frame->Hide();
    for (const auto& animation : _alertAnimations)
        if (animation) animation->StopAnimate();
}

float SquareAlertView::NormalizedTime() const {
    for (const auto& animation : _alertAnimations) {
        // The first animation that is really playing answers for the whole square, through its
        // first state.
        if (!animation || !animation->IsPlaying()) continue;
        const auto& states = animation->Animation()->States();
        return states.empty() ? 1 : states.front().NormalizedTime();
    }
    return 1;
}

}  // namespace Engine
