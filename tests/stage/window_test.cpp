/*
 * Runs the window on SDL's dummy display: the tests push events into SDL's queue, step the loop,
 * and check the reports, the input or the drawn pixels. The main fixture joins the reports of
 * focus, pause, quit and drawing into one string, so their order is checked as well. NextFrame
 * clears that string first, so it covers a single frame. The last two tests prepare SDL and the
 * stage themselves. The display driver is chosen through the process environment, which outlives
 * each test.
 */
#include "stage/screen/window.h"

#include <cstdlib>
#include <cstring>
#include <map>

#include <SDL.h>
#include <gtest/gtest.h>

#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/painter.h"
#include "stage/screen/surface.h"
#include "stage/widgets/input.h"

namespace {

using namespace stage;

// Finds the only window. In some versions of SDL, its id isn't 1.
SDL_Window* OpenWindow() {
    SDL_Window* window = nullptr;
    for (Uint32 id = 1; !window && id < 1000; ++id) window = SDL_GetWindowFromID(id);
    return window;
}

// Reads one pixel of the renderer's output, `right` pixels beside its middle. Step the loop first,
// so that there is a frame to read.
Pixel PixelInTheMiddle(int right = 0) {
    SDL_Renderer* const renderer = SDL_GetRenderer(OpenWindow());
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(renderer, &width, &height);
    const SDL_Rect place{width / 2 + right, height / 2, 1, 1};
    Pixel pixel;
    // RGBA32 means the byte order red, green, blue, alpha on every machine, as in Pixel. The 4 is
    // the length of a row: one pixel of four bytes.
    EXPECT_EQ(SDL_RenderReadPixels(renderer, &place, SDL_PIXELFORMAT_RGBA32, &pixel, 4), 0) << SDL_GetError();
    return pixel;
}

// A window on an invisible display.
class WindowTest : public testing::Test {
protected:
    WindowTest() {
        _subscriptions += _loop.OnFocus.Subscribe([this](bool on) { _told += on ? "focus " : "no focus "; });
        _subscriptions += _loop.OnPause.Subscribe([this](bool on) { _told += on ? "pause " : "no pause "; });
        _subscriptions += _loop.OnQuit.Subscribe([this] { _told += "quit "; });
        _subscriptions += _loop.At(Phase::Draw).Subscribe([this] { _told += "drawn "; });
        // Gets the reports about the opening of the window out of the way before a test begins.
        _loop.Step();
    }
    // Sends the event to the window, and returns what is reported in the next frame.
    std::string After(SDL_EventType type, SDL_WindowEventID what = SDL_WINDOWEVENT_NONE) {
        SDL_Event event{};
        event.type = type;
        // Only window events have this second kind. For other types, `what` is ignored.
        if (type == SDL_WINDOWEVENT) event.window.event = static_cast<Uint8>(what);
        SDL_PushEvent(&event);
        return NextFrame();
    }
    std::string NextFrame() {
        _told.clear();
        _loop.Step();
        return _told;
    }

