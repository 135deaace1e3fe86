// The page with the cards of one collection, and the prize for completing it.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/album/album_stamp.h"
#include "game/album/collectible_card.h"
#include "game/inventory/rows/package_view.h"

namespace Engine {

class CarAvatarController;

class GlobalCollectionCollectionView final : public BaseView<> {
public:
    stage::Ref<GlobalCollectionIconView> _icon;
    stage::Ref<stage::Text> _toGo, _albumNameText;
    stage::Ref<PackageView> _reward;
    stage::Ref<stage::RectTransform> _carAvatarContainer;
    stage::Ref<ExtendedButton> _carAvatarInfoButton, _backButton, _leftButton, _rightButton;
    // Copied for each card.
    stage::Ref<GlobalCollectionCollectibleView> _collectible;

    std::vector<stage::Ref<GlobalCollectionCollectibleView>> Collectibles;

    STAGE_DESCRIBE(GlobalCollectionCollectionView, (BaseView<>), _icon, _toGo, _albumNameText, _reward,
        _carAvatarContainer, _carAvatarInfoButton, _backButton, _leftButton, _rightButton, _collectible)
};

class GlobalCollectionCollectionController final : public BaseViewController<GlobalCollectionCollectionView> {
public:
    stage::Event<> OnBack;
    // Raised with the neighbouring collection that the player turns to.
    stage::Event<const AlbumCollectionPtr&> OnTurn;

    void Show(const AlbumCollectionPtr& collection);
    // Null until a collection has been shown.
    const AlbumCollectionPtr& Shown() const { return _shown; }

private:
    void OnViewLoaded() override;
    void Refresh();
    void ShowReward();
    void Turn(GlobalCollectionModel& next);

    AlbumCollectionPtr _shown;
    std::shared_ptr<CarAvatarController> _car;
};

}  // namespace Engine
