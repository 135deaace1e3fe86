// An option of practice_server, and of tests. Each feature has its own beside its handlers:
//
//     const Option race{"--race NAME", "lets this race run all the time"};
//     if (race.Of(server) == "cup") …
//
// Tests write it as on the command line: Options{.seed = 1, .more = {"--race cup"}}.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace practice {

class Server;

class Option {
public:
    // How it is written, with a word for its value if it takes one; and what it does, for --help.
    Option(std::string_view usage, std::string_view help);

    // Its value, empty when it takes none. Nothing when the option was not given.
    std::optional<std::string> Of(const Server& server) const;

    bool TakesValue() const { return _name.size() < _usage.size(); }

    // Nothing for an unknown name.
    static const Option* Find(std::string_view name);
    // A line for each.
    static std::string Help();

private:
    const std::string_view _usage, _name, _help;
};

}  // namespace practice
