// Answers that may be used again, as their servers allow it. Kept in memory for this run.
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

    // A fresh answer. Otherwise nothing, and the request asks whether the old one still holds.
    std::optional<wire::Answer> Find(wire::Request& request);
    // Takes the server's answer in and hands on what the user shall see.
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
