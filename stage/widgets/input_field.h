// A place to write in.
#pragma once

#include "stage/assets/wired_event.h"
#include "stage/core/event.h"
#include "stage/scene/transform.h"
#include "stage/screen/text.h"
#include "stage/system/letters.h"
#include "stage/widgets/focusable.h"

namespace stage {

// Long text moves sideways in a single line. Return submits; where there are several lines it begins a new one.
enum class InputLines { Single, Wrapped, Several };
BOOST_DESCRIBE_ENUM(InputLines, Single, Wrapped, Several)

// The caret and what is selected, drawn behind the letters.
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
    // Also when code sets a different text. Handlers may write a text back: then all are told again, and the caret
    // stays with the letters it stood at.
    Event<const std::string&> OnValueChanged;
    // Return. The field keeps the focus.
    Event<const std::string&> OnSubmitted;
    Event<const std::string&> OnSelected;
    Event<const std::string&> OnEditingEnded;

    // Emojis are written as single letters, and told as "<sprite=smile>".
    const std::string& GetText() const;
    void SetEmojis(std::shared_ptr<const Atlas> sheet);
    void SetText(std::string text) { Set(std::move(text), true); }
    void SetTextSilently(std::string text) { Set(std::move(text), false); }
    // In 16-bit units, as the server counts; 0 is no limit.
    void SetLengthLimit(int limit) { _lengthLimit = limit; }
    // Hears each typed or pasted character and the text before it, and answers what to write: the character, another
    // one, or 0 for none. An empty function removes it.
    using Validator = std::function<char32_t(const std::string& textBefore, char32_t typed)>;
    void SetValidator(Validator validator) { _validator = std::move(validator); }
    // Otherwise Escape only ends the editing. Where there is nothing to restore, it is also the screen's back key.
    void SetRestoresOnEscape(bool restores) { _restoresOnEscape = restores; }

    // Tells in place of the caption what is wrong with the text, until it changes. Nothing when all is well.
    void ShowProblem(const std::string& words);

    void MoveCaretToEnd() { MoveCaret(_text.size(), false); }
    void SelectAll();
    std::string SelectedText() const;

    const Ref<Text>& Label() const { return _label; }
    const Ref<Graphic>& Placeholder() const { return _placeholder; }
    // Where the text shows; the field's own rectangle when there is none.
    RectTransform& Viewport() const { return _viewport ? *_viewport : *GetRect(); }

    void OnWake() override;
    void OnLateUpdate() override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerClick(const PointerEvent& event) override;
    // A finger scrolls the list around the field, until it writes there.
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
    void Set(std::string text, bool tells);
    void TellChange();
    void ShowText();
    void ShowEnd(bool shows);
    TextRange Selection() const { return {std::min(_caret, _anchor), std::max(_caret, _anchor)}; }
    void MoveCaret(std::size_t place, bool selects);
    void MoveCaretByLine(bool down, bool selects);
    // In place of what is selected. False when nothing of it may stand here.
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
    // Lies in the viewport and fills it.
    Ref<Text> _label;
    // Shown while nothing is written.
    Ref<Graphic> _placeholder;
    // What the field asks for, and all that is seen in its place when the answer is refused.
    Ref<Text> _caption;
    Ref<Text> _problem;
    Ref<RectTransform> _viewport;
    Ref<InputCursor> _cursor;
    WiredEvent<std::string> _onValueChanged;
    WiredEvent<std::string> _onSubmitted;

    Validator _validator;
    // Places in the text, in bytes. What lies between them is selected.
    std::size_t _caret = 0, _anchor = 0;
    // What is selected comes from an input method, which has not finished it.
    bool _isComposing = false;
    // Where the caret would like to be when it goes up and down.
    std::optional<float> _column;
    std::string _textBefore;
    // Where the label lies when its text is short.
    Vector2 _labelHome;
    // The wheel has moved the text. It stays there until somebody writes or moves the caret.
    bool _isLookingAround = false;
    float _blink = 0;
    int _clicks = 0;
    double _lastClick = -1;
    bool _isTelling = false, _hasNews = false;

    STAGE_DESCRIBE(InputField, (Focusable), SetText, MoveCaretToEnd, _text, _lengthLimit, _lines, _restoresOnEscape,
        _label, _placeholder, _caption, _problem, _viewport, _cursor, _onValueChanged, _onSubmitted)
};

STAGE_COMPILED_ONCE(InputField);

}  // namespace stage
