/*
 * Tells the game about its machine, from Linux system files, uname and SDL. The constructor reads
 * the facts that stay the same and keeps them, while memory, graphics and display are looked up at
 * each call. With drivenClocks, the kept facts are fixed values. With headless, display, keyboard
 * and clipboard are answered from the game's own state, and no browser is started.
 */
#include "stage/system/device.h"

#include <fstream>
#include <thread>

#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include <SDL.h>

#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/system/digest.h"
#include "stage/system/text.h"

namespace stage {

namespace {

// Returns an empty text if the file can't be read, which callers take as "not known".
std::string FirstLine(const char* path) {
    std::ifstream file(path);
    std::string line;
    std::getline(file, line);
    return line;
}

// Reads a fact from the processor's description, which has lines like "model name\t: AMD …".
std::string ProcessorFact(std::string_view fact) {
    std::ifstream file("/proc/cpuinfo");
    // The file repeats its lines for each processor, and the first match wins.
    for (std::string line; std::getline(file, line);)
        if (line.starts_with(fact)) return Trim(std::string_view(line).substr(line.find(':') + 1));
    return {};
}

// Counts of memory pages, not bytes. Both stay 0 if the system's file can't be read.
struct Pages {
    std::int64_t total = 0, resident = 0;
};
Pages MemoryPages() {
    std::ifstream file("/proc/self/statm");
    Pages pages;
    file >> pages.total >> pages.resident;
    return pages;
}

// Starts a program with this argument. There is no shell that could interpret the argument.
bool Launch(const char* program, const std::string& argument) {
    // The arguments must be writable, so pass copies. By convention, the first one is the
    // program's own name.
    std::string name = program, copy = argument;
    char* const arguments[] = {name.data(), copy.data(), nullptr};
    pid_t process = 0;
    if (posix_spawnp(&process, program, nullptr, nullptr, arguments, environ) != 0) return false;
    // Wait for the program to end: otherwise, the system would keep an entry for it. Don't use one of the loop's
    // workers: a browser may run for longer than the game, which must still be able to quit.
    std::thread([process] { waitpid(process, nullptr, 0); }).detach();
    return true;
}

}  // namespace

Device::Device(Stage& stage) : _stage(stage) {
    if (stage.Options().drivenClocks) {
        // Show tests the same device, whatever machine they run on.
        _id = Md5("test device");
        _name = _model = "Test device";
        _operatingSystem = "Linux 6.1";
        _processorType = "Test processor";
        _processorCount = 8;
        _processorMegahertz = 2000;
        _memoryMegabytes = 4096;
        return;
    }
    utsname system{};
    uname(&system);
    _operatingSystem = std::string(system.sysname) + " " + system.release;
    _name = system.nodename;
    // The digest keeps the system's own id from being shown. Changing the text in front of it
    // would give every machine a new id.
    _id = Md5("pellavo" + FirstLine("/etc/machine-id"));
    _model = FirstLine("/sys/devices/virtual/dmi/id/product_name");
    // Without a product name, use the architecture, such as "x86_64".
    if (_model.empty()) _model = system.machine;
    _processorType = ProcessorFact("model name");
    // The file gives a fraction, such as "2394.456", of which 2394 is kept. A missing line gives
    // 0.
    _processorMegahertz = static_cast<int>(std::strtod(ProcessorFact("cpu MHz").c_str(), nullptr));
    _processorCount = SDL_GetCPUCount();
    _memoryMegabytes = SDL_GetSystemRAM();
}

std::string_view Device::Version() { return PELLAVO_VERSION; }

bool Device::IsDebugBuild() {
#ifdef NDEBUG
    return false;
#else
    return true;
#endif
}

// For example, 2560 pages of 4096 bytes are 10 megabytes.
std::int64_t Device::UsedMemory() const { return MemoryPages().resident * sysconf(_SC_PAGESIZE); }
std::int64_t Device::ReservedMemory() const { return MemoryPages().total * sysconf(_SC_PAGESIZE); }

std::string Device::GraphicsVendor() const {
    if (!SDL_GL_GetCurrentContext()) return {};
    constexpr unsigned Vendor = 0x1F00;
    using GetString = const char* (*)(unsigned);
    // Look the function up while running, so that the program needn't be linked with OpenGL. This
    // needs a current context, hence the check above.
    const auto getString = reinterpret_cast<GetString>(SDL_GL_GetProcAddress("glGetString"));
    const char* const vendor = getString ? getString(Vendor) : nullptr;
    return vendor ? vendor : "";
}

int Device::GraphicsMemoryMegabytes() const {
    if (!SDL_GL_GetCurrentContext()) return 0;
    // The file holds bytes, and shifting by 20 bits makes megabytes: 8589934592 becomes 8192.
    // Where a driver doesn't offer it, the empty text is read as 0.
    const std::string bytes = FirstLine("/sys/class/drm/card0/device/mem_info_vram_total");
    return static_cast<int>(std::strtoll(bytes.c_str(), nullptr, 10) >> 20);
}

bool Device::HasGraphicsExtension(const char* name) const {
    return SDL_GL_GetCurrentContext() && SDL_GL_ExtensionSupported(name) == SDL_TRUE;
}

Vector2 Device::ScreenSize() const { return _stage.Get<Surface>().Size(); }

Vector2 Device::DisplaySize() const {
    // Use the first mode, which is the largest. Don't use the size of the desktop: it may be in points, each of which
    // can be several pixels wide.
    SDL_DisplayMode mode{};
    if (_stage.Options().headless || SDL_GetDisplayMode(0, 0, &mode) != 0) return ScreenSize();
    return {static_cast<float>(mode.w), static_cast<float>(mode.h)};
}

float Device::DotsPerInch() const {
    // Divides the diagonal in pixels by the diagonal in inches: 1080 x 1920 on 6 inches is about
    // 367.
    if (_stage.Options().headless) return ScreenSize().Length() / _inches;
    float dots = 0;
    // Asks for the diagonal value only. If the call fails, dots is still 0, which means "not
    // known".
    SDL_GetDisplayDPI(0, &dots, nullptr, nullptr);
    return dots;
}

bool Device::HasScreenKeyboard() const {
    return _stage.Options().headless ? _hasScreenKeyboard : SDL_HasScreenKeyboardSupport() == SDL_TRUE;
}

bool Device::OpenAddress(const std::string& address) {
    const std::string lower = ToLower(address.substr(0, 8));
    const bool isWeb = lower.starts_with("http://") || lower.starts_with("https://");
    // The character is unsigned so that bytes of letters beyond ASCII aren't negative, which would
    // make them count as control characters.
    const bool isPlain =
        std::none_of(address.begin(), address.end(), [](unsigned char c) { return c <= ' ' || c == 127; });
    if (!isWeb || !isPlain) {
        LogError(
            "[Stage][Device] an address was not opened: it must begin with http:// or https:// and have no spaces");
        return false;
    }
    // Raised before the launch, so listeners also hear of an address for which no browser could be
    // started.
    OnAddressOpened.Raise(address);
    if (_stage.Options().headless) return true;
    if (Launch("xdg-open", address)) return true;
    LogWarning("[Stage][Device] a web address can't be opened: xdg-open could not be started");
    return false;
}

std::string Device::Clipboard() const {
    // Without a window system, the clipboard is just the text last set here, so copying and
    // pasting within the game still works.
    if (_stage.Options().headless || !SDL_WasInit(SDL_INIT_VIDEO)) return _clipboard;
    char* text = SDL_GetClipboardText();
    _clipboard = text ? text : "";
    // SDL allocated the text, so SDL must free it, after it has been copied.
    SDL_free(text);
    return _clipboard;
}

void Device::SetClipboard(const std::string& text) {
    _clipboard = text;
    if (!_stage.Options().headless && SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

// The wish isn't stored: a call before SDL's video has started has no effect later.
void Device::SetNeverSleeps(bool neverSleeps) {
    if (_stage.Options().headless || !SDL_WasInit(SDL_INIT_VIDEO)) return;
    if (neverSleeps) SDL_DisableScreenSaver();
    else SDL_EnableScreenSaver();
}

void Device::ShowPointer(bool isShown) {
    if (!_stage.Options().headless && SDL_WasInit(SDL_INIT_VIDEO)) SDL_ShowCursor(isShown ? SDL_ENABLE : SDL_DISABLE);
}

const std::string& Device::OpenedLink() const { return _stage.Options().openedLink; }

}  // namespace stage
