#include "stage/screen/window.h"

#include <algorithm>
#include <ranges>
#include <span>

#include <SDL.h>

#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/screen/gpu_textures.h"
#include "stage/screen/input_method.h"
#include "stage/screen/painter.h"
#include "stage/screen/picture_pages.h"
#include "stage/screen/raster.h"
#include "stage/screen/screen_changes.h"
#include "stage/screen/surface.h"
#include "stage/screen/theme.h"
#include "stage/system/device.h"
#include "stage/system/preferences.h"
#include "stage/widgets/idle_animations.h"
#include "stage/widgets/input.h"
#include "stage/widgets/pointer.h"

namespace stage {

namespace {

constexpr char Title[] = "Pellavo";
constexpr const char* FullScreenKey = "full_screen";
constexpr int SmallestWidth = 360, SmallestHeight = 320;
// Room for the title bar above the window.
constexpr int TitleHeight = 40;
// In pixels. Desktops don't show larger icons.
constexpr float IconSize = 128;
// While the game loads, the loop runs more frames than players can see (Loop::IsHurried). Without a graphics card,
// drawing each of them would delay loading. So after drawing a frame, the window skips the next ones for a while:
// PauseForPicture times the duration of drawing, within these limits.
constexpr std::chrono::nanoseconds ShortestPause = std::chrono::milliseconds(16);
constexpr std::chrono::nanoseconds LongestPause = std::chrono::milliseconds(50);
constexpr int PauseForPicture = 4;
// A fraction of the screen. If more than this changes, the whole screen is drawn again.
constexpr float LargestChange = 0.25f;
constexpr SDL_Keycode LastLatinLetter = 0x24F;

const std::unordered_map<SDL_Keycode, Key> Keys{
    {SDLK_ESCAPE, Key::Escape},
    {SDLK_AC_BACK, Key::Escape},
    {SDLK_RETURN, Key::Return},
    {SDLK_KP_ENTER, Key::KeypadEnter},
    {SDLK_BACKSPACE, Key::Backspace},
    {SDLK_DELETE, Key::Delete},
    {SDLK_TAB, Key::Tab},
    {SDLK_SPACE, Key::Space},
    {SDLK_LEFT, Key::Left},
    {SDLK_RIGHT, Key::Right},
    {SDLK_UP, Key::Up},
    {SDLK_DOWN, Key::Down},
    {SDLK_HOME, Key::Home},
    {SDLK_END, Key::End},
    {SDLK_PAGEUP, Key::PageUp},
    {SDLK_PAGEDOWN, Key::PageDown},
    {SDLK_LSHIFT, Key::Shift},
    {SDLK_RSHIFT, Key::Shift},
    {SDLK_LCTRL, Key::Control},
    {SDLK_RCTRL, Key::Control},
    {SDLK_a, Key::A},
    {SDLK_c, Key::C},
    {SDLK_v, Key::V},
    {SDLK_x, Key::X},
};

// Returns the key code. If the keyboard is made for another script, returns the Latin letter that other keyboards have
// on this key, so that Ctrl+C still copies.
SDL_Keycode CodeOf(const SDL_Keysym& key) {
    const bool isLetter = key.scancode >= SDL_SCANCODE_A && key.scancode <= SDL_SCANCODE_Z;
    return isLetter && key.sym > LastLatinLetter ? SDLK_a + (key.scancode - SDL_SCANCODE_A) : key.sym;
}

// Ctrl and Alt together aren't a shortcut: some desktops report AltGr like this, and it writes letters.
bool IsShortcut(const SDL_Keysym& key) { return (key.mod & KMOD_CTRL) != 0 && (key.mod & KMOD_ALT) == 0; }

std::optional<MouseButton> ButtonOf(std::uint8_t button) {
    switch (button) {
        case SDL_BUTTON_LEFT: return MouseButton::Left;
        case SDL_BUTTON_RIGHT: return MouseButton::Right;
        case SDL_BUTTON_MIDDLE: return MouseButton::Middle;
        default: return std::nullopt;
    }
}

void ReadFinger(const SDL_TouchFingerEvent& finger, Stage& stage) {
    const Vector2 size = stage.Get<Surface>().Size();
    const TouchPhase phase = finger.type == SDL_FINGERDOWN ? TouchPhase::Began
                             : finger.type == SDL_FINGERUP ? TouchPhase::Ended
                                                           : TouchPhase::Moved;
    stage.Get<Input>().FeedTouch(
        static_cast<int>(finger.fingerId), phase, {finger.x * size.x, (1 - finger.y) * size.y});
}

// Chooses the place of a new window, so that all of it is visible beside the desktop's own bars.
SDL_Rect PlaceOnDesk(int width, int height) {
    SDL_Rect desk{};
    SDL_GetDisplayUsableBounds(0, &desk);
    desk.h -= TitleHeight;
    // Some desktops don't say how much room they have.
    if (desk.w < SmallestWidth || desk.h < SmallestHeight)
        return {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height};
    // Let the window take up at least two thirds of the desktop's width or height. Otherwise, it would be tiny on a
    // display with many pixels.
    const int wider = std::max(width, std::min(desk.w, desk.h * width / height) * 2 / 3);
    height = std::min(height * wider / width, desk.h);
    width = std::min(wider, desk.w);
    return {desk.x + (desk.w - width) / 2, desk.y + (desk.h - height) / 2, width, height};
}

// Whether there is a display. Without one, SDL silently draws offscreen, which is fine only if SDL_VIDEODRIVER asks for
// that.
bool FindDisplay() {
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    const bool isSeen = SDL_GetCurrentVideoDriver() != std::string_view("offscreen") || SDL_getenv("SDL_VIDEODRIVER");
    if (!isSeen) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return isSeen;
}

void ShowIcon(SDL_Window* window, const Sprite& icon) {
    const auto [page, part, density] = icon.PieceFor(IconSize / icon.Size().x);
    const int width = static_cast<int>(part.width), height = static_cast<int>(part.height);
    const int x = static_cast<int>(part.x), y = page->Height() - static_cast<int>(part.y) - height;
    SDL_Surface* pixels = SDL_CreateRGBSurfaceWithFormatFrom(
        const_cast<Pixel*>(&page->Pixels()[static_cast<std::size_t>(y * page->Width() + x)]), width, height, 32,
        page->Width() * 4, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(window, pixels);
    SDL_FreeSurface(pixels);
}

}  // namespace

struct Window::Handles {
    SDL_Window* window = nullptr;
    SDL_Renderer* renderer = nullptr;
    // Null without a graphics card.
    std::unique_ptr<GpuTextures> copies;
    // Whether frames are shown immediately, without waiting for the display's next refresh.
    bool isHurried = false;
    std::chrono::steady_clock::time_point lastShown;
    std::chrono::nanoseconds hurriedPause = ShortestPause;

