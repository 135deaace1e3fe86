/*
 * Builds a strip of the levels that come after the player's current one, each with what it
 * unlocks. When the view loads, the controller copies a template once per level, and Describe
 * collects that level's rank, reward and continent. The element view then shows whichever of these
 * exist. The strip is built once, and the arrows only scroll it.
 */
#include "game/profile/passport/level_strip.h"

#include <algorithm>

#include "content/gcLevel.pb.h"
#include "framework/ui/into_image.h"
#include "game/cars/car_avatar.h"
#include "game/catalogue/room.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_level_feature.h"

namespace Engine {

STAGE_REGISTER(PassportProfileLevelElementView);
REGISTER_SCREEN(PassportPlayerProgressionView, PassportPlayerProgressionController);

void PassportProfileLevelElementView::OnDataInjected() {
    const PassportProfileProgressionData& level = *Data();
    _levelTxt->SetText(std::to_string(level.Level));
    _userRank->SetActive(level.UnlockLevelTier != nullptr);
    if (level.UnlockLevelTier) _rankTxt->SetText(std::to_string(level.UnlockLevelTier->Id));
    // Clear the package even if this level has no reward, since Display runs only when there is
    // one.
    packageView->Clear();
    if (level.UnlockReward) GetService<InventoryBingoService>()->Display(level.UnlockReward->items(), *packageView);
    continentIcon->GetObject().SetActive(level.Continent != nullptr);
    if (level.Continent) ShowWhenLoaded(continentIcon, "lobby/continents/thumb-" + std::to_string(level.Continent->Id));
}

void PassportPlayerProgressionController::OnViewLoaded() {
    const auto view = View();
    const int reached = GetFeature<UserLevelFeature>()->Userlevel();
    // The template itself must not be seen. Its copies are therefore shown one by one below.
    view->Element->GetObject().Hide();
    for (int i = 0; i < view->MaxLevels; ++i) {
        stage::Object& place = view->Element->GetObject().Clone(&view->Scroll->Content()->GetObject());
        place.Show();
        // The strip starts one level above the current one: at level 20, the first place shows 21.
        place.Find<PassportProfileLevelElementView>()->InjectData(
            std::make_shared<const PassportProfileProgressionData>(Describe(reached + 1 + i)));
        view->Scroll->PlaceItem(*place.GetRect(), i);
    }
    view->Scroll->SettingUpScroll(view->MaxLevels, false);
    // Scroll by four levels or, if fewer are visible, by that number, so that no level is skipped.
    const auto page = [scroll = view->Scroll] {
        constexpr int ItemsPerPage = 4;
        // The last visible item needs no gap after it, so one gap is added before dividing. Three
        // items of 100 with gaps of 20 fill 340, and (340 + 20) / 120 gives 3. Without the extra
        // gap it would be cut down to 2.
        const float inView = (scroll->ScrollSize() + scroll->Spacing()) / scroll->SlotLength();
        // The cast drops a partly visible item. At least 1 remains, so that the arrows still work
        // when not even one item fits.
        return std::clamp(static_cast<int>(inView), 1, ItemsPerPage);
    };
    // The step is worked out at each press, so it follows the current size of the scroll view.
    Keep(view->_rightArrow->OnClick.Subscribe([this, page] { View()->Scroll->TweenFrontOn(page()); }));
    Keep(view->_leftArrow->OnClick.Subscribe([this, page] { View()->Scroll->TweenBackOn(page()); }));
    Create<CarAvatarController>()->Init({}, view->CarContainer, {.Location = CarAvatarLocation::Passport});
}

PassportProfileProgressionData PassportPlayerProgressionController::Describe(int level) const {
    // A rank is shown only at the level where it begins. If its MinLevel is 10, level 10 gets it
    // and level 11 gets null.
    const LevelTierModel* const tier = GetFeature<LevelTierFeature>()->TryGetLevelTier(level);
    // Without a row for this level there is no reward, but the level still gets its place.
    const pellavo::Level* const row = GetFeature<UserLevelFeature>()->TryGetLevel(level);
    return {.Level = level,
        .UnlockLevelTier = tier && tier->MinLevel == level ? tier : nullptr,
        .UnlockReward = row ? &row->package() : nullptr,
        .Continent = GetFeature<LobbyRoomFeature>()->TryGetContinentUnlockAtLevel(level)};
}

}  // namespace Engine
