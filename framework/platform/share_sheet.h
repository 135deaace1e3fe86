// Lets the player send something to people outside the game. Phones have a share sheet for this. A desktop has none, so
// the game shows its own.
//
//     GetService<ShareSheet>()->Share({.Title = "Join me", .Link = link}, [](ShareTarget target) { … });
#pragma once

#include <functional>
#include <string>

#include "framework/core/base_service.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "stage/core/enum.h"

namespace Foundation {

// Where the player has sent the content. None if the player has cancelled.
enum class ShareTarget { None, Clipboard, Messenger };
BOOST_DESCRIBE_ENUM(ShareTarget, None, Clipboard, Messenger)

struct SharedContent {
    std::string Title, Text, Link;
};

class ShareSheet final : public BaseService<> {
public:
    using Callback = std::function<void(ShareTarget target)>;

    // Opens the share sheet. Calls back once.
    void Share(SharedContent content, Callback onComplete);

    // Gives a text to the Messenger, a character in the game who delivers it. If this function isn't set, the share
    // sheet doesn't offer the Messenger.
    std::function<void(const std::string& text, ResultCallback onTaken)> GiveToMessenger;
};

}  // namespace Foundation
