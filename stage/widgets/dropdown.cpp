/*
 * Shows the chosen option, and opens a list of all options on a click or key. Open creates a sheet
 * that covers the outermost canvas and puts the list on it; FillList then adds a line for each
 * option, and PlaceList sets the list's size and place. While the list is open, ReadKeys moves the
 * highlight and OnLateUpdate places the list again. A choice closes the list before it changes the
 * value. The subscriptions in `_whileOpen`, the lines and the sheet live from Open to Close.
 */
#include "stage/widgets/dropdown.h"

#include "stage/assets/assets.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/widgets/layout.h"
#include "stage/widgets/scroll_view.h"

namespace stage {

STAGE_REGISTER(DropdownOption);
STAGE_REGISTER(Dropdown);

namespace {

constexpr char UsualList[] = "ui/DropdownList";
// The sorting order of the open list: above everything else in its layer. Alerts have a layer of their own.
constexpr int TopOrder = 30000;
// The distances from the widget to its list, and from the list to the edge of the screen.
constexpr float ListGap = 8, ScreenMargin = 24;

}  // namespace

void DropdownOption::Show(const std::string& text, bool isChosen) {
    if (_label) _label->SetText(text);
    if (_mark) _mark->SetEnabled(isChosen);
}

// The base class goes first, so that the line has its hovered look before the dropdown reacts.
void DropdownOption::OnPointerEnter(const PointerEvent& event) {
    Button::OnPointerEnter(event);
    OnHovered.Raise();
}

// The part of the line that the label doesn't cover: 40 for a line of 300 with a label of 260.
// PlaceList adds this to the width of the text.
float DropdownOption::SpareWidth() const { return _label ? GetRect()->Width() - _label->GetRect()->Width() : 0; }

// Selects the first option without raising the events. An open list is closed, since its lines
// belong to the old options.
void Dropdown::SetOptions(std::vector<std::string> options) {
    Close();
    _options = std::move(options);
    _value = 0;
    ShowChosen();
}

std::string Dropdown::ChosenText() const {
    // A negative value becomes a huge index here, so the one comparison below covers both ends.
    const auto index = static_cast<std::size_t>(_value);
    return index < _options.size() ? _options[index] : "";
}

void Dropdown::OnWake() {
    Focusable::OnWake();
    ShowChosen();
}

void Dropdown::Set(int value, bool notifies) {
    // With three options, 7 becomes 2. Without options, the inner max keeps the upper bound at 0,
    // as std::clamp needs bounds in order.
    value = std::clamp(value, 0, std::max(static_cast<int>(_options.size()) - 1, 0));
    if (_value == value) return;
    _value = value;
    ShowChosen();
    if (!notifies) return;
    _onValueChanged.Raise(_value);
    OnValueChanged.Raise(_value);
}

void Dropdown::ShowChosen() {
    if (_label) _label->SetText(ChosenText());
}

void Dropdown::OnPointerClick(const PointerEvent& event) {
    if (event.button == MouseButton::Left) Open();
}

bool Dropdown::OnStroke(const Input::Stroke& stroke) {
    // The open list reads the keys itself, because a press in the list takes the focus away from this widget.
    if (IsOpen()) return false;
    const bool opens = stroke.key == Key::Space || stroke.key == Key::Down || stroke.key == Key::Up;
    if (!opens) return Focusable::OnStroke(stroke);
    Open();
    return true;
}

void Dropdown::Open() {
    if (IsOpen() || !CanBeUsed() || _options.empty()) return;
    Focus();
    const auto list = _list ? _list : Get<Assets>().Load<Template>(UsualList);
    const Canvas* sorting = nullptr;
    const Canvas* screen = nullptr;
    // Walks up to the root. `sorting` stays at the nearest canvas with its own sorting, while
    // `screen` ends as the outermost canvas.
    for (const Object* object = &GetObject(); object; object = object->Parent())
        if (const Canvas* canvas = object->Find<Canvas>()) {
            screen = canvas;
            if (!sorting && canvas->HasOwnSorting()) sorting = canvas;
        }
    if (!list || !screen)
        return LogError(
            "[Stage][Dropdown] " + GetObject().Path() + " can't open: it has no list, or is not on a canvas");

    Object& sheet = Object::Create("DropdownSheet", &screen->GetObject());
    _sheet = &sheet;
    // Keeps a layout on the canvas from arranging the sheet like its other children.
    sheet.Add<LayoutElement>().SetIgnored(true);
    sheet.GetRect()->Stretch();
    Canvas& canvas = sheet.Add<Canvas>();
    canvas.SetSortingLayer(sorting->SortingLayer());
    canvas.SetSortingOrder(TopOrder);
    canvas.SetOverridesSorting(true);
    sheet.Add<PointerCatcher>();
    sheet.Add<Image>().SetAlpha(0);
    // The sheet lies behind the list, so this is a click beside the list.
    _whileOpen += sheet.Add<Button>().OnClick.Subscribe([this] { Close(); });
    _openList = &list->Instantiate(&sheet);
    // The order matters: PlaceList measures the lines that FillList adds, and GoTo can only scroll
    // to a line once the list has its size.
    FillList();
    PlaceList();
    GoTo(_value);
    _whileOpen += Get<Input>().OnRead.Subscribe([this] { ReadKeys(); });
}

void Dropdown::FillList() {
    DropdownOption* pattern = _openList->FindInChildren<DropdownOption>();
    if (!pattern) return LogError("[Stage][Dropdown] the list of " + GetObject().Path() + " has no DropdownOption");
    for (int i = 0; i < static_cast<int>(_options.size()); ++i) {
        // The list's template has a single line. Use this line for the last option, and copies of it for all other
        // options.
        const bool isLast = i + 1 == static_cast<int>(_options.size());
        // For three options, this makes clones for 0 and 1 and uses the original for 2. The
        // original must come last, so that the clones don't copy an option's text and look.
        DropdownOption& line =
            isLast ? *pattern : *pattern->GetObject().Clone(pattern->GetObject().Parent()).Find<DropdownOption>();
        // Moving each line to the end in turn puts them in the order of the options. An index into
        // `_lines` is therefore also an index into `_options`.
        line.GetObject().SetAsLastSibling();
        line.GetObject().SetName(_options[static_cast<std::size_t>(i)]);
        line.Show(_options[static_cast<std::size_t>(i)], i == _value);
        _whileOpen += line.OnClick.Subscribe([this, i] { Choose(i); });
        _whileOpen += line.OnHovered.Subscribe([this, i] { Highlight(i); });
        _lines.emplace_back(&line);
    }
}

// Calculates in the coordinates of the sheet, where y points up. The list opens downward unless it
// doesn't fit there and has more room above.
void Dropdown::PlaceList() {
    RectTransform& list = *_openList->GetRect();
    const RectTransform& sheet = *_sheet->GetRect();
    const Rect room = sheet.LocalRect();
    const Rect place = GetRect()->BoundsIn(sheet);
    const Vector2 min = place.Min(), max = place.Max();

    // At least as wide as the widget, and wide enough for the longest text. A text of 230, with 40
    // spare in its line and a list 20 wider than the line, needs 290.
    float width = max.x - min.x;
    for (const Ref<DropdownOption>& line : _lines)
        width = std::max(width, line->TextWidth() + line->SpareWidth() + list.Width() - line->GetRect()->Width());
    width = std::min(width, room.width - 2 * ScreenMargin);
    list.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    list.SetWidth(width);

    const ScrollView* view = _openList->FindInChildren<ScrollView>();
    const bool scrolls = view && view->Content();
    // Needs the final width from above, and makes the heights below valid.
    Get<Layouts>().Rebuild(scrolls ? *view->Content() : list);
    // The full content plus what surrounds the viewport: content of 900 in a list of 400 with a
    // viewport of 380 needs 920.
    const float wanted =
        scrolls ? view->Content()->Height() + list.Height() - view->Viewport().Height() : list.Height();
    // Example: the sheet reaches from -500 to 500, and the widget from -300 to -240. Then `below`
    // is 200 - 32 = 168 and `above` is 740 - 32 = 708. A list that wants 400 opens upward at full
    // height; one that wants 150 opens downward.
    const float below = min.y - room.y - ListGap - ScreenMargin, above = room.Max().y - max.y - ListGap - ScreenMargin;
    const bool opensUp = wanted > below && above > below;
    list.SetHeight(std::min(wanted, opensUp ? above : below));
    // Puts the pivot on the edge next to the widget, so that the list extends away from it.
    list.SetPivot({0, opensUp ? 0.0f : 1.0f});
    // If the list is wider than the widget, extend it to the side where there is room.
    const bool reachesLeft = min.x + width > room.Max().x - ScreenMargin;
    // Aligns the right edges if the list would leave the screen on the right. The outer max keeps
    // the margin on the left in both cases.
    const float left = std::max(reachesLeft ? max.x - width : min.x, room.x + ScreenMargin);
    // The anchors are in the middle of the sheet, so the position counts from its center.
    list.SetAnchoredPosition(Vector2{left, opensUp ? max.y + ListGap : min.y - ListGap} - room.Center());
}

// May be called when nothing is open. The subscriptions end first, so that no callback can reach a
// line that is being removed.
void Dropdown::Close() {
    _whileOpen.End();
    _lines.clear();
    _highlighted = -1;
    if (!_sheet) return;
    _sheet->SetActive(false);
    _sheet->Destroy();
    _sheet = nullptr;
}

// `value` must stay a copy: ReadKeys passes `_highlighted`, which Close resets. The list closes
// first, so that it is gone when the new value is reported.
void Dropdown::Choose(int value) {
    Close();
    Focus();
    SetValue(value);
}

void Dropdown::Highlight(int option) {
    if (_lines.empty()) return;
    option = std::clamp(option, 0, static_cast<int>(_lines.size()) - 1);
    if (_highlighted == option) return;
    // Stores the new index before calling the lines. OnPointerEnter raises OnHovered, which calls
    // Highlight again with the same option, and the comparison above ends that call.
    const int last = std::exchange(_highlighted, option);
    if (last >= 0) _lines[static_cast<std::size_t>(last)]->OnPointerExit({});
    DropdownOption& line = *_lines[static_cast<std::size_t>(option)];
    // Make the line look as if the mouse were over it.
    if (line.State() == WidgetState::Normal) line.OnPointerEnter({});
}

// Used for the keys and the first highlight. Hovering calls Highlight directly, so the list
// doesn't scroll under the mouse.
void Dropdown::GoTo(int option) {
    Highlight(option);
    ScrollView* view = _openList->FindInChildren<ScrollView>();
    if (view && _highlighted >= 0) view->ShowRect(*_lines[static_cast<std::size_t>(_highlighted)]->GetRect());
}

void Dropdown::ReadKeys() {
    Input& input = Get<Input>();
    // Loops over a copy, so that changes to the input's strokes during the loop do no harm.
    for (const Input::Stroke& stroke : std::vector(input.Strokes())) {
        // Checks IsOpen for each stroke, because an earlier one may have closed the list. The
        // remaining strokes are then left for others.
        if (!stroke.key || !IsOpen()) continue;
        // Takes keys that the list doesn't use as well, so they don't act on anything else while
        // it is open.
        input.Take(*stroke.key);
        switch (*stroke.key) {
            // Highlight limits the index, so the keys stop at both ends instead of wrapping
            // around.
            case Key::Up: GoTo(_highlighted - 1); break;
            case Key::Down: GoTo(_highlighted + 1); break;
            case Key::Home: GoTo(0); break;
            case Key::End: GoTo(static_cast<int>(_lines.size()) - 1); break;
            case Key::Return:
            case Key::KeypadEnter:
            case Key::Space: Choose(_highlighted); break;
            case Key::Escape:
            case Key::Tab: Close(); break;
            default: break;
        }
    }
}

// Placing the list again lets it follow the widget when that moves or the screen changes its size.
void Dropdown::OnLateUpdate() {
    if (!IsOpen()) return;
    if (CanBeUsed()) PlaceList();
    else Close();
}

void Dropdown::OnDisable() {
    // The sheet is a child of the canvas, not of this widget, so it wouldn't disappear with it.
    Close();
    Focusable::OnDisable();
}

STAGE_COMPILE(DropdownOption);
STAGE_COMPILE(Dropdown);

}  // namespace stage
