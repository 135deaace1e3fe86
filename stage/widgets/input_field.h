// A field in which the player can type, select and paste text.
#pragma once

#include "stage/assets/wired_event.h"
#include "stage/core/event.h"
#include "stage/scene/transform.h"
#include "stage/screen/text.h"
#include "stage/system/letters.h"
#include "stage/widgets/focusable.h"

namespace stage {

// Single: one line that scrolls sideways if it is too long. Wrapped: the text wraps, and Return still submits it.
// Several: Return starts a new line.
enum class InputLines { Single, Wrapped, Several };
BOOST_DESCRIBE_ENUM(InputLines, Single, Wrapped, Several)

// The caret and the selection of a field, drawn behind the letters.
class InputCursor final : public Graphic {
public:
    void Follow(Text& label, TextRange selection, std::size_t caret, bool showsCaret);
    void Build(Mesh& mesh, float pixels) const override;

private:
    Ref<Text> _label;
    TextRange _selection;
    std::size_t _caret = 0;
    bool _showsCaret = false;

    STAGE_DESCRIBE(InputCursor, (Graphic))
};

class InputField final : public Focusable, public PointerClickHandler, public DragHandler, public WheelHandler {
public:
    // Raised when the text changes, even if SetText has changed it. If a handler sets another text, all handlers are
    // called again, and the caret stays beside the same letters.
    Event<const std::string&> OnValueChanged;
    // Raised by Return, except with InputLines::Several. The field keeps the focus.
    Event<const std::string&> OnSubmitted;
    Event<const std::string&> OnSelected;
    Event<const std::string&> OnEditingEnded;

    // Returns the text, with a tag such as "<sprite=smile>" for each emoji. While the player edits the text, each emoji
    // is a single letter.
    const std::string& GetText() const;
    void SetEmojis(std::shared_ptr<const Atlas> sheet);
    void SetText(std::string text) { Set(std::move(text), true); }
    void SetTextSilently(std::string text) { Set(std::move(text), false); }
    // Limits the length of the text, in UTF-16 units as on the server. 0 means no limit.
    void SetLengthLimit(int limit) { _lengthLimit = limit; }
    // Called for each typed or pasted character, with the text to which it will be added. Returns the character to
    // write: the same one, another one, or 0 for none. An empty function removes the validator.
    using Validator = std::function<char32_t(const std::string& textBefore, char32_t typed)>;
    void SetValidator(Validator validator) { _validator = std::move(validator); }
    // Whether Escape undoes the changes that haven't been submitted. If there is nothing to undo, Escape also works as
    // the screen's back key.
    void SetRestoresOnEscape(bool restores) { _restoresOnEscape = restores; }

    // Replaces the caption with a message that says what is wrong with the text. The caption returns when
    // OnValueChanged is raised, or if `words` is empty.
    void ShowProblem(const std::string& words);

    void MoveCaretToEnd() { MoveCaret(_text.size(), false); }
    void SelectAll();
    std::string SelectedText() const;

    const Ref<Text>& Label() const { return _label; }
    const Ref<Graphic>& Placeholder() const { return _placeholder; }
    // The area in which the text is visible. By default, that is the field's own rectangle.
    RectTransform& Viewport() const { return _viewport ? *_viewport : *GetRect(); }

    void OnWake() override;
    void OnLateUpdate() override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerClick(const PointerEvent& event) override;
    // A finger scrolls the list around the field, unless the field has the focus.
    bool WantsDrag(const PointerEvent& event) const override {
        return event.pointer == Input::MousePointer || IsFocused();
    }
    void OnDrag(const PointerEvent& event) override;
    void OnWheel(const PointerEvent& event) override;
    bool OnStroke(const Input::Stroke& stroke) override;
    void OnSubmit() override;

protected:
    void OnFocused() override;
    void OnFocusLost() override;

private:
    std::string ToLetters(std::string_view text) const;
    std::string ToTags(std::string_view letters) const;
    void Set(std::string text, bool notifies);
    void RaiseChange();
    void ShowText();
    void ShowEnd(bool shows);
    TextRange Selection() const { return {std::min(_caret, _anchor), std::max(_caret, _anchor)}; }
    void MoveCaret(std::size_t place, bool selects);
    void MoveCaretByLine(bool down, bool selects);
    // Replaces the selection. False if nothing could be written.
    bool Write(std::string_view typed);
    void Write(const Input::Stroke& stroke);
    void FinishComposing();
    void Erase(TextRange range);
    void PressWithControl(Key key);
    bool Restore();
    std::size_t PlaceUnder(const PointerEvent& event) const;
    void KeepInView();

    std::string _text;
    mutable std::string _tagged;
    std::shared_ptr<const Atlas> _emojis;
    int _lengthLimit = 0;
    InputLines _lines = InputLines::Single;
    bool _restoresOnEscape = true;
    // The label that shows the text. It is inside the viewport, and has the same size.
    Ref<Text> _label;
    // A graphic that is shown while the text is empty.
    Ref<Graphic> _placeholder;
    // The caption says what to enter. While the text is refused, the problem is shown in place of the caption.
    Ref<Text> _caption;
    Ref<Text> _problem;
    Ref<RectTransform> _viewport;
    Ref<InputCursor> _cursor;
    WiredEvent<std::string> _onValueChanged;
    WiredEvent<std::string> _onSubmitted;

    Validator _validator;
    // The caret, and the other end of the selection. Both are places in the text, in bytes.
    std::size_t _caret = 0, _anchor = 0;
    // Whether the selection is text that an input method is still composing.
    bool _isComposing = false;
    // Where the caret was before it moved up or down. It returns to this horizontal position after lines that are too
    // short.
    std::optional<float> _column;
    std::string _textBefore;
    // The position of the label while its text fits.
    Vector2 _labelHome;
    // Whether the player has scrolled the text with the wheel. The text stays there until it changes or the caret
    // moves.
    bool _isScrolledByWheel = false;
    float _blink = 0;
    int _clicks = 0;
    double _lastClick = -1;
    bool _isRaising = false, _hasChangedAgain = false;

    STAGE_DESCRIBE(InputField, (Focusable), SetText, MoveCaretToEnd, _text, _lengthLimit, _lines, _restoresOnEscape,
        _label, _placeholder, _caption, _problem, _viewport, _cursor, _onValueChanged, _onSubmitted)
};

STAGE_COMPILED_ONCE(InputField);

}  // namespace stage
