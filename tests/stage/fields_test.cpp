/*
 * Drives text fields, a dropdown and a scrolling list with simulated keys, text, mouse, wheel and
 * touches, and checks the state that the widgets report. The fixture builds a form from templates
 * on a stage with driven clocks, so time moves on only when a test steps the loop. Its helpers
 * feed input and then step, because fed input takes effect with the next step. To aim at a
 * character, tests turn a byte position in the text into a place in the world and then on the
 * screen.
 */
#include <gtest/gtest.h>

#include "stage/assets/template.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/surface.h"
#include "stage/screen/text_places.h"
#include "stage/system/device.h"
#include "stage/widgets/dropdown.h"
#include "stage/widgets/input_field.h"
#include "stage/widgets/scroll_view.h"

namespace {

using namespace stage;

// A form with two fields and a dropdown, for a player with mouse and keyboard.
class FieldsTest : public testing::Test {
protected:
    // The member initializers have already made the stage, the form and its three widgets when
    // this body runs, so the canvas joins a finished form.
    FieldsTest() {
        Get<Pointers>();
        _form.Add<Canvas>();
        _loop.Step();
    }
    // The component argument is a piece of JSON, a key with its value, that is pasted into the
    // template as it is. Its "_label" must name the child "Text" that the template adds.
    Object& Make(const std::string& name, const std::string& component, float y) {
        return ParseTemplate(
            R"({ "rect": { "size": [400, 80], "position": [0, )" + std::to_string(y) + R"(] }, "Image": {}, )" +
                component + R"(, "children": [{ "name": "Text", "rect": "stretch", "Text": { "_wraps": false } }] })",
            name)
            ->Instantiate(&_form);
    }
    // All keys go down in the given order before the first is released, so {Control, X} works as a
    // shortcut: X is pressed while Control is held.
    void Press(std::initializer_list<Key> keys) {
        for (const Key key : keys) _input.FeedKey(key, true);
        for (const Key key : keys) _input.FeedKey(key, false);
        _loop.Step();
    }
    void Type(const std::string& text) {
        _input.FeedText(text);
        _loop.Step();
    }
    void Click(Vector3 world) {
        _input.FeedMouseMove(Camera::WorldToScreen(world));
        _input.FeedMouseButton(MouseButton::Left, true);
        _loop.Step();
        _input.FeedMouseButton(MouseButton::Left, false);
        _loop.Step();
    }
    // Returns where the cursor is in the world when it is at this byte of the field's text.
    static Vector3 PlaceIn(const InputField& field, std::size_t place) {
        // The caret's area is in the label's own space, while Click expects a place in the world.
        return field.Label()->GetTransform().PointToWorld(TextPlaces(*field.Label()).CaretAt(place).Center());
    }

