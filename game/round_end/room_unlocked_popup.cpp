#include "game/round_end/room_unlocked_popup.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/into_image.h"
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
    // As on its postcard.
    stage::Ref<stage::Image> _place;
    stage::Ref<stage::Image> _host;
    // What can be collected there.
    stage::Ref<stage::Image> _collectionIcon;
    stage::Ref<stage::Toggle> _shareTgl;

    STAGE_DESCRIBE(RoomUnlockedPopupView, (BasePopupView<const GameContentRoom>), _okButton, _roomName, _place, _host,
        _collectionIcon, _shareTgl)
};

void RoomUnlockedPopupController::OnViewLoaded() {
    GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
    const auto view = View();
    view->_roomName->SetText(Data()->Name);
    const auto& looks = GetFeature<LobbyRoomFeature>()->RoomConfigs();
    if (const auto look = looks.find(Data()->Id); look != looks.end()) {
        ShowPicture(look->second->Postcard, view->_place);
        ShowPicture(look->second->Host, view->_host);
    }
    const auto& collections = GetFeature<GameContentFeature>()->GetGameContentModel().CollectionsById;
    if (const GameContentCollection* const collection = collections.Find(Data()->CollectionId))
        GetFeature<CollectibleItemFeature>()->LoadCollectionIcon(*collection, IntoImage(view->_collectionIcon));
    view->_shareTgl->GetObject().SetActive(GetFeature<ShareFeature>()->IsFacebookShareEnabled());
    Keep(view->_okButton->OnClick.Subscribe([this] { OnOkClicked(); }));
}

void RoomUnlockedPopupController::ShowPicture(const std::string& name, const stage::Ref<stage::Image>& image) {
    GetAssetBundlesService()->LoadAsset<stage::Sprite>(name, IntoImage(image));
}

void RoomUnlockedPopupController::OnOkClicked() {
    const auto sharing = GetFeature<ShareFeature>();
    const auto& toggle = View()->_shareTgl;
    if (toggle->GetObject().IsActiveInHierarchy() && toggle->IsOn() && sharing->IsFacebookShareEnabled())
        sharing->ShareFacebook("room", "share", std::to_string(Data()->Id));
    View()->Close();
}

REGISTER_SCREEN(RoomUnlockedPopupView, RoomUnlockedPopupController);

}  // namespace Engine
