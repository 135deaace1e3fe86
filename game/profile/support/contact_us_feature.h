// Sends the player's messages to support.
#pragma once

#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace Engine {

struct ContactModel {
    std::string FullName, Email, Reason, Body;
};

class ContactUsFeature final : public BaseFeature {
public:
    void ShowContactUsPopup();
    // The message that the player has written, but not sent. It is kept because the form is easily closed by accident.
    ContactModel& Draft() const;
    // Sends a message, and thanks the player immediately. The draft is kept until the message has arrived.
    void Submit(const ContactModel& model);
    // Sends what the player doesn't like about the game.
    void SubmitFeedback(const std::string& message);

private:
    void Initialize() override;
    // Returns a text such as " 1234 P2 L57": the player's id, loyalty level and level.
    std::string UserTag() const;
    void Post(const std::string& from, const std::string& subject, const std::string& body, bool isFeedback,
        ResultCallback onAnswer);
};

}  // namespace Engine
