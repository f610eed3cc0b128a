// Keeps rooms for people who play together: relay [PORT] [--delay=MILLISECONDS]
//     relay 7070 &    velkorin --relay=ws://localhost:7070/vlk-net
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "net/relay.h"

int main(int count, char **arguments) {
    int port = 7070;
    double delay = 0.0;
    for (int i = 1; i < count; ++i) {
        if (std::strncmp(arguments[i], "--delay=", 8) == 0) delay = std::atof(arguments[i] + 8) / 1000.0;
        else port = std::atoi(arguments[i]);
    }
    Relay relay(port);
    if (relay.port() == 0) return std::fprintf(stderr, "Port %d can't be had.\n", port), 1;
    relay.delay_seconds = delay;
    std::printf("Rooms at %s\n", relay.url().c_str());
    std::fflush(stdout);
    while (true) relay.serve(2);
}
