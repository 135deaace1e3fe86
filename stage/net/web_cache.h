// Keeps answers from web servers in memory if the servers allow it. The cache is lost when the game ends.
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

    // Returns a stored answer that is still valid, or nullopt. If there is an outdated answer with an ETag, changes the
    // request so that it asks the server whether that answer may still be used.
    std::optional<wire::Answer> Find(wire::Request& request);
    // Returns the answer to use: the stored one if the server says that it is still valid, otherwise the server's new
    // answer. Stores the new answer if the server allows it.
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
    std::list<Entry> _entries;  // most recently used first
};

}  // namespace stage
