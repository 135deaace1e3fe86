/*
 * Fills the popup for a newly unlocked room and closes it on OK. When the view has loaded, the
 * room's id leads to its pictures, its collection id to the souvenirs' icon, and its continent id
 * to the directions. Each of these lookups may find nothing, and the popup then opens without that
 * part. The state of the share toggle is read when the player presses OK, just before the popup
 * closes.
 */
#include "game/round_end/room_unlocked_popup.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/into_image.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/room.h"
#include "game/collections/collectible_item_feature.h"
#include "game/friends/share_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/round/room_config.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/toggle.h"

namespace Engine {

class RoomUnlockedPopupView final : public BasePopupView<const GameContentRoom> {
public:
    stage::Ref<ExtendedButton> _okButton;
    stage::Ref<stage::Text> _roomName;
    // The images on the room's postcard.
    stage::Ref<stage::Image> _place;
    stage::Ref<stage::Image> _host;
    // The souvenirs that can be collected in the room.
    stage::Ref<stage::Image> _collectionIcon;
    stage::Ref<stage::Toggle> _shareTgl;
    // Tells the player where to find the room: among the new rooms, or on its continent. Players need this because the
    // lobby opens at the room that they played last.
    stage::Ref<stage::Text> _directions;
    // `_onContinent` gets two arguments: the name of the continent's group, then the name of the
    // continent. `_amongNewRooms` gets none.
    TextFormatter _amongNewRooms, _onContinent;

    STAGE_DESCRIBE(RoomUnlockedPopupView, (BasePopupView<const GameContentRoom>), _okButton, _roomName, _place, _host,
        _collectionIcon, _shareTgl, _directions, _amongNewRooms, _onContinent)
};

void RoomUnlockedPopupController::OnViewLoaded() {
    GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
    const auto view = View();
    view->_roomName->SetText(Data()->Name);
    ShowDirections();
    const auto& looks = GetFeature<LobbyRoomFeature>()->RoomConfigs();
    // A room without a config is no error: the two images then stay as they are in the view.
    if (const auto look = looks.find(Data()->Id); look != looks.end()) {
        ShowPicture(look->second->Postcard, view->_place);
        ShowPicture(look->second->Host, view->_host);
    }
    const auto& collections = GetFeature<GameContentFeature>()->GetGameContentModel().CollectionsById;
    if (const GameContentCollection* const collection = collections.Find(Data()->CollectionId))
        GetFeature<CollectibleItemFeature>()->LoadCollectionIcon(*collection, IntoImage(view->_collectionIcon));
    view->_shareTgl->GetObject().SetActive(GetFeature<ShareFeature>()->OffersStories());
    Keep(view->_okButton->OnClick.Subscribe([this] { OnOkClicked(); }));
}

// Finds the continent by the room's id for it, then the group by the continent's id for that. If
// either is missing, there is no group, and the text is shown only for a new room.
void RoomUnlockedPopupController::ShowDirections() {
    const GameContentModel& model = GetFeature<GameContentFeature>()->GetGameContentModel();
    const GameContentContinent* const continent = model.Continents.Find(Data()->ContinentId);
    const auto* const group = continent ? model.ContinentGroups.Find(continent->ContinentGroupId) : nullptr;
    // New rooms come first: a room with the display order 2 is announced as new, even if its
    // continent is known. With the order 0, the continent decides.
    const bool isAmongNewRooms = Data()->FeaturedRoomsDisplayOrderId > 0;
    SetShown(View()->_directions, isAmongNewRooms || group);
    if (isAmongNewRooms) View()->_directions->SetText(View()->_amongNewRooms.ToString());
    else if (group)
        View()->_directions->SetText(View()->_onContinent.GetFormattedString({group->Name, continent->Name}));
}

void RoomUnlockedPopupController::ShowPicture(const std::string& name, const stage::Ref<stage::Image>& image) {
    GetAssetBundlesService()->LoadAsset<stage::Sprite>(name, IntoImage(image));
}

void RoomUnlockedPopupController::OnOkClicked() {
    const auto sharing = GetFeature<ShareFeature>();
    const auto& toggle = View()->_shareTgl;
    // A hidden toggle may still be on, so being visible is checked as well. Sharing must also be
    // enabled at the moment of the click.
    if (toggle->GetObject().IsActiveInHierarchy() && toggle->IsOn() && sharing->IsFacebookShareEnabled())
        sharing->ShareFacebook("room", "share", std::to_string(Data()->Id));
    // Closes whether or not anything was shared, and doesn't wait for the sharing to end.
    View()->Close();
}

REGISTER_SCREEN(RoomUnlockedPopupView, RoomUnlockedPopupController);

}  // namespace Engine