    // The texture coordinates of the batch that is being drawn.
    std::vector<Vector2> places;
    ScreenChanges changes;
    // The last frame, kept while only small parts change. The window itself starts each frame empty.
    SDL_Texture* savedFrame = nullptr;
    enum class SavedFrame { None, Wanted, Current } savedFrameState = SavedFrame::None;
    // The last frame, if there is no graphics card.
    Texture softwareFrame;
    InputMethod inputMethod;
    SDL_Rect caretArea{};

    ~Handles() {
        if (renderer) SDL_DestroyRenderer(renderer);
        if (window) SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    // Shows a frame. `areas` are the parts that differ from the last one.
    void Show(std::span<const Painter::Batch> batches, std::span<const Rect> areas) {
        const Vector2 screen = Get<Surface>().Size();
        float changed = 0;
        for (const Rect& area : areas) changed += area.width * area.height;
        const bool isLarge = changed > screen.x * screen.y * LargestChange;
        // Draw everything if a lot has changed. Do the same at the first small change: saving the frame is only worth
        // it if more small changes follow.
        if (isLarge || savedFrameState == SavedFrame::None || !DrawIntoSavedFrame(screen)) {
            savedFrameState = isLarge ? SavedFrame::None : SavedFrame::Wanted;
            return DrawAll(batches, screen);
        }
        if (std::exchange(savedFrameState, SavedFrame::Current) == SavedFrame::Wanted) DrawAll(batches, screen);
        else
            for (const Rect& area : areas) DrawArea(batches, area);
        SDL_SetRenderTarget(renderer, nullptr);
        // Remove the clip: the window keeps the last one that was set for it, such as that of a text field.
        SDL_RenderSetClipRect(renderer, nullptr);
        SDL_RenderCopy(renderer, savedFrame, nullptr, nullptr);
    }

    // Shows a frame without a graphics card. Don't let SDL draw it: its own renderer reads beyond the end of large
    // pictures, and crashes.
    void ShowSoftwareFrame(std::span<const Painter::Batch> batches, std::span<const Rect> areas) {
        const Vector2 screen = Get<Surface>().Size();
        if (softwareFrame.Size() != screen)
            softwareFrame.Resize(static_cast<int>(screen.x), static_cast<int>(screen.y));
        for (const Rect& changed : areas) {
            const Rect area = Overlap(changed, {0, 0, screen.x, screen.y});
            if (!(area.width > 0 && area.height > 0)) continue;
            ClearSoftwareFrame(area);
            Rasterize(batches, softwareFrame, area);
        }
        if (!DrawIntoSavedFrame(screen)) return;
        SDL_UpdateTexture(savedFrame, nullptr, softwareFrame.Pixels().data(), softwareFrame.Width() * 4);
        SDL_SetRenderTarget(renderer, nullptr);
        SDL_RenderCopy(renderer, savedFrame, nullptr, nullptr);
    }
    void ClearSoftwareFrame(const Rect& area) {
        const auto pixels = softwareFrame.Write();
        for (int row = static_cast<int>(area.y); row < static_cast<int>(area.Max().y); ++row)
            std::fill_n(&pixels[static_cast<std::size_t>(row * softwareFrame.Width() + static_cast<int>(area.x))],
                static_cast<int>(area.width), Pixel{0, 0, 0, 255});
    }

    void DrawAll(std::span<const Painter::Batch> batches, Vector2 screen) {
        SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
        SDL_RenderClear(renderer);
        DrawBatches(batches, {0, 0, screen.x, screen.y});
    }
    void DrawArea(std::span<const Painter::Batch> batches, const Rect& area) {
        ClipTo(area);
        SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
        SDL_RenderFillRect(renderer, nullptr);
        DrawBatches(batches, area);
    }
    // Whether there is a graphics card. With driven clocks, SDL's software renderer counts as one, so that tests run
    // the code for graphics cards.
    bool HasGpu() const {
        SDL_RendererInfo info{};
        SDL_GetRendererInfo(renderer, &info);
        return !(info.flags & SDL_RENDERER_SOFTWARE) || Stage::Current().Options().drivenClocks;
    }

    void ClipTo(const Rect& place) const {
        const SDL_Rect clip{static_cast<int>(place.x), static_cast<int>(place.y), static_cast<int>(place.width),
            static_cast<int>(place.height)};
        SDL_RenderSetClipRect(renderer, &clip);
    }

    bool DrawIntoSavedFrame(Vector2 screen) {
        const int width = static_cast<int>(screen.x), height = static_cast<int>(screen.y);
        int oldWidth = 0, oldHeight = 0;
        if (savedFrame) SDL_QueryTexture(savedFrame, nullptr, nullptr, &oldWidth, &oldHeight);
        if (width != oldWidth || height != oldHeight) {
            if (savedFrame) SDL_DestroyTexture(savedFrame);
            savedFrame = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, width, height);
            if (savedFrame) SDL_SetTextureBlendMode(savedFrame, SDL_BLENDMODE_NONE);
            savedFrameState = SavedFrame::Wanted;
        }
        return savedFrame && SDL_SetRenderTarget(renderer, savedFrame) == 0;
    }

