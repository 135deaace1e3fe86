/*
 * Fills the row of tracks and turns its movement into a change of the current track. Init notes
 * the last played story of each track and gives the buttons two functions, which they call in
 * OnPlaced to find and show their track. When the row has moved, OnMoved makes the track in the
 * middle the current one.
 */
#include "game/sagas/road/track_lanes.h"

#include <algorithm>

#include "framework/ui/into_image.h"
#include "game/sagas/saga_feature.h"

namespace Engine {

STAGE_REGISTER(LaneButtonView);
REGISTER_SCREEN(CarouselView, LaneController);

void LaneButtonView::OnPlaced() {
    const std::size_t look = Order() == 0 ? 0 : 1;
    if (look < _titleSprites.size()) _titleBg->SetSprite(_titleSprites[look]);
    if (look < _titleColors.size()) _titleTxt->SetColor(_titleColors[look]);
    Show(*this, TrackAt(Index()));
}

void LaneController::Init(const GameContentSaga& saga) {
    constexpr int Buttons = 5;
    _saga = &saga;
    const auto sagas = GetFeature<SagaFeature>();
    const auto& tracks = saga.Tracks;
    // Must be filled before the buttons are built, because Title looks tracks up with at(), which
    // throws for a missing one.
    for (const auto& track : tracks) _storyIndices[track.get()] = sagas->GetLastPlayedStory(*track);
    const auto current = std::ranges::find(tracks, sagas->CurrentTrack(), &std::unique_ptr<GameContentSagaTrack>::get);
    // Index 0 of the row stands for this track. If the current track isn't in this saga, it is the
    // first one, and OnMoved selects it below.
    _first = current == tracks.end() ? 0 : static_cast<int>(current - tracks.begin());
    // Create only one button if there is a single track: the player has nothing to choose then.
    View()->Build(tracks.size() > 1 ? Buttons : 1, [this](CarouselButtonView& button) {
        auto& lane = static_cast<LaneButtonView&>(button);
        lane.TrackAt = [this](int index) -> const GameContentSagaTrack& {
            const int count = static_cast<int>(_saga->Tracks.size());
            // The row repeats in both directions. The remainder can be negative, so `count` is
            // added: with 3 tracks, `_first` 1 and index -3, it is -2, then 1.
            return *_saga->Tracks[static_cast<std::size_t>(((_first + index) % count + count) % count)];
        };
        lane.Show = [this](LaneButtonView& lane, const GameContentSagaTrack& track) {
            Title(lane, track);
            GetFeature<SagaFeature>()->LoadTrackIcon(track, IntoImage(lane.TrackIcon()));
        };
        Keep(button.Button()->OnClick.Subscribe([this, &button] { View()->OnCarouselBtnClick(button); }));
    });
    Keep(View()->OnMoved.Subscribe([this] { OnMoved(); }));
    OnMoved();
}

void LaneController::Title(LaneButtonView& button, const GameContentSagaTrack& track) const {
    const auto story = static_cast<std::size_t>(_storyIndices.at(&track));
    button.SetTitle(story < track.Stories.size() ? track.Stories[story].Name : "");
}

void LaneController::UpdateTrackStoryIndex(const GameContentSagaTrack& track, int storyIndex) {
    _storyIndices[&track] = storyIndex;
    // Go through all buttons, because a track can be on several of them, for example when five
    // buttons share two tracks.
    for (const auto& button : View()->ButtonViews()) {
        auto& lane = static_cast<LaneButtonView&>(*button);
        Title(lane, lane.TrackAt(lane.Index()));
    }
}

void LaneController::OnMoved() {
    const auto& center = static_cast<LaneButtonView&>(View()->Center());
    const GameContentSagaTrack& track = center.TrackAt(center.Index());
    const auto sagas = GetFeature<SagaFeature>();
    if (&track != sagas->CurrentTrack()) sagas->ChangeTrack(track);
}

}  // namespace Engine
