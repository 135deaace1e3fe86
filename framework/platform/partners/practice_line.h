// How the practised partners talk with the practice server.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "stage/core/describe.h"

namespace stage {
class WebRequest;
}

namespace Foundation {

class PracticeLine {
public:
    explicit PracticeLine(std::string address) : _address(std::move(address)) {}
    ~PracticeLine();

    // The answer is null when none came. Nobody is called once the line is gone.
    void Tell(const std::string& path, const stage::Json& message,
        std::function<void(const stage::Json& answer)> onAnswer = {});

private:
    const std::string _address;
    std::set<std::shared_ptr<stage::WebRequest>> _requests;
};

// The parameters of the link "pellavo://<kind>?…" that opened the game. Once in a run of the program: whoever signs in
// anew has not followed it again.
std::optional<stage::Json> TakeOpenedLink(std::string_view kind);

}  // namespace Foundation
