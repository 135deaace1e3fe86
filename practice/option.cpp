/*
 * Registers each feature's option under its name, so that the command line can be checked against
 * it, and finds the value that a server was given for it.
 */
#include "practice/option.h"

#include <map>

#include "practice/server.h"

namespace practice {

namespace {

std::map<std::string_view, const Option*>& AllOptions() {
    static std::map<std::string_view, const Option*> table;
    return table;
}

}  // namespace

// "--race NAME" gives the name "--race"; without a space, the name is the whole usage. Only views
// are kept, so pass literals.
Option::Option(std::string_view usage, std::string_view help)
    : _usage(usage), _name(usage.substr(0, usage.find(' '))), _help(help) {
    if (!AllOptions().emplace(_name, this).second)
        throw std::logic_error("two options are called " + std::string(_name));
}

std::optional<std::string> Option::Of(const Server& server) const {
    for (const std::string& given : server.GetOptions().more) {
        if (given == _name) return std::string();
        // The space keeps "--race" from matching "--racetrack".
        if (given.starts_with(std::string(_name) + ' ')) return given.substr(_name.size() + 1);
    }
    return std::nullopt;
}

const Option* Option::Find(std::string_view name) {
    const auto found = AllOptions().find(name);
    return found == AllOptions().end() ? nullptr : found->second;
}

std::string Option::Help() {
    constexpr std::size_t Column = 17;
    std::string help;
    for (const auto& [name, option] : AllOptions()) {
        std::string line = "  " + std::string(option->_usage);
        // "  --race NAME" is filled up to 19 characters; longer usages get one space.
        line.resize(std::max(line.size() + 1, Column + 2), ' ');
        help += line.append(option->_help) + '\n';
    }
    return help;
}

}  // namespace practice
