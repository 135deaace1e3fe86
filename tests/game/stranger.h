// Another server in the place of the practice server, which was written beside this game: it fills its answers as far
// as the game reads them, and no further. Whatever a test says about the game has to hold with him as well.
//
//     Game game([](Game& game) { game.server.manner = Stranger{.pushDelay = 20}; });
#pragma once

#include "practice/server.h"

namespace Engine {

struct Stranger {
    // In unread_fields.txt stands what the game has no business with. He fills it with nonsense, or leaves it out.
    bool talksNonsense = true;
    // Amounts travel in two entries.
    bool splitsAmounts = true;
    // Of pushes that belong to an answer, in seconds after it. Below 0 they come before it.
    double pushDelay = 0;

    operator practice::Server::Manner() const;

    static Stranger Of(std::uint64_t seed);
};

}  // namespace Engine
