#pragma once

#include "game/inbox/cards/message_card.h"

namespace Engine {

// The row of a letter with a gift card, from a friend or from the code of the card.
class PVBucksMessageController final : public MessageController {
    void OnViewLoaded() override;
    std::vector<std::string> Words() const override;
};

}  // namespace Engine
