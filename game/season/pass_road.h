// The road of the season pass: its levels, with a prize in each lane, and the player's car. On a screen that lies it
// runs to the right, on an upright one up.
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

    // A template that shows it may take the place of its icons.
    void SetPrize(const pellavo::Items& prize, const std::string& picture);
    void SetLook(Look look);
    // Its padlock springs open, so many seconds from now.
    void AnimateUnlocking(float delay);

    const stage::Ref<ClaimButton>& Claim() const { return _claim; }
    PackageView& PackageViewOfPrize() const { return *_prize; }

    // Where there is more room, it is larger.
    void OnRectResized() override;

private:
    void ShowPicture(const std::string& picture);
    void ShowItems();

    // The second one has room for a button below it.
    stage::Ref<PackageView> _prize, _waitingPrize;
    stage::Ref<stage::CanvasGroup> _prizes;
    stage::Ref<stage::RectTransform> _imageParent;
    stage::Ref<ClaimButton> _claim;
    // What is seen of each look.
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
    // It lights up when the car gets there.
    void SetLook(Look look);

private:
    // One for each look, in their order.
    std::vector<stage::Ref<stage::Object>> _looks;
    stage::Ref<stage::Text> _number;
    Look _look = Look::None;

    STAGE_DESCRIBE(PassMilestone, (BaseEngineBehaviour), _looks, _number)
};

// A lane, and what stands at its head: its name, or the way to its pass.
class PassLane final : public BaseEngineBehaviour {
public:
    HWPDLRewardLayer Layer() const { return _layer; }
    stage::RectTransform& Strip() const { return *_strip; }
    // Nothing for everybody's.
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

    // All levels of the season, a few in each frame: first those that are seen when it opens at `position`. `bind`
    // gives each prize what its button does.
    void Build(std::shared_ptr<const HighwayPassSeason> season, float position, Bind bind);
    // What is open, claimed and reached by now. Lanes that have just been opened are unlocked from the first level on.
    void Show(std::shared_ptr<const HighwayPassSeason> season, bool isOver);
    // The car, in levels from the first one. It drives there from where it stands, and levels light up as it passes
    // them.
    void StandAt(float distance);
    void DriveTo(float distance);
    // From 0 to 1.
    void ScrollTo(float position);

    const std::vector<stage::Ref<PassLane>>& Lanes() const { return _lanes; }
    stage::Ref<stage::RectTransform> FirstPrize() const;

    void OnEnable() override { OnLateUpdate(); }
    // When the screen is turned, or levels are missing.
    void OnLateUpdate() override;

private:
    struct Stop {
        int Level = 0;
        // Nothing until it is built.
        stage::Ref<PassMilestone> Milestone;
        // One for each lane.
        std::vector<stage::Ref<HWPDLRewardView>> Prizes;
        PassMilestone::Look Look = PassMilestone::Look::Future;
    };

    void BuildSome(int levels);
    void ShowPrizes(Stop& stop);
    void Arrange();
    void PlaceCar();
    void ShowMilestones();

    stage::Ref<stage::ScrollView> _scrollRect;
    // Both are copied.
    stage::Ref<HWPDLRewardView> _rewardPrefab;
    stage::Ref<PassMilestone> _milestonePrefab;
    // Everybody's first.
    std::vector<stage::Ref<PassLane>> _lanes;
    stage::Ref<stage::RectTransform> _road, _totalProgressBar, _car;
    stage::WiredEvent<> _onDriveOff, _onArrived;
    // On a screen that lies, and on an upright one: the way from level to level, the road, where on it the track, the
    // levels' signs and the car are, and the heads of the lanes.
    stage::Vector2 _step{244, 272}, _roadWidth{196, 200}, _trackPlace{112, 156}, _signPlace{53, 156},
        _carPlace{112, 76}, _headLength{290, 236};

    std::shared_ptr<const HighwayPassSeason> _season;
    Bind _bind;
    std::vector<Stop> _stops;
    // Indices of stops; the next one is the last.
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
