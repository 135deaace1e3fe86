// The game's content, by which this server plays too.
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

// As tools/pack_catalogue wrote it. Throws when it did not.
const pellavo::GameContent& Catalogue();
// Throws when there is none.
const pellavo::Items& PackageItems(const std::string& hri);

// For features whose rows need the server's address or date. Stands beside their handlers.
class CatalogueAddition {
public:
    using Add = void (*)(Server& server, pellavo::GameContent& content);

    explicit CatalogueAddition(Add add);
};

// What clients download: the address changes with the content.
std::string CatalogueAddress(Server& server);

}  // namespace practice
