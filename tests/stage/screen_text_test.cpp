/*
 * Checks how rich text is parsed, measured, laid out and broken into lines. The tests change one
 * shared Text and then ask it for its visible text, preferred size or overflow, without stepping
 * the game loop in between. Positions come from a TextPlaces built from that Text, which turns
 * byte offsets into caret rectangles and points back into offsets. Because the Text is shared, a
 * measurement belongs to the words and settings of the latest call, so the order of calls within a
 * test matters.
 */
#include "stage/screen/text.h"

#include <gtest/gtest.h>

#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/painter.h"
#include "stage/screen/text_places.h"
#include "stage/screen/theme.h"
#include "stage/system/random.h"
#include "stage/system/text.h"

using namespace stage;

namespace {

// The members are initialized in this order: the stage must exist before objects are created, and
// AddText needs the screen for its Canvas and as the parent.
struct ScreenText : testing::Test {
    Stage stage{{.drivenClocks = true}};
    Object& screen = Object::Create("Screen");
    Text& text = AddText({400, 100});

    Text& AddText(Vector2 size) {
        screen.FindOrAdd<Canvas>();
        Object& object = Object::Create("Text", &screen);
        object.GetRect()->SetSize(size);
        return object.Add<Text>();
    }
    // Replaces the words of the shared text. Whoever needs other words afterwards must set them
    // again.
    float WidthOf(const char* words) {
        text.SetText(words);
        return text.PreferredWidth();
    }
};

}  // namespace

TEST_F(ScreenText, TagsAffectOnlyTheirContent) {
    struct Case {
        const char* tagged;
        const char* plain;
    };
    // A tag that is never closed applies up to the end, and a closing tag without an opening one
    // vanishes. A "<" that begins no known tag stays visible, as in "<3". Windows line ends become
    // a single "\n".
    for (const auto& [tagged, plain] : {
             // The type of the list is deduced from this first entry, so it has to name Case. The
             // others then convert to it.
             Case{"<b>two</b> <i>words</i>", "two words"},
             {"<color=#a68c73>brown</color> and <color=red>red", "brown and red"},
             {"<size=70%>small</size><size=40>40<sup>th", "small40th"},
             {"1 < 2 and 3 > 2 <3", "1 < 2 and 3 > 2 <3"},
             {"</b></size>never opened", "never opened"},
             {"line<br>break", "line\nbreak"},
             {"from another\r\n<b>desk</b>", "from another\ndesk"},
             {"<unknown>stays</unknown>", "<unknown>stays</unknown>"},
         }) {
        text.SetText(tagged);
        EXPECT_EQ(text.VisibleText(), plain);
    }
    const float picture = WidthOf("<sprite=theme:coin>");
    EXPECT_GT(picture, text.FontSize());
    EXPECT_NEAR(WidthOf("<size=50%><sprite=theme:coin>"), picture / 2, 0.01f);
    // The right side has one more picture tag, without any name. Equal widths show that it adds
    // nothing.
    EXPECT_EQ(WidthOf("a<sprite=theme:nothing>b"), WidthOf("a<sprite=theme:nothing><sprite>b"))
        << "missing pictures must take no space";
    const float full = WidthOf("half");
    EXPECT_NEAR(WidthOf("<size=50%>half</size>"), full / 2, 0.01f);
    EXPECT_GT(WidthOf("<b>half</b>"), full);
}

TEST_F(ScreenText, RandomTextNeverBreaksTheLayout) {
    // Besides tags, the pieces contain joined emojis, a combining accent, a zero-width space and
    // bytes that are not valid UTF-8 by themselves. Joined at random, they also give half-finished
    // and wrongly nested tags.
    const std::vector<std::string> pieces{"word ", "\n", "\r\n", "<b>", "</b>", "<size=0>", "<size=50%>", "</size>",
        "<sup>", "<sprite=theme:coin>", "<#ff0000>", "<", ">", "&lt;", "\t", "👩‍👧", "שלום ", "中文",
        "e\xCC\x81", "\xC3", "\xFF", "\xE2\x80\x8B"};
    Random& random = Get<Random>();
    text.SetAutoSize(true, 4);
    for (int i = 0; i < 500; ++i) {
        std::string mixture;
        // The upper limit of an integer Range is excluded. This gives 1 to 11 pieces, and the
        // index below never reaches pieces.size().
        for (int count = random.Range(1, 12); count > 0; --count)
            mixture += pieces[static_cast<std::size_t>(random.Range(0, static_cast<int>(pieces.size())))];
        text.SetText(mixture);
        const Rect bounds = TextPlaces(text).Bounds();
        // The sum stops being finite as soon as one of the two sides is, so one check covers both.
        EXPECT_TRUE(std::isfinite(bounds.width + bounds.height)) << mixture;
        // Nothing is compared here. Painting must merely get through every mixture.
        Get<Painter>().Paint();
    }
}

