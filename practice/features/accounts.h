#pragma once

namespace pellavo {
class LoginRequest;
class LoginResponse;
}  // namespace pellavo

namespace practice {

class Player;
class Server;

// Signs the player in, opening an account if there is none, and fills in the answer.
void SignIn(Server& server, const pellavo::LoginRequest& request, pellavo::LoginResponse& answer);
void DescribeAccount(const Player& player, pellavo::LoginResponse& answer);
bool IsOnFacebook(const Player& player);
// The player's current id. Links and running games may still use the id of a guest account that was merged into another
// account.
int PresentId(Server& server, int userId);
// Fills in the server's addresses, and the experiments that are on.
void DescribeServer(Server& server, pellavo::LoginResponse& answer);

// What a feature does when a guest account is merged into the player's other account. Define it beside the feature's
// handlers:
//
//     const Joining joinedThanks([](Player& guest, Player& owner) { … });
//
// When the function is called, the owner already has the guest's wallet, level, deeds and loyalty status. The features'
// functions run in any order. Afterwards, the owner gets a copy of all data that only the guest has. So a feature needs
// a function only for data that both accounts may have.
class Joining {
public:
    using Join = void (*)(Player& guest, Player& owner);

    explicit Joining(Join join);
};

}  // namespace practice
