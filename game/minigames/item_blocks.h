// Blocks with which a minigame's template reacts to an item. They let only one kind of item through, set a state for
// each kind, create a view of the item, or go through a list of items. docs/templates.md says how to wire them.
#pragma once

#include "framework/ui/blocks/event_blocks.h"
#include "framework/ui/blocks/state_blocks.h"
#include "game/minigames/item_views.h"

namespace Engine {

class MinigameItemFilter final : public BaseEngineBehaviour {
public:
    void FilterData(const MinigameItemData& item) {
        if (item.Type == _filter) OnMatchFilter.Raise(item);
    }

private:
    MinigameItemType _filter = MinigameItemType::None;
    stage::WiredEvent<MinigameItemData> OnMatchFilter;
    STAGE_DESCRIBE(MinigameItemFilter, (BaseEngineBehaviour), FilterData, _filter, OnMatchFilter)
};

class MinigameSubTypeFilter final : public BaseEngineBehaviour {
public:
    void FilterData(const MinigameItemData& item) {
        if (item.SubType == _filter) OnMatchFilter.Raise(item);
    }

private:
    std::int64_t _filter = 0;
    stage::WiredEvent<MinigameItemData> OnMatchFilter;
    STAGE_DESCRIBE(MinigameSubTypeFilter, (BaseEngineBehaviour), FilterData, _filter, OnMatchFilter)
};

class MinigameStateItemType final : public StateSelector<MinigameItemType> {
public:
    void SetItem(const MinigameItemData& item) { SetState(item.Type); }

private:
    STAGE_DESCRIBE(MinigameStateItemType, (StateSelector<MinigameItemType>), SetItem)
};

class MinigameItemViewCreator final : public BaseEngineBehaviour {
public:
    void Create(const MinigameItemData& item);

private:
    stage::Ref<MinigameItemView> _prefab;
    stage::Ref<stage::Object> _container;
    STAGE_DESCRIBE(MinigameItemViewCreator, (BaseEngineBehaviour), Create, _prefab, _container)
};

class MinigameEnumeratorInFrameItem final : public BaseEnumeratorInFrame<MinigameItemData> {
    void EnumerationStep(const MinigameItemData& item) override { OnEnumerateItem.Raise(item); }
    stage::WiredEvent<MinigameItemData> OnEnumerateItem;
    STAGE_DESCRIBE(MinigameEnumeratorInFrameItem, (BaseEnumeratorInFrame<MinigameItemData>), Enumerate, OnEnumerateItem)
};

class MinigameEnumeratorWithDelayItem final : public BaseEnumeratorWithDelay<MinigameItemData> {
    void EnumerationStep(const MinigameItemData& item) override { OnEnumerateItem.Raise(item); }
    stage::WiredEvent<MinigameItemData> OnEnumerateItem;
    STAGE_DESCRIBE(
        MinigameEnumeratorWithDelayItem, (BaseEnumeratorWithDelay<MinigameItemData>), Enumerate, OnEnumerateItem)
};

}  // namespace Engine
