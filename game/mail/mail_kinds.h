// What the game does with each type of letter. Features describe their letters in Initialize:
//
//     GetFeature<InboxFeature>()->Kind("punchcardProgress").Show =
//         [this](const auto& letter, int priority, const auto& onComplete) { … };
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "framework/core/result.h"
#include "framework/engine.h"

namespace Engine {

class MessageController;
struct MailMessage;

// A field is empty if letters of this type don't need it. Letters of an unknown type are neither shown nor listed.
struct MailKind {
    // The text for letters that have none of their own.
    std::string Purpose;

    // The template of the letter's row in the inbox, and the function that creates the row's controller.
    std::string CardAsset;
    std::function<std::shared_ptr<MessageController>()> MakeCard;
    // Whether the inbox lists these letters, and counts them on its button.
    bool IsListed() const { return MakeCard != nullptr; }
    template <class TCard>
    void SetCard(std::string asset) {
        CardAsset = std::move(asset);
        MakeCard = [] { return std::make_shared<TCard>(); };
    }

    // Shows a letter when it arrives, when the game starts, or when the player opens it in the inbox. Calls back when
    // the letter is on the screen, or when it is clear that it won't be shown.
    std::function<void(const std::shared_ptr<MailMessage>& letter, int priority, const ResultCallback& onComplete)>
        Show;
    // Shows a note that the letter has arrived. Not called for the first page of each mailbox, which is fetched at the
    // start. Called for letters on further pages, even if they are old.
    std::function<void(const MailMessage& letter, ResultCallback onShown)> Announce;

    // Whether the game already has the thing that the letter is about, such as an album. If not, the letter stays on
    // the server until InboxFeature::FetchPostponed is called.
    std::function<bool(const MailMessage& letter)> IsKnown;
};

}  // namespace Engine
