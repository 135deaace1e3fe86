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
// Where everything is, and what is switched on.
void TellServer(Server& server, pellavo::LoginResponse& answer);

}  // namespace practice
