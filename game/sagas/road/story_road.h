// The road of a track, which the player scrolls sideways. It shows one story at a time, and signposts lead to the
// others.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/layout/background_image.h"
#include "framework/ui/view_controller.h"
#include "game/sagas/road/episode_station.h"
#include "game/sagas/road/parallax_scroll_view.h"
#include "game/sagas/road/player_engine.h"
#include "game/sagas/road/track_configuration.h"
#include "game/sagas/saga_data.h"

namespace Engine {

class SagaChestAnimatorController;

class NavigationPoleView final : public BaseView<> {
public:
    // ShowStart sets up the signpost at the beginning of a story, and ShowEnd the one at its end. The one at the end
    // has a padlock until the player has finished the story.
    void ShowStart(bool hasPrevious);
    void ShowEnd(bool hasNext, bool isLocked);

    const stage::Ref<ExtendedButton>& NextButton() const { return _nextBtn; }
    const stage::Ref<ExtendedButton>& BackButton() const { return _backBtn; }

private:
    stage::Ref<ExtendedButton> _nextBtn, _backBtn;
    // Shown instead of a button if there is no other story in this direction. The text says "start" or "end".
    stage::Ref<stage::Object> _titleGo;
    stage::Ref<stage::Text> _titleTxt;
    // Padlocks that are shown until the player has finished the story: `_lock` on the button, and `_endLock` on a
    // signpost without a button. After that, the button shows `_nextTxtGo`, its text.
    stage::Ref<stage::Object> _lock, _endLock, _nextTxtGo;
    std::string _startText = "start", _endText = "end";

    STAGE_DESCRIBE(NavigationPoleView, (BaseView<>), _nextBtn, _backBtn, _titleGo, _titleTxt, _lock, _endLock,
        _nextTxtGo, _startText, _endText)
};

class NavigationPoleController final : public BaseViewController<NavigationPoleView> {
    void OnViewLoaded() override {}
};

class StoryView final : public BaseView<StoryData> {
public:
    // Raised when the size of the road has changed, for example because the screen was rotated.
    stage::Event<> OnResized;

    // The width of the visible part of the road.
    float SeenWidth() const { return _line->Width(); }
    ParallaxScrollView& Scroll() const { return *_scrollView; }
    const std::shared_ptr<const TrackConfiguration>& Track() const { return _trackConfiguration; }
    EpisodeView& AddStop(const AssetConfiguration& place, float x);
    NavigationPoleView& AddPole(const AssetConfiguration& place, float x);
    PlayerView& AddEngine();
    // Places the scenery, which is always the same for the same story.
    void PlaceProps(int storyIndex, const StoryPlace& place);
    const stage::Ref<BackgroundImage>& Sky() const { return _sky; }
    bool HasSky() const { return _sky && _sky->HasPicture(); }

private:
    void OnRectResized() override;
    template <class T>
    T& Add(const T& prefab, const AssetConfiguration& place, float x);

    // The rails, the ground, and everything on them. On an upright screen they are larger, and at another height.
    stage::Ref<stage::RectTransform> _line;
    float _uprightScale = 1, _height = 0.5f, _uprightHeight = 0.5f;
    stage::Ref<stage::RectTransform> _episodeContainer;
    stage::Ref<EpisodeView> _episodePrefab;
    stage::Ref<NavigationPoleView> _navigationPolePrefab;
    stage::Ref<PlayerView> _playerPrefab;
    stage::Ref<ParallaxScrollView> _scrollView;
    stage::Ref<BackgroundImage> _sky;
    std::shared_ptr<const TrackConfiguration> _trackConfiguration;
    // The props from which the scenery is copied, found by their names.
    std::vector<stage::Ref<stage::Object>> _propPrefabs;
    std::vector<stage::Ref<stage::RectTransform>> _rootsForProps;
    std::vector<stage::Ref<stage::Object>> _props;

    STAGE_DESCRIBE(StoryView, (BaseView<StoryData>), _line, _uprightScale, _height, _uprightHeight, _episodeContainer,
        _episodePrefab, _navigationPolePrefab, _playerPrefab, _scrollView, _sky, _trackConfiguration, _propPrefabs,
        _rootsForProps)
};

class StoryController final : public BaseViewController<StoryView, StoryData> {
public:
    // Raised whenever the road has finished scrolling, for example to another story.
    stage::Event<> OnStoryUpdated;
    // Raised with true when the celebration of a stop begins, and with false when it ends. In between, the saga's
    // screen ignores all presses.
    stage::Event<bool> OnCelebration;

    // `delay`: seconds before a finished stop is celebrated.
    void Init(std::shared_ptr<SagaChestAnimatorController> chestAnimator, float delay);
    void Show();
    void Hide();

private:
    using Episode = std::shared_ptr<EpisodeController>;

    void OnViewLoaded() override { AutoViewTransitionIn = false; }
    bool IsShown() const;
    bool IsCelebrating() const { return _celebration.has_value(); }
    const SagaTrackStory& Story() const;
    void PlaceAll();
    // Arranges the road again if its visible width has changed. Does nothing during a celebration.
    void RearrangeIfResized();

    void ShowStory(int storyIndex, float speed = 1);
    void CreateEpisodes(const StoryPlace& place);
    void CreatePoles(const StoryPlace& place);
    // Updates the padlock at the end of the story.
    void UpdateEndPole();
    void PlaceEngine();
    float WaitingPlace(const EpisodeController& episode) const;
    void Add(const std::shared_ptr<ViewControllerBase>& controller) { _controllers.push_back(controller); }
    bool IsStoryFinished() const;

    float OffsetOf(const EpisodeController& episode) const;
    void ScrollTo(float offset, float seconds);
    void OnScrolled();

    void CheckIfEpisodeCompleted();
    void Celebrate(const SagaEpisode& completed);
    void GoOn(std::size_t completed);
    void RideTo(EpisodeController& next, float seconds);
    void EndCelebration();

    std::shared_ptr<SagaChestAnimatorController> _chestAnimator;
    float _delayBeforeCelebration = 0;
    std::vector<StoryPlace> _places;
    float _screenWidth = 0;
    // The stops and signposts of this story, and those of the previous story, which are removed when the road has
    // scrolled to this one.
    std::vector<std::shared_ptr<ViewControllerBase>> _controllers, _prevControllers;
    std::vector<Episode> _episodeControllers;
    std::shared_ptr<NavigationPoleController> _endPole;
    std::shared_ptr<PlayerController> _playerController;
    const SagaEpisode* _engineAt = nullptr;
    stage::Tween _scroll;
    bool _firstRun = true;
    // Exists during a celebration, and holds back popups with the option WaitsWhileBusy.
    std::optional<stage::Subscription> _celebration;
};

}  // namespace Engine
