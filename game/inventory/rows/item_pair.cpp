#include "game/inventory/rows/item_pair.h"

#include "framework/ui/view.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/rows/item_layout_config.h"
#include "stage/system/format.h"

namespace Engine {

using namespace Foundation;

STAGE_REGISTER(ItemPair);
STAGE_REGISTER(ItemLayoutConfig);

namespace {

constexpr float Invisible = 1.0f / 255;

stage::Object& AddPart(stage::Object& parent, const char* name) {
    stage::Object& part = stage::Object::Create(parent.Name() + name, &parent);
    part.GetTransform().SetLocalPosition({});
    return part;
}

}  // namespace

void ItemMultiplierEffect::Add(int multiplier, std::initializer_list<ItemType> items) {
    for (const ItemType item : items) {
        const auto [entry, isNew] = _multipliers.try_emplace(item, 1.0f);
        entry->second *= static_cast<float>(multiplier);
    }
}

float ItemMultiplierEffect::Of(ItemType type) const {
    const auto found = _multipliers.find(type);
    return found == _multipliers.end() ? 0 : found->second;
}

void ItemPair::SetItemPair(const ItemRow& row, const ItemLayoutConfig& layout) {
    _row = row;
    _layout = &layout;
    stage::Object& object = GetObject();
    stage::LineLayout& line = layout.IsHorizontalPairs()
                                  ? static_cast<stage::LineLayout&>(object.Add<stage::RowLayout>())
                                  : object.Add<stage::ColumnLayout>();
    line.SetChildAlignment(stage::Alignment::MiddleCenter);
    line.SetSpacing(layout.padding);

    AddIcon(layout);
    AddText(layout);
    UpdateAmount(row.Amount);
    if (layout.iconPlacement == IconPlacement::right || layout.iconPlacement == IconPlacement::bottom)
        _text->GetObject().SetAsFirstSibling();
    if (row.Multiplier != 0) ShowAmountBefore(layout);
    GetRect()->SetSize({stage::PreferredSizeOf(object, stage::Axis::Horizontal),
                        stage::PreferredSizeOf(object, stage::Axis::Vertical)});
}

void ItemPair::AddIcon(const ItemLayoutConfig& layout) {
    stage::Object& object = AddPart(GetObject(), " icon");
    _icon = &object.Add<stage::Image>();
    _icon->SetKeepsAspect(true);
    _icon->SetCatchesPointer(false);
    _icon->SetSprite(_row.Icon);
    if (layout.iconPlacement == IconPlacement::hidden) _icon->SetColor({1, 1, 1, Invisible});
    stage::Vector2 size = stage::Vector2{layout.iconWidth, layout.iconHeight} * _row.Style.IconStyle.IconScale;
    // A wide picture keeps its height.
    if (const stage::Vector2 picture = _row.Icon ? _row.Icon->Size() : stage::Vector2{}; picture.x > picture.y)
        size.x *= picture.x / picture.y;
    object.GetRect()->SetSize(size);
    if (_row.IconView) PlaceIconView(object);
}

void ItemPair::PlaceIconView(stage::Object& icon) {
    _icon->SetEnabled(false);
    const float side = icon.GetRect()->Height();
    icon.GetRect()->SetSize({side, side});
    stage::RectTransform& view = *_row.IconView->ViewTarget();
    view.GetObject().SetParent(&icon, stage::Reparent::KeepLocal);
    view.SetLocalPosition({});
    view.SetLocalScale({1, 1, 1});
    view.SetSize({side, side});
}

void ItemPair::AddText(const ItemLayoutConfig& layout) {
    stage::Object& object = AddPart(GetObject(), " text");
    _text = &object.Add<stage::Text>();
    _text->SetAlignment(stage::HorizontalAlignment::Center, stage::VerticalAlignment::Middle);
    _text->SetCatchesPointer(false);
    _text->SetWraps(false);
    if (_row.Style.Font) _text->SetFont(_row.Style.Font);
    if (_row.Style.FontMaterial) _text->SetMaterial(_row.Style.FontMaterial);
    _text->SetFontSize(layout.overrideFontConfig ? layout.fontSize : static_cast<float>(_row.Style.FontSize));
    _text->SetFontStyle(_row.Style.FontStyle);
    _text->SetAutoSize(layout.enableFontAutoSize, static_cast<float>(layout.fontMinAutoSize));
    const float scale = _row.Style.TextScale;
    object.GetTransform().SetLocalScale({scale, scale, scale});
}

std::string ItemPair::FormatAmount(std::int64_t amount) const {
    const std::string text =
        _layout->displayComma || !_row.Format ? stage::Format("{0:N0}", amount) : _row.Format(*_layout, amount);
    return _layout->displayAmountPrefix ? _layout->amountPrefix + text : text;
}

void ItemPair::UpdateAmount(std::int64_t amount) {
    if (!_text) return;
    _amount = amount;
    _text->SetText(FormatAmount(amount));
    const float width = _text->PreferredWidth();
    _text->GetRect()->SetSize(
        {_layout->maxTextWidth > 0 ? std::min(width, _layout->maxTextWidth) : width, _text->PreferredHeight()});
}

void ItemPair::ShowAmountBefore(const ItemLayoutConfig&) {
    UpdateAmount(static_cast<std::int64_t>(static_cast<double>(_row.Amount) * static_cast<double>(_row.Multiplier)));
}

void ItemPair::PlayCurrencyAnimation(EffectContext context) {
    if (!_row.Effect) {
        if (context.OnComplete) context.OnComplete();
        return;
    }
    if (!context.Origin) context.Origin = &GetTransform();
    _row.Effect->StartEffect(std::move(context));
}

}  // namespace Engine
