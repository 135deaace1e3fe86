// The popup for a wildcard. The player chooses one of a few cards, and it flies into the album.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/album/global_collection_model.h"

namespace Engine {

class GlobalCollectibleWildcardItemView;
class GlobalCollectionWildcardPopupView;

class GlobalCollectionWildcardPopupController final
    : public BasePopupController<GlobalCollectionWildcardPopupView, const pellavo::ItemActivatedWildcard> {
public:
    std::string DefaultAssetName() const override { return "GlobalCollectionWildcardSelectPopup"; }

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void Choose(const AlbumCollectiblePtr& collectible);
    void ChooseAgain();
    void Claim(const ResultCallback& onAnswer);

    AlbumCollectiblePtr _selected;
};

}  // namespace Engine
