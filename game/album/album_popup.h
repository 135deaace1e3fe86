// The popup with the albums. It has a page for each album, with a stamp for each collection; a page with the cards of
// one collection; and the stall, where doubles are traded for chests.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/album/global_collection_model.h"

namespace Engine {

class AlbumTabView;
class CarAvatarController;
class GlobalCollectionCollectionController;
class GlobalCollectionPopupView;
class GlobalCollectionTradeController;

// The album or collection at which the popup should open. If both are empty, it opens at the first album.
struct AlbumVisit {
    std::string Album;
    AlbumCollectionPtr Collection;
};

// Returns the albums in the order of their tabs: "My Collections" first, then all others in the server's order, with
// those that are over at the end.
std::vector<AlbumPtr> OrderOfTabs(
    const std::vector<AlbumPtr>& albums, const std::function<bool(const GlobalCollectionAlbumModel&)>& isOver);

class GlobalCollectionPopupController final : public BasePopupController<GlobalCollectionPopupView, const AlbumVisit> {
public:
    std::string DefaultAssetName() const override { return "GlobalCollectionPopup"; }

private:
    // The pages of the popup. The values are the view's states.
    enum class Page { Album, Collection, Trade };

    void OnViewLoaded() override;
    void PopupStateChanged() override;
    void OnChildrenDisposed() override;

    void LoadDrawings();
    void LoadNextDrawing();
    void ShowTabs();
    void UpdateAlbums();
    void OnEventChanged();
    void Select(const AlbumPtr& album);
    bool IsOver(const GlobalCollectionAlbumModel& album) const;
    bool HasSeasonPrize() const;
    void ShowSeason();
    void ShowTimedCollection();
    // Removes the cars from the reward, and shows the first one in `place`. Returns false, and removes nothing, if
    // there is none or the game doesn't know it.
    bool ShowCar(std::shared_ptr<CarAvatarController>& car, pellavo::Items& reward,
        const stage::Ref<stage::RectTransform>& place);
    void OpenCollection(const AlbumCollectionPtr& collection);
    void OpenTrade();
    void ShowPage(Page page);
    void Back();
    void Refresh();
    void ShowGuides();
    void ShowTradeGuide();

    std::vector<AlbumPtr> _albums;
    // Cards whose images have yet to be loaded.
    std::vector<std::string> _drawings;
    AlbumPtr _album;
    std::vector<Page> _breadcrumbs;
    Page _page = Page::Album;
    std::shared_ptr<GlobalCollectionCollectionController> _collection;
    std::shared_ptr<GlobalCollectionTradeController> _trade;
    std::shared_ptr<CarAvatarController> _car, _timedCar;
};

}  // namespace Engine
