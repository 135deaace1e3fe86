#pragma once

#include "game/inbox/cards/message_card.h"

namespace Engine {

// The inbox row of a letter with an album card. It is from a friend who had the card twice.
class GlobalCollectibleMessageController final : public RewardMessageController {
    void OnViewLoaded() override;
    std::vector<std::string> Words() const override;
};

}  // namespace Engine