    // Must stay above _stage, because the driver has to be chosen before SDL opens a display. The
    // member exists for this effect, and its value isn't used.
    const int _display = setenv("SDL_VIDEODRIVER", "dummy", 1);
    Stage _stage{{.headless = false, .drivenClocks = true}};
    Loop& _loop = Get<Loop>();
    Window& _window = Get<Window>();
    std::string _told;
    // Declared last and so destroyed first: the listeners write to _told, which must outlive them.
    Subscriptions _subscriptions;
};

TEST_F(WindowTest, NewWindowFitsOnTheDesktop) {
    SDL_Rect desk;
    ASSERT_EQ(SDL_GetDisplayBounds(0, &desk), 0);
    ASSERT_LT(desk.w, _stage.Options().width) << "this test needs a display that is smaller than the window";
    int width = 0, height = 0;
    SDL_GetWindowSize(OpenWindow(), &width, &height);
    EXPECT_LE(width, desk.w);
    EXPECT_LT(height, desk.h);
}

TEST_F(WindowTest, OnlyAHiddenGamePauses) {
    ASSERT_TRUE(_window.IsOpen());
    EXPECT_EQ(After(SDL_WINDOWEVENT, SDL_WINDOWEVENT_FOCUS_LOST), "drawn ")
        << "losing the focus must not pause the game";
    // Minimizing reports the lost focus and then the pause. Restoring takes both back in the
    // opposite order.
    EXPECT_EQ(After(SDL_WINDOWEVENT, SDL_WINDOWEVENT_MINIMIZED), "no focus pause drawn ");
    EXPECT_EQ(After(SDL_WINDOWEVENT, SDL_WINDOWEVENT_RESTORED), "no pause focus drawn ");
}

TEST_F(WindowTest, ClosingTheWindowQuitsBetweenFrames) {
    EXPECT_EQ(After(SDL_QUIT), "drawn ");
    // The frame in which the event arrives is still completed. The quit is reported in the next
    // one, before it draws.
    EXPECT_EQ(NextFrame(), "quit drawn ");
    EXPECT_EQ(After(SDL_QUIT), "drawn ") << "the game quits only once";
}

TEST_F(WindowTest, TouchesAndClicksArriveOnce) {
    SDL_Event finger{}, itsShadow{}, mouse{};
    finger.type = SDL_FINGERDOWN;
    // SDL gives finger positions as fractions of the window, counted from its top left corner.
    finger.tfinger.x = 0.25f;
    finger.tfinger.y = 0.25f;
    // SDL also reports each touch as a mouse click. The game must ignore this second event.
    itsShadow.type = mouse.type = SDL_MOUSEBUTTONDOWN;
    itsShadow.button.which = SDL_TOUCH_MOUSEID;
    itsShadow.button.button = SDL_BUTTON_LEFT;
    // The `which` of this click stays 0, so it isn't taken for the shadow of a touch.
    mouse.button.button = SDL_BUTTON_RIGHT;
    mouse.button.x = 10;
    mouse.button.y = 20;
    for (SDL_Event* event : {&finger, &itsShadow, &mouse}) SDL_PushEvent(event);
    NextFrame();

    // The game counts y from the bottom, so a quarter from the top becomes screen.y * 3 / 4, and
    // 20 pixels from the top become screen.y - 20. A finger counts as the left button.
    const Vector2 screen = Get<Surface>().Size();
    std::vector<std::pair<MouseButton, Vector2>> pressed;
    for (const Input::PointerChange& change : Get<Input>().PointerChanges())
        if (change.phase == TouchPhase::Began) pressed.emplace_back(change.button, change.position);
    EXPECT_EQ(pressed, (std::vector<std::pair<MouseButton, Vector2>>{
                           {MouseButton::Left, {screen.x / 4, screen.y * 3 / 4}},
                           {MouseButton::Right, {10, screen.y - 20}},
                       }));
}

TEST_F(WindowTest, ShortcutsOnRussianKeyboardsWriteNothing) {
    if (SDL_GetHint("SDL2_COMPAT")) GTEST_SKIP() << "SDL 2 on top of SDL 3 crashes on simulated text input";
    // Imitates a key press, which SDL reports as two events: the key with its place and letter,
    // then the text it writes. Both are pushed without a step, so they arrive in the same frame.
    const auto press = [](SDL_Scancode place, SDL_Keycode letter, std::uint16_t held, const char* written) {
        SDL_Event key{}, text{};
        key.type = SDL_KEYDOWN;
        key.key.keysym = {.scancode = place, .sym = letter, .mod = held};
        text.type = SDL_TEXTINPUT;
        std::strcpy(text.text.text, written);
        for (SDL_Event* event : {&key, &text}) SDL_PushEvent(event);
    };
    press(SDL_SCANCODE_C, U'с', KMOD_LCTRL, "с");
    // On a Russian keyboard, the semicolon key writes a letter, too.
    press(SDL_SCANCODE_SEMICOLON, U'ж', KMOD_LCTRL, "ж");
    NextFrame();
    // The letter is a Cyrillic с, so the C must be recognised by the place of the key. The text is
    // dropped because Ctrl is held; below, the same key writes without it.
    EXPECT_TRUE(Get<Input>().WasPressed(Key::C));
    EXPECT_EQ(Get<Input>().TypedText(), "");
    press(SDL_SCANCODE_C, U'с', KMOD_NONE, "с");
    NextFrame();
    EXPECT_EQ(Get<Input>().TypedText(), "с");
}

TEST_F(WindowTest, CommittedCompositionIsNotWrittenTwice) {
    if (SDL_GetHint("SDL2_COMPAT")) GTEST_SKIP() << "SDL 2 on top of SDL 3 crashes on simulated text input";
    SDL_Event composed{}, written{}, left{};
    composed.type = SDL_TEXTEDITING;
    written.type = SDL_TEXTINPUT;
    left.type = SDL_WINDOWEVENT;
    left.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
    std::strcpy(composed.edit.text, "한글");
    SDL_PushEvent(&composed);
    NextFrame();
    Get<Input>().OnComposingEnded.Raise();
    // 한 and 글 together are the text that was being composed, so both pieces are swallowed. The
    // second 글 comes when nothing is left to swallow, so it counts as typing.
    for (const auto& [text, expected] : {std::pair("한", ""), {"글", ""}, {"글", "글"}}) {
        std::strcpy(written.text.text, text);
        SDL_PushEvent(&written);
        NextFrame();
        EXPECT_EQ(Get<Input>().TypedText(), expected)
            << "the input method may write the finished text itself, in pieces";
    }
    // No text event follows this composition, so the text has to be handed over when the focus
    // goes.
    for (SDL_Event* event : {&composed, &left}) SDL_PushEvent(event);
    NextFrame();
    EXPECT_EQ(Get<Input>().TypedText(), "한글") << "losing the focus must not lose the composed text";
}

TEST_F(WindowTest, ComposedTextArrivesBeforeItsFinishingKey) {
    if (SDL_GetHint("SDL2_COMPAT")) GTEST_SKIP() << "SDL 2 on top of SDL 3 crashes on simulated text input";
    const auto tell = [](SDL_EventType type, const char* text) {
        SDL_Event event{};
        event.type = type;
        // The two event types keep their text in different members of the union. Both are small
        // fixed arrays, so the texts must stay short.
        std::strcpy(type == SDL_TEXTINPUT ? event.text.text : event.edit.text, text);
        SDL_PushEvent(&event);
    };
    const auto press = [](SDL_Keycode code) {
        SDL_Event key{};
        key.type = SDL_KEYDOWN;
        key.key.keysym.sym = code;
        SDL_PushEvent(&key);
    };
    tell(SDL_TEXTEDITING, "chào");
    NextFrame();
    // SDL delivers the Return before the text that it finishes. The strokes must hold the text
    // first, or the Return would act on a field that still lacks it.
    press(SDLK_RETURN);
    tell(SDL_TEXTINPUT, "chào");
    tell(SDL_TEXTEDITING, "");
    NextFrame();
    ASSERT_EQ(Get<Input>().Strokes().size(), 3);
    EXPECT_EQ(Get<Input>().Strokes()[0].text, "chào");
    EXPECT_EQ(Get<Input>().Strokes()[1].key, Key::Return) << "Return must send the complete text";

    tell(SDL_TEXTEDITING, "Văn");
    NextFrame();
    // Here the written space also comes before the composed word. The typed text must have them
    // the other way round.
    press(SDLK_SPACE);
    tell(SDL_TEXTINPUT, " ");
    tell(SDL_TEXTEDITING, "");
    tell(SDL_TEXTINPUT, "Văn");
    NextFrame();
    EXPECT_EQ(Get<Input>().TypedText(), "Văn ");
}

TEST_F(WindowTest, DrawsSpritesSlightlyBeyondTheirTexture) {
    Object& canvas = Object::Create("Canvas");
    canvas.Add<Canvas>();
    auto& image = Object::Create("Image", &canvas).Add<Image>();
    image.GetRect()->SetSize({400, 400});
    const auto texture = std::make_shared<Texture>(8, 8, Pixel{255, 0, 0, 255});
    // The area runs from -0.000001 to about 8.000001 on a texture of 8 pixels. Such a tiny excess,
    // typical of rounding, must not keep the sprite from being drawn.
    image.SetSprite(std::make_shared<Sprite>("all", texture, Rect{-1e-6f, -1e-6f, 8.000002f, 8.000002f}));
    NextFrame();
    EXPECT_EQ(PixelInTheMiddle(), (Pixel{255, 0, 0, 255}));
}

TEST_F(WindowTest, LargePicturesShowFromTheFirstFrame) {
    // That is 16 million pixels, or 64 MB at four bytes each, and they must show after a single
    // step.
    constexpr int Side = 4000;
    const Pixel red{255, 0, 0, 255}, green{0, 255, 0, 255};
    Object& canvas = Object::Create("Canvas");
    canvas.Add<Canvas>();
    auto& image = Object::Create("Image", &canvas).Add<TextureImage>();
    image.GetRect()->SetSize({400, 400});
    const auto texture = std::make_shared<Texture>(Side, Side, red);
    image.SetTexture(texture);
    NextFrame();
    EXPECT_EQ(PixelInTheMiddle(), red);
    for (int frame = 0; frame < 100; ++frame) _loop.Step();
    EXPECT_EQ(PixelInTheMiddle(), red);
    // The image isn't told about the change: writing to the texture must be enough for the next
    // frame to show it.
    std::ranges::fill(texture->Write(), green);
    NextFrame();
    EXPECT_EQ(PixelInTheMiddle(), green);
}

// After a small change, the window draws only the changed areas again.
TEST_F(WindowTest, MovingObjectsLeaveNoTraces) {
    Object& canvas = Object::Create("Canvas");
    canvas.Add<Canvas>();
    // Later images cover earlier ones, so the order of the calls matters: a blue background, the
    // red ball, then a half transparent green strip as the glass above it.
    const auto add = [&](Vector2 size, Color color) -> RectTransform& {
        auto& image = Object::Create("Image", &canvas).Add<Image>();
        image.SetColor(color);
        image.GetRect()->SetSize(size);
        return *image.GetRect();
    };
    add({2000, 900}, {0, 0, 1, 1});
    RectTransform& ball = add({40, 40}, {1, 0, 0, 1});
    add({2000, 100}, {0, 1, 0, 0.5f});
    // Clip this picture at its edge, like the text of a field, and draw it last.
    RectTransform& cutOff = add({40, 40}, {1, 1, 1, 1});
    cutOff.SetAnchoredPosition({-500, 0});
    cutOff.GetObject().Add<Mask>();
    Object::Create("Text", &cutOff.GetObject()).Add<Image>();
    NextFrame();
    const Pixel ballUnderGlass = PixelInTheMiddle();
    std::map<int, int> places;  // from canvas units to pixels
    // 60 comes last, so that the ball then lies beside the middle, which shows the glass over the
    // plain background. The ball is 40 wide and the places are at least 60 apart, so it covers one
    // of them at a time.
    for (const int place : {0, -60, 120, 60}) {
        ball.SetAnchoredPosition({static_cast<float>(place), 0});
        const float right = Camera::WorldToScreen(ball.Position()).x - Get<Surface>().Size().x / 2;
        places[place] = static_cast<int>(std::lround(right));
    }
    for (int i = 0; i < 2; ++i) NextFrame();
    const Pixel glass = PixelInTheMiddle();
    EXPECT_NE(glass, ballUnderGlass);
    // After each move, the four places are read, including the one the ball has just left. If the
    // half transparent strip were drawn again over old pixels, its green would grow stronger, and
    // the exact comparison would fail.
    for (const int place : {-60, 120, 0}) {
        ball.SetAnchoredPosition({static_cast<float>(place), 0});
        NextFrame();
        for (const auto& [other, right] : places)
            EXPECT_EQ(PixelInTheMiddle(right), other == place ? ballUnderGlass : glass)
                << "at " << other << " with the ball at " << place;
    }
}

// When the graphics card has lost its textures, the game must upload them again. Most of them have no copy in memory,
// so they have to be unpacked first.
TEST_F(WindowTest, LostTexturesAreUploadedAgain) {
    const Pixel red{255, 0, 0, 255};
    const auto bytes = Texture(800, 800, red).EncodePng();
    const auto texture = std::make_shared<Texture>();
    // The callback supplies the file when the texture has to be unpacked again. It holds its own
    // copy of the bytes.
    ASSERT_TRUE(texture->DecodeWhenSeen(
        bytes, [file = std::string(reinterpret_cast<const char*>(bytes.data()), bytes.size())] { return file; }));
    Object& canvas = Object::Create("Canvas");
    canvas.Add<Canvas>();
    auto& image = Object::Create("Image", &canvas).Add<Image>();
    image.GetRect()->SetSize({400, 400});
    image.SetSprite(std::make_shared<Sprite>(texture));
    const auto isOnlyOnCard = [] { return Get<Painter>().Paint().front().texture->IsOnlyOnGpu(); };
    for (int frame = 0; frame < 10; ++frame) NextFrame();
    EXPECT_EQ(PixelInTheMiddle(), red);
    EXPECT_TRUE(isOnlyOnCard());

    // The event says that the textures on the card are gone. Within the same frame, this one must
    // no longer count as being only there.
    After(SDL_RENDER_DEVICE_RESET);
    EXPECT_FALSE(isOnlyOnCard());
    for (int frame = 0; frame < 10; ++frame) NextFrame();
    EXPECT_EQ(PixelInTheMiddle(), red);
}

TEST_F(WindowTest, AlternatingLargePicturesAreDrawnCorrectly) {
    const Pixel red{255, 0, 0, 255}, green{0, 255, 0, 255};
    Object& canvas = Object::Create("Canvas");
    canvas.Add<Canvas>();
    auto& image = Object::Create("Image", &canvas).Add<TextureImage>();
    image.GetRect()->SetSize({400, 400});
    const auto first = std::make_shared<Texture>(1000, 1000, red),
               second = std::make_shared<Texture>(1000, 1000, green);
    // Each picture returns after 40 frames out of use, so an upload that was mixed up with the
    // other one would show the wrong colour.
    for (const auto& [texture, color] : {std::pair(first, red), {second, green}, {first, red}, {second, green}}) {
        image.SetTexture(texture);
        // Move the image: otherwise nothing is drawn again.
        for (int frame = 0; frame < 40; ++frame) {
            // The shift alternates between 0 and 1 units, so each frame differs from the last,
            // while the image still covers the middle.
            image.GetRect()->SetAnchoredPosition({static_cast<float>(frame % 2), 0});
            NextFrame();
            ASSERT_EQ(PixelInTheMiddle(), color) << frame;
        }
    }
}

TEST(WindowWithoutADisplayTest, StaysClosedAndLogsTheReason) {
    // Other tests leave this variable set, and SDL prefers it to a hint of normal priority. It has
    // to go before the hint can choose the driver.
    unsetenv("SDL_VIDEODRIVER");
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    std::string told;
    // Listens before the stage exists, so that no line about the failure is missed.
    const auto listening = OnLogLine().Subscribe([&](const LogLine& line) { told += line.text; });
    Stage stage{{.headless = false, .drivenClocks = true}};
    EXPECT_FALSE(Get<Window>().IsOpen());
    EXPECT_NE(told.find("no display"), std::string::npos) << told;
}

// Without a graphics card, the game must draw the frame itself: SDL's software renderer reads beyond the end of
// pictures as large as this one.
TEST(SoftwareRendererTest, ShowsLargePictures) {
    // The environment outranks the hint that the test above may have left behind.
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    Stage stage{{.headless = false, .data = testing::TempDir() + "window-without-a-card"}};
    Get<Window>();
    const Pixel red{255, 0, 0, 255};
    Object& canvas = Object::Create("Canvas");
    canvas.Add<Canvas>();
    auto& image = Object::Create("Image", &canvas).Add<TextureImage>();
    image.GetRect()->SetSize({2000, 2000});
    // A turned picture can't be drawn as a plain copy of rows. At 2000 units, it still covers the
    // three places that are read.
    image.GetRect()->SetRotation(30);
    image.SetTexture(std::make_shared<Texture>(2000, 2000, red));
    for (int frame = 0; frame < 5; ++frame) Get<Loop>().Step();
    for (const int right : {-300, 0, 300}) EXPECT_EQ(PixelInTheMiddle(right), red) << right;
    // On the line through the middle, a square of 200 units turned by 30 degrees reaches 100 / cos
    // 30°, about 115 units, to each side. The outer places must turn black, so the large picture
    // may leave nothing behind.
    image.GetRect()->SetSize({200, 200});
    Get<Loop>().Step();
    for (const int right : {-300, 0, 300})
        EXPECT_EQ(PixelInTheMiddle(right), right ? Pixel(0, 0, 0, 255) : red) << right;
}

}  // namespace
