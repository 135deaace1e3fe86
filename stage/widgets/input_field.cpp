/*
 * Edits a text and draws its caret and selection. _caret and _anchor are byte offsets into _text,
 * and the selection lies between them. Strokes, pastes and clicks end in Write, Erase or
 * MoveCaret; a changed text then goes through ShowText to the label and through RaiseChange to the
 * listeners. With an emoji sheet, _text holds letters for the emojis, while callers get and set
 * tags. While the field has the focus, OnLateUpdate scrolls the label to the caret and then lines
 * up the InputCursor with it.
 */
#include "stage/widgets/input_field.h"

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/screen/emoji_letters.h"
#include "stage/screen/picture_pages.h"
#include "stage/screen/surface.h"
#include "stage/screen/text_places.h"
#include "stage/screen/theme.h"
#include "stage/system/device.h"
#include "stage/system/text.h"

namespace stage {

STAGE_REGISTER(InputCursor);
STAGE_REGISTER(InputField);

namespace {

// In canvas units.
constexpr float CaretWidth = 4;
constexpr float MarkStrength = 0.5f;
// Lines per notch of the wheel.
constexpr float WheelLines = 2;
// Seconds.
constexpr float BlinkLength = 1.06f;
constexpr double DoubleClickTime = 0.4;

// Returns where the caret belongs after the text has changed: beside the same letters as before, if they still exist.
std::size_t Follow(std::string_view before, std::string_view after, std::size_t place) {
    const auto start = std::mismatch(before.begin(), before.end(), after.begin(), after.end());
    const auto prefix = static_cast<std::size_t>(start.first - before.begin());
    // The search from the end stops where the common beginning ends, so that the two can't
    // overlap: for "aa" and "aaa", the beginning is 2 and the end 0.
    const auto end = std::mismatch(before.rbegin(), before.rend() - static_cast<std::ptrdiff_t>(prefix), after.rbegin(),
        after.rend() - static_cast<std::ptrdiff_t>(prefix));
    auto suffix = static_cast<std::size_t>(end.first - before.rbegin());
    // Don't split a character: different ones may end with the same bytes.
    while (suffix > 0 && (after[after.size() - suffix] & 0xC0) == 0x80) --suffix;
    // A place in the common end keeps its distance from the end. This comes first, so text
    // inserted at the caret lands before it: from "ab" to "aXb", place 1 becomes 3 - (2 - 1) = 2.
    if (place + suffix >= before.size()) return after.size() - (before.size() - place);
    return place <= prefix ? place : after.size() - suffix;
}

// Returns how far to scroll the text to make the caret visible. Leaves no empty space at one end while text is hidden
// at the other.
float ScrollAlong(float low, float high, float textLow, float textHigh, float caretLow, float caretHigh) {
    // With a view from 0 to 100, a text from 0 to 150 and a caret from 120 to 124, the move is
    // -24. If a text from -50 to 90 has its caret in view, the move is 10, which closes the gap at
    // the high end.
    float move = caretHigh > high ? high - caretHigh : caretLow < low ? low - caretLow : 0;
    if (textHigh + move < high) move = high - textHigh;
    if (textLow + move > low) move = low - textLow;
    return move;
}

}  // namespace

void InputCursor::Follow(Text& label, TextRange selection, std::size_t caret, bool showsCaret) {
    const RectTransform& place = *label.GetRect();
    RectTransform& rect = *GetRect();
    // The same rectangle as the label's, so that places in the text are valid here without
    // conversion. It is copied before the early return, because scrolling moves the label without
    // changing the mesh.
    rect.SetAnchors(place.AnchorMin(), place.AnchorMax());
    rect.SetPivot(place.Pivot());
    rect.SetSizeDelta(place.SizeDelta());
    rect.SetAnchoredPosition(place.AnchoredPosition());
    if (_label == &label && _selection == selection && _caret == caret && _showsCaret == showsCaret) return;
    _label = &label;
    _selection = selection;
    _caret = caret;
    _showsCaret = showsCaret;
    MarkChanged();
}

void InputCursor::Build(Mesh& mesh, float) const {
    if (!_label) return;
    const TextPlaces places(*_label);
    const auto& white = Get<PicturePages>().White();
    // A rectangle without size: all corners of a quad read the same white point, which gives a
    // plain colour.
    const Rect pixel = Rect::FromCorners(white.part.Center(), white.part.Center());
    mesh.Use(white.page);
    for (const Rect& mark : places.Marks(_selection.begin, _selection.end))
        mesh.AddQuad(mark, pixel, ToPixel(ShownColor()));
    if (!_showsCaret) return;
    Rect caret = places.CaretAt(_caret);
    caret.x -= CaretWidth / 2;
    caret.width = CaretWidth;
    mesh.AddQuad(caret, pixel, ToPixel(_label->GetColor()));
}

void InputField::OnWake() {
    Focusable::OnWake();
    if (!_label) return;
    _labelHome = _label->GetRect()->AnchoredPosition();
    _label->SetHasTags(_emojis != nullptr);
    _label->SetWraps(_lines != InputLines::Single);
    _label->SetAllowsSingleLastWord(true);
    ShowEnd(false);
    if (!_cursor) {
        Object& cursor = Object::Create("Cursor", _label->GetObject().Parent());
        cursor.SetSiblingIndex(_label->GetObject().SiblingIndex());
        _cursor = &cursor.Add<InputCursor>();
        _cursor->SetCatchesPointer(false);
        _cursor->SetColor(Theme::Current().ColorOf("blue-light").WithAlpha(MarkStrength));
    }
    _cursor->SetEnabled(false);
    _caret = _anchor = _text.size();
    ShowText();
}

std::string InputField::ToLetters(std::string_view text) const {
    return _emojis ? EmojisToLetters(text, *_emojis) : std::string(text);
}

std::string InputField::ToTags(std::string_view letters) const {
    return _emojis ? EmojisToTags(letters, *_emojis) : std::string(letters);
}

// With emojis, the result refers to _tagged, which the next call overwrites. Callers that run
// listeners copy it first.
const std::string& InputField::GetText() const { return _emojis ? _tagged = ToTags(_text) : _text; }

void InputField::SetEmojis(std::shared_ptr<const Atlas> sheet) {
    // Read the text as tags before the sheet changes: the letters in _text belong to the old
    // sheet.
    const std::string text = GetText();
    _emojis = std::move(sheet);
    if (_label) _label->SetHasTags(_emojis != nullptr);
    _text = ToLetters(text);
    _caret = _anchor = _text.size();
    ShowText();
}

void InputField::Set(std::string text, bool notifies) {
    std::erase(text, '\r');
    text = ToLetters(text);
    if (_lengthLimit > 0) {
        // The limit counts the tags, as callers see them. With a limit of 10 and an emoji whose
        // tag counts as 8, "abc" and the emoji pass the first cut as 4 letters, but count 11, so
        // the loop drops the emoji.
        const auto room = static_cast<std::size_t>(_lengthLimit);
        text = TextPart(text, 0, room);
        while (TextLength(ToTags(text)) > room) text.resize(PreviousLetter(text, text.size()));
    }
    if (_text == text) return;
    _caret = Follow(_text, text, _caret);
    _anchor = _caret;
    _text = std::move(text);
    ShowText();
    if (notifies) RaiseChange();
}

void InputField::ShowProblem(const std::string& words) {
    if (_caption) _caption->GetObject().SetActive(words.empty());
    if (!_problem) return;
    _problem->SetText(words);
    _problem->GetObject().SetActive(!words.empty());
}

void InputField::RaiseChange() {
    ShowProblem("");
    // A listener may change the text and get here again. That call just sets the flag, and the
    // loop raises the newest text after the current round. If a listener turns "ab" into "AB", the
    // events carry "ab" and then "AB". The loop ends once the listeners leave the text alone.
    _hasChangedAgain = true;
    if (_isRaising) return;
    _isRaising = true;
    while (std::exchange(_hasChangedAgain, false)) {
        const std::string text = GetText();
        _onValueChanged.Raise(text);
        OnValueChanged.Raise(text);
    }
    _isRaising = false;
}

void InputField::ShowText() {
    _blink = 0;
    // Without the focus, OnLateUpdate doesn't scroll, so a label moved by the wheel has to go home
    // here.
    if (std::exchange(_isScrolledByWheel, false) && !IsFocused()) _label->GetRect()->SetAnchoredPosition(_labelHome);
    if (_label) _label->SetText(_emojis ? EmojisToPictures(_text, *_emojis) : _text);
    if (_placeholder) _placeholder->SetEnabled(_text.empty());
    // InputCursor::Follow compares offsets, not the text, so it wouldn't notice this change.
    if (_cursor) _cursor->MarkChanged();
}

// Sets whether a single line that is too long is drawn in full, so that it can scroll while the player edits it. If
// not, it ends in an ellipsis.
void InputField::ShowEnd(bool shows) {
    if (_label)
        _label->SetOverflow(shows || _lines != InputLines::Single ? TextOverflow::Show : TextOverflow::Ellipsis);
}

void InputField::SelectAll() {
    MoveCaret(0, false);
    MoveCaret(_text.size(), true);
}

std::string InputField::SelectedText() const {
    const TextRange range = Selection();
    return ToTags(std::string_view(_text).substr(range.begin, range.end - range.begin));
}

void InputField::MoveCaret(std::size_t place, bool selects) {
    _caret = place;
    if (!selects) _anchor = place;
    _column.reset();
    _isScrolledByWheel = false;
    _blink = 0;
}

void InputField::MoveCaretByLine(bool down, bool selects) {
    const TextPlaces places(*_label);
    const Rect caret = places.CaretAt(_caret);
    // The remembered column survives short lines: from x 200 through a line that ends at 80, the
    // caret comes back to 200 on the next long line. MoveCaret resets it, so it is stored again
    // afterwards.
    const float column = _column.value_or(caret.x);
    const float y = caret.Center().y + (down ? -caret.height : caret.height);
    const Rect all = places.Bounds();
    const bool isOutside = y < all.y || y > all.Max().y;
    MoveCaret(isOutside ? (down ? _text.size() : 0) : places.PlaceAt({column, y}), selects);
    _column = column;
}

bool InputField::Write(std::string_view typed) {
    const TextRange selected = Selection();
    // Works on a copy: if nothing can be written, the text and the selection stay as they are.
    std::string text = _text;
    text.erase(selected.begin, selected.end - selected.begin);
    const std::string letters = ToLetters(typed);
    typed = letters;
    std::size_t at = selected.begin;
    while (!typed.empty()) {
        // Write whole letters only. Stop at the first one that exceeds the limit.
        std::string_view letter = typed.substr(0, NextLetter(typed, 0));
        typed.remove_prefix(letter.size());
        const auto room = static_cast<std::size_t>(std::max(_lengthLimit, 0));
        // A limit of 0 or less means no limit. With limit 5, pasting "defg" after "abc" gives
        // "abcde".
        if (room > 0 && TextLength(ToTags(text)) + TextLength(ToTags(letter)) > room) break;
        while (!letter.empty()) {
            char32_t character = NextCharacter(letter);
            const bool isNewLine = character == '\n';
            // Line breaks survive only in a field of several lines. Elsewhere they become spaces,
            // as tabs do everywhere.
            if (isNewLine || character == '\t') character = isNewLine && _lines == InputLines::Several ? '\n' : ' ';
            if (character < ' ' && character != '\n') continue;
            // The validator sees the text written so far and may replace the character, or drop it
            // by returning 0.
            if (_validator) character = _validator(text, character);
            if (character == 0) continue;
            std::string written;
            AppendCharacter(written, character);
            text.insert(at, written);
            at += written.size();
        }
    }
    if (at == selected.begin) return false;
    const bool isNew = text != _text;
    _text = std::move(text);
    MoveCaret(at, false);
    ShowText();
    if (isNew) RaiseChange();
    return true;
}

void InputField::Write(const Input::Stroke& stroke) {
    // Composed text stays selected, so that the next stroke replaces it. At caret 3, "n" selects 3
    // to 4, "ni" then 3 to 5, and the final text takes their place. An empty text removes it.
    const std::size_t begin = Selection().begin;
    const bool wasComposing = std::exchange(_isComposing, stroke.isUnfinished && !stroke.text.empty());
    if (!stroke.text.empty()) _isComposing &= Write(stroke.text);
    else if (wasComposing) Erase(Selection());
    // A listener may have shortened the text during Write, so the anchor must not lie behind the
    // caret.
    if (_isComposing) _anchor = std::min(begin, _caret);
}

// Keeps the text that an input method is still composing, when the player moves the caret or leaves the field.
void InputField::FinishComposing() {
    if (std::exchange(_isComposing, false)) Get<Input>().OnComposingEnded.Raise();
}

void InputField::Erase(TextRange range) {
    if (range.begin == range.end) return;
    _text.erase(range.begin, range.end - range.begin);
    MoveCaret(range.begin, false);
    ShowText();
    RaiseChange();
}

bool InputField::OnStroke(const Input::Stroke& stroke) {
    if (!CanBeUsed()) return false;
    if (!stroke.key) {
        Write(stroke);
        return true;
    }
    const Key key = *stroke.key;
    const bool selects = stroke.hasShift, byWord = stroke.hasControl;
    const TextRange selected = Selection();
    const bool hasSelection = selected.begin != selected.end;
    const std::size_t before = byWord ? PreviousWord(_text, _caret) : PreviousLetter(_text, _caret);
    const std::size_t after = byWord ? NextWord(_text, _caret) : NextLetter(_text, _caret);
    switch (key) {
        // Without Shift, an arrow leaves a selection at its edge: from 2 to 5, Left goes to 2 and
        // Right to 5.
        case Key::Left: MoveCaret(hasSelection && !selects && !byWord ? selected.begin : before, selects); break;
        case Key::Right: MoveCaret(hasSelection && !selects && !byWord ? selected.end : after, selects); break;
        case Key::Up:
        case Key::Down:
            if (_label) MoveCaretByLine(key == Key::Down, selects);
            break;
        case Key::Home: MoveCaret(byWord || !_label ? 0 : TextPlaces(*_label).LineBegin(_caret), selects); break;
        case Key::End:
            MoveCaret(byWord || !_label ? _text.size() : TextPlaces(*_label).LineEnd(_caret), selects);
            break;
        case Key::Backspace: Erase(hasSelection ? selected : TextRange{before, _caret}); break;
        case Key::Delete: Erase(hasSelection ? selected : TextRange{_caret, after}); break;
        // If there was nothing to undo, the result is false, so Escape can still serve others.
        case Key::Escape: return Restore();
        case Key::Return:
        case Key::KeypadEnter: return false;
        case Key::Tab: return Focusable::OnStroke(stroke);
        default:
            if (stroke.hasControl) PressWithControl(key);
            break;
    }
    // Nothing else may react to this key: typing must not trigger shortcuts.
    return true;
}

// Ends the editing. Also undoes the changes that haven't been submitted, if Escape should do that. Returns whether the
// text has changed.
bool InputField::Restore() {
    const bool isRestored = _restoresOnEscape && _text != _textBefore;
    // Restore before the focus goes, so that OnEditingEnded reports the restored text.
    if (isRestored) SetText(_textBefore);
    LoseFocus();
    return isRestored;
}

void InputField::PressWithControl(Key key) {
    Device& device = Get<Device>();
    switch (key) {
        case Key::A: SelectAll(); break;
        case Key::C:
        case Key::X:
            if (_caret == _anchor) break;
            device.SetClipboard(SelectedText());
            if (key == Key::X) Erase(Selection());
            break;
        case Key::V: Write(device.Clipboard()); break;
        default: break;
    }
}

void InputField::OnSubmit() {
    if (!CanBeUsed()) return;
    if (_lines == InputLines::Several) return void(Write("\n"));
    const std::string text = GetText();
    // From here on, Escape goes back to the submitted text. Set before the events, whose listeners
    // may end the editing.
    _textBefore = _text;
    _onSubmitted.Raise(text);
    OnSubmitted.Raise(text);
}

void InputField::OnFocused() {
    // The player may have begun to compose text with an input method before this field got the focus. End that, so that
    // the text isn't written here.
    Get<Input>().OnComposingEnded.Raise();
    _textBefore = _text;
    _isScrolledByWheel = false;
    _blink = 0;
    if (_cursor) _cursor->SetEnabled(true);
    ShowEnd(true);
    OnSelected.Raise(std::string(GetText()));
}

void InputField::OnFocusLost() {
    FinishComposing();
    _anchor = _caret;
    if (_cursor) _cursor->SetEnabled(false);
    ShowEnd(false);
    // Scroll back to the beginning of the text.
    if (_label) _label->GetRect()->SetAnchoredPosition(_labelHome);
    OnEditingEnded.Raise(std::string(GetText()));
}

std::size_t InputField::PlaceUnder(const PointerEvent& event) const {
    if (!_label) return _text.size();
    return TextPlaces(*_label).PlaceAt(_label->GetTransform().PointToLocal(Camera::ScreenToWorld(event.position)).XY());
}

void InputField::OnPointerDown(const PointerEvent& event) {
    Focusable::OnPointerDown(event);
    if (event.button != MouseButton::Left || !CanBeUsed()) return;
    // Don't focus the field until the finger is lifted: the player may want to scroll the list around it.
    if (event.pointer != Input::MousePointer && !IsFocused()) return;
    // Found before Focus, which may replace the ellipsis by the full text: the place has to match
    // what the player saw.
    const std::size_t place = PlaceUnder(event);
    const bool wasFocused = IsFocused();
    FinishComposing();
    Focus();
    const double now = Get<Clock>().RealTime();
    // Each gap is measured from the click before: clicks at 0, 0.3 and 0.6 seconds count 1, 2 and
    // 3.
    _clicks = now - _lastClick < DoubleClickTime ? _clicks + 1 : 1;
    _lastClick = now;
    if (_clicks == 2) {
        const TextRange word = WordAt(_text, place);
        MoveCaret(word.begin, false);
        MoveCaret(word.end, true);
    } else if (_clicks > 2) {
        SelectAll();
    } else {
        // Shift extends the selection only in a field that already had the focus; otherwise the
        // old anchor would mean nothing to the player.
        MoveCaret(place, wasFocused && Get<Input>().IsHeld(Key::Shift));
    }
}

void InputField::OnPointerClick(const PointerEvent& event) {
    if (IsFocused() || event.isDragging || !CanBeUsed()) return;
    // The mouse never gets here: its press has already focused the field. So if this isn't a finger, the click was made
    // by code and has no position. Put the caret at the end.
    const bool isFinger = event.pointer != Input::MousePointer;
    const std::size_t place = isFinger ? PlaceUnder(event) : _text.size();
    Focus();
    MoveCaret(place, false);
}

void InputField::OnDrag(const PointerEvent& event) {
    // After a double or triple click, a drag would undo the selection of the word or text.
    if (event.button == MouseButton::Left && _clicks == 1) MoveCaret(PlaceUnder(event), true);
}

void InputField::OnWheel(const PointerEvent& event) {
    // A field with nothing to scroll vertically hands the wheel on to its parents.
    if (_lines == InputLines::Single || !_label || TextPlaces(*_label).Bounds().height <= Viewport().Height())
        return void(Pointers::Send<WheelHandler>(GetObject().Parent(), [&](auto& list) { list.OnWheel(event); }));
    const float line = TextPlaces(*_label).CaretAt(0).height;
    RectTransform& rect = *_label->GetRect();
    rect.SetAnchoredPosition(rect.AnchoredPosition() - Vector2{0, event.wheel.y * WheelLines * line});
    // Set before KeepInView, which would otherwise scroll straight back to the caret.
    _isScrolledByWheel = true;
    KeepInView();
}

void InputField::OnLateUpdate() {
    if (!IsFocused()) return;
    if (!CanBeUsed()) return LoseFocus();
    if (!_label) return;
    _blink = std::fmod(_blink + Get<Clock>().UnscaledDeltaTime(), BlinkLength);
    // Scroll first: the cursor copies the label's position, and the input method gets the caret's
    // place on the screen from it.
    KeepInView();
    _cursor->Follow(*_label, Selection(), _caret, _blink < BlinkLength / 2);
    const Rect caret = TextPlaces(*_label).CaretAt(_caret);
    const auto onScreen = [&](Vector2 place) {
        return Camera::WorldToScreen(_label->GetTransform().PointToWorld(place));
    };
    Get<Input>().OnCaretMoved.Raise(Rect::FromCorners(onScreen(caret.Min()), onScreen(caret.Max())));
}

void InputField::KeepInView() {
    const TextPlaces places(*_label);
    const Rect room = Viewport().LocalRect(), text = places.Bounds(), caret = places.CaretAt(_caret);
    RectTransform& rect = *_label->GetRect();
    const Vector2 offset = Viewport().PointToLocal(rect.PointToWorld({})).XY();
    const Vector2 home = _labelHome - rect.AnchoredPosition();
    // An axis on which the text fits goes back home; one on which it doesn't gets its move from
    // ScrollAlong.
    Vector2 move = home;
    if (text.width + CaretWidth > room.width)
        move.x = ScrollAlong(room.x, room.Max().x, text.x + offset.x, text.Max().x + CaretWidth + offset.x,
            caret.x + offset.x, caret.x + CaretWidth + offset.x);
    // After wheeling, the view itself is passed as the caret, so the caret doesn't pull the text
    // and just the ends limit it.
    if (text.height > room.height + 0.5f)
        move.y = ScrollAlong(room.y, room.Max().y, text.y + offset.y, text.Max().y + offset.y,
            _isScrolledByWheel ? room.y : caret.y + offset.y,
            _isScrolledByWheel ? room.Max().y : caret.Max().y + offset.y);
    if (move != Vector2{}) rect.SetAnchoredPosition(rect.AnchoredPosition() + move);
}

STAGE_COMPILE(InputField);

}  // namespace stage
