/*
 * Keeps the rows of a bundle sorted, and fits them into a view. The inventory calls CreateItemPair
 * for each item and then DisplayFinished; Clear empties the view for the next bundle. The base
 * class owns the list of rows and their order, while PackageView adds separators, discounts and
 * scaling through the virtual functions. `_pairs` follows the order of rank and place, and
 * separators are inserted by that order. With scaling on, the view has a scale of 0 from the first
 * row until DisplayFinished.
 */
#include "game/inventory/rows/package_view.h"

#include "framework/logs/debugger.h"
#include "framework/platform/device_service.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"
#include "stage/widgets/layout.h"

namespace stage {

STAGE_COMPILE(Engine::PackageView);

}  // namespace stage

namespace Engine {

STAGE_REGISTER(PackageView);

namespace {

// The limits between which ScaleToFit searches.
constexpr float LargestRow = 1.5f, SmallestRow = 0.5f;

// Returns the flight's ParticleAmount for an amount of items, if the caller doesn't set one.
std::int64_t ParticlesFor(std::int64_t amount) {
    // Small amounts get one particle per item, larger ones a fixed number per step: 3 gives 3, 7
    // gives 6, 12 gives 11 and 1000 gives 15.
    if (amount <= 5) return amount;
    if (amount <= 10) return 6;
    return amount <= 15 ? 11 : 15;
}

}  // namespace

// Fits a view into its parent again each time the parent's size changes: in the first frames, and when the phone is
// turned.
class ParentSizeWatcher final : public stage::Component {
public:
    // Set by PackageView::DisplayFinished. The watcher sits on the view's own object, which the
    // function refers to.
    std::function<void()> Fit;

