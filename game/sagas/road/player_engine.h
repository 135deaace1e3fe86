// The locomotive that shows where the player is on a saga's road. It carries the player's picture and level, and shows
// how many pieces of the stop's jigsaw they have.
#pragma once

#include <functional>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/progress_view.h"
#include "game/player/profile_picture.h"
#include "game/sagas/road/track_configuration.h"
#include "game/sagas/saga_data.h"
#include "stage/screen/text.h"

namespace Engine {

class PlayerView final : public BaseView<EpisodeData> {
public:
    void PlaceOnRails(const TrackConfiguration& track, float x);
    void Ride(const TrackConfiguration& track, float x, float seconds, std::function<void()> onThere);

    void SetLevel(int level) { _lvlTxt->SetText(std::to_string(level)); }
    void SetPieces(const CollectibleCount& pieces);

    const stage::Ref<ProfilePictureView>& Picture() const { return _profilePictureView; }
    const stage::Ref<ExtendedButton>& Button() const { return _profileBtn; }

private:
    stage::Ref<ProfilePictureView> _profilePictureView;
    stage::Ref<stage::Text> _lvlTxt;
    stage::Ref<ExtendedButton> _profileBtn;
    stage::Ref<ImageProgressView> _progressBar;

    STAGE_DESCRIBE(PlayerView, (BaseView<EpisodeData>), _profilePictureView, _lvlTxt, _profileBtn, _progressBar)
};

class PlayerController final : public BaseViewController<PlayerView, EpisodeData> {
public:
    // Called when the locomotive has reached another stop.
    void InjectData(std::shared_ptr<EpisodeData> data) override;

private:
    void OnViewLoaded() override;
    void Refresh();
};

}  // namespace Engine
