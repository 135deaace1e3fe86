/*
 * Puts each row into the container for its kind, either at once or one by one with an animation.
 * Rows are added first; DisplayFinished then selects a group of containers, on which the placing
 * of rows depends. With the appear animation on, DisplayFinished shows only the first row, and
 * each call of TryAnimateItemAppear sends one row off and reveals the next. Both versions of that
 * method share `_appearAnimIndex`, which points to the row that is waiting, so calls to them can
 * be mixed.
 */
#include "game/inventory/rows/package_view_v3.h"

#include "framework/logs/debugger.h"
#include "stage/motion/tween.h"

namespace Engine {

STAGE_REGISTER(PackageViewV3);

namespace {

// In the view's own units. The jump multiplies it by the view's world scale.
constexpr float HopHeight = 150;
constexpr float Swollen = 1.2f;

}  // namespace

const ItemLayoutConfig& PackageViewV3::LayoutOf(ItemType type) const {
    // Static, because rows keep a pointer to their layout.
    static const ItemLayoutConfig none;
    const auto own = std::ranges::find(_layoutConfigs, type, &ItemLayoutConfigByType::_type);
    // The general layout is used only for kinds without an entry. An entry whose layout is null
    // leads to the default settings instead.
    const auto& config = own == _layoutConfigs.end() ? _generalLayoutConfig : own->_layoutConfig;
    return config ? *config : none;
}

void PackageViewV3::Clear() {
    PackageViewBase::Clear();
    // Lets the next bundle start with its first row. The selected group is kept, because
    // SelectGroupContainer needs it to hide the old arrangement.
    _appearAnimIndex = 0;
}

void PackageViewV3::RowAdded(ItemPair& pair) {
    if (!_useAppearAnim || !_appearAnimStartPoint) return;
    // The row waits hidden at the start point until its turn. Without the animation, it stays
    // under the view until DisplayFinished.
    pair.GetObject().Hide();
    pair.GetObject().SetParent(&_appearAnimStartPoint->GetObject(), stage::Reparent::KeepLocal);
}

void PackageViewV3::DisplayFinished() {
    SelectGroupContainer();
    // Stop here, since ContainerOf dereferences the selected group.
    if (!_selectedGroupContainer)
        return Debugger::LogError(
            "[View][PackageV3] items are not shown: this view has no groups of containers", GetObject().Path());
    for (const auto& pair : Pairs()) {
        if (stage::Transform* const container = ContainerOf(*pair)) container->GetObject().Show();
        if (!_useAppearAnim) AssignPair(*pair, stage::Reparent::KeepLocal);
    }
    if (_selectedGroupContainer->_groupContainer) _selectedGroupContainer->_groupContainer->Show();
    // The other rows stay hidden until TryAnimateItemAppear gets to them.
    if (ItemPair* const first = _useAppearAnim ? NextToAppear() : nullptr) first->GetObject().Show();
}

// Selects the first group that has a place for every row. If there is none, keeps the current group, or selects the
// first one if no group has been selected yet.
void PackageViewV3::SelectGroupContainer() {
    const auto fits = [this](const ItemPairsGroupContainer& group) {
        // An empty bundle would pass `all_of`, so it is excluded and changes nothing. Two rows of
        // one kind need only one container. Since the first match wins, a small group must come
        // before a larger one that includes its kinds.
        return !Pairs().empty() && std::ranges::all_of(Pairs(), [&](const auto& pair) {
            return std::ranges::count(group._itemContainers, pair->ItemType(), &ItemPairContainer::Type) > 0;
        });
    };
    const auto found = std::ranges::find_if(_groupContainers, fits);
    if (found != _groupContainers.end()) {
        // If the same group is selected again, DisplayFinished shows it again.
        if (_selectedGroupContainer && _selectedGroupContainer->_groupContainer)
            _selectedGroupContainer->_groupContainer->Hide();
        // Points into `_groupContainers`, so that vector must not be changed while the pointer is
        // in use.
        _selectedGroupContainer = &*found;
    } else if (!_selectedGroupContainer && !_groupContainers.empty()) {
        _selectedGroupContainer = &_groupContainers.front();
    }
}

stage::Transform* PackageViewV3::ContainerOf(const ItemPair& pair) const {
    const auto& all = _selectedGroupContainer->_itemContainers;
    const auto found = std::ranges::find(all, pair.ItemType(), &ItemPairContainer::Type);
    return found == all.end() ? nullptr : found->Container.Get();
}

// Moves the row to the place for its kind. If the selected group has no such place, the row stays where it is.
void PackageViewV3::AssignPair(ItemPair& pair, stage::Reparent mode) const {
    if (stage::Transform* const container = ContainerOf(pair))
        pair.GetObject().SetParent(&container->GetObject(), mode);
}

ItemPair* PackageViewV3::NextToAppear() const {
    // Also null until a group is selected, which keeps the callers away from ContainerOf before
    // then.
    return _selectedGroupContainer && _appearAnimIndex < Pairs().size() ? Pairs()[_appearAnimIndex].Get() : nullptr;
}

void PackageViewV3::TryAnimateItemAppear(std::function<void(bool)> onComplete) {
    ItemPair* const pair = NextToAppear();
    // True comes only from a call that finds no row. Three rows give false three times, and the
    // fourth call gives true.
    if (!pair) {
        if (onComplete) onComplete(true);
        return;
    }
    // KeepWorld leaves the row where it is seen now, so that the jump starts from there.
    AssignPair(*pair, stage::Reparent::KeepWorld);
    const float half = _appearDuration / 2;
    const stage::Transform* const container = ContainerOf(*pair);
    // A row without a container hops on the spot.
    const stage::Vector3 place = container ? container->Position() : pair->GetTransform().Position();
    Tweens()
        .Register(stage::Tween::Jump(*pair, place, HopHeight * GetTransform().LossyScale().y, 1, _appearDuration))
        .OnComplete([pair, isContained = container != nullptr] {
            // Correct the position: the container may have moved during the jump.
            if (isContained) pair->GetTransform().SetLocalPosition({});
        });
    // The row swells and shrinks back in exactly the time of the jump.
    Tweens().Register(stage::Tween::Sequence()
                          .Append(stage::Tween::Scale(*pair, Swollen, half))
                          .Append(stage::Tween::Scale(*pair, 1, half)));
    // Advance before NextToAppear is called again, or it would return the row that is jumping.
    ++_appearAnimIndex;

    // Halfway through the jump, show the next row at the start point.
    const auto sequence = stage::Tween::Sequence().Wait(half);
    if (ItemPair* const next = NextToAppear()) {
        // Set the scale to 0 before showing the row, or it would be seen at full size during the
        // wait.
        next->GetTransform().SetLocalScale({});
        next->GetObject().Show();
        sequence.Append(stage::Tween::Scale(*next, 1, half));
    }
    // With a duration of 0.5, this runs after 0.25 + 0.25 if another row follows. After the last
    // row it runs at 0.25, while that row is still in the air.
    sequence.OnComplete([onComplete = std::move(onComplete)] {
        if (onComplete) onComplete(false);
    });
    Tweens().Register(sequence);
}

bool PackageViewV3::TryAnimateItemAppear() {
    ItemPair* const pair = NextToAppear();
    if (!pair) return false;
    AssignPair(*pair, stage::Reparent::KeepWorld);
    // The target is the container's own origin in local space, so the row arrives correctly even
    // if the container moves.
    Tweens().Register(stage::Tween::MoveLocal(*pair, {}, _appearDuration));
    ++_appearAnimIndex;
    if (ItemPair* const next = NextToAppear()) next->GetObject().Show();
    // True means that a row has started to slide, not that it has arrived or that more rows are
    // left.
    return true;
}

}  // namespace Engine
