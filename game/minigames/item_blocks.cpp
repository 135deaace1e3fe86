/*
 * Registers the blocks and creates item views: each call to Create shows a new copy of the prefab
 * and fills it with the item.
 */
#include "game/minigames/item_blocks.h"

#include "framework/ui/lists/copies.h"

namespace Engine {

STAGE_REGISTER(MinigameItemFilter);
STAGE_REGISTER(MinigameSubTypeFilter);
STAGE_REGISTER(MinigameStateItemType);
STAGE_REGISTER(MinigameItemViewCreator);
STAGE_REGISTER(MinigameEnumeratorInFrameItem);
STAGE_REGISTER(MinigameEnumeratorWithDelayItem);

void MinigameItemViewCreator::Create(const MinigameItemData& item) { ShowCopy(*_prefab, _container.Get())->Init(item); }

}  // namespace Engine
