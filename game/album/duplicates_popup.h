// Which doubles the player gives for a chest. Enough are chosen when it opens.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/album/duplicate_choice.h"
#include "game/album/global_collection_model.h"

namespace Engine {

class GlobalCollectibleSelectItemView;
class GlobalCollectionSelectCollectiblesView;

class GlobalCollectionSelectCollectiblesController final
    : public BasePopupController<GlobalCollectionSelectCollectiblesView, TradeShopChestModel> {
public:
    std::string DefaultAssetName() const override { return "GlobalCollectionSelectCollectiblesPopup"; }

private:
    void OnViewLoaded() override;
    // A few in each frame: there may be a hundred.
    void AddCells();
    void OpenCard(std::size_t duplicate);
    // He may send doubles from a card's popup.
    void FollowCounts();
    void SelectByItself(bool isOn);
    void FilterByRarity();
    void Change(std::size_t duplicate, int by);
    void Draw();
    void Trade(const ResultCallback& onAnswer);

    // By rarity, and the choice for each.
    std::vector<AlbumCollectiblePtr> _collectibles;
    std::vector<Duplicate> _duplicates;
    std::vector<stage::Ref<GlobalCollectibleSelectItemView>> _cells;
    // From the press until it has failed, or the chest has taken this popup's place.
    bool _isTrading = false;
};

}  // namespace Engine
