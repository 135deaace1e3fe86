// Makes the practice server answer like a server from other developers. The practice server was written together with
// this game, so the two may share mistakes. A ForeignServer gives useful values only to the fields that the game reads.
// What a test says about the game must be true with a ForeignServer, too.
//
//     Game game([](Game& game) { game.server.quirks = ForeignServer{.pushDelay = 20}; });
#pragma once

#include "practice/server.h"

namespace Engine {

struct ForeignServer {
    // Fills the fields in unread_fields.txt, which the game doesn't read, with nonsense. If false, leaves them out.
    bool fillsUnreadFields = true;
    // Splits amounts above 1 into two entries, except for a few kinds of items.
    bool splitsAmounts = true;
    // When pushes that belong to an answer are sent, in seconds after it. Below 0, they are sent before it.
    double pushDelay = 0;

    operator practice::Server::Quirks() const;

    static ForeignServer Of(std::uint64_t seed);
};

}  // namespace Engine
