// The deck in the middle of the lobby: a postcard for each room of a continent. Each continent gets a deck of its own.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/lobby/direction.h"

namespace stage {
class Sprite;
}

namespace Engine {

class PostcardNavigationWidgetTransition;
class PostcardNavigationWidgetView;
class PostcardView;
struct GameContentContinent;
struct GameContentRoom;

class PostcardNavigationWidgetController final : public BaseViewController<PostcardNavigationWidgetView> {
public:
    // Where the player left the continent before: decides which card is in front at first.
    Direction CardsDirection = Direction::None;

    // Whether this is the continent, and the card, that the lobby stands at.
    bool CheckCurrentContinent() const;
    bool CheckContinentRoom() const;
    void ImmediateScrollTo(int roomId);
    // The lobby stays here: the next continent could not be shown.
    void ComeBack();
    // Ends once it has left the screen.
    void DisposeAfterTransition();

private:
    std::string DefaultAssetName() const override { return "PostcardNavigationWidget"; }
    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override {}

    void InitContinent();
    void LoadTourIcon(ResultCallback onComplete);
    void LoadContinentBackground(ResultCallback onComplete);
    void ChooseRooms();
    // Those of the cards around this one. The others get theirs when the player comes near.
    void LoadPictures(int cardIndex, int reach, ResultCallback onComplete);
    void PrepareNextCards();
    void ShowCards();
    void Listen();

    void SetUpTutorial();
    int CalcCardIndex() const;
    void InstantiateCards();
    void InitCardViews();
    void InitializeRoomCardView(int cardIndex);
    void UpdateLocks();
    void ShowBoosters();
    void ScrollToSelectedPostcard(bool isAnimated);
    void DisplayArrows();

    void OnScroll(Direction direction);
    bool MovesOnAtEnds() const;
    void SwitchToTheNextContinent();
    void OnPlayBtnClicked();
    void EndJoining();
    void OnPostcardTimerEnd(int roomId);
    void OnCollectibleFeatureUpdated();

    void RefreshTreasureIslandStamps();

    PostcardNavigationWidgetTransition& WidgetTransition() const;
    const stage::Ref<PostcardView>& Card(int index) const;
    int CardOf(int roomId) const;
    std::shared_ptr<const stage::Sprite> Picture(const std::string& name) const;

    const GameContentContinent* _continent = nullptr;
    // One for each card. The last one lies leftmost, so that they read as the catalogue has them.
    std::vector<const GameContentRoom*> _rooms;
    // Those that one can scroll on to.
    std::vector<const GameContentContinent*> _continents;
    int _selectedCardIndex = 0;
    std::shared_ptr<const stage::Sprite> _tourIcon;
    // By name; nothing for those that are on their way, or cannot be had.
    std::map<std::string, std::shared_ptr<const stage::Sprite>> _pictures;
    bool _blockScroll = false;
    std::optional<Direction> _pressedEarly;
    std::shared_ptr<LoadingScreenController> _joining;
    stage::Subscriptions _untilJoined;
};

}  // namespace Engine
