// The row of tracks at the bottom of a saga's screen. The current track is in the middle.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/sagas/road/carousel_view.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

struct GameContentSaga;
struct GameContentSagaTrack;

class LaneButtonView final : public CarouselButtonView {
public:
    // Functions that the controller sets. TrackAt returns the track for an index in the row, and Show shows a track on
    // its button.
    std::function<const GameContentSagaTrack&(int index)> TrackAt;
    std::function<void(LaneButtonView& button, const GameContentSagaTrack& track)> Show;

    void SetTitle(const std::string& title) { _titleTxt->SetText(title); }
    const stage::Ref<stage::Image>& TrackIcon() const { return _trackIcon; }

private:
    void OnPlaced() override;

    stage::Ref<stage::Image> _trackIcon, _titleBg;
    stage::Ref<stage::Text> _titleTxt;
    // The look of the titles: first for the button in the middle, then for all other buttons.
    std::vector<std::shared_ptr<const stage::Sprite>> _titleSprites;
    std::vector<stage::Color> _titleColors;

    STAGE_DESCRIBE(LaneButtonView, (CarouselButtonView), _trackIcon, _titleBg, _titleTxt, _titleSprites, _titleColors)
};

class LaneController final : public BaseViewController<CarouselView> {
public:
    // Creates the buttons, with the current track in the middle.
    void Init(const GameContentSaga& saga);
    // Names the button of a track after the story that its road shows.
    void UpdateTrackStoryIndex(const GameContentSagaTrack& track, int storyIndex);

private:
    void OnViewLoaded() override {}
    void Title(LaneButtonView& button, const GameContentSagaTrack& track) const;
    void OnMoved();

    const GameContentSaga* _saga = nullptr;
    int _first = 0;
    std::map<const GameContentSagaTrack*, int> _storyIndices;
};

}  // namespace Engine
