#include "tests/game/unfilled.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdio>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/rows/package_view.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/toggle.h"
#include "tests/game/reading.h"

namespace Engine {

namespace {

// Stand at the beginning of a text that nobody has set. Players can't see them. Code may read a text such as "{0}" from
// the template and fill it in, and the mark then stays. So texts with braces have a mark of their own: otherwise, the
// result could look like another text that nobody has set, such as "7".
const std::string TextMark = "<b></b>", PatternMark = "<i></i>";
// The texts and the amounts of bars that nobody has set.
std::set<std::string> MarkedTexts;
std::set<float> MarkedAmounts;

// Parts that may keep the content which they have in the template.
const std::set<std::string, std::less<>> MayStay = {
    // Most captions are written in the template. Some buttons have only an icon.
    "ExtendedButton.ButtonText", "BingoActionButton.ButtonText", "ClaimButton.ButtonText", "PriceButton.ButtonText",
    // Letters leave a part as it is if they have nothing to show there.
    "TextContextField._text", "TimerText._textComponent", "PurchaseButtonView.PriceText",
    "PackageContextField._packageView", "ShopInboxSaleBannerView.PackageView", "MessageView._package",
    "LetterPopupView._items",
    // A headline without a name, stamps without a number, and examples.
    "DailyBonusRow._name", "StampView._number", "CustomizeDaubPopup._daubNumber", "RewardCalendarWeekInfoView._name",
    // Empty until the server has said what comes next.
    "RoomHeadLineView._titleText", "RoomHeadLineView._valueText",
    // The amount and the progress begin at zero, and grow later.
    "EndGameCurrencyView._amountText", "WorldTourContinentButtonView._progressBar",
    // Rewards: there may be none, or none yet.
    "AlbumPrizePopupView._reward", "EditProfileEmailPopup._emailVerifyPrice", "GiftMenuView._package",
    "GlobalCollectibleWildcardItemView._reward", "MailTabContentView._packageView",
    "PiggyBankClaimPopupView._collectPackageView", "PrizePopupView._rewards", "SeasonHeaderView._packageView",
    "TournamentPlayerView.package", "TreasureIslandEndFeaturePopupView._freePackageView",
    "TreasureIslandGameplayCellView._reward", "TreasureIslandGameplayLobbyView._bonusChestRewardPv",
    // Parts that only catch presses, or react while they are held.
    "UiBlockerView._closeButton", "CardBaseView._chest", "ChestView._button", "SpinBtnView._button",
    // Choices that are read later, when the popup closes or the form is saved.
    "AchievedCollectiblePopupView._shareTgl", "AchievementPopupView._shareTgl", "CollectionPopupView._shareNewTgl",
    "CollectionPopupView._shareTgl", "EpisodePopupView._shareTgl", "GenderField._female", "GenderField._male",
    "GenderField._other", "RoomUnlockedPopupView._shareTgl", "UserLevelUpPopupView._shareTgl"};

bool HasDigit(std::string_view words) {
    return std::ranges::any_of(words, [](unsigned char c) { return std::isdigit(c); });
}

// Calls a function with each part to which a field refers, also with those in lists and records.
class EachPart final : public stage::CopyMap {
public:
    explicit EachPart(const std::function<void(stage::Component&)>& visit) : _visit(visit) {}
    stage::Entity* operator()(stage::Entity* original) const override {
        if (auto* const part = dynamic_cast<stage::Component*>(original)) _visit(*part);
        return nullptr;
    }

private:
    const std::function<void(stage::Component&)>& _visit;
};

// Whether a value of this type can refer to something that gets a mark.
bool CanRefer(const stage::ValueType& type) {
    if (type.Kind == stage::ValueKind::List) return CanRefer(*type.Element());
    const stage::TypeInfo* const part = type.Class();
    if (type.Kind == stage::ValueKind::Component)
        return part->Is<stage::Text>() || part->Is<stage::Image>() || part->Is<stage::Button>() ||
               part->Is<stage::Toggle>() || part->Is<PackageViewBase>();
    return type.Kind == stage::ValueKind::Record &&
           std::ranges::any_of(part->Fields(), [](const auto& field) { return CanRefer(field.Type()); });
}

struct PartField {
    stage::FieldInfo info;
    // The names of the view and the field, such as "ShopPopupView._title".
    std::string name;
    bool mayStay = false;
};

// Returns the fields of a view that can refer to its parts. Remembers them, because there are thousands of views.
const std::vector<PartField>& PartsOf(const stage::TypeInfo& view) {
    static std::vector<std::optional<std::vector<PartField>>> known;
    if (view.Number() >= known.size()) known.resize(view.Number() + 1);
    auto& fields = known[view.Number()];
    if (fields) return *fields;
    fields.emplace();
    for (const stage::FieldInfo& field : view.Fields()) {
        if (field.DeclaredIn().FullName().starts_with("stage::") || !CanRefer(field.Type())) continue;
        const std::string name = view.Name() + '.' + std::string(field.Name);
        fields->push_back({field, name, MayStay.contains(name)});
    }
    return *fields;
}

void ForEachPart(stage::Component& view, const PartField& field, const std::function<void(stage::Component&)>& visit) {
    const stage::ValueType& type = field.info.Type();
    type.Copy(field.info.In(view.Address()), type.Make().get(), EachPart(visit));
}

bool IsBar(const stage::Image& image) {
    return image.Type() == stage::ImageType::Filled || dynamic_cast<const stage::SlicedFilledImage*>(&image);
}

void MarkPart(stage::Component& part) {
    if (auto* const text = stage::As<stage::Text>(part)) {
        // A text without digits is a caption, and may stay as it is.
        const std::string& words = text->GetText();
        const std::string& mark = words.find('{') == words.npos ? TextMark : PatternMark;
        if ((words.empty() || HasDigit(words)) && !MarkedTexts.contains(words))
            text->SetText(*MarkedTexts.insert(mark + words).first);
    }
    auto* const bar = stage::As<stage::Image>(part);
    if (!bar || !IsBar(*bar) || MarkedAmounts.contains(bar->FillAmount())) return;
    // Change the bar by less than anybody can see, to an amount that code will hardly ever set.
    constexpr float Little = 0.0001f;
    bar->SetFillAmount(bar->FillAmount() + (bar->FillAmount() > 0.5f ? -Little : Little));
    MarkedAmounts.insert(bar->FillAmount());
}

void MarkFields(const stage::Object& object) {
    for (const auto& view : object.Components())
        for (const PartField& field : PartsOf(view->GetType()))
            if (!field.mayStay) ForEachPart(*view, field, MarkPart);
}

// Loads all templates in place of the game's own loader, because it is registered earlier.
const stage::AssetLoader loadMarkedTemplates(
    stage::TypeInfo::Of<stage::Template>(), {".json"}, [](const stage::AssetFile& file) {
        auto made = stage::ParseTemplate(file.bytes, file.name);
        if (made) made->Root().ForEach(MarkFields);
        return made;
    });

// Whether the words contain a name from the code, such as "bingoCredits" or "shop_pack".
bool HasTechnicalName(std::string_view words) {
    if (words.find("://") != words.npos) return false;
    const auto is = [&](int (*kind)(int), std::size_t i) { return kind(static_cast<unsigned char>(words[i])) != 0; };
    for (std::size_t i = 2; i < words.size(); ++i) {
        if (is(std::islower, i - 2) && is(std::islower, i - 1) && is(std::isupper, i)) return true;
        if (is(std::isalpha, i - 2) && words[i - 1] == '_' && is(std::isalpha, i)) return true;
    }
    return false;
}

template <class Event>
bool HasWiredCalls(const stage::Component& part, std::string_view event) {
    const void* const wired = part.GetType().Field(event)->In(dynamic_cast<const void*>(&part));
    return !static_cast<const Event*>(wired)->IsEmpty();
}

bool HasListener(const stage::Button& button) {
    const auto* const extended = dynamic_cast<const ExtendedButton*>(&button);
    return button.OnClick.HasSubscribers() || (extended && extended->OnPointerDownEvent.HasSubscribers()) ||
           HasWiredCalls<stage::WiredEvent<>>(button, "_onClick");
}

bool HasListener(const stage::Toggle& toggle) {
    return toggle.OnValueChanged.HasSubscribers() || HasWiredCalls<stage::WiredEvent<bool>>(toggle, "_onValueChanged");
}

// Whether this is a button or a switch that the player can press, but nothing would happen.
bool DoesNothing(stage::Component& part) {
    const auto* const button = stage::As<stage::Button>(part);
    const auto* const toggle = stage::As<stage::Toggle>(part);
    return ((button && button->CanBeUsed() && !HasListener(*button)) ||
               (toggle && toggle->CanBeUsed() && !HasListener(*toggle))) &&
           IsSeen(part.GetObject());
}

bool IsVisible(const stage::Graphic& graphic) {
    return graphic.IsEnabled() && graphic.GetColor().a > 0 && IsSeen(graphic.GetObject());
}

// Returns what is wrong with a part of a view. Empty if nothing is.
std::string FaultOf(stage::Component& part) {
    if (const auto* const text = stage::As<stage::Text>(part)) {
        if (MarkedTexts.contains(text->GetText()) && IsVisible(*text))
            return "was never set, and shows \"" + text->GetText().substr(TextMark.size()) + '"';
    } else if (const auto* const image = stage::As<stage::Image>(part)) {
        // Plain areas have a colour of their own. A white one waits for its picture.
        const bool isWhite = image->GetColor().WithAlpha(1) == stage::Color{1, 1, 1, 1};
        if (isWhite && !image->ShownSprite() && IsVisible(*image)) return "has no picture";
        if (MarkedAmounts.contains(image->FillAmount()) && IsVisible(*image)) return "is a bar that was never set";
    } else if (const auto* const package = stage::As<PackageViewBase>(part)) {
        if (package->Pairs().empty() && IsSeen(package->GetObject())) return "shows no items";
    } else if (DoesNothing(part)) {
        return "does nothing when it is pressed: subscribe to it, or add it to MayStay in tests/game/unfilled.cpp";
    }
    return {};
}

// Whether a text such as "3/5" is on or beside a bar that shows something else.
bool ContradictsItsBar(const stage::Text& text) {
    if (text.GetText().find('/') == std::string::npos) return false;
    std::string words = text.VisibleText();
    std::erase(words, ',');
    double part = 0, whole = 0;
    if (std::sscanf(words.c_str(), "%lf/%lf", &part, &whole) != 2 || whole <= 0) return false;
    std::vector<float> fills;
    const auto read = [&](const stage::Object& object) {
        const auto* const image = object.IsActive() ? object.Find<stage::Image>() : nullptr;
        if (image && IsBar(*image)) fills.push_back(image->FillAmount());
    };
    const stage::Object& around = *text.GetObject().Parent();
    read(around);
    for (std::size_t i = 0; i < around.ChildCount(); ++i) read(*around.Child(i));
    const double expected = std::min(part / whole, 1.0);
    return !fills.empty() && std::ranges::none_of(fills, [&](float fill) { return std::abs(fill - expected) < 0.02; });
}

}  // namespace

Unfilled::Unfilled(const stage::Stage& stage) : _hasAllAssets(stage.Options().assets == "assets") {}

std::vector<std::string> Unfilled::Look() {
    // Less than a call of CheckScreen takes, because many tests end with one.
    constexpr double Patience = 0.4;
    const double now = stage::Get<stage::Clock>().RealTime();
    if (!_hasAllAssets || now < _lastLook + Patience) return {};
    _lastLook = now;
    _found.clear();
    _mayStay.clear();
    LookAt(stage::Get<stage::Scene>().Root());
    std::set<std::string> seen;
    std::vector<std::string> faults;
    for (const auto& [part, fault] : _found) {
        if (std::ranges::find(_mayStay, part) != _mayStay.end()) continue;
        const std::string line = part->GetObject().Path() + ": " + fault;
        if (seen.insert(line).second && _before.contains(line) && _told.insert(line).second) faults.push_back(line);
    }
    _before = std::move(seen);
    return faults;
}

void Unfilled::LookAt(const stage::Object& object) {
    // Developers' tools show technical names.
    if (!object.IsActive() || object.Name().starts_with("DebugPanel")) return;
    for (const auto& component : object.Components()) {
        for (const PartField& field : PartsOf(component->GetType()))
            ForEachPart(*component, field, [&](stage::Component& part) {
                if (field.mayStay) _mayStay.push_back(&part);
                else if (const std::string fault = FaultOf(part); !fault.empty())
                    _found[&part] = field.name + ' ' + fault;
            });
        // A button without a look of its own may be there only to catch presses.
        const auto* const widget = stage::As<stage::Selectable>(*component);
        if (widget && widget->Look() != stage::WidgetLook::None && DoesNothing(*component))
            _found.try_emplace(
                widget, "does nothing when it is pressed: make it a field of its view, and subscribe to it");
        const auto* const text = stage::As<stage::Text>(*component);
        if (!text) continue;
        if (HasTechnicalName(text->GetText()) && HasTechnicalName(text->VisibleText()) && IsVisible(*text))
            _found.try_emplace(text, "shows a technical name: " + text->VisibleText());
        if (ContradictsItsBar(*text) && IsVisible(*text))
            _found.try_emplace(text, "the bar doesn't show " + text->VisibleText());
    }
    for (std::size_t i = 0; i < object.ChildCount(); ++i) LookAt(*object.Child(i));
}

}  // namespace Engine
