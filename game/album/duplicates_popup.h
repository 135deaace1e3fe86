// The popup in which the player chooses doubles to pay for a chest. When it opens, enough doubles are already selected.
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
    // Adds a few cells in each frame, because there may be a hundred.
    void AddCells();
    void OpenCard(std::size_t duplicate);
    // Updates the counts, because the player can send doubles from a card's popup.
    void UpdateCounts();
    void AutoSelect(bool isOn);
    void FilterByRarity();
    void Change(std::size_t duplicate, int by);
    void Draw();
    void Trade(const ResultCallback& onAnswer);

    // The cards that the player has more than once, sorted by rarity, and how many copies of each are selected.
    std::vector<AlbumCollectiblePtr> _collectibles;
    std::vector<Duplicate> _duplicates;
    std::vector<stage::Ref<GlobalCollectibleSelectItemView>> _cells;
    // Whether a trade is under way. After a success, this stays true until the chest has replaced the popup.
    bool _isTrading = false;
};

}  // namespace Engine
