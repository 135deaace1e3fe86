#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/lobby_screen/direction.h"
#include "stage/widgets/button.h"
#include "stage/widgets/pointer.h"

namespace Engine {

class PostcardNavigationWidgetTransition;
class PostcardView;

class PostcardNavigationWidgetView final : public BaseView<>,
                                           public stage::DragHandler,
                                           public stage::PointerClickHandler {
public:
    using ScrollCallback = std::function<void(Direction)>;

    // The postcards, in the order of the controller's rooms.
    std::vector<stage::Ref<PostcardView>> PostcardViews;

    void Initialize(std::vector<stage::Ref<PostcardView>> postcards, ScrollCallback onScroll);
    void DestroyPostCardViewAt(int index);

    const stage::Ref<stage::Object>& GetCardHolder() const { return _cardHolder; }
    const PostcardView& PostcardTemplate() const { return *_postcardPrefab; }
    PostcardNavigationWidgetTransition& NavigationWidgetTransition() const { return *_navigationWidgetTransition; }
    // Returns the name of the icon for a continent. All continents of the world tour share one.
    std::string TourIconName(int continentGroupId, int continentId) const;
    // Whether scrolling past the end of a deck leads to the next continent of this group.
    bool LeadsToNextContinent(int continentGroupId) const;
    bool ShowTreasureIslandStamp() const { return _showTreasureIslandStamp; }
    bool ShowTreasureIslandStampOnFrontCardOnly() const { return _showTreasureIslandStampOnFrontCardOnly; }

    void SetBackground(bool isShown);
    void DisplayLeftArrow(bool isShown) { _leftArrowGo->SetActive(isShown); }
    void DisplayRightArrow(bool isShown) { _rightArrowGo->SetActive(isShown); }

    void OnWake() override;
    void OnDragBegin(const stage::PointerEvent& event) override;
    void OnDrag(const stage::PointerEvent&) override {}
    // Scrolls by one card if the player clicks a card behind the one in front.
    void OnPointerClick(const stage::PointerEvent& event) override;

private:
    void ScrollItem(Direction direction);

    stage::Ref<stage::Button> _arrowLeftBtn, _arrowRightBtn;
    stage::Ref<stage::Object> _cardHolder;
    stage::Ref<PostcardNavigationWidgetTransition> _navigationWidgetTransition;
    stage::Ref<PostcardView> _postcardPrefab;
    std::string _tourIconPrefix = "dynamic_LobbyBottomBar:tourIcon_";
    std::vector<int> _continentGroupIds{1};
    int _worldTourIconId = 1;
    stage::Ref<stage::Object> _background;
    stage::Ref<stage::Object> _leftArrowGo, _rightArrowGo;
    bool _showTreasureIslandStamp = true;
    bool _showTreasureIslandStampOnFrontCardOnly = false;

    ScrollCallback _onScroll;
    stage::Subscriptions _presses;

    STAGE_DESCRIBE(PostcardNavigationWidgetView, (BaseView<>), _arrowLeftBtn, _arrowRightBtn, _cardHolder,
        _navigationWidgetTransition, _postcardPrefab, _tourIconPrefix, _continentGroupIds, _worldTourIconId,
        _background, _leftArrowGo, _rightArrowGo, _showTreasureIslandStamp, _showTreasureIslandStampOnFrontCardOnly)
};

}  // namespace Engine
