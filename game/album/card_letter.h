#pragma once

#include "game/inbox/cards/message_card.h"

namespace Engine {

// The inbox row of a letter with an album card: a friend's double, or a trophy that the player has won.
class GlobalCollectibleMessageController final : public RewardMessageController {
    void OnViewLoaded() override;
    std::vector<std::string> Words() const override;
};

}  // namespace Engine
