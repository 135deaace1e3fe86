/*
 * Answers requests where no social network exists: Cancel and Refuse build an answer, and
 * AnswerLater posts it to the main loop instead of calling back directly. Initialize posts its
 * callback in the same way.
 */
#include "framework/platform/partners/facebook_sdk.h"

#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace Foundation {

namespace {

void AnswerLater(IFacebookSdk::Callback onComplete, FacebookAnswer answer) {
    stage::Get<stage::Loop>().Post(
        stage::InAnyCase([onComplete = std::move(onComplete), answer = std::move(answer)] { onComplete(answer); }));
}

}  // namespace

bool IFacebookSdk::HasExpired(const FacebookAccessToken& token) const {
    // A token whose expiration time equals the current time still counts as valid.
    return token.ExpirationTime < stage::Get<stage::Clock>().UtcNow();
}

void MissingFacebookSdk::Initialize(const std::string&, bool, std::function<void()> onComplete) {
    _isInitialized = true;
    stage::Get<stage::Loop>().Post(std::move(onComplete));
}

void MissingFacebookSdk::Cancel(Callback onComplete) { AnswerLater(std::move(onComplete), {.Cancelled = true}); }
void MissingFacebookSdk::Refuse(Callback onComplete) {
    AnswerLater(std::move(onComplete), {.Error = "there is no social network on this machine"});
}

}  // namespace Foundation