    // The order of these members matters: the stage must exist before Get can return its loop and
    // input, and the form before Make can put widgets under it. Destruction runs in reverse, so
    // the stage goes last.
    Stage _stage{{.drivenClocks = true}};
    Loop& _loop = Get<Loop>();
    Input& _input = Get<Input>();
    Object& _form = Object::Create("form");
    InputField& _name = *Make("name", R"("InputField": { "_label": "Text" })", 300).Find<InputField>();
    InputField& _note =
        *Make("note", R"("InputField": { "_label": "Text", "_lines": "Several" })", 200).Find<InputField>();
    Dropdown& _reason =
        *Make("reason", R"("Dropdown": { "_label": "Text", "_options": ["Question", "Praise", "Trouble"] })", 100)
             .Find<Dropdown>();
};

TEST_F(FieldsTest, HandlersCanReformatTypedText) {
    std::string heard, submitted;
    // Formats the text as a date: only digits, with slashes between them.
    const auto formatting = _name.OnValueChanged.Subscribe([&](const std::string& text) {
        std::string date;
        // Old slashes are dropped and new ones go before the third and the fifth digit, when the
        // date has 2 and 5 characters: "01151" becomes "01/15/1". Formatting a finished date again
        // changes nothing.
        for (const char c : text)
            if (c != '/') date += date.size() == 2 || date.size() == 5 ? std::string("/") + c : std::string(1, c);
        _name.SetText(date);
    });
    const auto listening = _name.OnValueChanged.Subscribe([&](const std::string& text) { heard = text; });
    const auto submitting = _name.OnSubmitted.Subscribe([&](const std::string& text) {
        // The field is emptied before the argument is copied, so the test also shows that the
        // handler's text doesn't change along with the field.
        _name.SetText("");
        submitted = text;
    });
    std::string before;
    // The result is the character to insert, or 0 to refuse it, as happens to the "x" below.
    _name.SetValidator([&](const std::string& text, char32_t typed) {
        before = text;
        return typed >= '0' && typed <= '9' ? typed : 0;
    });
    _name.SetLengthLimit(10);

    Click(_name.GetTransform().Position());
    for (const char* typed : {"0", "1", "x", "1", "5", "1"}) Type(typed);
    EXPECT_EQ(_name.GetText(), "01/15/1");
    EXPECT_EQ(before, "01/15") << "the text before the character";
    EXPECT_EQ(heard, _name.GetText()) << "later listeners must get the final text";
    // The text has 7 characters and the limit is 10, so only "990" still fits.
    Type("99012345");
    EXPECT_EQ(_name.GetText(), "01/15/1990");

    // Deleting the "0" leaves the digits 1151990, which are shown as "11/51/990". The "1" typed in
    // front makes them 11151990, and so "11/15/1990".
    Press({Key::Home});
    Press({Key::Delete});
    Type("1");
    EXPECT_EQ(_name.GetText(), "11/15/1990") << "the caret must stay behind the typed character";

    // In a slow frame, several keys and texts arrive together. They must take effect in the right order.
    _input.FeedKey(Key::End, true);
    // Backspace leaves "11/15/199", the "1" makes it "11/15/1991", and Return submits that and
    // empties the field before the "2" arrives.
    _input.FeedKey(Key::Backspace, true);
    _input.FeedText("1");
    _input.FeedKey(Key::Return, true);
    _input.FeedText("2");
    _loop.Step();
    EXPECT_EQ(submitted, "11/15/1991");
    EXPECT_EQ(_name.GetText(), "2") << "typing must go on after the submit";

    // Without a validator, letters are accepted again. The formatting handler still runs, but two
    // characters are too few for a slash.
    _name.SetValidator({});
    Type("b");
    EXPECT_EQ(_name.GetText(), "2b");

    // The caret ends up at byte 1, behind the "x". In the new text, that is the middle of "ũ",
    // which takes two bytes, so the caret has to move to the end of the letter or the "1" would
    // split it.
    _note.SetText("xé");
    _note.Focus();
    Press({Key::Home});
    Press({Key::Right});
    _note.SetText("ũ");
    Type("1");
    EXPECT_EQ(_note.GetText(), "ũ1") << "é and ũ end in the same byte";
}

TEST_F(FieldsTest, ComposedTextIsShownBeforeItIsCommitted) {
    // The flag marks the text as still being composed. Each call replaces what the call before it
    // composed, and an empty text cancels the composition.
    const auto compose = [&](const std::string& text) {
        _input.FeedText(text, true);
        _loop.Step();
        return _name.GetText();
    };
    _name.SetText("Ann");
    _name.Focus();
    _name.SelectAll();
    EXPECT_EQ(compose(""), "Ann") << "an empty composition must not delete the selection";
    Press({Key::End});
    EXPECT_EQ(compose("に"), "Annに");
    EXPECT_EQ(compose("にほん"), "Annにほん");
    EXPECT_EQ(_name.SelectedText(), "にほん");
    // Committed text takes the place of the composed "にほん". The empty composition after it must
    // not remove it again.
    Type("日本");
    EXPECT_EQ(compose(""), "Ann日本");
    compose("ご");
    EXPECT_EQ(compose(""), "Ann日本") << "a cancelled composition must leave no text";

    int finished = 0;
    const auto counting = _input.OnComposingEnded.Subscribe([&] { ++finished; });
    compose("ご");
    // The click keeps "ご" as normal text and moves the caret to the front, so the next composition
    // starts before "Ann".
    Click(PlaceIn(_name, 0));
    EXPECT_EQ(finished, 1) << "the input method must learn that its composition has ended";
    EXPECT_EQ(compose("は"), "はAnn日本ご") << "a click elsewhere must keep the composed text";
    Click(_note.GetTransform().Position());
    EXPECT_EQ(compose(""), "はAnn日本ご");
    EXPECT_EQ(_note.GetText(), "");
}

TEST_F(FieldsTest, TextIsSelectedCutAndPasted) {
    // The family is three emoji held together by two joiners, 18 bytes in all, and the accent is
    // an "e" with a combining mark. Each must count as one letter when the caret moves, selects or
    // deletes.
    const std::string family = "👨‍👩‍👧", accent = "e\u0301";
    _name.SetText("Bingo " + family + accent + " Ольга");
    Click(PlaceIn(_name, 2));
    Type("!");
    EXPECT_TRUE(_name.GetText().starts_with("Bi!ngo")) << "a click places the caret";
    Press({Key::Backspace});

    // Backspace has put the caret back to byte 2. Four steps take it to byte 6, right before the
    // emoji.
    for (int i = 0; i < 4; ++i) Press({Key::Right});
    Press({Key::Shift, Key::Right});
    EXPECT_EQ(_name.SelectedText(), family) << "one step selects a whole emoji";
    Press({Key::Delete});
    // The first Delete removed the selected emoji; this one removes the "e" together with its
    // mark, which leaves two spaces in a row.
    Press({Key::Delete});
    EXPECT_EQ(_name.GetText(), "Bingo  Ольга");

    _loop.Step(1);
    // Byte 10 lies within the last word, which fills bytes 7 to 16.
    Click(PlaceIn(_name, 10));
    Click(PlaceIn(_name, 10));
    EXPECT_EQ(_name.SelectedText(), "Ольга") << "a double click selects the word";
    Press({Key::Control, Key::X});
    EXPECT_EQ(Get<Device>().Clipboard(), "Ольга");

    Press({Key::Tab});
    EXPECT_TRUE(_note.IsFocused());
    Press({Key::Control, Key::V});
    // With several lines, Return adds a line break instead of submitting, so the word is pasted
    // once on each line.
    Press({Key::Return});
    Press({Key::Control, Key::V});
    EXPECT_EQ(_note.GetText(), "Ольга\nОльга");
    Press({Key::Up});
    Press({Key::Shift, Key::Home});
    EXPECT_EQ(_note.SelectedText(), "Ольга");

    // A field with one line turns line breaks into spaces. A letter that doesn't fit is left out as a whole.
    Get<Device>().SetClipboard("a\nb" + family + "c");
    Press({Key::Shift, Key::Tab});
    // "a b" uses 3 of the 7. The emoji has 5 code points, so it doesn't fit, and the text ends
    // there: the "c" is dropped as well, although there would be room for it.
    _name.SetLengthLimit(7);
    Press({Key::Control, Key::A});
    Press({Key::Control, Key::V});
    EXPECT_EQ(_name.GetText(), "a b");

    bool isBackPressed = false;
    // The field must use up the key before the Update phase looks for it. Because of the |=, a
    // single sighting in any frame fails the test.
    const auto hearing = _loop.At(Phase::Update).Subscribe([&] { isBackPressed |= _input.WasPressed(Key::Escape); });
    // The field goes back to the text it had when it got the focus. That is what was left after
    // the cut, not the pasted "a b".
    Press({Key::Escape});
    EXPECT_EQ(_name.GetText(), "Bingo  ") << "Escape restores the text";
    EXPECT_FALSE(_name.IsFocused());
    EXPECT_FALSE(isBackPressed) << "Escape must not close the screen behind";
}

TEST_F(FieldsTest, LongTextScrollsWithTheCaret) {
    const auto isCaretInView = [&](std::size_t place) {
        // The field's local origin is taken to be its middle, so a visible caret is at most half
        // the width away from it: 200 of 400.
        const Vector2 at = _name.GetTransform().PointToLocal(PlaceIn(_name, place)).XY();
        return std::abs(at.x) <= _name.GetRect()->Width() / 2;
    };
    _name.Focus();
    Type(std::string(60, 'w'));
    EXPECT_TRUE(isCaretInView(60));
    Press({Key::Home});
    EXPECT_TRUE(isCaretInView(0));
    Press({Key::End});
    // The 60 letters are one word, so this empties the field while it is scrolled to its end.
    Press({Key::Control, Key::Backspace});
    Type("short");
    EXPECT_TRUE(isCaretInView(0) && isCaretInView(5)) << "short text must return to its place";
}

TEST_F(FieldsTest, WheelScrollsLongTextUntilTyping) {
    std::string lines = "0";
    for (int i = 1; i < 30; ++i) lines += "\n" + std::to_string(i);
    const auto isInView = [&](std::size_t place) {
        return std::abs(_note.GetTransform().PointToLocal(PlaceIn(_note, place)).y) <= _note.GetRect()->Height() / 2;
    };
    const auto turn = [&](float notches) {
        // The wheel acts on what is under the mouse, so the mouse has to be over the note first.
        _input.FeedMouseMove(Camera::WorldToScreen(_note.GetTransform().Position()));
        _input.FeedWheel({0, notches});
        _loop.Step();
        _loop.Step();
    };
    _note.SetText(lines);
    // Negative notches scroll towards the end. A hundred are more than 30 lines need, so the text
    // has to stop at its edge.
    turn(-100);
    EXPECT_TRUE(isInView(lines.size())) << "the wheel must work without focus";
    turn(100);
    EXPECT_TRUE(isInView(0));

    _note.Focus();
    _note.MoveCaretToEnd();
    _loop.Step();
    EXPECT_TRUE(isInView(lines.size()));
    turn(100);
    EXPECT_TRUE(isInView(0)) << "the wheel may scroll away from the caret";
    // The caret has stayed at the end while the wheel moved the text, so the "!" lands there and
    // the view must jump back to it.
    Type("!");
    EXPECT_TRUE(isInView(lines.size() + 1));
    turn(100);
    _note.SetText("short");
    _loop.Step();
    EXPECT_TRUE(isInView(0)) << "short text must return to its place";
}

TEST_F(FieldsTest, ListScrollsWhenDraggedOverAField) {
    Object& list = ParseTemplate(R"({
        "rect": { "size": [500, 300], "position": [0, -300] }, "Image": {},
        "ScrollView": { "_content": "Content", "_verticalBar": "Bar" },
        "children": [
            { "name": "Content", "rect": { "anchor": "top stretch", "pivot": [0.5, 1], "height": 1200 }, "children": [
                { "name": "Field", "rect": { "anchor": "top stretch", "height": 300 }, "Image": {}, "InputField": {} }] },
            { "name": "Bar", "rect": { "anchor": "right stretch", "width": 40 }, "Image": {}, "Scrollbar": { "_handle": "Handle" },
              "children": [{ "name": "Handle", "rect": "stretch", "Image": {} }] }
        ]
    })",
        "list")
                       ->Instantiate(&_form);
    const ScrollView& view = *list.Find<ScrollView>();
    const InputField& field = *list.Descendant("Field")->Find<InputField>();
    const Scrollbar& bar = *list.Child("Bar")->Find<Scrollbar>();
    _loop.Step();
    // The view shows 300 of the 1200 units of content, so the handle covers a quarter of the bar.
    EXPECT_NEAR(bar.Size(), 0.25f, 0.001f);
    // Moves one finger in the list's own coordinates, with one frame for each event. The way is
    // split into 30% and the rest, and a zero distance makes a tap.
    const auto swipe = [&](Vector2 from, Vector2 by) {
        const auto at = [&](Vector2 place) { return Camera::WorldToScreen(list.GetTransform().PointToWorld(place)); };
        _input.FeedTouch(1, TouchPhase::Began, at(from));
        _loop.Step();
        for (const float share : {0.3f, 1.0f}) {
            _input.FeedTouch(1, TouchPhase::Moved, at(from + by * share));
            _loop.Step();
        }
        _input.FeedTouch(1, TouchPhase::Ended, at(from + by));
        _loop.Step();
    };

    // The content can move by 1200 - 300 = 900, so 90 units are a tenth of the way, down from 1 at
    // the top. The limit of 0.95 asks for at least half of that.
    swipe({0, 0}, {0, 90});
    EXPECT_LT(view.NormalizedPosition().y, 0.95f);
    EXPECT_NEAR(bar.Value(), view.NormalizedPosition().y, 0.001f);
    EXPECT_FALSE(field.IsFocused());
    swipe({0, 100}, {});
    EXPECT_FALSE(field.IsFocused()) << "this tap only stopped the list";
    swipe({0, 100}, {});
    EXPECT_TRUE(field.IsFocused()) << "a tap must focus the field";

    const float before = view.NormalizedPosition().y;
    _input.FeedMouseMove(Camera::WorldToScreen(list.GetTransform().PointToWorld({0, 100})));
    _input.FeedWheel({0, -1});
    _loop.Step();
    EXPECT_LT(view.NormalizedPosition().y, before) << "the wheel must scroll the list, too";

    // The right edge of the list is at x = 250, so this starts on the bar. The way is longer than
    // the list is high, and the handle must stop at the end, where the position is 0.
    swipe({230, 100}, {0, -400});
    EXPECT_NEAR(view.NormalizedPosition().y, 0, 0.001f) << "the scrollbar must move the list";
}