    void DrawBatches(std::span<const Painter::Batch> batches, const Rect& area) {
        for (const Painter::Batch& batch : batches) {
            if (batch.texture->Width() == 0) continue;
            // Update the copy even if the batch is outside the area. Otherwise, DropUnused would remove it after a
            // while, although the picture is still on the screen.
            const GpuTextures::Copy& copy = copies->Update(batch.texture);
            if (copy.IsComplete() && copy.version == batch.texture->Version()) batch.texture->FreeUploadedPixels();
            if (!copy.Shown() || !Touches(batch.bounds, area)) continue;
            const Rect clip = batch.clip ? Overlap(*batch.clip, area) : area;
            if (!(clip.width > 0 && clip.height > 0)) continue;
            ClipTo(clip);
            DrawBatch(batch, copy);
        }
    }

    void DrawBatch(const Painter::Batch& batch, const GpuTextures::Copy& copy) {
        const float stretch = static_cast<float>(batch.texture->Height()) / static_cast<float>(copy.height);
        places.clear();
        // Because of rounding errors, a coordinate may be just outside the texture. SDL would then skip the whole
        // batch.
        for (const auto [x, y] : batch.vertices | std::views::transform(&Vertex::texture))
            places.push_back({std::clamp(x, 0.0f, 1.0f), std::clamp(y * stretch, 0.0f, 1.0f)});
        const Vertex* first = batch.vertices.data();
        static_assert(sizeof(Pixel) == sizeof(SDL_Color));
        SDL_RenderGeometryRaw(renderer, copy.Shown(), &first->position.x, sizeof(Vertex),
            reinterpret_cast<const SDL_Color*>(&first->color), sizeof(Vertex), &places.data()->x, sizeof(Vector2),
            static_cast<int>(batch.vertices.size()), batch.indices.data(), static_cast<int>(batch.indices.size()),
            sizeof(std::uint32_t));
    }

