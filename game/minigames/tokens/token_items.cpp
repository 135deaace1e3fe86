/*
 * Asks the race loader for a token's picture first and falls back to the square minigame's normal
 * sprite when that fails.
 */
#include "game/minigames/tokens/token_items.h"

#include "game/inventory/flights/currency_effects.h"
#include "game/minigames/square_minigame_feature.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

void MinigameTokenFeature::LoadItemSprite(const pellavo::Item& item, Style, SpriteCallback onLoaded) {
    // An empty std::function throws when called, so SetRaceImages must run before this.
    _loadRaceToken(item.id(), WhileAlive([this, id = item.id(), onLoaded](const Result<stage::Sprite>& icon) {
        icon.Success() ? onLoaded(icon) : GetFeature<SquareMinigameFeature>()->GetTokenNormalSprite(id, onLoaded);
    }));
}

std::shared_ptr<CurrencyAnimationEffectController> MinigameTokenFeature::MakeEffect(const pellavo::Item&) {
    return nullptr;
}

}  // namespace Engine
