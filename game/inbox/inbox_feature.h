// The player's mail. So far nobody writes.
#pragma once

#include <string>

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace Engine {

struct MailMessage {
    // The feature that the message is about, when it is no letter but a signal.
    std::string featureType;
};

class InboxFeature final : public BaseFeature {
public:
    stage::Event<const MailMessage&> OnFeatureFlagReceived;
};

}  // namespace Engine
