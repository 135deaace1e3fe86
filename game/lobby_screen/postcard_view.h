// A postcard in the lobby's deck: a room, and what the player should know about it.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/boosters/booster_countdown.h"
#include "game/lobby_screen/postcard_data.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

class TimedBoosterUser;

// The strip of a postcard that is visible beside the cards in front of it.
class PostcardEdge final : public BaseEngineBehaviour {
public:
    stage::Ref<stage::Image> _host;
    stage::Ref<stage::Text> _titleTxt, _unlockTxt;
    stage::Ref<stage::Object> _lockComponent, _comingSoonComponent;
    stage::Ref<TimerText> _timerTxt;
    TextFormatter _levelFormatter;

    STAGE_DESCRIBE(PostcardEdge, (BaseEngineBehaviour), _host, _titleTxt, _unlockTxt, _lockComponent,
        _comingSoonComponent, _timerTxt, _levelFormatter)
};

class PostcardView final : public BaseView<> {
public:
    using Handler = std::function<void()>;
    struct Handlers {
        Handler OnPlay;
        // Null if the continent or the room has no collection. The collection's button can't be pressed then.
        Handler OnContinentCollection;
        Handler OnRoomCollection;
    };

    // May be called again, for another room or after something has changed.
    void Initialize(PostcardData data, Handlers handlers, bool isEarlyAccessAvailable);
    const PostcardData& Data() const { return *_data; }
    // Sets the images, which may be loaded later than everything else.
    void SetPictures(std::shared_ptr<const stage::Sprite> postcard, std::shared_ptr<const stage::Sprite> host);

    // Counts down to `closesAt`, the Unix time in milliseconds when the room closes. 0 for never.
    void StartCloseTimer(const Handler& onClosed, std::int64_t closesAt);
    void ShowWebappEarlyAccessTag(bool isShown);
    // Shows the player's progress in these tiers of the room's and the continent's collections.
    void UpdateCollections(int roomTier, int continentTier);
    // Show how much longer the booster runs. Null hides its timer.
    void ShowDoubleAchievement(std::shared_ptr<TimedBoosterUser> booster);
    void ShowRoomDiscount(std::shared_ptr<TimedBoosterUser> booster, const std::string& title);
    stage::Ref<stage::RectTransform> TreasureIslandStampContainer() const { return _treasureIslandStampContainer; }

    // Set this to 1 for the card in front, which shows its name and buttons, and to 0 for all other cards, which show
    // their edges instead.
    void SetHeaderOpacity(float alpha);
    // Shows the edge on the side where the card sticks out, and hides the other one. Otherwise, both would be visible
    // for a moment when the card moves to the front.
    void ShowEdge(bool isRight);
    float GetCardOpacity() const { return _cardCanvasGroup->Alpha(); }
    void SetCardOpacity(float alpha) { _cardCanvasGroup->SetAlpha(alpha); }
    void BlockRaycasts(bool catchesPointer) { _cardCanvasGroup->SetCatchesPointer(catchesPointer); }
    const stage::Ref<stage::CanvasGroup>& CardCanvasGroup() const { return _cardCanvasGroup; }

    // Makes the room's name pop up, and then the Play button.
    void PlayAppearanceAnimation();
    void InCardItemsChange(bool isSelected);
    void TogglePlayButtonInteract(bool isInteractable) { _playBtn->SetInteractable(isInteractable); }

private:
    void ShowTitle();
    void ShowCollections();
    void ShowPicture();
    void ShowEdges();
    void ShowRoomTags();
    // How many of the tier's collectibles the player has, and how many there are.
    struct Progress {
        int Owned = 0, Total = 0;
    };
    std::optional<Progress> ProgressOf(const GameContentCollection* collection, int tier) const;
    std::string UnlockHint() const;

    stage::Ref<ExtendedButton> _playBtn, _roomCollectionBtn, _continentCollectionBtn;
    stage::Ref<stage::Text> _continentCollectiblesCountTxt;
    // A jigsaw piece for each continent, beginning with continent 1. Only the one of the current continent is visible.
    stage::Ref<stage::Object> _worldTourPuzzlePieces;
    stage::Ref<stage::Image> _tourIcon, _titleRibbon;
    stage::Ref<stage::Text> _continentTxt, _titleTxt;
    stage::Ref<stage::Image> _roomTitleIcon;
    stage::Ref<TimerText> _timerTxt;
    stage::Ref<stage::Image> _cardImg, _host;
    stage::Ref<stage::Text> _tierTxt, _roomCollectiblesCountTxt;
    stage::Ref<stage::Image> _roomProgressBar;
    stage::Ref<stage::CanvasGroup> _cardCanvasGroup, _headerCanvasGroup, _edgesCanvasGroup;
    std::vector<stage::Ref<PostcardEdge>> _edges;
    stage::Ref<stage::Text> _unlockTxt;
    stage::Ref<stage::Object> _lockComponent, _comingSoonComponent;
    std::shared_ptr<const stage::Sprite> _comingSoonPostcard, _webappEarlyAccessPostcard;
    stage::Ref<stage::Object> _tagHighRoller, _tagLuckNumbers, _tagNoPowerUps, _tagSpecialPatterns;
    stage::Ref<stage::Object> _tagWebappEarlyAccess;
    stage::Ref<stage::Image> _frame;
    std::shared_ptr<const stage::Sprite> _defaultSprite, _highlightedSprite;
    TextFormatter _textFormatter, _achievementLockFormatter;
    stage::Ref<TimerText> _doubleAchievementTimer, _roomDiscountTimer;
    stage::Ref<stage::Text> _roomDiscountTitle;
    stage::Ref<stage::RectTransform> _treasureIslandStampContainer;

    stage::Ref<stage::RectTransform> _titleContainer, _playBtnRectTransform;
    float _initialScale = 0, _endScale = 1;
    // Seconds. The Play button's delay begins when the title appears.
    float _animTime = 0.2f, _delayBeforeTitleShowsUp = 0, _delayBeforePlayBtnShowsUp = 0.1f;
    stage::Ease _animEase = stage::Ease::OutBack;

    std::optional<PostcardData> _data;
    bool _isEarlyAccessAvailable = false;
    stage::Subscriptions _presses;
    BoosterCountdown _doubleAchievementCountdown, _roomDiscountCountdown;

    STAGE_DESCRIBE(PostcardView, (BaseView<>), _playBtn, _roomCollectionBtn, _continentCollectionBtn,
        _continentCollectiblesCountTxt, _worldTourPuzzlePieces, _tourIcon, _titleRibbon, _continentTxt, _titleTxt,
        _roomTitleIcon, _timerTxt, _cardImg, _host, _tierTxt, _roomCollectiblesCountTxt, _roomProgressBar,
        _cardCanvasGroup, _headerCanvasGroup, _edgesCanvasGroup, _edges, _unlockTxt, _lockComponent,
        _comingSoonComponent, _comingSoonPostcard, _webappEarlyAccessPostcard, _tagHighRoller, _tagLuckNumbers,
        _tagNoPowerUps, _tagSpecialPatterns, _tagWebappEarlyAccess, _frame, _defaultSprite, _highlightedSprite,
        _textFormatter, _achievementLockFormatter, _doubleAchievementTimer, _roomDiscountTimer, _roomDiscountTitle,
        _treasureIslandStampContainer, _titleContainer, _playBtnRectTransform, _initialScale, _endScale, _animTime,
        _delayBeforeTitleShowsUp, _delayBeforePlayBtnShowsUp, _animEase)
};

}  // namespace Engine
