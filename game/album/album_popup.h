// The open album: a page for each season, with its collections as stamps; the cards of one collection; and the stall
// where doubles become chests.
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

// Where it opens. Without either, at the first page.
struct AlbumVisit {
    std::string Album;
    AlbumCollectionPtr Collection;
};

// Running ones as the server has them, "My Collections" first, and those that are over last.
std::vector<AlbumPtr> OrderOfTabs(
    const std::vector<AlbumPtr>& albums, const std::function<bool(const GlobalCollectionAlbumModel&)>& isOver);

class GlobalCollectionPopupController final : public BasePopupController<GlobalCollectionPopupView, const AlbumVisit> {
public:
    std::string DefaultAssetName() const override { return "GlobalCollectionPopup"; }

private:
    // The view's states.
    enum class Page { Album, Collection, Trade };

    void OnViewLoaded() override;
    void PopupStateChanged() override;
    void OnChildrenDisposed() override;

    void LoadDrawings();
    void LoadNextDrawing();
    void ShowTabs();
    void Follow();
    void OnEventChanged();
    void Select(const AlbumPtr& album);
    bool IsOver(const GlobalCollectionAlbumModel& album) const;
    bool HasSeasonPrize() const;
    void ShowSeason();
    void ShowTimedCollection();
    // Takes the first car out of the reward: it stands in its place, and not as an icon.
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
    // Cards whose pictures are still to come.
    std::vector<std::string> _drawings;
    AlbumPtr _album;
    std::vector<Page> _breadcrumbs;
    Page _page = Page::Album;
    std::shared_ptr<GlobalCollectionCollectionController> _collection;
    std::shared_ptr<GlobalCollectionTradeController> _trade;
    std::shared_ptr<CarAvatarController> _car, _timedCar;
};

}  // namespace Engine