TEST_F(ScreenText, PlayerTextIsShownLiterally) {
    // The last name ends with a backslash, which lands directly before "</i>" and must not disable
    // that tag.
    for (const std::string name : {"<b>Bob</b>", "A&B", "&lt;", "<size=900>", "back\\"}) {
        text.SetText("<i>" + EscapeRichText(name) + "</i>!");
        EXPECT_EQ(text.VisibleText(), name + "!");
        // Without tags, the raw name must appear as it is, so escaping belongs only to texts that
        // have tags.
        text.SetHasTags(false);
        text.SetText(name);
        EXPECT_EQ(text.VisibleText(), name);
        // The next name is escaped again, which needs tags to be read.
        text.SetHasTags(true);
    }
}

TEST_F(ScreenText, OtherScriptsAndEmojiHaveTheirFonts) {
    // Lays out the words and asks the font face that was chosen for the first letter, so words
    // must produce at least one letter.
    const auto hasColors = [](const char* words) {
        return TextBlock(words, Theme::Current().DefaultFont(), FontStyle::Normal, 40, false)
            .Letters()
            .front()
            .face->HasColors();
    };
    // The heart is in both lists. Here, an invisible variation selector follows it and asks for
    // the colored form. Without the selector, it is an ordinary sign.
    for (const char* emoji : {"👍", "👍🏽", "🎉", "❤️"}) EXPECT_TRUE(hasColors(emoji)) << emoji;
    for (const char* sign : {"❤", "7", "→"}) EXPECT_FALSE(hasColors(sign)) << sign;

    // The Arabic text uses special characters for joined letters, as some documents do.
    for (const std::string words : {"שלום עולם", "ﺳﻼﻡ ﺳﻼﻡ"}) {
        text.SetText(words);
        const TextPlaces places(text);
        // Places are byte offsets into the string, so the result of find can be used directly even
        // though these letters take several bytes.
        EXPECT_GT(places.CaretAt(0).x, places.CaretAt(words.find(' ')).x) << "the text must run from right to left";
        EXPECT_GT(places.CaretAt(words.find(' ')).x, places.CaretAt(words.size()).x);
    }
}

TEST_F(ScreenText, RightToLeftTextKeepsItsOrder) {
    text.SetText("שלום, עולם (12) גדול");
    // Builds new places for each call, so that it follows later changes of words and size. It
    // finds the first occurrence of the word, which must exist in the current text.
    const auto caret = [&](const char* word) { return TextPlaces(text).CaretAt(text.GetText().find(word)); };
    const char* const order[] = {"שלום", ", ", "עולם", "12", "גדול"};
    for (std::size_t i = 1; i < std::size(order); ++i) EXPECT_GT(caret(order[i - 1]).x, caret(order[i]).x) << order[i];
    // "2)" begins one byte after "12", so this compares the two digits of the same number.
    EXPECT_LT(caret("12").x, caret("2)").x) << "numbers must run from left to right";

    // 70% of the needed width forces a line break, while the height leaves room for more lines.
    // Since y grows upwards, the first line has the greater y.
    text.GetRect()->SetSize({text.PreferredWidth() * 0.7f, 400});
    EXPECT_GT(caret("שלום").y, caret("גדול").y) << "the first line must contain the beginning";

    // This sentence begins with a Hebrew letter and still has to run from left to right, so the
    // first letter alone cannot decide the direction.
    text.SetText("שרה sends you a gift");
    EXPECT_LT(caret("שרה").x, caret("sends").x) << "a Hebrew name must not reverse an English sentence";
    text.SetText("אני גר עכשיו ב-London");
    EXPECT_GT(caret("אני").x, caret("London").x) << "an English name must not reverse a Hebrew sentence";
    // On the screen, the quote must read from right to left inside an English line: "Anna:" is
    // leftmost, then the question mark that ends the quote, then London.
    text.SetText("Anna: " + IsolateDirection("ב-London?"));
    EXPECT_LT(caret("Anna").x, caret("?").x);
    EXPECT_LT(caret("?").x, caret("ondon").x) << "a quoted message must keep its own order";

    // In this direction, the space at the end lies to the left of the word, and the caret after it
    // even further left, where it could leave the field.
    text.SetText("שלום ");
    const float end = TextPlaces(text).CaretAt(text.GetText().size()).x;
    EXPECT_LT(end, caret(" ").x) << "the caret must be behind the space";
    EXPECT_GE(end, text.GetRect()->LocalRect().x) << "the caret must stay within the field";
}

