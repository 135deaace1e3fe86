// Starts the framework's services. services.cpp lists them, in the order in which they start.
#pragma once

namespace Foundation {

class Client;

// Registers and starts all of them. The game adds its own services afterwards.
void StartServices(Client& client);

}  // namespace Foundation
