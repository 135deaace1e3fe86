// Keeps answers from web servers in memory for as long as the servers allow, but not beyond this run of the game.
#pragma once

#include <list>
#include <optional>
#include <string>

#include "stage/wire/transport.h"

namespace stage {

class Clock;
class Stage;

class WebCache {
public:
    explicit WebCache(Stage& stage);

    // Returns an answer that is still valid. Otherwise returns nullopt, and changes the request so that it asks whether
    // an old answer may still be used.
    std::optional<wire::Answer> Find(wire::Request& request);
    // Stores the server's answer, and returns the answer to use. That is the stored one if the server says that it is
    // still valid.
    wire::Answer Take(const wire::Request& request, wire::Answer answer);
    void Clear() { _entries.clear(); }

private:
    struct Entry {
        std::string key;
        wire::Answer answer;
        std::string tag;
        double freshUntil;
    };
    std::list<Entry>::iterator Seek(const std::string& key);

    Clock& _clock;
    std::list<Entry> _entries;  // last used first
};

}  // namespace stage
