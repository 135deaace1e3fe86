/*
 * Fills in a rarity label from lists that share one index, and leaves alone whatever is null or
 * has no entry there.
 */
#include "game/garage/rarity_view.h"

namespace Engine {

STAGE_REGISTER(CarRarityView);

void CarRarityView::Show(CarRarity rarity) {
    // Rarity 1 gives index 0 and rarity 3 gives index 2. Anything below 1 is treated as 1, so the
    // index can't wrap around.
    const auto index = static_cast<std::size_t>(std::max(static_cast<int>(rarity), 1)) - 1;
    if (_badge && index < _badges.size()) _badge->SetSprite(_badges[index]);
    if (_frame && index < _colors.size()) _frame->SetColor(_colors[index]);
    if (index < _colorsOnFrame.size())
        for (const auto& text : _onFrame) text->SetColor(_colorsOnFrame[index]);
    if (_name) _name->SetText(stage::EnumName(rarity));
}

}  // namespace Engine
