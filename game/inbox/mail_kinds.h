// The types of letters, and how each is shown to the player.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "framework/core/result.h"
#include "framework/engine.h"

namespace Engine {

class InboxFeature;
class MessageController;
struct MailMessage;

struct MailKind {
    bool OpensByItself = false;
    bool CountsInInbox = false;
    // The text for letters of this type that come without one.
    const char* Purpose = "";
    // The template of its row in the inbox, and the function that creates the row's controller. Empty if it has no row.
    const char* CardAsset = "";
    std::shared_ptr<MessageController> (*MakeCard)() = nullptr;
    // Shows the popup of a letter. Null if this type has none.
    void (*Show)(InboxFeature& inbox, const std::shared_ptr<MailMessage>& letter, int priority,
        const ResultCallback& onComplete) = nullptr;
};

// Opens an offer that came as a letter.
void ShowSale(
    InboxFeature& inbox, const std::shared_ptr<MailMessage>& sale, int priority, const ResultCallback& onComplete = {});

// Letters of an unknown type are neither shown nor listed.
const MailKind& KindOf(const std::string& type);
std::string PurposeOf(const MailMessage& letter);

}  // namespace Engine
