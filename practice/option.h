// An option of practice_server that belongs to one feature. Define it beside the feature's handlers:
//
//     const Option race{"--race NAME", "runs this race all the time"};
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
    // `usage` is the name, followed by a word for the value if the option takes one. `help` says what the option does,
    // for --help.
    Option(std::string_view usage, std::string_view help);

    // The option's value, or an empty string if it takes none. Nullopt if the option wasn't given.
    std::optional<std::string> Of(const Server& server) const;

    bool TakesValue() const { return _name.size() < _usage.size(); }

    // Null if the name is unknown.
    static const Option* Find(std::string_view name);
    // A line about each option, for --help.
    static std::string Help();

private:
    const std::string_view _usage, _name, _help;
};

}  // namespace practice