TEST_F(FieldsTest, OptionsAreChosenByMouseAndKeyboard) {
    // Collects the index of each announced choice: "Trouble" is 2 and "Praise" is 1. Closing the
    // list by Escape or by a click beside it must add nothing.
    std::vector<int> told;
    const auto listening = _reason.OnValueChanged.Subscribe([&](int value) { told.push_back(value); });
    const Vector3 middle = _reason.GetTransform().Position();
    const auto option = [&](const char* name) { return _form.Descendant(name)->GetTransform().Position(); };

    Click(middle);
    ASSERT_TRUE(_reason.IsOpen());
    Click(option("Trouble"));
    EXPECT_EQ(_reason.ChosenText(), "Trouble");
    EXPECT_FALSE(_reason.IsOpen());

    // The dropdown still has the focus after the mouse choice: Return opens it, Up goes from
    // "Trouble" to "Praise", and Return chooses.
    Press({Key::Return});
    Press({Key::Up});
    Press({Key::Return});
    EXPECT_EQ(_reason.ChosenText(), "Praise");

    Click(middle);
    Press({Key::Up});
    Press({Key::Escape});
    EXPECT_FALSE(_reason.IsOpen());
    Click(middle);
    Click(_name.GetTransform().Position());
    EXPECT_FALSE(_reason.IsOpen()) << "a click beside the list closes it";
    EXPECT_FALSE(_name.IsFocused()) << "the closing click must have no other effect";
    EXPECT_EQ(told, (std::vector{2, 1}));

    Click(middle);
    // Hiding the form while the list is open must close the list and remove its sheet, so that
    // neither is there when the form returns.
    _form.SetActive(false);
    _form.SetActive(true);
    _loop.Step();
    EXPECT_FALSE(_reason.IsOpen());
    EXPECT_FALSE(_form.Descendant("DropdownSheet"));
}

}  // namespace