TEST_F(ScreenText, PreferredSizeIsKnownImmediately) {
    // The comma sets the words before the height is measured.
    const float line = (text.SetText("one line"), text.PreferredHeight());
    EXPECT_GT(line, text.FontSize());
    EXPECT_LT(line, 2 * text.FontSize());
    const float width = text.PreferredWidth();
    EXPECT_FLOAT_EQ(text.PreferredHeight(width), line) << "a text must fit into its preferred width";
    // One unit less than the preferred width is already too narrow, so the text breaks into two
    // lines.
    EXPECT_FLOAT_EQ(text.PreferredHeight(width - 1), 2 * line);
    // The empty line in the middle counts, which gives three lines, whereas an empty text below
    // has no height at all.
    text.SetText("one line\n\nand a third");
    EXPECT_FLOAT_EQ(text.PreferredHeight(), 3 * line);
    text.SetText("");
    EXPECT_EQ(text.PreferredHeight(), 0);
    // Letters of other fonts, even emojis, don't change the height of a line.
    text.SetText("😀 ★ Привет");
    EXPECT_FLOAT_EQ(text.PreferredHeight(), line);
}

TEST_F(ScreenText, NoWordStandsAloneOnTheLastLine) {
    const std::string words = "Nobody can bring it back, not even us.";
    // The last word is alone if the word before it is on another line. The text must hold the
    // sentence from above when this is called.
    const auto isAlone = [&] {
        const TextPlaces places(text);
        return places.CaretAt(words.find("even")).y != places.CaretAt(words.find("us.")).y;
    };
    // The whole sentence is measured last, so it stays in the text for the checks below.
    const float lastWord = WidthOf("us."), all = WidthOf(words.c_str());
    // The line is too short by half of the last word. Only "us." would move down, so "even" has to
    // go with it.
    text.GetRect()->SetSize({all - lastWord / 2, 100});
    const float height = text.PreferredHeight();
    EXPECT_FALSE(isAlone());
    text.SetAllowsSingleLastWord(true);
    EXPECT_TRUE(isAlone());
    EXPECT_EQ(text.PreferredHeight(), height) << "moving a word down must not add a line";

    text.SetAllowsSingleLastWord(false);
    // The line has room for "Captain's" and nothing else, so "Table" cannot get company without
    // splitting a word. A split word would be reported as overflow.
    text.GetRect()->SetSize({WidthOf("Captain's") + 1, 3 * WidthOf("Captain's")});
    text.SetText("The Captain's Table");
    EXPECT_FALSE(text.IsOverflowing()) << "no word may be split to avoid a single word";
}

TEST_F(ScreenText, DetectsAndAvoidsOverflow) {
    text.SetText("A sentence that is far too long for the small room it was given on this screen, as they often are");
    EXPECT_TRUE(text.IsOverflowing());
    text.SetOverflow(TextOverflow::Ellipsis);
    EXPECT_LT(text.VisibleText().size(), text.GetText().size());
    // The visible text must be a beginning of the whole text, so it does not include the ellipsis
    // itself.
    EXPECT_TRUE(text.GetText().starts_with(text.VisibleText()));
    // The room stays the same and Ellipsis stays set. A smaller font alone must make all words
    // visible.
    text.SetAutoSize(true, 4);
    EXPECT_EQ(text.VisibleText(), text.GetText());
    EXPECT_FALSE(text.IsOverflowing());
    // A word that is wider than its line is split.
    text.SetAutoSize(false);
    text.SetText("Donaudampfschifffahrtsgesellschaft");
    // A line is less than two font sizes high, as checked above, so more than three font sizes
    // mean at least two lines.
    EXPECT_GT(text.PreferredHeight(100), 3 * text.FontSize());
    text.GetRect()->SetSize({100, 1000});
    EXPECT_TRUE(text.IsOverflowing());
}

TEST_F(ScreenText, PositionsInLongLinesAreFoundQuickly) {
    std::string words;
    while (words.size() < 60'000) words += "bingo ";
    // The width keeps all 10,000 words in one line, so a position cannot be found by skipping
    // lines.
    text.GetRect()->SetSize({1e7f, 100});
    text.SetText(words);
    const TextPlaces places(text);
    // Starts after the places are built, so that the layout itself is not counted.
    const std::clock_t begin = std::clock();
    for (const std::size_t place : {0u, 30'000u, 59'999u}) {
        const Rect caret = places.CaretAt(place);
        // A point slightly beside the caret must lead back to the same place. The three places are
        // the first letter, the start of a word in the middle, and the last space.
        EXPECT_EQ(places.PlaceAt({caret.x + 0.1f, caret.y + 1}), place);
    }
    EXPECT_LT(std::clock() - begin, CLOCKS_PER_SEC) << "finding a position must not take seconds";
}
