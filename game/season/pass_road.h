// The road of the season pass: its levels, with a prize in each lane, and the player's car. It leads to the right, or
// upwards on an upright screen.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/rows/package_view.h"
#include "game/season/highway_pass_season.h"
#include "stage/assets/wired_event.h"
#include "stage/motion/tween.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

// A prize on the road.
class HWPDLRewardView final : public BaseEngineBehaviour {
public:
    enum class Look { None, Future, Locked, Available, Claimed };

    // `picture` is a template that replaces the icons of the prize; usually empty.
    void SetPrize(const pellavo::Items& prize, const std::string& picture);
    void SetLook(Look look);
    // Makes the padlock spring open after this many seconds.
    void AnimateUnlocking(float delay);

    const stage::Ref<ClaimButton>& Claim() const { return _claim; }
    PackageView& PackageViewOfPrize() const { return *_prize; }

    // Adapts the size of the prize to the available space.
    void OnRectResized() override;

private:
    void ShowPicture(const std::string& picture);
    void ShowItems();

    // `_waitingPrize` replaces `_prize` where there is little height, such as above a button.
    stage::Ref<PackageView> _prize, _waitingPrize;
    stage::Ref<stage::CanvasGroup> _prizes;
    stage::Ref<stage::RectTransform> _imageParent;
    stage::Ref<ClaimButton> _claim;
    // `_available` is visible while the prize can be claimed, `_claimed` once it is claimed, and `_locked` while it is
    // locked.
    std::vector<stage::Ref<stage::Object>> _available;
    stage::Ref<stage::Object> _claimed, _locked;
    stage::Ref<stage::RectTransform> _lock;

    std::shared_ptr<const pellavo::Items> _items;
    Look _look = Look::None;

    STAGE_DESCRIBE(HWPDLRewardView, (BaseEngineBehaviour), _prize, _waitingPrize, _prizes, _imageParent, _claim,
        _available, _claimed, _locked, _lock)
};

// The number of a level, beside the road.
class PassMilestone final : public BaseEngineBehaviour {
public:
    enum class Look { None, Claimed, Available, Next, Future };

    void SetLevel(int level) { _number->SetText(std::to_string(level)); }
    // Changes the look of the number. The number grows for a moment, unless this is its first look or the new look is
    // Future.
    void SetLook(Look look);

private:
    // One object for each look except None, in the order of the enum.
    std::vector<stage::Ref<stage::Object>> _looks;
    stage::Ref<stage::Text> _number;
    Look _look = Look::None;

    STAGE_DESCRIBE(PassMilestone, (BaseEngineBehaviour), _looks, _number)
};

// The head of a lane, at the beginning of the road, with the button that sells the lane's pass. `_strip` is the rest of
// the lane.
class PassLane final : public BaseEngineBehaviour {
public:
    HWPDLRewardLayer Layer() const { return _layer; }
    stage::RectTransform& Strip() const { return *_strip; }
    // Null for the free lane.
    const stage::Ref<ExtendedButton>& Button() const { return _button; }
    void SetState(bool isOpen, bool isForSale, bool isOver);

private:
    HWPDLRewardLayer _layer = HWPDLRewardLayer::Free;
    stage::Ref<stage::RectTransform> _strip;
    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Object> _boughtLabel;

    STAGE_DESCRIBE(PassLane, (BaseEngineBehaviour), _layer, _strip, _button, _boughtLabel)
};

class PassRoad final : public BaseEngineBehaviour {
public:
    using Bind = std::function<void(HWPDLRewardView& prize, int level, HWPDLRewardLayer lane)>;

    // Builds all levels of the season, a few in each frame, beginning with those that are seen at `position`. `bind`
    // connects the button of each prize.
    void Build(std::shared_ptr<const HighwayPassSeason> season, float position, Bind bind);
    // Shows what is open, claimed and reached now. If a lane was opened since the last call, its padlocks spring open
    // one after the other.
    void Show(std::shared_ptr<const HighwayPassSeason> season, bool isOver);
    // Move the car to this distance from the first level, measured in levels: PlaceCarAt immediately, DriveTo with an
    // animation. Numbers light up as the car passes them.
    void PlaceCarAt(float distance);
    void DriveTo(float distance);
    // Scrolls to this position, from 0 at the beginning of the road to 1 at its end.
    void ScrollTo(float position);

    const std::vector<stage::Ref<PassLane>>& Lanes() const { return _lanes; }
    stage::Ref<stage::RectTransform> FirstPrize() const;

    void OnEnable() override { OnLateUpdate(); }
    // Builds levels that are missing, and arranges the road again if its size has changed.
    void OnLateUpdate() override;

private:
    struct Stop {
        int Level = 0;
        // Null until the level is built.
        stage::Ref<PassMilestone> Milestone;
        // One prize for each lane.
        std::vector<stage::Ref<HWPDLRewardView>> Prizes;
        PassMilestone::Look Look = PassMilestone::Look::Future;
    };

    void BuildSome(int levels);
    void ShowPrizes(Stop& stop);
    void Arrange();
    void PlaceCar();
    void ShowMilestones();

    stage::Ref<stage::ScrollView> _scrollRect;
    // Copied for each level.
    stage::Ref<HWPDLRewardView> _rewardPrefab;
    stage::Ref<PassMilestone> _milestonePrefab;
    // The free lane comes first.
    std::vector<stage::Ref<PassLane>> _lanes;
    stage::Ref<stage::RectTransform> _road, _totalProgressBar, _car;
    stage::WiredEvent<> _onDriveOff, _onArrived;
    // In each pair, the first value is for a wide screen, and the second for an upright one. The values are the
    // distance from level to level, the width of the road, the places of track, numbers and car across the road, and
    // the length of the lanes' heads.
    stage::Vector2 _step{244, 272}, _roadWidth{196, 200}, _trackPlace{112, 156}, _signPlace{53, 156},
        _carPlace{112, 76}, _headLength{290, 236};

    std::shared_ptr<const HighwayPassSeason> _season;
    Bind _bind;
    std::vector<Stop> _stops;
    // The indices in `_stops` that aren't built yet. The last one is built next.
    std::vector<std::size_t> _unbuilt;
    std::vector<bool> _openLanes;
    bool _isOver = false;
    stage::Vector2 _arrangedSize;
    bool _isUpright = false;
    float _distance = 0, _goal = 0;
    stage::Tween _drive;

    STAGE_DESCRIBE(PassRoad, (BaseEngineBehaviour), _scrollRect, _rewardPrefab, _milestonePrefab, _lanes, _road,
        _totalProgressBar, _car, _onDriveOff, _onArrived, _step, _roadWidth, _trackPlace, _signPlace, _carPlace,
        _headLength)
};

}  // namespace Engine
