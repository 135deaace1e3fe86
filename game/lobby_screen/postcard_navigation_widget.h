// The deck in the middle of the lobby: a postcard for each room of a continent. Each continent gets a new deck.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/lobby_screen/direction.h"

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
    // The direction in which the player left the previous continent. It decides which card is in front at first.
    Direction CardsDirection = Direction::None;

    // Whether the deck belongs to the lobby's current continent, and whether the lobby's current room is in front. The
    // second one is also true if any room may be in front.
    bool CheckCurrentContinent() const;
    bool CheckContinentRoom() const;
    void ImmediateScrollTo(int roomId);
    // Switches the lobby back to this deck's continent. Call this if the next continent can't be shown.
    void ReturnToOwnContinent();
    // Disposes the deck after its closing animation.
    void DisposeAfterTransition();

private:
    std::string DefaultAssetName() const override { return "PostcardNavigationWidget"; }
    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override {}

    void InitContinent();
    void LoadTourIcon(ResultCallback onComplete);
    void LoadContinentBackground(ResultCallback onComplete);
    void ChooseRooms();
    // Loads the images of this card, and of up to `reach` cards on each side of it. The others are loaded as the player
    // gets near.
    void LoadPictures(int cardIndex, int reach, ResultCallback onComplete);
    void PrepareNextCards();
    void ShowCards();
    void SubscribeToChanges();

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
    bool LeadsToNextContinent() const;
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
    // The rooms of the cards, in the reverse order of the catalogue, because card 0 is the rightmost one.
    std::vector<const GameContentRoom*> _rooms;
    // All continents of this continent's group. In some groups, scrolling past the end of a deck leads to the next one.
    std::vector<const GameContentContinent*> _continents;
    int _selectedCardIndex = 0;
    std::shared_ptr<const stage::Sprite> _tourIcon;
    // The images on the cards, by name. An image is null while it is loading, or if it could not be loaded.
    std::map<std::string, std::shared_ptr<const stage::Sprite>> _pictures;
    bool _blockScroll = false;
    std::optional<Direction> _pressedEarly;
    std::shared_ptr<LoadingScreenController> _joining;
    stage::Subscriptions _untilJoined;
};

}  // namespace Engine
