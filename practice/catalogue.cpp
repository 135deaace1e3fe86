/*
 * Loads the shipped content once and publishes it to clients. Each publication copies the loaded
 * content, applies the registered additions and encodes the result, so Catalogue() stays as it was
 * loaded. The address contains a hash of that same result.
 */
#include "practice/catalogue.h"

#include <stdexcept>
#include <vector>

#include "content/gcMain.pb.h"
#include "practice/handlers.h"
#include "practice/server.h"
#include "stage/system/files.h"

namespace practice {

namespace {

constexpr const char* ShippedFile = "assets/gameContent.bytes";
constexpr const char* CataloguePage = "/content/game";

// A static inside a function exists from the first call, so global CatalogueAddition objects in
// other files can register before this file's globals are initialized.
std::vector<CatalogueAddition::Add>& Additions() {
    static std::vector<CatalogueAddition::Add> additions;
    return additions;
}

pellavo::GameContent Load() {
    const auto bytes = stage::ReadFile(ShippedFile);
    pellavo::GameContent content;
    if (!bytes || !content.ParseFromString(*bytes))
        throw std::runtime_error(std::string(ShippedFile) + " is missing or damaged");
    return content;
}

std::string Publish(Server& server) {
    pellavo::GameContent content = Catalogue();
    // Additions from different files run in no fixed order, so none may rely on another's rows.
    for (const auto add : Additions()) add(server, content);
    return EncodeForClient(server, content);
}

const Handlers catalogueHandlers{
    Handler{CataloguePage,
        [](Server& server, const stage::wire::Request&) { return stage::wire::Answer{.body = Publish(server)}; }},
};

}  // namespace

const pellavo::GameContent& Catalogue() {
    // If Load throws, nothing is kept, and the next call tries again.
    static const pellavo::GameContent content = Load();
    return content;
}

const pellavo::Items& PackageItems(const std::string& hri) {
    for (const auto& package : Catalogue().packages())
        if (package.hri() == hri) return package.items();
    throw std::runtime_error("the catalogue has no package " + hri);
}

CatalogueAddition::CatalogueAddition(Add add) { Additions().push_back(add); }

std::string CatalogueAddress(Server& server) {
    return server.Address() + CataloguePage + "?" + std::to_string(std::hash<std::string>()(Publish(server)));
}

}  // namespace practice
