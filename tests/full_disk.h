#pragma once
#include <sys/resource.h>

#include <csignal>

// No file can grow beyond a kilobyte for as long as it lives.
struct FullDisk {
    rlimit usual;
    FullDisk() {
        getrlimit(RLIMIT_FSIZE, &usual);
        std::signal(SIGXFSZ, SIG_IGN);
        const rlimit few{1000, usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &few);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &usual); }
};
