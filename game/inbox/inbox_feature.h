// The player's mail. So far nobody writes.
#pragma once

#include <string>

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace pellavo {
class GameSummaryResponse;
}

namespace Engine {

struct MailMessage {
    // The feature that the message is about, when it is no letter but a signal.
    std::string featureType;
};

class InboxFeature final : public BaseFeature {
public:
    // A round's rewards that came by mail, and the room that they were won in.
    stage::Event<const pellavo::GameSummaryResponse&, int> OnGameSummaryReceive;
    stage::Event<const MailMessage&> OnFeatureFlagReceived;
};

}  // namespace Engine
