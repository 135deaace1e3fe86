#include "game/minigames/tokens/token_items.h"

#include "game/inventory/flights/currency_effects.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/race/card_minigame_feature.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

void MinigameTokenFeature::LoadItemSprite(const pellavo::Item& item, Style, SpriteCallback onLoaded) {
    const auto cards = GetFeature<CardMinigameFeature>();
    const auto squares = GetFeature<SquareMinigameFeature>();
    const std::string& id = item.id();
    const auto fromSquares = WhileAlive([squares, id, onLoaded](const Result<stage::Sprite>& icon) {
        icon.Success() ? onLoaded(icon) : squares->GetTokenNormalSprite(id, onLoaded);
    });
    const auto fromCards = WhileAlive([cards, id, fromSquares, onLoaded](const Result<stage::Sprite>& icon) {
        icon.Success() ? onLoaded(icon) : cards->TryLoadCmgTokenSpriteFromAssets(id, fromSquares);
    });
    cards->TryLoadCmgTokenSpriteFromGC(id, fromCards);
}

std::shared_ptr<CurrencyAnimationEffectController> MinigameTokenFeature::MakeEffect(const pellavo::Item&) {
    return nullptr;
}

}  // namespace Engine
