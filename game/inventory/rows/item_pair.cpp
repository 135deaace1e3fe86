/*
 * Builds one row of a reward from an ItemRow and a layout, and rewrites its amount when asked.
 * SetItemPair must come first: it stores both, adds the icon and the text, and finally sizes the
 * row around them. The other methods read what it stored, so FormatAmount can't be called before
 * it. The layout is kept as a pointer and must outlive the row. If the row has a multiplier, the
 * plain amount is written first, then copied into a second text, and only then replaced by the
 * product.
 */
#include "game/inventory/rows/item_pair.h"

#include "framework/texts/currency_utils.h"
#include "framework/ui/view.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/rows/item_layout_config.h"
#include "stage/widgets/strike_line.h"

namespace Engine {

STAGE_REGISTER(ItemPair);
STAGE_REGISTER(ItemLayoutConfig);

namespace {

// One step of an 8-bit alpha channel above 0. A hidden icon is drawn with it, so its object keeps
// its size in the row.
constexpr float Invisible = 1.0f / 255;

stage::Object& AddPart(stage::Object& parent, const char* name) {
    stage::Object& part = stage::Object::Create(parent.Name() + name, &parent);
    part.GetTransform().SetLocalPosition({});
    return part;
}

}  // namespace

void ItemMultiplierEffect::Add(int multiplier, std::initializer_list<ItemType> items) {
    for (const ItemType item : items) {
        // A new kind starts at 1, so that the first factor counts as it is: adding 2 and then 3
        // gives 6. A kind named twice in one list is multiplied twice.
        const auto [entry, isNew] = _multipliers.try_emplace(item, 1.0f);
        entry->second *= static_cast<float>(multiplier);
    }
}

float ItemMultiplierEffect::Of(ItemType type) const {
    const auto found = _multipliers.find(type);
    // 0 stands for "no multiplier", and SetItemPair tests for it. With a 1 here, a row would show
    // its unchanged amount twice.
    return found == _multipliers.end() ? 0 : found->second;
}

stage::Vector2 CurrencyChildrenSize(stage::RectTransform& parent) {
    stage::Vector2 size;
    auto* const layout = parent.Find<stage::LayoutGroup>();
    if (parent.GetObject().ChildCount() == 0) return size;
    // This branch also changes the parent's width, so the call isn't a pure measurement.
    if (layout) {
        layout->Measure(stage::Axis::Horizontal);
        size.x = layout->PreferredSize(stage::Axis::Horizontal);
        // Set the width first: the height of a grid depends on how many columns fit.
        parent.SetWidth(size.x);
        layout->Measure(stage::Axis::Vertical);
        size.y = layout->PreferredSize(stage::Axis::Vertical);
        return size;
    }
    // Without a layout group, the children count as a stack: 100 x 20 and 80 x 30 give 100 x 50.
    for (std::size_t i = 0; i < parent.GetObject().ChildCount(); ++i) {
        const stage::RectTransform* const child = parent.GetObject().Child(i)->GetRect();
        if (child) size = {std::max(size.x, child->Width()), size.y + child->Height()};
    }
    return size;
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

    // The order matters. The icon is added first and so comes first, unless the text is moved
    // before it below. Multiply copies the text that is shown, so the plain amount must be written
    // before it runs.
    AddIcon();
    _text = &AddText(object, " text");
    UpdateAmount(row.Amount);
    if (row.Multiplier != 0) Multiply();
    if (layout.iconPlacement == IconPlacement::right || layout.iconPlacement == IconPlacement::bottom)
        _text->GetObject().SetAsFirstSibling();
    // Comes last, when the text has its final size. Later calls of UpdateAmount resize only the
    // text.
    GetRect()->SetSize(CurrencyChildrenSize(*GetRect()));
}

void ItemPair::AddIcon() {
    stage::Object& object = AddPart(GetObject(), " icon");
    _icon = &object.Add<stage::Image>();
    _icon->SetKeepsAspect(true);
    _icon->SetCatchesPointer(false);
    _icon->SetSprite(_row.Icon);
    if (_layout->iconPlacement == IconPlacement::hidden) _icon->SetColor({1, 1, 1, Invisible});
    // At scale 1, a box of 67 x 67 becomes 134 x 67 for a sprite of 200 x 100. A tall sprite, or
    // none, leaves the box as it is.
    stage::Vector2 size = stage::Vector2{_layout->iconWidth, _layout->iconHeight} * _row.Style.IconStyle.IconScale;
    // Make room for a wide image, so that it is as high as the others.
    if (const stage::Vector2 picture = _row.Icon ? _row.Icon->Size() : stage::Vector2{}; picture.x > picture.y)
        size.x *= picture.x / picture.y;
    object.GetRect()->SetSize(size);
    if (_row.IconView) PlaceIconView(object);
}

void ItemPair::PlaceIconView(stage::Object& icon) {
    // Turn off the image but not its object, which holds the row's place and becomes the view's
    // parent.
    _icon->SetEnabled(false);
    // The height decides, so a box of 90 x 60 becomes 60 x 60.
    const float side = icon.GetRect()->Height();
    icon.GetRect()->SetSize({side, side});
    stage::RectTransform& view = *_row.IconView->ViewTarget();
    view.GetObject().SetParent(&icon, stage::Reparent::KeepLocal);
    // KeepLocal preserves the position and scale that the view had under its old parent, so both
    // are reset.
    view.SetLocalPosition({});
    view.SetLocalScale({1, 1, 1});
    view.SetSize({side, side});
}

stage::Text& ItemPair::AddText(stage::Object& parent, const char* name) {
    const ItemStyle& style = _row.Style;
    stage::Object& object = AddPart(parent, name);
    object.GetTransform().SetLocalScale({style.TextScale, style.TextScale, style.TextScale});
    auto& text = object.Add<stage::Text>();
    text.SetAlignment(stage::HorizontalAlignment::Center, stage::VerticalAlignment::Middle);
    text.SetCatchesPointer(false);
    text.SetWraps(false);
    if (style.Font) text.SetFont(style.Font);
    if (style.FontMaterial) text.SetMaterial(style.FontMaterial);
    // The largest automatic size wins over both other sizes. With `fontSize` 35, a maximum of 50
    // and a minimum of 20, the text starts at 50 and may shrink to 20.
    text.SetFontSize(_layout->overrideFontConfig ? _layout->fontSize : static_cast<float>(style.FontSize));
    if (_layout->enableFontAutoSize && _layout->fontMaxAutoSize > 0)
        text.SetFontSize(static_cast<float>(_layout->fontMaxAutoSize));
    text.SetFontStyle(style.FontStyle);
    text.SetAutoSize(_layout->enableFontAutoSize, static_cast<float>(_layout->fontMinAutoSize));
    return text;
}

std::string ItemPair::FormatAmount(std::int64_t amount) const {
    // Without a Format, the number is written in full, whatever `displayComma` and `kValue` say.
    // The prefix is added in either case.
    const std::string text = _row.Format ? _row.Format(*_layout, amount) : CurrencyUtils::InFull(amount);
    return _layout->displayAmountPrefix ? _layout->amountPrefix + text : text;
}

void ItemPair::UpdateAmount(std::int64_t amount) {
    // Before SetItemPair there is no text, and the amount isn't stored either.
    if (!_text) return;
    _amount = amount;
    // Measure a "0" first: a text without digits must be as high as the others.
    _text->SetText("0");
    const float height = _text->PreferredHeight();
    _text->SetText(FormatAmount(amount));
    // With a `maxTextWidth` of 120, a text 150 wide gets a box of 120, and one 80 wide keeps its
    // 80.
    const float width = _text->PreferredWidth();
    _text->GetRect()->SetSize({_layout->maxTextWidth > 0 ? std::min(width, _layout->maxTextWidth) : width,
        std::max(height, _text->PreferredHeight())});
}

// Shows the new amount, and the old one near it. The layout decides how small the old one is, and whether it is crossed
// out.
void ItemPair::Multiply() {
    // The old amount is a child of the new one, so it moves and scales with it.
    stage::Text& before = AddText(_text->GetObject(), " before");
    before.SetText(_text->GetText());
    before.SetColor(_layout->secondaryTextFontColor);
    if (_layout->secondaryTextFont) before.SetFont(_layout->secondaryTextFont);
    if (_layout->secondaryTextFontMaterial) before.SetMaterial(_layout->secondaryTextFontMaterial);
    // Measure after the font and material are set, since they can change the size.
    before.GetRect()->SetSize({before.PreferredWidth(), before.PreferredHeight()});
    before.GetRect()->SetAnchoredPosition(_layout->multiplierDistanceFromCurrency);
    // Replaces the TextScale set by AddText, which the parent text already applies. With a
    // TextScale of 2 and 0.7 here, the old amount appears at 1.4.
    before.GetTransform().SetLocalScale(_layout->multiplierLocalScale);
    if (_layout->displayPreviousLine && _layout->previousLine) {
        stage::Object& line = AddPart(before.GetObject(), " line");
        auto& image = line.Add<stage::Image>();
        image.SetSprite(_layout->previousLine);
        image.SetNativeSize();
        image.SetCatchesPointer(false);
        line.GetTransform().SetLocalScale(_layout->previousLineLocalScale);
        line.GetTransform().SetLocalPosition(_layout->previousLinePosition);
        line.Add<stage::StrikeLine>();
    }
    // The product of the original amount, with any fraction cut off: 5 times 1.5 shows 7. Amount()
    // returns the product from now on.
    UpdateAmount(static_cast<std::int64_t>(static_cast<double>(_row.Amount) * static_cast<double>(_row.Multiplier)));
}

void ItemPair::PlayCurrencyAnimation(EffectContext context) {
    // Completes within this call, so that a caller who waits for several rows isn't left waiting
    // for this one.
    if (!_row.Effect) {
        if (context.OnComplete) context.OnComplete();
        return;
    }
    // Fill in only what the caller left empty. By default the flight starts at this row.
    if (!context.Origin) context.Origin = &GetTransform();
    if (!context.CustomSprite) context.CustomSprite = _row.EffectSprite;
    _row.Effect->StartEffect(std::move(context));
}

}  // namespace Engine