    void OnLateUpdate() override {
        const stage::Vector2 room = GetObject().Parent()->GetRect()->Size();
        // Stores the new size and compares it with the old one in a single step, so Fit runs once
        // per change and not in each frame.
        if (std::exchange(_room, room) != room && Fit) Fit();
    }

private:
    stage::Vector2 _room;
    STAGE_DESCRIBE(ParentSizeWatcher, (stage::Component))
};
STAGE_REGISTER(ParentSizeWatcher);

void PackageViewBase::Clear() {
    // The list is emptied before the loop, so Pairs() is already empty when the listeners of
    // OnCleared run.
    for (const auto& pair : std::exchange(_pairs, {})) {
        if (!pair) continue;
        // Hide the row as well: it isn't destroyed until the end of the frame, and would keep its place in the layout.
        pair->GetObject().Hide();
        pair->GetObject().Destroy();
    }
    OnCleared.Raise();
}

void PackageViewBase::OnBaseMonoDestroy() {
    // Raised before the base class cleans up. A listener may hear it more than once, because Clear
    // raises it too.
    OnCleared.Raise();
    BaseView::OnBaseMonoDestroy();
}

ItemPair& PackageViewBase::CreateItemPair(const ItemRow& row) {
    // Drop rows that were destroyed elsewhere first: the search below dereferences each entry.
    std::erase_if(_pairs, [](const auto& pair) { return !pair; });
    // Rank counts first, then place. If the view has rows (0, 1) and (2, 0), a new row (0, 2) goes
    // between them. A row with an equal key goes after the existing one.
    const auto place = std::pair(RankOf(row.Type), row.Place);
    const auto next = std::ranges::find_if(
        _pairs, [&](const auto& other) { return std::pair(RankOf(other->ItemType()), other->Place()) > place; });
    stage::Object& object = stage::Object::Create("InventoryItemPair", &RowParent());
    // Taking the sibling index of the next row pushes that row back. Without a next row, the new
    // object stays where it was created, at the end.
    if (next != _pairs.end()) object.SetSiblingIndex((*next)->GetObject().SiblingIndex());
    auto& pair = object.Add<ItemPair>();
    // The row keeps a pointer to this layout, so LayoutOf must return a reference that outlives
    // the row.
    pair.SetItemPair(row, LayoutOf(row.Type));
    // `next` was found before the row was built, so nothing in between may change `_pairs`.
    // RowAdded runs last and finds the row complete and listed.
    _pairs.insert(next, &pair);
    RowAdded(pair);
    return pair;
}

void PackageViewBase::StartCurrencyAnimation(const EffectContext& context) {
    // The count starts at 1 for the loop itself. Rows without an effect complete at once, and
    // would otherwise bring it to 0 before the later rows have started. Two rows make it 3, and
    // the last call below releases the extra one. Without rows, that call completes the animation
    // immediately.
    const auto left = std::make_shared<std::size_t>(1);
    const auto landed = [left, onComplete = context.OnComplete] {
        if (--*left == 0 && onComplete) onComplete();
    };
    // Loop over a copy, since a callback that runs during the loop may change the list.
    for (const auto& pair : std::vector(_pairs)) {
        if (!pair) continue;
        const std::int64_t most = LayoutOf(pair->ItemType()).maxParticleAmount;
        EffectContext flight = context;
        if (flight.CurrencyAmount < 0) flight.CurrencyAmount = pair->Amount();
        // A number above the limit is replaced, not cut to the limit: if 30 are asked for, the
        // limit is 20 and the amount is 1000, 15 fly.
        if (flight.ParticleAmount < 0 || flight.ParticleAmount > most)
            flight.ParticleAmount = std::min(ParticlesFor(flight.CurrencyAmount), most);
        flight.OnComplete = landed;
        ++*left;
        pair->PlayCurrencyAnimation(std::move(flight));
    }
    landed();
}

stage::Object& PackageView::RowParent() { return _buffer ? _buffer->GetObject() : GetObject(); }

int PackageView::RankOf(ItemType type) const {
    const auto order = _configuration.typesOrderConfig
                           ? _configuration.typesOrderConfig
                           : stage::Get<stage::Assets>().Load<PackageViewTypeOrderConfig>("inventory/TypeOrder");
    // If no order can be loaded, the ranks are equal and the rows are sorted by place alone.
    return order ? order->RankOf(type) : 0;
}

void PackageView::Clear() {
    PackageViewBase::Clear();
    // Separators are hidden before they are destroyed for the same reason as the rows.
    for (const auto& separator : std::exchange(_separators, {})) {
        if (!separator) continue;
        separator->Hide();
        separator->Destroy();
    }
    for (const DiscountData& discount : _discountDatas)
        if (discount.DiscountStamp) discount.DiscountStamp->Hide();
}

void PackageView::DisplayFinished() {
    // Separators take up room, so they are added before anything is measured. Scaling comes last
    // and ends the scale of 0 set by RowAdded. Clear must run before the next bundle, because
    // separators from an earlier call are not replaced here.
    if (_configuration.displaySeparator) AddSeparators();
    RecalculateSize();
    if (!_scalesToFit) return;
    ScaleToFit();
    GetObject().FindOrAdd<ParentSizeWatcher>().Fit = [this] { ScaleToFit(); };
}

void PackageView::AddSeparators() {
    if (!_separatorIcon) return Debugger::Log(GetObject().Name() + " has no separator");
    // Starts at 1, so that separators stand only between rows: three rows get two.
    for (std::size_t i = 1; i < Pairs().size(); ++i) {
        // Use two objects: the layout moves the outer one, and the settings place the image inside it.
        stage::Object& place = stage::Object::Create("SeparatorBuffer", &RowParent());
        auto& image = stage::Object::Create("Separator", &place).Add<stage::Image>();
        image.SetSprite(_separatorIcon);
        image.SetNativeSize();
        image.SetCatchesPointer(false);
        image.GetTransform().SetLocalPosition({_configuration.srX, _configuration.srY});
        // The outer object takes the image's size, because that is what the layout reserves.
        place.GetRect()->SetSize(image.GetRect()->Size());
        // Read the index anew for each row: the separators added so far have shifted it.
        place.SetSiblingIndex(Pairs()[i]->GetObject().SiblingIndex());
        _separators.push_back(&place);
    }
}

void PackageView::RecalculateSize() {
    if (!_buffer) return;
    _buffer->SetSize(CurrencyChildrenSize(*_buffer));
    // The alignment is read as a cell of a 3 x 3 grid, counted row by row from the top left. Value
    // 5 is column 2 in row 1, which gives the pivot (1, 0.5), the middle of the right edge.
    const int column = static_cast<int>(_alignment) % 3, row = static_cast<int>(_alignment) / 3;
    const stage::Vector2 pivot{static_cast<float>(column) / 2, 1 - static_cast<float>(row) / 2};
    // With equal anchors and pivot and an offset of 0, the buffer rests against that edge or
    // corner of its parent.
    _buffer->SetAnchors(pivot, pivot);
    _buffer->SetPivot(pivot);
    _buffer->SetAnchoredPosition({});
}

void PackageView::ScaleToFit() {
    auto* const layout = GetObject().Find<stage::LayoutGroup>();
    if (!layout) return;
    // Tries the largest scale first and stops at the first one that fits. If none fits, the last
    // one tried stays. At 1.25, `half` is 0.4 and the anchors run from 0.1 to 0.9: 0.8 of the
    // parent, times 1.25, is its full size.
    for (float scale = LargestRow; scale >= SmallestRow; scale -= 0.05f) {
        // Adjust the anchors, so that the scaled view still fills its parent.
        const stage::Vector2 half = stage::Vector2{0.5f, 0.5f} * (1 / scale);
        GetRect()->SetAnchors(stage::Vector2{0.5f, 0.5f} - half, stage::Vector2{0.5f, 0.5f} + half);
        GetRect()->SetLocalScale({scale, scale, 1});
        layout->Measure(stage::Axis::Vertical);
        if (layout->PreferredSize(stage::Axis::Vertical) <= GetRect()->Height()) return;
    }
}

void PackageView::RowAdded(ItemPair& pair) {
    // Hide the rows until all of them have been added and their scale is known.
    if (_scalesToFit) GetTransform().SetLocalScale({0, 0, 1});
    _isWebAppDiscounted = false;
    if (_discountDatas.empty()) return;
    const auto device = GetService<DeviceService>();
    // Discounts apply in the web app only. Without a device service, the row keeps its normal
    // price.
    if (!device || device->GetPlatformType() != PlatformAppType::Webapp) return;
    for (const DiscountData& discount : _discountDatas)
        if (discount.CurrencyType == pair.ItemType()) ShowDiscount(pair, discount);
}

void PackageView::ShowDiscount(ItemPair& pair, const DiscountData& discount) {
    _isWebAppDiscounted = true;
    // Multiply before dividing, since these are integers: 30 percent off 99 is 6930 / 100, so 69.
    // FormatAmount only returns a text, so the row's stored amount stays undiscounted.
    const std::string text = pair.FormatAmount((100 - discount.DiscountPercent) * pair.Amount() / 100);
    if (discount.ShowOnlyPriceBeforeDiscount) return pair.Text()->SetText(text);
    if (!discount.DiscountContainer)
        return Debugger::LogError("[PackageView][Discount] Discount container is null!", GetObject().Path());
    // Write the text before the container is cloned, so that the copy carries it.
    if (discount.DiscountText) discount.DiscountText->SetText(text);
    stage::Object& price = discount.DiscountContainer->Clone(&pair.GetObject());
    price.Show();
    // The copy is a child of the row, and would push the icon and amount aside if the layout
    // counted it.
    price.FindOrAdd<stage::LayoutElement>().SetIgnored(true);
    if (discount.DiscountStamp) discount.DiscountStamp->Show();
    pair.GetRect()->SetPivot(discount.PairPivot);
    price.GetTransform().SetLocalPosition(discount.DiscountPos);
}

}  // namespace Engine
