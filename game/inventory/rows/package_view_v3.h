// A view whose template has a place for each kind of item. The template can have several arrangements of these places:
// the first one with a place for every row is used. The rows can also appear one by one.
#pragma once

#include <functional>

#include "game/inventory/rows/package_view.h"

namespace Engine {

class PackageViewV3 final : public PackageViewBase {
public:
    struct ItemLayoutConfigByType {
        std::shared_ptr<const ItemLayoutConfig> _layoutConfig;
        ItemType _type = ItemType::Unrecognized;
        STAGE_DESCRIBE(ItemLayoutConfigByType, (), _layoutConfig, _type)
    };
    struct ItemPairContainer {
        stage::Ref<stage::Transform> Container;
        ItemType Type = ItemType::Unrecognized;
        STAGE_DESCRIBE(ItemPairContainer, (), Container, Type)
    };
    struct ItemPairsGroupContainer {
        stage::Ref<stage::Object> _groupContainer;
        std::vector<ItemPairContainer> _itemContainers;
        STAGE_DESCRIBE(ItemPairsGroupContainer, (), _groupContainer, _itemContainers)
    };

    const ItemLayoutConfig& LayoutOf(ItemType type) const override;
    void Clear() override;
    void DisplayFinished() override;

    // Lets the next row jump to its place. Calls back once, with true if no row was left.
    void TryAnimateItemAppear(std::function<void(bool)> onComplete);
    // Lets the next row slide to its place. Returns false if no row was left.
    bool TryAnimateItemAppear();

private:
    stage::Object& RowParent() override { return GetObject(); }
    void RowAdded(ItemPair& pair) override;
    void SelectGroupContainer();
    stage::Transform* ContainerOf(const ItemPair& pair) const;
    void AssignPair(ItemPair& pair, stage::Reparent mode) const;
    // Returns the next row to appear. Null if all rows have appeared.
    ItemPair* NextToAppear() const;

    // The settings for kinds that have none of their own.
    std::shared_ptr<const ItemLayoutConfig> _generalLayoutConfig;
    std::vector<ItemLayoutConfigByType> _layoutConfigs;
    std::vector<ItemPairsGroupContainer> _groupContainers;
    // Where rows wait until they appear.
    stage::Ref<stage::Transform> _appearAnimStartPoint;
    bool _useAppearAnim = false;
    float _appearDuration = 0.5f;
    std::size_t _appearAnimIndex = 0;
    const ItemPairsGroupContainer* _selectedGroupContainer = nullptr;

    STAGE_DESCRIBE(PackageViewV3, (PackageViewBase), _generalLayoutConfig, _layoutConfigs, _groupContainers,
        _appearAnimStartPoint, _useAppearAnim, _appearDuration)
};

}  // namespace Engine
