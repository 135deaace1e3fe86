// Letters to those who run the game.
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
    // What he has written and not sent: a slip of the finger closes the form, and the next one begins with it.
    ContactModel& Draft() const;
    // Thanks at once. Until it has arrived it is still his draft.
    void Submit(const ContactModel& model);
    // What somebody says who was asked how he likes the game.
    void SubmitFeedback(const std::string& message);

private:
    void Initialize() override;
    // " 1234 P2 L57": who writes, his loyalty level and his level.
    std::string Signature() const;
    void Post(const std::string& from, const std::string& subject, const std::string& body, bool isFeedback,
        ResultCallback onAnswer);
};

}  // namespace Engine
