// Passes something on to people outside the game. Phones have a sheet for that; a desktop has none, so the game brings
// its own.
//
//     GetService<ShareSheet>()->Share({.Title = "Join me", .Link = link}, WhileAlive([this](ShareTarget target) { …
//     }));
#pragma once

#include <functional>
#include <string>

#include "framework/core/base_service.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "stage/core/enum.h"

namespace Foundation {

// Where it went. None: he has changed his mind.
enum class ShareTarget { None, Clipboard, Messenger };
BOOST_DESCRIBE_ENUM(ShareTarget, None, Clipboard, Messenger)

struct SharedContent {
    std::string Title, Text, Link;
};

class ShareSheet final : public BaseService<> {
public:
    using Callback = std::function<void(ShareTarget target)>;

    // Calls back once.
    void Share(SharedContent content, Callback onComplete);

    // Somebody in the game who takes a text along. Without him nobody is offered.
    std::function<void(const std::string& text, ResultCallback onTaken)> GiveToMessenger;
};

}  // namespace Foundation
