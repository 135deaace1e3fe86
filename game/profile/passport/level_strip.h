// A strip with the player's car, and what the next levels offer.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/lists/scroll_strip.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/rows/package_view.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace pellavo {
class Package;
}

namespace Engine {

struct GameContentContinent;
struct LevelTierModel;

struct PassportProfileProgressionData {
    int Level = 0;
    // What the level unlocks. Null, or an empty reward, if it unlocks nothing of this kind.
    const LevelTierModel* UnlockLevelTier = nullptr;
    const pellavo::Package* UnlockReward = nullptr;
    const GameContentContinent* Continent = nullptr;
};

class PassportProfileLevelElementView final : public BaseView<const PassportProfileProgressionData> {
    void OnDataInjected() override;

    stage::Ref<stage::Text> _levelTxt, _rankTxt;
    stage::Ref<stage::Object> _userRank;
    stage::Ref<PackageView> packageView;
    stage::Ref<stage::Image> continentIcon;

    STAGE_DESCRIBE(PassportProfileLevelElementView, (BaseView<const PassportProfileProgressionData>), _levelTxt,
        _rankTxt, _userRank, packageView, continentIcon)
};

class PassportPlayerProgressionView final : public SubView<> {
public:
    // The number of levels shown after the player's own.
    int MaxLevels = 5;
    stage::Ref<PassportProfileLevelElementView> Element;
    stage::Ref<stage::RectTransform> CarContainer;
    stage::Ref<ScrollRectExtended> Scroll;
    stage::Ref<stage::Button> _rightArrow, _leftArrow;

    STAGE_DESCRIBE(
        PassportPlayerProgressionView, (SubView<>), MaxLevels, Element, CarContainer, Scroll, _rightArrow, _leftArrow)
};

class PassportPlayerProgressionController final : public BaseViewController<PassportPlayerProgressionView> {
    void OnViewLoaded() override;
    PassportProfileProgressionData Describe(int level) const;
};

}  // namespace Engine
