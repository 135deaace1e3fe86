#include "game/inventory/rows/package_view.h"

#include "framework/core/debugger.h"

namespace stage {

STAGE_COMPILE(Engine::PackageView);

}  // namespace stage

namespace Engine {

using namespace Foundation;

STAGE_REGISTER(PackageView);

namespace {

// How many fly when nobody says: few pieces one by one, larger amounts as a handful.
std::int64_t ParticlesFor(std::int64_t amount) {
    if (amount <= 5) return amount;
    if (amount <= 10) return 6;
    return amount <= 15 ? 11 : 15;
}

}  // namespace

void PackageViewBase::Clear() {
    for (const auto& pair : std::exchange(_pairs, {}))
        if (pair) pair->GetObject().Destroy();
    OnCleared.Raise();
}

void PackageViewBase::OnBaseMonoDestroy() {
    OnCleared.Raise();
    BaseView::OnBaseMonoDestroy();
}

ItemPair& PackageViewBase::CreateItemPair(ItemRow row) {
    const auto next =
        std::ranges::find_if(_pairs, [&](const auto& other) { return other && other->Place() > row.Place; });
    stage::Object& object = stage::Object::Create("InventoryItemPair", &RowParent());
    if (next != _pairs.end()) object.SetSiblingIndex((*next)->GetObject().SiblingIndex());
    ItemPair& pair = object.Add<ItemPair>();
    pair.SetItemPair(row, LayoutOf(row.Type));
    _pairs.insert(next, &pair);
    RowAdded(pair);
    return pair;
}

void PackageViewBase::StartCurrencyAnimation(const EffectContext& context) {
    const auto left = std::make_shared<std::size_t>(1);
    const auto landed = [left, onComplete = context.OnComplete] {
        if (--*left == 0 && onComplete) onComplete();
    };
    for (const auto& pair : std::vector(_pairs)) {
        if (!pair) continue;
        const std::int64_t most = LayoutOf(pair->ItemType()).maxParticleAmount;
        EffectContext flight = context;
        if (flight.CurrencyAmount < 0) flight.CurrencyAmount = pair->Amount();
        if (flight.ParticleAmount < 0 || flight.ParticleAmount > most)
            flight.ParticleAmount = std::min(ParticlesFor(flight.CurrencyAmount), most);
        flight.OnComplete = landed;
        ++*left;
        pair->PlayCurrencyAnimation(std::move(flight));
    }
    landed();
}

stage::Object& PackageView::RowParent() { return _buffer ? _buffer->GetObject() : GetObject(); }

void PackageView::Clear() { PackageViewBase::Clear(); }

void PackageView::RowAdded(ItemPair&) {}

void PackageView::DisplayFinished() { RecalculateSize(); }

void PackageView::RecalculateSize() {}

}  // namespace Engine
