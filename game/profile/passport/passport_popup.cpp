/*
 * Fills the two passport popups and decides which of their tabs have something to show. Each
 * controller looks up its tabs as children, gives them their data and then lets the base class
 * finish loading. The player's own popup takes the collectibles from the feature that holds them,
 * and the other popup takes everything from the data it was created with. A tab that is absent is
 * skipped.
 */
#include "game/profile/passport/passport_popup.h"

#include "framework/states/fsm.h"
#include "framework/texts/player_texts.h"
#include "game/friends/buddy_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/profile/passport/achievement_tab.h"
#include "game/profile/passport/buddy_tab.h"
#include "game/profile/passport/collection_tab.h"

namespace Engine {

// Defined here because the header only declares it. The controllers need nothing from outside this
// pair of views.
class PassportPopupView final : public BasePopupView<> {
    STAGE_DESCRIBE(PassportPopupView, (BasePopupView<>))
};

class PassportBuddyPopupView final : public BasePopupView<const PassportProfileData> {
public:
    stage::Ref<stage::Text> _name;

    STAGE_DESCRIBE(PassportBuddyPopupView, (BasePopupView<const PassportProfileData>), _name)
};

REGISTER_SCREEN(PassportPopupView, PassportPopupController);
REGISTER_SCREEN(PassportBuddyPopupView, PassportBuddyPopupController);

void PassportPopupController::OnViewLoaded() {
    const auto collections = Container().GetChild<PassportCollectionTabController>();
    const auto achievements = Container().GetChild<PassportAchievementTabController>();
    // The flag tells the tab that these are the player's own collectibles; the other popup passes
    // false. Without an achievements tab, an empty reference is passed in place of its button.
    if (collections)
        collections->InitCollections(GetFeature<CollectibleItemFeature>()->UserCollectibles(), true,
            achievements ? achievements->View()->TabButton()->GetRect() : stage::Ref<stage::RectTransform>());
    BaseTabViewController::OnViewLoaded();
    // The guide points at the button of the collections tab, so it is shown only if that tab
    // exists.
    if (collections)
        GetFeature<TooltipFeature>()->ShowTooltip(
            {.TooltipId = "newlobby_passport5",
                .Priority = 4,
                .HighlightedElements = {collections->View()->TabButton()->GetRect()}},
            Fsm()->CurrentState()->Is(StateId::Lobby));
}

// The guide highlights a button of this popup, so it must not outlast it.
void PassportPopupController::OnPreClose() { GetFeature<TooltipFeature>()->ForcefullyStop({"newlobby_passport5"}); }

void PassportBuddyPopupController::OnViewLoaded() {
    constexpr std::size_t LongestName = 18;
    // Everything below reads the data unchecked, and so does ShowsCollections.
    if (!Data()) return;
    View()->_name->SetText(NameUtils::ForLabel(Data()->Name, LongestName));
    // The tab shares the popup's data instead of getting a copy.
    if (const auto profile = Container().GetChild<PassportBuddyProfileTabController>())
        profile->ShowPlayer(SharedData());
    if (const auto collections = Container().GetChild<PassportCollectionTabController>()) {
        collections->InitCollections(Data()->Collectibles, false);
        collections->View()->TabButton()->GetObject().SetActive(ShowsCollections());
    }
    BaseTabViewController::OnViewLoaded();
}

// Decides by the visibility that the other player has chosen. For Friends, the answer depends on
// whether that player is among this player's buddies at the moment the popup loads.
bool PassportBuddyPopupController::ShowsCollections() const {
    switch (Data()->ProfileVisibility) {
        case PassportViewPermission::Private: return false;
        case PassportViewPermission::Friends: return GetFeature<BuddyFeature>()->IsYourBuddy(Data()->UserId);
        default: return true;
    }
}

}  // namespace Engine
