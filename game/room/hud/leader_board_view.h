#pragma once

#include <functional>
#include <optional>

#include "framework/engine.h"
#include "framework/ui/lists/pooled_list.h"
#include "game/player/profile_picture.h"
#include "game/room/hud/leader_board_rows.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

enum class BuddyState { NotBuddy, PendingAddBuddyRequest, Buddy };

class LeaderBoardPlayerView final : public BaseView<const LeaderBoardRow> {
public:
    // Raised when the view shows another row, or new data for the same one.
    stage::Event<> OnRowChanged;

    const stage::Ref<stage::Button>& AddUserButton() const { return _addUserButton; }
    // Shows whether the player in this row is a friend, or has been sent a friend request. If neither is true, offers
    // to send one. Pass nullopt to show nothing, for example in the local player's row.
    void ShowBuddyState(std::optional<BuddyState> state);
    const stage::Ref<stage::RectTransform>& CarAvatarContainer() const { return _carAvatarContainer; }

private:
    void OnDataInjected() override;
    void SetPrize(const stage::Ref<stage::Text>& text, const stage::Ref<stage::Object>& whole, std::int64_t amount);

    stage::Ref<stage::Text> _playerName, _placeNumber, _coinsText, _creditsText;
    // The button that sends a friend request. It covers the whole area of the car, and has a plus in its corner.
    stage::Ref<stage::Button> _addUserButton;
    stage::Ref<stage::Object> _pendingBuddyImage, _buddyImage;
    stage::Ref<stage::Object> _prizeContent, _coinsPrize, _creditsPrize, _placeIconContainer, _botMarker;
    // The player's picture. If no player has won this place yet, the trophy is shown instead.
    stage::Ref<ProfilePictureView> _profilePicture;
    stage::Ref<stage::Object> _trophy;
    stage::Ref<stage::RectTransform> _carAvatarContainer;
    stage::Ref<stage::Image> _background;
    std::shared_ptr<const stage::Sprite> _usualRow, _ownRow;
    // The icon for the player's place. The first places have icons of their own, and all others share one.
    stage::Ref<stage::Image> _placeIcon;
    std::vector<std::shared_ptr<const stage::Sprite>> _placeIcons;
    std::shared_ptr<const stage::Sprite> _defaultPlaceIcon;

    STAGE_DESCRIBE(LeaderBoardPlayerView, (BaseView<const LeaderBoardRow>), _addUserButton, _pendingBuddyImage,
        _buddyImage, _playerName, _placeNumber, _coinsText, _creditsText, _prizeContent, _coinsPrize, _creditsPrize,
        _placeIconContainer, _botMarker, _profilePicture, _trophy, _carAvatarContainer, _background, _usualRow, _ownRow,
        _placeIcon, _placeIcons, _defaultPlaceIcon)
};

// Creates rows when they come into view.
class LeaderBoardList final : public PooledList {
public:
    // Called once for each new view, before it shows a row.
    std::function<void(LeaderBoardPlayerView&)> OnNewRow;
    std::function<std::shared_ptr<const LeaderBoardRow>(int index)> RowAt;

    // Shows `count` rows, and keeps the scroll position.
    void Show(int count) {
        _count = count;
        ShowChanged();
    }
    int TotalElementsCount() const override { return _count; }

private:
    ViewBase* ElementTemplate() const override { return Template.Get(); }
    void HookUp(ViewBase& view) override { OnNewRow(static_cast<LeaderBoardPlayerView&>(view)); }
    void Inject(ViewBase& view, int index) override {
        static_cast<LeaderBoardPlayerView&>(view).InjectData(RowAt(index));
    }

    stage::Ref<LeaderBoardPlayerView> Template;
    int _count = 0;

    STAGE_DESCRIBE(LeaderBoardList, (PooledList), Template)
};

class LeaderBoardView final : public BaseView<> {
public:
    const stage::Ref<LeaderBoardList>& Rows() const { return _rows; }
    const stage::Ref<stage::CanvasGroup>& CanvasGroup() const { return _leaderboardCanvasGroup; }
    int Prizes() const { return _prizes; }

private:
    stage::Ref<LeaderBoardList> _rows;
    stage::Ref<stage::CanvasGroup> _leaderboardCanvasGroup;
    int _prizes = 3;
    STAGE_DESCRIBE(LeaderBoardView, (BaseView<>), _rows, _leaderboardCanvasGroup, _prizes)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::LeaderBoardView);

}  // namespace stage