    void ForgetSavedFrame() {
        savedFrameState = SavedFrame::None;
        changes.Forget();
    }
    // Called when the graphics card has lost its textures.
    void StartOver() {
        if (copies) copies->StartOver();
        if (savedFrame) SDL_DestroyTexture(std::exchange(savedFrame, nullptr));
        Get<PicturePages>().StartOver();
        ForgetSavedFrame();
    }

    // Converts the position of an event to pixels. Events use the window's own units, which aren't pixels on every
    // desktop.
    Vector2 ToPixels(float x, float y) const {
        int width = 1, height = 1;
        SDL_GetWindowSize(window, &width, &height);
        const Vector2 screen = Get<Surface>().Size();
        return {x * screen.x / static_cast<float>(width), screen.y - y * screen.y / static_cast<float>(height)};
    }

    void ShowCaretToInputMethod(const Rect& pixels) {
        int width = 1, height = 1;
        SDL_GetWindowSize(window, &width, &height);
        const Vector2 screen = Get<Surface>().Size();
        const Vector2 unit{static_cast<float>(width) / screen.x, static_cast<float>(height) / screen.y};
        const SDL_Rect place{static_cast<int>(pixels.x * unit.x),
            static_cast<int>((screen.y - pixels.Max().y) * unit.y), 1, static_cast<int>(pixels.height * unit.y)};
        if (SDL_RectEquals(&place, &caretArea)) return;
        caretArea = place;
        SDL_SetTextInputRect(&place);
    }

    void Read(const SDL_WindowEvent& event, Stage& stage) {
        changes.Forget();
        switch (event.event) {
            case SDL_WINDOWEVENT_SIZE_CHANGED: {
                int width = 0, height = 0;
                SDL_GetRendererOutputSize(renderer, &width, &height);
                return stage.Get<Surface>().Resize(width, height);
            }
            case SDL_WINDOWEVENT_MINIMIZED:
            case SDL_WINDOWEVENT_HIDDEN: stage.Get<Input>().FeedReleaseAll(); return stage.Get<Loop>().SetHidden(true);
            case SDL_WINDOWEVENT_RESTORED:
            case SDL_WINDOWEVENT_SHOWN:
            case SDL_WINDOWEVENT_EXPOSED: return stage.Get<Loop>().SetHidden(false);
            // Pause only the idle animations, not the game: the window is still visible.
            case SDL_WINDOWEVENT_FOCUS_LOST:
                inputMethod.Leave(stage.Get<Input>());
                stage.Get<IdleAnimations>().PauseNow();
                return stage.Get<Input>().FeedReleaseAll();
            default: return;
        }
    }

