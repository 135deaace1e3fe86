#pragma once

#include "game/inbox/cards/message_card.h"

namespace Engine {

// The row of a letter with an album card, from a friend who had it twice.
class GlobalCollectibleMessageController final : public RewardMessageController {
    void OnViewLoaded() override;
    std::vector<std::string> Words() const override;
};

}  // namespace Engine
