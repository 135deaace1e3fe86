#pragma once

namespace pellavo {
class LoginRequest;
class LoginResponse;
}  // namespace pellavo

namespace practice {

class Player;
class Server;

// Finds the player, or opens an account, and tells him who he is.
void SignIn(Server& server, const pellavo::LoginRequest& request, pellavo::LoginResponse& answer);
void TellAccount(const Player& player, pellavo::LoginResponse& answer);
bool IsOnFacebook(const Player& player);
// Whoever was a guest has another number since he has joined his account. Links, and games that run, still name the
// former one.
int PresentId(Server& server, int userId);
// Where everything is, and what is switched on.
void TellServer(Server& server, pellavo::LoginResponse& answer);

// What becomes of both when a guest joins his other account. Stands beside the handlers of its feature:
//
//     const Joining joinedThanks([](Player& guest, Player& owner) { … });
//
// By then the owner has the guest's wallet, level, deeds and status. Features take their turns in any order, and then
// he gets whatever he has none of as the guest has it: only where both may have some is there anything to say.
class Joining {
public:
    using Join = void (*)(Player& guest, Player& owner);

    explicit Joining(Join join);
};

}  // namespace practice
