// What kinds of letters there are, and how the player meets each.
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
    // Opens by itself when it comes.
    bool IsPopup = false;
    // Counts at the inbox.
    bool IsListed = false;
    // What such a letter is for, if it doesn't say so itself.
    const char* Purpose = "";
    // Its row in the list: the template, and what fills it. Without them it has none.
    const char* CardAsset = "";
    std::shared_ptr<MessageController> (*MakeCard)() = nullptr;
    // What opens for it, if anything.
    void (*Show)(InboxFeature& inbox, const std::shared_ptr<MailMessage>& letter, int priority,
        const ResultCallback& onComplete) = nullptr;
};

// Opens an offer that came by letter.
void ShowSale(
    InboxFeature& inbox, const std::shared_ptr<MailMessage>& sale, int priority, const ResultCallback& onComplete = {});

// A type that nobody knows is neither shown nor listed.
const MailKind& KindOf(const std::string& type);
std::string PurposeOf(const MailMessage& letter);

}  // namespace Engine
