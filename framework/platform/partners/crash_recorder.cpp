#include "framework/platform/partners/crash_recorder.h"

#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <string>

namespace Foundation {

namespace {

// All memory is reserved in advance: a crashing program must not allocate any.
std::array<char, 65536> notes;
std::size_t written = 0;
std::array<char, 4096> crashFile;
// The stack for OnCrash. After a stack overflow, there is no space left on the program's own stack.
std::array<char, 65536> handlerStack;

void OnCrash(int signal) {
    const int file = ::open(crashFile.data(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
    if (file >= 0) {
        const std::size_t begin = written % notes.size();
        // Ignore failures to write: the crashing program can't do anything about them.
        if (written >= notes.size()) [[maybe_unused]]
            const auto older = ::write(file, notes.data() + begin, notes.size() - begin);
        [[maybe_unused]] const auto newer = ::write(file, notes.data(), begin);
        std::array<void*, 64> frames;
        ::backtrace_symbols_fd(frames.data(), ::backtrace(frames.data(), frames.size()), file);
        ::close(file);
    }
    ::raise(signal);
}

}  // namespace

void NoteForCrash(std::string_view text) {
    text = text.substr(text.size() - std::min(text.size(), notes.size()));
    for (const char c : text) notes[written++ % notes.size()] = c;
}

void StartCrashRecorder(const std::filesystem::path& file) {
    const std::string path = file.string();
    if (path.size() >= crashFile.size()) return;
    std::error_code none;
    std::filesystem::create_directories(file.parent_path(), none);
    *std::copy(path.begin(), path.end(), crashFile.begin()) = 0;
    // Call backtrace once in advance, because its first call may load a library.
    std::array<void*, 1> frame;
    ::backtrace(frame.data(), frame.size());

    const stack_t stack{.ss_sp = handlerStack.data(), .ss_flags = 0, .ss_size = handlerStack.size()};
    ::sigaltstack(&stack, nullptr);
    struct sigaction action {};
    action.sa_handler = OnCrash;
    // Restore the signal's default action on the first crash, so that raising the signal again ends the program.
    action.sa_flags = static_cast<int>(SA_ONSTACK | SA_RESETHAND);
    for (const int signal : {SIGSEGV, SIGABRT, SIGBUS, SIGFPE, SIGILL}) ::sigaction(signal, &action, nullptr);
}

}  // namespace Foundation
