// Pellavo: the program that a player starts.
#include <csignal>
#include <cstdio>
#include <string>
#include <string_view>

#include <malloc.h>

#include "framework/core/chosen_environment.h"
#include "game/tools/tools.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/painter.h"
#include "stage/screen/picture.h"
#include "stage/screen/picture_pages.h"
#include "stage/screen/window.h"
#include "stage/system/numbers.h"

namespace {

constexpr std::string_view Help = R"(pellavo [options]
  --headless      runs without a window
  --frames N      quits after N frames
  --picture FILE  saves the last frame as a PNG image
  --link ADDRESS  starts as if the player had followed this link
  --developer     writes logs, shows errors on the screen, and opens tools when you draw two circles
)";

struct Options {
    bool headless = false;
    int frames = 0;
    std::string picture;
    std::string link;
    bool isForDevelopers = false;
};

// Returns the first option that is unknown, or has no valid value. Null if all of them are valid.
const char* Read(int count, char** arguments, Options& options) {
    for (int i = 1; i < count; ++i) {
        const std::string_view name = arguments[i];
        const std::string_view value = i + 1 < count ? arguments[i + 1] : "";
        if (name == "--headless") {
            options.headless = true;
        } else if (name == "--developer") {
            options.isForDevelopers = true;
        } else if (name == "--frames") {
            options.frames = stage::ReadNumber(value).value_or(0);
            if (options.frames < 1) return arguments[i];
            ++i;
        } else if (name == "--picture" && !value.empty()) {
            options.picture = value;
            ++i;
        } else if (name == "--link" && !value.empty()) {
            options.link = value;
            ++i;
        } else {
            return arguments[i];
        }
    }
    return nullptr;
}

volatile std::sig_atomic_t isInterrupted = 0;

void Play(const Options& options) {
    stage::Stage stage({.headless = options.headless, .openedLink = options.link});
    auto& loop = stage.Get<stage::Loop>();
    const auto& window = stage.Get<stage::Window>();
    if (!options.picture.empty()) stage.Get<stage::PicturePages>().KeepPixels();
    std::signal(SIGINT, [](int) { isInterrupted = 1; });
    std::signal(SIGTERM, [](int) { isInterrupted = 1; });
    // Check for a signal in the input phase, the only one that runs while the window is hidden.
    const stage::Subscription interrupting = loop.At(stage::Phase::Input).Subscribe([&] {
        if (isInterrupted) loop.Quit();
    });
    const stage::Subscription ending = loop.At(stage::Phase::Draw).Subscribe([&, frame = 0]() mutable {
        if (++frame == options.frames) loop.Quit();
        if (options.picture.empty()) return;
        // Without a window, nothing paints the frames. Paint them here, so that all icons are unpacked before the
        // picture is saved.
        if (!window.IsOpen()) stage.Get<stage::Painter>().Paint();
        if (loop.IsQuitting()) stage::SavePicture(options.picture);
    });

    if (!options.isForDevelopers)
        Foundation::ChosenEnvironment = Foundation::EnvironmentConfig::Environment::production;
    Engine::Tools::AreWanted = options.isForDevelopers;
    stage.Get<stage::Scene>().Load(stage.Get<stage::Assets>().Load<stage::Template>("scenes/first"));
    loop.Run();
}

}  // namespace

int main(int count, char** arguments) {
    // Return the memory of images to the system as soon as they are freed. By default, the allocator would keep it for
    // later.
    mallopt(M_MMAP_THRESHOLD, 256 * 1024);
    // Keep a little free memory: the next frame needs about as much as the last one.
    mallopt(M_TRIM_THRESHOLD, 4 * 1024 * 1024);
    // Let the threads share two pools of free memory, instead of keeping one each.
    mallopt(M_ARENA_MAX, 2);

    Options options;
    const std::string_view first = count > 1 ? arguments[1] : "";
    const bool wantsHelp = first == "--help" || first == "-h";
    const char* const invalid = wantsHelp ? nullptr : Read(count, arguments, options);
    if (invalid) std::fprintf(stderr, "pellavo: %s is unknown, or has no valid value\n\n", invalid);
    if (wantsHelp || invalid) {
        std::fputs(Help.data(), wantsHelp ? stdout : stderr);
        return wantsHelp ? 0 : 2;
    }

    Play(options);
    // Everything is saved. Exit without destructors: the system frees the memory faster.
    std::fflush(nullptr);
    std::_Exit(0);
}
