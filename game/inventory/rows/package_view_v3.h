// A view with a prepared place for each kind, in several arrangements: the first that has a place for every row is
// used. Rows may come in one by one.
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

    // Lets the next row take its place. Answers once: whether all had taken theirs before.
    void TryAnimateItemAppear(std::function<void(bool)> onComplete);
    // The same without waiting. False when there was none left.
    bool TryAnimateItemAppear();

private:
    stage::Object& RowParent() override { return GetObject(); }
    void RowAdded(ItemPair& pair) override;
    void SelectGroupContainer();
    stage::Transform* ContainerOf(const ItemPair& pair) const;
    void AssignPair(ItemPair& pair, stage::Reparent mode) const;
    // Nothing when all have appeared.
    ItemPair* NextToAppear() const;

    // For kinds without settings of their own.
    std::shared_ptr<const ItemLayoutConfig> _generalLayoutConfig;
    std::vector<ItemLayoutConfigByType> _layoutConfigs;
    std::vector<ItemPairsGroupContainer> _groupContainers;
    // Where rows wait before they come in.
    stage::Ref<stage::Transform> _appearAnimStartPoint;
    bool _useAppearAnim = false;
    float _appearDuration = 0.5f;
    std::size_t _appearAnimIndex = 0;
    const ItemPairsGroupContainer* _selectedGroupContainer = nullptr;

    STAGE_DESCRIBE(PackageViewV3, (PackageViewBase), _generalLayoutConfig, _layoutConfigs, _groupContainers,
        _appearAnimStartPoint, _useAppearAnim, _appearDuration)
};

}  // namespace Engine
