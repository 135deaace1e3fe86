// The services that the framework brings, and the order in which they start.
#pragma once

namespace Foundation {

class Client;

// Registers and starts them all. The game adds its own afterwards.
void StartServices(Client& client);

}  // namespace Foundation
