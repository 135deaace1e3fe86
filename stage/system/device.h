// What the game can learn about the machine it runs on, and ask of it.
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

    // The game is built for phones: wherever it runs, it presents itself as this platform. The one place to change it.
    static constexpr std::string_view Platform = "Android";
    // "major.minor.patch"
    static std::string_view Version();
    static bool IsDebugBuild();

    // Stays the same for this machine and tells nothing else about it.
    const std::string& Id() const { return _id; }
    const std::string& Name() const { return _name; }
    const std::string& Model() const { return _model; }
    // "Linux 6.1"
    const std::string& OperatingSystem() const { return _operatingSystem; }
    const std::string& ProcessorType() const { return _processorType; }
    int ProcessorCount() const { return _processorCount; }
    int ProcessorMegahertz() const { return _processorMegahertz; }
    int MemoryMegabytes() const { return _memoryMegabytes; }
    // Bytes that the program holds right now, and those that it may use without asking for more.
    std::int64_t UsedMemory() const;
    std::int64_t ReservedMemory() const;

    // Of the card that draws the window. Empty, 0 or false where there is none, or it doesn't say.
    std::string GraphicsVendor() const;
    int GraphicsMemoryMegabytes() const;
    bool HasGraphicsExtension(const char* name) const;

    // Pixels of the game's own screen.
    Vector2 ScreenSize() const;
    // Pixels of the whole display, however little of it the window takes.
    Vector2 DisplaySize() const;
    // Zero where the system doesn't know.
    float DotsPerInch() const;
    // Half of the game is covered while somebody writes.
    bool HasScreenKeyboard() const;
    // A run without a window is a phone, until a test asks for another device. Inches go from corner to corner.
    void Pretend(float inches, bool hasScreenKeyboard) { _inches = inches, _hasScreenKeyboard = hasScreenKeyboard; }

    // Only http and https addresses, and never through a shell. False when refused.
    bool OpenAddress(const std::string& address);
    std::string Clipboard() const;
    void SetClipboard(const std::string& text);
    void SetNeverSleeps(bool neverSleeps);
    void ShowPointer(bool isShown);

    // The link that started the game; empty when there was none.
    const std::string& OpenedLink() const;

    // The system asks everybody to give memory back.
    Event<> OnLowMemory;
    // Addresses opened, for tests: a headless run has no browser.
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
