#include "framework/platform/crash_reports.h"

#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <cstring>

#include "framework/net/bootstrap_loader.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/net/web_request.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"

namespace Foundation {

namespace {

// The end of the log, as it left the redactor. Made before anything can go wrong: a dying program must not ask for
// memory.
std::array<char, 65536> lastLines;
std::size_t written = 0;
std::array<char, 4096> crashFile;

void Remember(std::string_view text) {
    text = text.substr(text.size() - std::min(text.size(), lastLines.size()));
    for (const char c : text) lastLines[written++ % lastLines.size()] = c;
    lastLines[written++ % lastLines.size()] = '\n';
}

extern "C" void OnCrash(int signal) {
    const int file = ::open(crashFile.data(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
    if (file >= 0) {
        const std::size_t begin = written % lastLines.size();
        // Nobody can be told when these fail.
        if (written > lastLines.size()) [[maybe_unused]]
            const auto older = ::write(file, lastLines.data() + begin, lastLines.size() - begin);
        [[maybe_unused]] const auto newer = ::write(file, lastLines.data(), begin);
        std::array<void*, 64> frames;
        ::backtrace_symbols_fd(frames.data(), ::backtrace(frames.data(), frames.size()), file);
        ::close(file);
    }
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

std::filesystem::path CrashFile() { return stage::Get<stage::Folders>().Logs() / "crash.txt"; }

}  // namespace

FirebaseCrashlyticsService::~FirebaseCrashlyticsService() = default;

void FirebaseCrashlyticsService::Initialize() {
    // Tests have better ways to hear of a crash.
    if (stage::Stage::Current().Options().drivenClocks) return;
    SendEarlierCrash();
    std::filesystem::create_directories(CrashFile().parent_path());
    const std::string path = CrashFile().string();
    if (path.size() >= crashFile.size()) return;
    std::copy(path.begin(), path.end(), crashFile.begin());
    Keep(stage::OnLogLine().Subscribe([](const stage::LogLine& line) { Remember(line.text); }));
    // The first call may load a library.
    std::array<void*, 1> frame;
    ::backtrace(frame.data(), frame.size());
    for (const int signal : {SIGSEGV, SIGABRT, SIGBUS, SIGFPE, SIGILL}) std::signal(signal, OnCrash);
}

void FirebaseCrashlyticsService::SetCrashlyticsUserId(const std::string& userId) { Remember("user " + userId); }

void FirebaseCrashlyticsService::SendEarlierCrash() {
    const auto crash = stage::ReadFile(CrashFile());
    if (!crash) return;
    _report = std::make_unique<stage::WebRequest>(BootstrapLoader::RebaseToEvents("/crash"), "POST");
    _report->SetBody(*crash, "text/plain");
    _report->Send([this] {
        if (_report->Result() == stage::WebResult::Success) std::filesystem::remove(CrashFile());
    });
}

}  // namespace Foundation
