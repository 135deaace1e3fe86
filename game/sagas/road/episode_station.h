// A stop on the road: its house, its name, and the prize for its jigsaw.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/item_feature.h"
#include "game/sagas/saga_data.h"
#include "game/sagas/saga_track_room_rotation_controller.h"
#include "stage/motion/tween.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

enum class EpisodeState { Complete = 0, Basic = 1, Chest = 2, FinalChest = 3 };

// The panel of a stop: which game is played there now, and the chest for the whole jigsaw.
class SagaEpisodeInfoView final : public BaseEngineBehaviour {
public:
    void SetGamePlay(const SagaTrackRoomRotationController::CycleData& cycle);
    // Turns the panel over, and shows a new game on the other side.
    void ReplaceGamePlay(const SagaTrackRoomRotationController::CycleData& cycle);
    // Shows or hides the row with the chest, and changes the panel's height accordingly.
    void SetChest(bool hasChest);
    const stage::Ref<stage::Image>& ChestIcon() const { return _chestIcon; }

private:
    void OnBaseMonoDestroy() override { stage::Tween::KillAll(this); }

    // The icons of all games. CycleData::GameplayIcons contains the names of those to show.
    std::vector<stage::Ref<stage::Object>> _gameplayIcons;
    stage::Ref<stage::Text> _gamePlayName;
    stage::Ref<stage::Object> _chestRow;
    // The height of the panel without a chest, and with one.
    float _height = 96, _heightWithChest = 156;
    stage::Ref<stage::Image> _chestIcon;

    STAGE_DESCRIBE(SagaEpisodeInfoView, (BaseEngineBehaviour), _gameplayIcons, _gamePlayName, _chestRow, _height,
        _heightWithChest, _chestIcon)
};

class EpisodeView : public BaseView<EpisodeData> {
public:
    struct Look {
        bool IsLocked = false, IsCompleted = false, IsOpen = false;
        EpisodeState State = EpisodeState::Basic;
    };
    void Show(const SagaEpisode& episode, const Look& look);
    // Called with the room in which this stop is played now, or with null if that room isn't known yet.
    virtual void ShowRoom(const GameContentRoom*) {}

    const stage::Ref<ExtendedButton>& Button() const { return _episodeBtn; }
    const stage::Ref<SagaEpisodeInfoView>& Info() const { return _episodeInfoView; }
    const stage::Ref<stage::Image>& ChestIcon() const { return _chestIcon; }

private:
    stage::Ref<ExtendedButton> _episodeBtn;
    // Signs for the state of the stop: `_lockGo` is visible while the stop is locked, `_completeGo` when it is done,
    // and `_highlightGo` while it is the current one.
    stage::Ref<stage::Object> _lockGo, _completeGo, _highlightGo;
    stage::Ref<stage::Object> _comingSoonSign;
    stage::Ref<stage::Text> _levelText;
    // The chest on the platform. Hidden once the player has won it.
    stage::Ref<stage::Image> _chestIcon;
    stage::Ref<SagaEpisodeInfoView> _episodeInfoView;
    stage::Color _basicColor, _chestColor, _finalChestColor;

    STAGE_DESCRIBE(EpisodeView, (BaseView<EpisodeData>), _episodeBtn, _lockGo, _completeGo, _highlightGo,
        _comingSoonSign, _levelText, _chestIcon, _episodeInfoView, _basicColor, _chestColor, _finalChestColor)
};

// A stop with an icon for the type of its room.
class TaggedEpisodeView final : public EpisodeView {
public:
    void ShowRoom(const GameContentRoom* room) override;

private:
    stage::Ref<stage::Object> _standardIcon, _blackout, _brick, _snow;

    STAGE_DESCRIBE(TaggedEpisodeView, (EpisodeView), _standardIcon, _blackout, _brick, _snow)
};

class EpisodeController final : public BaseViewController<EpisodeView, EpisodeData> {
public:
    void InjectData(std::shared_ptr<EpisodeData> data) override;
    void Refresh();
    // Shows the stop as done, and calls back a moment later.
    void CompleteEpisode(std::function<void()> onSeen);
    void OpenEpisode();

    // Whether there is a chest in the prize for the jigsaw.
    bool HasChest() const;
    void LoadChestIcon(SpriteCallback onLoaded) const;

private:
    void OnViewLoaded() override;
    bool IsCompleted() const;
    void ShowInfo();
    void OpenPopup();
    // The prize for the jigsaw. Null if the catalogue has none.
    const pellavo::Package* Reward() const;

    bool _isCurrent = false;
};

}  // namespace Engine
