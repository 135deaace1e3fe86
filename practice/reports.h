// What clients tell besides playing. The server's log shows it; here it stays for those who want to look.
#pragma once

#include <string>
#include <vector>

namespace practice {

class Server;

struct Reports {
    explicit Reports(Server&) {}

    // JSON objects, as they came.
    std::vector<std::string> Events;
    // The end of a log, and where the program was.
    std::vector<std::string> Crashes;
};

}  // namespace practice
