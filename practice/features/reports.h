// What clients tell besides playing. The server's log shows it; here it stays for those who want to look.
#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

namespace practice {

class Server;

struct Reports {
    explicit Reports(Server&) {}

    // Forgets the oldest: somebody may play all day.
    static void Add(std::vector<std::string>& reports, std::string report) {
        constexpr std::size_t Kept = 2000;
        if (reports.size() == Kept) reports.erase(reports.begin());
        reports.push_back(std::move(report));
    }

    // JSON objects, as they came. One that comes again counts once.
    std::vector<std::string> Events;
    // The end of a log, and where the program was.
    std::vector<std::string> Crashes;
    // What partners were told, by the end of its address, such as "attribution/event"; and what nobody here acts upon,
    // by its message, such as "UtmCampaignRequest".
    std::map<std::string, std::vector<std::string>> Told;
};

}  // namespace practice
