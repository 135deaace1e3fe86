/*
 * Builds the road of a season and keeps it in step with the player's progress. Build makes an
 * entry in `_stops` for each level, but clones the numbers and prizes in small batches, which
 * OnLateUpdate continues. Show turns the season's state into looks for the prizes. The numbers
 * take theirs from that and from `_distance`, the car's place in levels. Arrange computes the
 * layout for the current size and orientation, and PlaceCar what changes while the car drives.
 * Build has to come before Show.
 */
#include "game/season/pass_road.h"

#include <algorithm>
#include <cmath>

#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "protocol/bundles/items.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"

namespace Engine {

STAGE_REGISTER(HWPDLRewardView);
STAGE_REGISTER(PassMilestone);
STAGE_REGISTER(PassLane);
STAGE_REGISTER(PassRoad);

namespace {

constexpr float SecondsALevel = 0.6f, SecondsBetweenLocks = 0.05f;
// The space between neighbouring prizes, and on both sides of each lane.
constexpr float AirBeside = 6;
// The size of a level's number, measured across the road.
constexpr float SignWidth = 106;
// How many levels are built in one frame.
constexpr int LevelsAtOnce = 2;

}  // namespace

// Prizes

void HWPDLRewardView::SetPrize(const pellavo::Items& prize, const std::string& picture) {
    // Call this before the first SetLook: ShowItems reads this copy then and at later resizes.
    _items = std::make_shared<const pellavo::Items>(prize);
    GetObject().SetActive(pellavo::Any(prize));
    if (!picture.empty()) ShowPicture(picture);
}

void HWPDLRewardView::ShowPicture(const std::string& picture) {
    GetService<IAssetBundlesService>()->LoadAsset<stage::RectTransform>(picture,
        stage::InAnyCase(
            [self = stage::Ref<HWPDLRewardView>(this)](const Result<stage::Ref<stage::RectTransform>>& loaded) {
                if (!loaded.Success() || !loaded.Data()) return;
                stage::Object& object = loaded.Data()->GetObject();
                // The view may be gone when the picture arrives. Nothing would take over the
                // loaded object then, so destroy it.
                if (!self) return object.Destroy();
                // Hide the icons, but keep them active: claimed prizes fly from there.
                self->_prizes->SetAlpha(0);
                object.SetParent(&self->_imageParent->GetObject(), stage::Reparent::KeepLocal);
                loaded.Data()->SetAnchoredPosition({});
            }));
}

void HWPDLRewardView::OnRectResized() {
    if (_look != Look::None) ShowItems();
}

// Shows the items. Uses `_waitingPrize` if there isn't enough height for icons with their numbers below. This is common
// if there is a button below the prize.
void HWPDLRewardView::ShowItems() {
    constexpr float UsualHeight = 200, Largest = 1.25f, ButtonHeight = 100, CarPart = 0.7f, CarPartLift = 50;
    const bool isAvailable = _look == Look::Available;
    const float height = GetRect()->Height() - (isAvailable ? ButtonHeight : 0);
    // An available prize loses 100 to its button: a rect 260 high leaves 160, which is below 180,
    // so `_waitingPrize` is shown. Once claimed, `_prize` returns.
    const bool isLow = height < UsualHeight * 0.9f;
    PackageView& shown = isLow ? *_waitingPrize : *_prize;
    _prize->GetObject().SetActive(!isLow);
    _waitingPrize->GetObject().SetActive(isLow);
    // Fill a view only while it is empty, so that a resize or a new look doesn't display the items
    // again.
    if (shown.Pairs().empty()) GetService<InventoryBingoService>()->Display(*_items, shown);

    const bool hasCarPart = !_items->container().artifacts().caraddons().data().empty();
    // Extra height enlarges the prize, but a lack of it doesn't shrink it: 260 gives 1.25 instead
    // of 1.3, and 190 gives 1.
    const float scale = std::clamp(height / UsualHeight, 1.0f, Largest) * (hasCarPart ? CarPart : 1);
    _prize->GetRect()->SetLocalScale({scale, scale, 1});
    _prize->GetRect()->SetAnchoredPosition({0, isAvailable ? ButtonHeight / 2 : hasCarPart ? CarPartLift : 0});
}

void HWPDLRewardView::SetLook(Look look) {
    if (std::exchange(_look, look) == look) return;
    const bool isAvailable = look == Look::Available;
    for (const auto& part : _available) part->SetActive(isAvailable);
    _claimed->SetActive(look == Look::Claimed);
    _locked->SetActive(look == Look::Locked);
    _claim->SetInteractable(isAvailable);
    ShowItems();
}

void HWPDLRewardView::AnimateUnlocking(float delay) {
    constexpr float Spring = 0.25f, Fall = 0.2f;
    // The caller has already set the new look, which hid the padlock, so bring it back for the
    // animation.
    _locked->Show();
    stage::Tween::Sequence()
        .Wait(delay)
        .Append(stage::Tween::Rotate(_lock, -28, Spring).SetEase(stage::Ease::OutBack))
        .Append(stage::Tween::Scale(_lock, 0, Fall).SetEase(stage::Ease::InBack))
        .Call([this] {
            // The look may have changed meanwhile, so it decides. Size and angle are restored for
            // the next showing.
            _locked->SetActive(_look == Look::Locked);
            _lock->SetLocalScale({1, 1, 1});
            _lock->SetRotation(0);
        })
        .SetTarget(this);
}

// Levels

void PassMilestone::SetLook(Look look) {
    const Look before = std::exchange(_look, look);
    if (before == look) return;
    // None has no object, so the indices are one behind the enum: Available is 2 and shows
    // `_looks[1]`.
    for (std::size_t i = 0; i < _looks.size(); ++i)
        _looks[i]->SetActive(static_cast<int>(i) + 1 == static_cast<int>(look));
    if (before == Look::None || look == Look::Future) return;
    stage::Tween::PunchScale(*this, {0.3f, 0.3f, 0}, 0.35f, 4, 0.5f).SetTarget(this);
}

void PassLane::SetState(bool isOpen, bool isForSale, bool isOver) {
    SetShown(_button, isForSale);
    if (_button) _button->SetInteractable(!isOver);
    SetShown(_boughtLabel, isOpen);
}

// The road

void PassRoad::Build(std::shared_ptr<const HighwayPassSeason> season, float position, Bind bind) {
    _season = std::move(season);
    _bind = std::move(bind);
    // Drop the lanes that this season lacks before any level is built: `_openLanes` and the prizes
    // of each stop share the indices of `_lanes`.
    std::erase_if(_lanes, [&](const stage::Ref<PassLane>& lane) {
        const bool isMissing = !_season->HasLane(lane->Layer());
        if (isMissing) lane->GetObject().Hide(), lane->Strip().GetObject().Hide();
        return isMissing;
    });
    for (const int level : _season->Levels()) {
        _unbuilt.push_back(_stops.size());
        _stops.emplace_back().Level = level;
    }
    // The level that is on the screen when the road opens.
    const float seen = position * static_cast<float>(_stops.size());
    // The farthest level comes first, so that BuildSome can take the nearest from the back. With
    // 10 levels and a position of 0.5, `seen` is 5, and the indices 5, 6, 4 and 7 are built first,
    // in that order.
    std::ranges::stable_sort(
        _unbuilt, std::greater(), [&](std::size_t i) { return std::abs(static_cast<float>(i) - seen); });
    BuildSome(LevelsAtOnce);
}

void PassRoad::BuildSome(int levels) {
    stage::Object& content = _scrollRect->Content()->GetObject();
    for (; levels > 0 && !_unbuilt.empty(); --levels) {
        Stop& stop = _stops[_unbuilt.back()];
        _unbuilt.pop_back();
        stage::Object& milestone = _milestonePrefab->GetObject().Clone(&content);
        milestone.Show();
        stop.Milestone = milestone.Find<PassMilestone>();
        stop.Milestone->SetLevel(stop.Level);
        for (const auto& lane : _lanes) {
            stage::Object& copy = _rewardPrefab->GetObject().Clone(&content);
            auto& prize = *stop.Prizes.emplace_back(copy.Find<HWPDLRewardView>());
            prize.SetPrize(_season->PrizeAt(stop.Level, lane->Layer()), _season->PictureAt(stop.Level, lane->Layer()));
            _bind(prize, stop.Level, lane->Layer());
        }
        // Before the first Show the state of the lanes is unknown, and Show then gives the built
        // levels their looks. Levels built later get theirs here.
        if (!_openLanes.empty()) ShowPrizes(stop);
    }
    if (_unbuilt.empty()) _bind = {};
    _car->GetObject().SetAsLastSibling();
    Arrange();
}

void PassRoad::Show(std::shared_ptr<const HighwayPassSeason> season, bool isOver) {
    _season = std::move(season);
    _isOver = isOver;
    // Empty at the first call, so that lanes that are already open don't play the unlocking
    // animation.
    const std::vector<bool> before = std::exchange(_openLanes, {});
    for (const auto& lane : _lanes) {
        _openLanes.push_back(_season->IsOpen(lane->Layer()));
        lane->SetState(_openLanes.back(), _season->ForSale(lane->Layer()), isOver);
    }
    int unlocked = 0;
    for (Stop& stop : _stops) {
        if (!stop.Milestone) continue;
        ShowPrizes(stop);
        bool isUnlocked = false;
        for (std::size_t i = 0; i < _lanes.size(); ++i) {
            const bool wasLocked = !before.empty() && !before[i];
            if (!wasLocked || !_openLanes[i]) continue;
            stop.Prizes[i]->AnimateUnlocking(static_cast<float>(unlocked) * SecondsBetweenLocks);
            isUnlocked = true;
        }
        // Counts levels rather than padlocks: if two lanes open at once, both padlocks of a level
        // spring together, and those of the third built level wait 0.1 seconds.
        unlocked += isUnlocked;
    }
    ShowMilestones();
}

void PassRoad::ShowPrizes(Stop& stop) {
    using Look = HWPDLRewardView::Look;
    for (std::size_t i = 0; i < _lanes.size(); ++i) {
        const HWPDLRewardLayer lane = _lanes[i]->Layer();
        // When the season is over, show the remaining prizes as claimed: the player gets them in a letter.
        const Look claimable = _isOver ? Look::Claimed : Look::Available;
        // The order matters: a claimed prize stays claimed even if its lane isn't open, and in a
        // closed lane the other prizes are locked whether or not their level is reached.
        stop.Prizes[i]->SetLook(_season->IsClaimed(stop.Level, lane)  ? Look::Claimed
                                : !_openLanes[i]                      ? Look::Locked
                                : _season->CanClaim(stop.Level, lane) ? claimable
                                                                      : Look::Future);
    }
    // Claimed also stands for a level with nothing to claim. ShowMilestones uses this look only
    // where the car has arrived.
    stop.Look = _isOver || !_season->HasAvailableRewards(stop.Level) ? PassMilestone::Look::Claimed
                                                                     : PassMilestone::Look::Available;
}

void PassRoad::ShowMilestones() {
    using Look = PassMilestone::Look;
    for (std::size_t i = 0; i < _stops.size(); ++i) {
        if (!_stops[i].Milestone) continue;
        // With the car at 3.4, index 3 is at -0.4 and shows its own look, index 4 is at 0.6 and is
        // Next, and index 5 is at 1.6 and is Future.
        const float ahead = static_cast<float>(i) - _distance;
        _stops[i].Milestone->SetLook(ahead <= 0 ? _stops[i].Look : ahead <= 1 ? Look::Next : Look::Future);
    }
}

void PassRoad::PlaceCarAt(float distance) {
    _distance = _goal = distance;
    PlaceCar();
    ShowMilestones();
}

void PassRoad::DriveTo(float distance) {
    // Compared with the goal, not with the car's place, so a repeated call during the drive
    // neither restarts it nor plays the sound again.
    if (std::exchange(_goal, distance) == distance) return;
    GetSoundService()->LoadAndPlaySound("sfx_season_engine");
    _onDriveOff.Raise();
    // Only one drive may write `_distance`. The new one starts where the car is now: from 2 to 4.5
    // it takes 2.5 * 0.6 = 1.5 seconds.
    _drive.Kill();
    _drive = stage::Tween::Value(_distance, distance, std::abs(distance - _distance) * SecondsALevel,
        [this](float passed) {
            _distance = passed;
            PlaceCar();
            ShowMilestones();
        })
                 .SetEase(stage::Ease::InOutQuad)
                 .SetTarget(this)
                 .OnComplete([this] { _onArrived.Raise(); });
}

void PassRoad::ScrollTo(float position) {
    if (_isUpright) _scrollRect->SetVerticalPosition(position);
    else _scrollRect->SetHorizontalPosition(position);
}

stage::Ref<stage::RectTransform> PassRoad::FirstPrize() const {
    // Null until the first level is built, which can take some frames if the road opens farther
    // along.
    return _stops.empty() || !_stops.front().Milestone ? nullptr : _stops.front().Prizes.front()->GetRect();
}

void PassRoad::OnLateUpdate() {
    if (!_unbuilt.empty()) {
        BuildSome(LevelsAtOnce);
        // The new numbers have no look yet. BuildSome has already arranged the road, so the size
        // needs no check here.
        ShowMilestones();
    } else if (_arrangedSize != GetRect()->Size()) {
        Arrange();
    }
}

// Positions are measured along the road and across it, from the road's edge. `place` turns them for upright screens.
void PassRoad::Arrange() {
    _arrangedSize = GetRect()->Size();
    const bool wasUpright = std::exchange(_isUpright, stage::Get<stage::Surface>().IsUpright());
    // Read along the old axis before the layout changes, so that ScrollTo can restore the same
    // relative position after the screen is turned.
    const float position = wasUpright ? _scrollRect->NormalizedPosition().y : _scrollRect->NormalizedPosition().x;
    const auto choose = [this](stage::Vector2 sizes) { return _isUpright ? sizes.y : sizes.x; };
    const auto place = [this](stage::RectTransform& rect, stage::Vector2 from, stage::Vector2 size) {
        const auto turn = [this](stage::Vector2 v) { return _isUpright ? stage::Vector2{v.y, v.x} : v; };
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetPivot({0.5f, 0.5f});
        rect.SetSize(turn(size));
        // The pivot is the centre, hence half the size is added: {100, 10} with the size {200, 50}
        // gives {200, 35}, or {35, 200} on an upright screen.
        rect.SetAnchoredPosition(turn(from + size * 0.5f));
    };
    const float step = choose(_step), road = choose(_roadWidth), head = choose(_headLength);
    const float length = (_isUpright ? _arrangedSize.y : _arrangedSize.x) - head;
    const float width = _isUpright ? _arrangedSize.x : _arrangedSize.y;
    // A width of 796 with a road of 196 and three lanes gives 200 for each. The maximum avoids a
    // division by zero.
    const float lane = (width - road) / static_cast<float>(std::max<std::size_t>(_lanes.size(), 1));
    // The heads of the lanes are at the beginning of the road. On an upright screen they are above it.
    const float begin = _isUpright ? 0 : head;
    for (std::size_t i = 0; i < _lanes.size(); ++i) {
        const float across = road + static_cast<float>(i) * lane;
        place(*_lanes[i]->GetRect(), {_isUpright ? length : 0, across + AirBeside}, {head, lane - 2 * AirBeside});
        place(_lanes[i]->Strip(), {begin, across + AirBeside}, {length, lane - 2 * AirBeside});
    }
    place(*_road, {0, 0}, {length + head, road});
    place(*_scrollRect->GetRect(), {begin, 0}, {length, width});

    const float levels = static_cast<float>(_stops.size());
    _scrollRect->SetAxes(!_isUpright, _isUpright);
    // On a wide screen 30 levels need 30 * 244 + 12 = 7332. A short season still fills the visible
    // length.
    place(*_scrollRect->Content(), {0, 0}, {std::max(levels * step + 2 * AirBeside, length), width});
    for (std::size_t i = 0; i < _stops.size(); ++i) {
        if (!_stops[i].Milestone) continue;
        const float along = static_cast<float>(i) * step + AirBeside;
        place(*_stops[i].Milestone->GetRect(), {along, choose(_signPlace) - SignWidth / 2}, {step, SignWidth});
        // Prizes keep 12 from the edges of their lane, 6 more than the strip, and 6 from each
        // other: a step of 244 leaves 238.
        for (std::size_t j = 0; j < _lanes.size(); ++j)
            place(*_stops[i].Prizes[j]->GetRect(),
                {along + AirBeside / 2, road + static_cast<float>(j) * lane + 2 * AirBeside},
                {step - AirBeside, lane - 4 * AirBeside});
    }
    ScrollTo(position);
    PlaceCar();
}

void PassRoad::PlaceCar() {
    constexpr float Thickness = 18, UprightScale = 0.75f;
    const auto turn = [this](stage::Vector2 v) { return _isUpright ? stage::Vector2{v.y, v.x} : v; };
    const auto choose = [this](stage::Vector2 places) { return _isUpright ? places.y : places.x; };
    // The middle of the level, where its number is centred too: distance 2 on a wide screen gives
    // 2.5 * 244 + 6 = 616.
    const float along = (_distance + 0.5f) * choose(_step) + AirBeside;
    for (stage::RectTransform* const rect : {_totalProgressBar.Get(), _car.Get()}) rect->SetAnchors({0, 0}, {0, 0});
    // With the pivot in its corner, the bar grows from the beginning of the road as far as the
    // car.
    _totalProgressBar->SetPivot({0, 0});
    _totalProgressBar->SetSize(turn({along, Thickness}));
    _totalProgressBar->SetAnchoredPosition(turn({0, choose(_trackPlace) - Thickness / 2}));
    // On a wide screen the car's wheels touch the road. On an upright one the car is beside the road, and must not
    // cover a number.
    _car->SetPivot({0.5f, _isUpright ? 0.5f : 0.08f});
    _car->SetAnchoredPosition(turn({along, choose(_carPlace)}));
    const float scale = _isUpright ? UprightScale : 1;
    _car->SetLocalScale({scale, scale, 1});
}

}  // namespace Engine
