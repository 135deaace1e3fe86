/*
 * Stores answers in a list ordered by last use and finds them by a key made from the URL and the
 * headers. Find belongs before a request is sent and Take after its answer has come, with the same
 * request, so that both make the same key. Find leaves an outdated entry in place and puts its tag
 * into the request; if the server then replies with 304, Take goes on with the stored answer.
 */
#include "stage/net/web_cache.h"

#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace stage {

namespace {

constexpr std::size_t Capacity = 32 << 20;
constexpr auto AskAgain = "If-None-Match";
constexpr int NotModified = 304;

// The key includes all headers, because the answer may depend on them: one may contain a player's own token.
std::string MakeKey(const wire::Request& request) {
    // Find may add If-None-Match to the request, so the key leaves it out. Otherwise Take couldn't
    // find the outdated entry again.
    std::string key = request.url;
    for (const auto& [name, value] : request.headers)
        if (name != AskAgain) key += '\n' + name + ':' + value;
    return key;
}

// Returns how many seconds the answer stays valid. Nullopt if it must not be stored.
std::optional<double> ReadFreshness(const wire::Answer& answer) {
    const std::string control = wire::FindHeader(answer.headers, "Cache-Control");
    if (answer.status != 200 || control.find("no-store") != control.npos) return std::nullopt;
    constexpr std::string_view MaxAge = "max-age=";
    const std::size_t found = control.find(MaxAge);
    if (found == control.npos || control.find("no-cache") != control.npos) return 0;
    // strtod stops at the first character that isn't part of a number: "max-age=60, public" gives
    // 60.
    return std::strtod(control.c_str() + found + MaxAge.size(), nullptr);
}

}  // namespace

WebCache::WebCache(Stage& stage) : _clock(stage.Get<Clock>()) {}

std::optional<wire::Answer> WebCache::Find(wire::Request& request) {
    const auto found = Seek(MakeKey(request));
    if (found == _entries.end()) return std::nullopt;
    // splice moves the entry to the front without copying it, so `found` stays valid below.
    _entries.splice(_entries.begin(), _entries, found);
    if (_clock.RealTime() < found->freshUntil) return found->answer;
    if (!found->tag.empty()) request.headers.emplace_back(AskAgain, found->tag);
    return std::nullopt;
}

wire::Answer WebCache::Take(const wire::Request& request, wire::Answer answer) {
    const std::string key = MakeKey(request);
    const auto old = Seek(key);
    if (old != _entries.end()) {
        // A 304 has no body. The stored answer replaces it, and its own headers decide below how
        // long it is valid from now on.
        if (answer.status == NotModified) answer = std::move(old->answer);
        _entries.erase(old);
    }
    const auto freshness = ReadFreshness(answer);
    std::string tag = wire::FindHeader(answer.headers, "ETag");
    // With no time left and no tag, the entry could neither be returned nor be checked with the
    // server.
    if (!freshness || (*freshness == 0 && tag.empty())) return answer;

    _entries.push_front({key, answer, std::move(tag), _clock.RealTime() + *freshness});
    std::size_t size = 0;
    // Adds up the bodies from the newest entry on and drops the entry that exceeds the capacity,
    // with all older ones. Bodies of 20, 10 and 5 MiB make 35, so the third goes.
    const auto tooMuch = std::find_if(_entries.begin(), _entries.end(),
        [&](const Entry& entry) { return (size += entry.answer.body.size()) > Capacity; });
    _entries.erase(tooMuch, _entries.end());
    return answer;
}

std::list<WebCache::Entry>::iterator WebCache::Seek(const std::string& key) {
    return std::find_if(_entries.begin(), _entries.end(), [&](const Entry& entry) { return entry.key == key; });
}

}  // namespace stage
