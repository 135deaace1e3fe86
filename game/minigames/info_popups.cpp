/*
 * Registers two popup views with controllers that do nothing on loading.
 */
#include "game/minigames/info_popups.h"

namespace Engine {

REGISTER_SCREEN(MinigameInfoPopupView, MinigameInfoPopupController);
REGISTER_SCREEN(MinigameTutorialPopupView, MinigameTutorialPopupController);

}  // namespace Engine
