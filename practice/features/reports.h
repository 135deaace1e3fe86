// What clients report, apart from commands. Kept for tests. Events and crashes are also in the server's log.
#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

namespace practice {

class Server;

struct Reports {
    explicit Reports(Server&) {}

    // Drops the oldest report if there are too many, as the server may run all day.
    static void Add(std::vector<std::string>& reports, std::string report) {
        constexpr std::size_t Kept = 2000;
        if (reports.size() == Kept) reports.erase(reports.begin());
        reports.push_back(std::move(report));
    }

    // Events, as the JSON objects that arrived. An event that was sent again is here only once.
    std::vector<std::string> Events;
    // Crash reports: the end of the log, and where in the program it happened.
    std::vector<std::string> Crashes;
    // Other messages. For messages to partners, the key is the end of the address, such as "attribution/event". For all
    // others, it is the message's type, such as "UtmCampaignRequest".
    std::map<std::string, std::vector<std::string>> Told;
};

}  // namespace practice
