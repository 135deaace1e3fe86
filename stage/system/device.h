// The machine that the game runs on.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "stage/core/event.h"
#include "stage/core/geometry.h"

namespace stage {

class Stage;

class Device {
public:
    explicit Device(Stage& stage);

    // The game's version, as "major.minor.patch".
    static std::string_view Version();
    static bool IsDebugBuild();

    // An id that stays the same for this machine and tells nothing else about it.
    const std::string& Id() const { return _id; }
    const std::string& Name() const { return _name; }
    const std::string& Model() const { return _model; }
    // The name and version of the system, such as "Linux 6.1".
    const std::string& OperatingSystem() const { return _operatingSystem; }
    const std::string& ProcessorType() const { return _processorType; }
    int ProcessorCount() const { return _processorCount; }
    int ProcessorMegahertz() const { return _processorMegahertz; }
    int MemoryMegabytes() const { return _memoryMegabytes; }
    // How many bytes of memory the program uses now, and how many it has reserved.
    std::int64_t UsedMemory() const;
    std::int64_t ReservedMemory() const;

    // The graphics card that draws the window. Empty, 0 or false if there is none, or if this isn't known.
    std::string GraphicsVendor() const;
    int GraphicsMemoryMegabytes() const;
    bool HasGraphicsExtension(const char* name) const;

    // The size of the game's own screen, in pixels.
    Vector2 ScreenSize() const;
    // The size of the whole display in pixels, even if the window is smaller.
    Vector2 DisplaySize() const;
    // The pixels per inch of the screen. 0 if the system doesn't know.
    float DotsPerInch() const;
    // Whether a keyboard covers half of the game while the player types.
    bool HasScreenKeyboard() const;
    // With StageOptions::headless, the game behaves as on a phone. Tests can choose another device. `inches` is the
    // diagonal of its screen.
    void Pretend(float inches, bool hasScreenKeyboard) { _inches = inches, _hasScreenKeyboard = hasScreenKeyboard; }

    // Opens an http or https address in the browser. Returns false if it isn't such an address, or if no browser can be
    // started.
    bool OpenAddress(const std::string& address);
    std::string Clipboard() const;
    void SetClipboard(const std::string& text);
    void SetNeverSleeps(bool neverSleeps);
    void ShowPointer(bool isShown);

    // The link that started the game. Empty if there was none.
    const std::string& OpenedLink() const;

    // Raised when the system asks all programs to free memory.
    Event<> OnLowMemory;
    // Raised for each address that is opened. Tests use this, because a run without a window opens no browser.
    Event<const std::string&> OnAddressOpened;

private:
    Stage& _stage;
    std::string _id, _name, _model, _operatingSystem, _processorType;
    int _processorCount = 1;
    int _processorMegahertz = 0;
    int _memoryMegabytes = 0;
    float _inches = 6;
    bool _hasScreenKeyboard = true;
    mutable std::string _clipboard;
};

}  // namespace stage
