// The log of one purchase. Each line is logged immediately. If the purchase fails, the error repeats all lines, so that
// a single log entry tells the whole story.
#pragma once

#include <string>
#include <string_view>

namespace Engine {

class ServiceReport {
public:
    explicit ServiceReport(std::string name);

    void Add(std::string_view message);
    void PrintError(std::string_view message) const;

private:
    std::string Tag(std::string_view message) const;

    const std::string _name;
    std::string _text;
};

}  // namespace Engine
