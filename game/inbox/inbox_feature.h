// The player's mail. So far nobody writes to him, but he can send something.
#pragma once

#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace pellavo {
class GameSummaryResponse;
}

namespace Engine {

struct MailMessage {
    // The feature that the message is about, when it is no letter but a signal.
    std::string featureType;
};

struct MailRequest {
    std::string Type;
    std::vector<int> Receivers;
    std::string CollectibleId;
};

class InboxFeature final : public BaseFeature {
public:
    // A round's rewards that came by mail, and the room that they were won in.
    stage::Event<const pellavo::GameSummaryResponse&, int> OnGameSummaryReceive;
    stage::Event<const MailMessage&> OnFeatureFlagReceived;

    void SendRequest(const MailRequest& mail, ResultCallback onMessageSent);
};

}  // namespace Engine
