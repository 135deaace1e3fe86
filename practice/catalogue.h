// The game's content. Clients download it, and this server uses the same content.
//
//     const CatalogueAddition addAddresses([](Server& server, pellavo::GameContent& content) { … });
#pragma once

#include <string>

namespace pellavo {
class GameContent;
class Items;
}  // namespace pellavo

namespace practice {

class Server;

// The content that tools/pack_catalogue wrote. Throws if its file is missing or damaged.
const pellavo::GameContent& Catalogue();
// The contents of the package with this name. Throws if there is none.
const pellavo::Items& PackageItems(const std::string& hri);

// Adds rows that depend on the server's address or date. Only clients get them: Catalogue() doesn't contain them.
// Define it beside the feature's handlers.
class CatalogueAddition {
public:
    using Add = void (*)(Server& server, pellavo::GameContent& content);

    explicit CatalogueAddition(Add add);
};

// Where clients download the content. The address changes whenever the content does.
std::string CatalogueAddress(Server& server);

}  // namespace practice
