/*
 * Runs a WebSocket and a web request client side by side, flushes the first at the end of each
 * frame if there is a stage, and checks the system's network interfaces for a usable one.
 */
#include "stage/net/sockets.h"

#include <ifaddrs.h>
#include <net/if.h>

#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace stage {

Sockets::Sockets(const std::string& authorities) : _webSockets(authorities), _webRequests(authorities) {
    if (Stage::Exists()) _flushing = Get<Loop>().At(Phase::EndOfFrame).Subscribe([this] { _webSockets.Flush(); });
}

bool Sockets::IsReachable() const {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return true;  // unknown, so assume that there is a network
    // getifaddrs allocates the list, so the owner must free it on every way out, including the
    // return from inside the loop.
    const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(all, &freeifaddrs);
    for (const ifaddrs* one = all; one; one = one->ifa_next) {
        const bool isUp = (one->ifa_flags & IFF_RUNNING) && !(one->ifa_flags & IFF_LOOPBACK);
        // An interface may have no address, so the pointer is checked before the family is read.
        if (isUp && one->ifa_addr && (one->ifa_addr->sa_family == AF_INET || one->ifa_addr->sa_family == AF_INET6))
            return true;
    }
    return false;
}

}  // namespace stage
