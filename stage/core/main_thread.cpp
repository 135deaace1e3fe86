/*
 * Decides whether the calling code counts as the main thread, and measures that thread's CPU time.
 * The answer is cached per thread, and WorkInPlace changes it for a while, so that background work
 * done on the main thread is treated as foreign and its time is left out.
 */
#include "stage/core/main_thread.h"

#include <pthread.h>
#include <time.h>
#include <unistd.h>

#include <string>

#include "stage/core/log.h"

namespace stage {

namespace {

double secondsInPlace = 0;

double ThreadSeconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

// On Linux, the id of the main thread is the id of the process.
bool IsFirstThread() { return gettid() == getpid(); }

}  // namespace

namespace detail {

bool IsMainThread() {
    // Only Unknown is looked up, so the Other set by WorkInPlace holds until the work ends.
    if (thisThread == ThreadKind::Unknown) thisThread = IsFirstThread() ? ThreadKind::Main : ThreadKind::Other;
    return thisThread == ThreadKind::Main;
}

void CheckThread(const char* function) {
    if (IsMainThread()) return;
    char name[16] = "";
    pthread_getname_np(pthread_self(), name, sizeof name);
    // Being the first thread but not the main one means that WorkInPlace is running.
    const std::string where = IsFirstThread() ? "in background work" : "on the thread '" + std::string(name) + "'";
    WriteLog({LogType::Assert, function + (" was called " + where) + ", but only the main thread may use it", {}});
}

}  // namespace detail

void NameThread(const char* name) { pthread_setname_np(pthread_self(), name); }

void WorkInPlace(const std::function<void()>& work) {
    // Nested work runs directly, so its time isn't subtracted twice.
    if (!IsMainThread()) return work();
    detail::thisThread = detail::ThreadKind::Other;
    const double start = ThreadSeconds();
    work();
    secondsInPlace += ThreadSeconds() - start;
    detail::thisThread = detail::ThreadKind::Main;
}

double MainThreadCpuSeconds() { return ThreadSeconds() - secondsInPlace; }

}  // namespace stage
