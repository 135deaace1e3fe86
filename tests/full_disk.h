// Simulates a full disk: no file can grow while this object exists.
#pragma once

#include <csignal>

#include <sys/resource.h>

class FullDisk {
public:
    FullDisk() : _ignored(std::signal(SIGXFSZ, SIG_IGN)) {
        ::getrlimit(RLIMIT_FSIZE, &_before);
        const rlimit nothing{0, _before.rlim_max};
        ::setrlimit(RLIMIT_FSIZE, &nothing);
    }
    FullDisk(const FullDisk&) = delete;
    ~FullDisk() {
        ::setrlimit(RLIMIT_FSIZE, &_before);
        std::signal(SIGXFSZ, _ignored);
    }

private:
    void (*const _ignored)(int);
    rlimit _before{};
};
