#include "bench/game/software_driver.h"

#include <dlfcn.h>
#include <time.h>

#include <SDL_render.h>

namespace Engine {
namespace {

thread_local double seconds = 0;
thread_local int depth = 0;

class Stopwatch {
public:
    Stopwatch() : _start(Now()) { ++depth; }
    // If one of the measured functions calls another, the time counts only once.
    ~Stopwatch() {
        if (--depth == 0) seconds += Now() - _start;
    }
    Stopwatch(const Stopwatch&) = delete;

private:
    static double Now() {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
    }

    const double _start;
};

// Finds the original of a function that is replaced below. `caller` is an address in the library that calls it.
template <class Function>
Function* Original(const char* name, const void* caller) {
    Dl_info library{};
    dladdr(caller, &library);
    return reinterpret_cast<Function*>(dlsym(dlopen(library.dli_fname, RTLD_LAZY | RTLD_NOLOAD), name));
}

}  // namespace

double SecondsOfSoftwareDriver() { return seconds; }

}  // namespace Engine

// Replacements for functions of SDL and LLVM. Each calls the original function, and measures how long it takes.
extern "C" {

SDL_Texture* SDL_CreateTexture(SDL_Renderer* renderer, Uint32 format, int access, int width, int height) {
    static const auto create = reinterpret_cast<decltype(&SDL_CreateTexture)>(dlsym(RTLD_NEXT, "SDL_CreateTexture"));
    const Engine::Stopwatch stopwatch;
    return create(renderer, format, access, width, height);
}

// SDL_SetRenderTarget and SDL_RenderPresent pass all queued drawing commands to the driver, and a software driver draws
// immediately. So nearly all of the measured time is the driver's: with a driver that draws nothing
// (GALLIUM_NOOP=true), both functions take half a millisecond at most.
int SDL_SetRenderTarget(SDL_Renderer* renderer, SDL_Texture* texture) {
    static const auto set = reinterpret_cast<decltype(&SDL_SetRenderTarget)>(dlsym(RTLD_NEXT, "SDL_SetRenderTarget"));
    const Engine::Stopwatch stopwatch;
    return set(renderer, texture);
}

void SDL_RenderPresent(SDL_Renderer* renderer) {
    static const auto present = reinterpret_cast<decltype(&SDL_RenderPresent)>(dlsym(RTLD_NEXT, "SDL_RenderPresent"));
    const Engine::Stopwatch stopwatch;
    present(renderer);
}

void* LLVMRunPasses(void* module, const char* passes, void* machine, void* options) {
    static const auto run = Engine::Original<decltype(LLVMRunPasses)>("LLVMRunPasses", __builtin_return_address(0));
    const Engine::Stopwatch stopwatch;
    return run(module, passes, machine, options);
}

void* LLVMGetPointerToGlobal(void* engine, void* function) {
    static const auto compile =
        Engine::Original<decltype(LLVMGetPointerToGlobal)>("LLVMGetPointerToGlobal", __builtin_return_address(0));
    const Engine::Stopwatch stopwatch;
    return compile(engine, function);
}
}