    // Ignore the mouse events that SDL creates for touches: the touches themselves are reported too.
    void Read(const SDL_MouseMotionEvent& event, Input& input) const {
        if (event.which == SDL_TOUCH_MOUSEID) return;
        input.FeedMouseMove(ToPixels(static_cast<float>(event.x), static_cast<float>(event.y)));
    }
    void Read(const SDL_MouseButtonEvent& event, Input& input) const {
        if (event.which == SDL_TOUCH_MOUSEID) return;
        input.FeedMouseMove(ToPixels(static_cast<float>(event.x), static_cast<float>(event.y)));
        if (const auto button = ButtonOf(event.button))
            input.FeedMouseButton(*button, event.type == SDL_MOUSEBUTTONDOWN);
    }
};

Window::Window(Stage& stage) : _stage(stage), _isFullScreen(stage.Get<Preferences>().GetInt(FullScreenKey) == 1) {
    if (stage.Options().headless) return;
    // Tell the desktop the name of the game: some desktops show which program keeps the screen awake.
    SDL_SetHint(SDL_HINT_APP_NAME, Title);
    if (!FindDisplay()) {
        LogWarning("[Stage][Window] there is no display; the game runs without a window");
        return;
    }
    // Disable dropped files: the game doesn't use them, and would have to free the name of each.
    SDL_EventState(SDL_DROPFILE, SDL_DISABLE);
    SDL_EventState(SDL_DROPTEXT, SDL_DISABLE);
    // Let input methods compose whole sentences before they write them.
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    // Let the click that brings the window to the front count like any other: in a round of bingo, every second
    // matters.
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    // Leave the desktop's effects on. Otherwise some desktops drop the shadows and previews of all windows while the
    // game runs.
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    // The game needs no depth buffer, which would take as much memory as the window's picture.
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    auto handles = std::make_unique<Handles>();
    const std::uint32_t fill = _isFullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0;
    const SDL_Rect place = PlaceOnDesk(stage.Options().width, stage.Options().height);
    handles->window = SDL_CreateWindow(
        Title, place.x, place.y, place.w, place.h, SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | fill);
    if (handles->window) handles->renderer = SDL_CreateRenderer(handles->window, -1, SDL_RENDERER_PRESENTVSYNC);
    if (!handles->renderer) {
        LogError(
            std::string("[Stage][Window] the window can't be opened; the game runs without it: ") + SDL_GetError());
        return;
    }
    // Ignore these events: the renderer may hide the window for a moment while it is created, but the player hasn't
    // left the game.
    SDL_FlushEvent(SDL_WINDOWEVENT);
    SDL_SetWindowMinimumSize(handles->window, SmallestWidth, SmallestHeight);
    _handles = std::move(handles);

    Surface& surface = stage.Get<Surface>();
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(_handles->renderer, &width, &height);
    surface.Resize(width, height);
    stage.Get<Painter>();
    if (_handles->HasGpu()) {
        _handles->copies = std::make_unique<GpuTextures>(_handles->renderer);
        GpuTextures& copies = *_handles->copies;
        stage.Get<PicturePages>().UploadToGpu = [&copies](const auto& picture) { return copies.Upload(picture); };
        stage.Get<PicturePages>().IsOnGpu = [&copies](const Texture& picture) { return copies.Has(picture); };
    }
    // Create the subsystem Pointers now: without it, nothing would handle presses.
    stage.Get<Pointers>();
    if (const auto icon = Theme::Current().Shape("ball-i")) ShowIcon(_handles->window, *icon);

    _subscriptions += stage.Get<Input>().OnCaretMoved.Subscribe(
        [this](const Rect& pixels) { _handles->ShowCaretToInputMethod(pixels); });
    _subscriptions += stage.Get<Input>().OnComposingEnded.Subscribe([this] { _handles->inputMethod.Finish(); });
    Loop& loop = stage.Get<Loop>();
    _subscriptions += loop.At(Phase::Arrivals).Subscribe([this] { ReadEvents(); });
    // While the game is hidden, only the input phase runs. Read the window's events there, to notice when the game is
    // visible again.
    _subscriptions += loop.At(Phase::Input).Subscribe([this, &loop] {
        if (loop.IsHidden()) ReadEvents();
    });
    // While the game is hidden, the desktop may lock the screen.
    _subscriptions += loop.OnPause.Subscribe([neverSleeps = false](bool isPaused) mutable {
        if (isPaused) {
            neverSleeps = !SDL_IsScreenSaverEnabled();
            SDL_EnableScreenSaver();
        } else if (neverSleeps) {
            SDL_DisableScreenSaver();
        }
    });
    _subscriptions += loop.At(Phase::Draw).Subscribe([this] {
        if (_handles->copies) _handles->copies->BeginFrame();
        Draw();
        if (_handles->copies) _handles->copies->EndFrame();
    });
}

Window::~Window() {
    if (!IsOpen()) return;
    _stage.Get<PicturePages>().UploadToGpu = nullptr;
    _stage.Get<PicturePages>().IsOnGpu = nullptr;
}

// Ask the window itself, because the desktop can end full screen too.
bool Window::IsFullScreen() const {
    if (!IsOpen()) return _isFullScreen;
    return (SDL_GetWindowFlags(_handles->window) & SDL_WINDOW_FULLSCREEN) != 0;
}

void Window::SetFullScreen(bool isFull) {
    _isFullScreen = isFull;
    auto& preferences = _stage.Get<Preferences>();
    preferences.SetInt(FullScreenKey, isFull ? 1 : 0);
    preferences.Save();
    if (IsOpen() && SDL_SetWindowFullscreen(_handles->window, isFull ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0) != 0)
        LogWarning(std::string("[Stage][Window] full screen can't be switched on or off: ") + SDL_GetError());
}

void Window::ReadEvents() {
    Input& input = _stage.Get<Input>();
    // Whether the latest key belongs to a shortcut. Some keyboards, such as those for other scripts, also report its
    // text, which has to be ignored.
    bool isShortcut = false;
    std::vector<SDL_Event> events;
    for (SDL_Event event; SDL_PollEvent(&event);) events.push_back(event);
    for (std::span<SDL_Event> left = events; !left.empty(); left = left.subspan(1)) {
        _handles->inputMethod.PutComposedBeforeKey(left);
        const SDL_Event& event = left.front();
        switch (event.type) {
            case SDL_QUIT: _stage.Get<Loop>().Quit(); break;
            case SDL_APP_LOWMEMORY: _stage.Get<Device>().OnLowMemory.Raise(); break;
            case SDL_WINDOWEVENT: _handles->Read(event.window, _stage); break;
            case SDL_RENDER_TARGETS_RESET: _handles->ForgetSavedFrame(); break;
            case SDL_RENDER_DEVICE_RESET: _handles->StartOver(); break;
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                isShortcut = IsShortcut(event.key.keysym);
                if (event.type == SDL_KEYDOWN) _handles->inputMethod.NoteKey();
                if (const auto key = Keys.find(CodeOf(event.key.keysym)); key != Keys.end())
                    input.FeedKey(key->second, event.type == SDL_KEYDOWN);
                break;
            case SDL_TEXTINPUT:
                if (!isShortcut) _handles->inputMethod.Write(event.text.text, input);
                break;
            case SDL_TEXTEDITING: _handles->inputMethod.Compose(event.edit.text, input); break;
            case SDL_TEXTEDITING_EXT:
                _handles->inputMethod.Compose(event.editExt.text, input);
                SDL_free(event.editExt.text);
                break;
            case SDL_MOUSEMOTION: _handles->Read(event.motion, input); break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP: _handles->Read(event.button, input); break;
            case SDL_MOUSEWHEEL: input.FeedWheel({event.wheel.preciseX, event.wheel.preciseY}); break;
            case SDL_FINGERDOWN:
            case SDL_FINGERMOTION:
            case SDL_FINGERUP: ReadFinger(event.tfinger, _stage); break;
            default: break;
        }
    }
}

void Window::Draw() {
    const bool isHurried = _stage.Get<Loop>().IsHurried();
    const auto now = std::chrono::steady_clock::now();
    if (isHurried && now - _handles->lastShown < _handles->hurriedPause) return;
    _handles->lastShown = now;
    const auto batches = _stage.Get<Painter>().Paint();
    const auto areas = _handles->changes.Compare(batches, _stage.Get<Surface>().Size());
    if (areas.empty()) return;
    if (_handles->copies) _handles->Show(batches, areas);
    else _handles->ShowSoftwareFrame(batches, areas);
    if (std::exchange(_handles->isHurried, isHurried) != isHurried) SDL_RenderSetVSync(_handles->renderer, !isHurried);
    SDL_RenderPresent(_handles->renderer);
    _handles->hurriedPause =
        std::clamp((std::chrono::steady_clock::now() - now) * PauseForPicture, ShortestPause, LongestPause);
    if (!_handles->copies) return;
    // Draw everything again in the next frame, because some pictures aren't complete yet.
    if (_handles->copies->TakeUnfinished()) _handles->changes.Forget();
    _handles->copies->DropUnused();
}

}  // namespace stage
