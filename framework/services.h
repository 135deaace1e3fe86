// Starts the framework's services. services.cpp lists them.
#pragma once

namespace Foundation {

class Client;

// Registers and starts the framework's services. The game adds its own.
void StartServices(Client& client);

}  // namespace Foundation
