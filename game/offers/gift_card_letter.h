#pragma once

#include "game/inbox/cards/message_card.h"

namespace Engine {

// The inbox row of a letter that contains a gift card.
class PVBucksMessageController final : public MessageController {
    void OnViewLoaded() override;
    std::vector<std::string> Words() const override;
};

}  // namespace Engine
