/*
 * Registers the lobby's views with their controllers and does what is due when the lobby has
 * loaded: it offers the introductory tooltips and starts the music of the current continent.
 * LobbyMusicName is shared with the world tour button, which uses it to switch the music when the
 * continent changes later.
 */
#include "game/lobby_screen/lobby_screen.h"

#include "framework/ui/sound_service.h"
#include "game/catalogue/room.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/inventory/pending_reward.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/lobby/newcomer.h"
#include "game/player/user_state_feature.h"

namespace Engine {

class LobbyView final : public BaseView<> {
    STAGE_DESCRIBE(LobbyView, (BaseView<>))
};

class EmptySubView final : public SubView<> {
    STAGE_DESCRIBE(EmptySubView, (SubView<>))
};

REGISTER_SCREEN(LobbyView, LobbyController);
REGISTER_SCREEN(EmptySubView, EmptySubViewController);

// Continents up to and including 7 share one track, and later ones have their own: 7 gives
// "music_Lobby_theme", 8 gives "music_Lobby_theme_8". A new continent above 7 therefore needs a
// track with that name.
std::string LobbyMusicName(int continentId) {
    constexpr int LastWithCommonMusic = 7;
    return continentId <= LastWithCommonMusic ? "music_Lobby_theme"
                                              : "music_Lobby_theme_" + std::to_string(continentId);
}

void LobbyController::OnViewLoaded() {
    const auto tooltips = GetFeature<TooltipFeature>();
    // An uncompleted tutorial counts as a first visit, so this stays true on later loads until the
    // tutorial is completed.
    const bool isFirstVisit = !GetFeature<TutorialFeature>()->IsTutorialCompleted();
    tooltips->ShowTooltip(
        {.TooltipId = "newlobby_welcome", .Priority = 2, .DisplayOnPopup = false, .StateRestriction = true},
        isFirstVisit);
    tooltips->ShowTooltip({.TooltipId = "newlobby_welcome_gift",
                              .Type = TooltipType::CurrencyTooltip,
                              .Priority = 1,
                              .DisplayOnPopup = false,
                              .StateRestriction = true,
                              .Gift = GetFeature<UserStateFeature>()->GrantWelcomeGift()},
        isFirstVisit);
    ShowAround(*GetFeatureResolver(), {.TooltipId = "newlobby_tutorial", .Priority = 5});
    ShowAround(*GetFeatureResolver(), {.TooltipId = "newlobby_tutorial3", .Priority = 3});
    GetSoundService()->LoadAndPlayMusic(LobbyMusicName(GetFeature<LobbyRoomFeature>()->Continent().Id));
}

}  // namespace Engine
