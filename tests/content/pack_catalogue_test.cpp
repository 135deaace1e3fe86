// What designers read when there is a mistake in assets/catalogue.
#include <cstdlib>
#include <filesystem>

#include <gtest/gtest.h>

#include "stage/system/files.h"

namespace {

// Runs pack_catalogue on these files, and returns its error messages.
std::string Pack(const std::map<std::string, std::string>& files) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::temp_directory_path() / ("pellavo-catalogue-" + std::to_string(::getpid()));
    fs::create_directories(folder / "catalogue");
    for (const auto& [name, text] : files) stage::WriteFile(folder / "catalogue" / name, text);
    const std::string command = "cd '" + folder.string() + "' && '" PACK_CATALOGUE "' catalogue packed 2>messages";
    const bool isPacked = std::system(command.c_str()) == 0;
    std::string messages = stage::ReadFile(folder / "messages").value_or("");
    EXPECT_EQ(isPacked, messages.empty());
    EXPECT_EQ(isPacked, fs::exists(folder / "packed"));
    fs::remove_all(folder);
    return messages;
}

TEST(PackCatalogueTest, ErrorsNameFileAndField) {
    const struct {
        const char *file, *message;
    } Cases[] = {
        {R"({ "c_note": [{ "id": 1, "note_text": "Hello." }] })", ""},
        {R"({ "c_note": [{ "id": 1, "note": "Hello." }] })", "c_note[0].note: there is no such field"},
        {R"({ "c_note": [{ "id": "one" }] })", "c_note[0].id: expected a whole number, not \"one\""},
        {R"({ "c_note": { "id": 1 } })", "c_note: expected a list [ … ], not {\"id\":1}"},
        {R"({ "c_note": [{ "id": 1 }, { "id": 1 }] })", "c_note: id 1: this key is already used in catalogue/a.json"},
        {R"({ "c_prize_package": [{ "id": 1, "package": { "items": { "pennies": 5 } } }] })",
            "c_prize_package[0].package.items.pennies: there is no such currency"},
        {R"({ "rooms": [{ "id": 1, "allPlatformsOpensAt": "2100-02-30" }] })",
            "rooms[0].allPlatformsOpensAt: expected a date such as 2100-01-31, not \"2100-02-30\""},
    };
    for (const auto& [file, message] : Cases) {
        const std::string wanted = *message ? std::string("catalogue/a.json: ") + message + "\n" : "";
        EXPECT_EQ(Pack({{"a.json", file}}), wanted);
    }
    EXPECT_EQ(Pack({{"a.json", R"({ "c_note": [{ "id": 1 }] })"}, {"b.json", R"({ "c_note": [{ "id": 1 }] })"}}),
        "catalogue/b.json: c_note: id 1: this key is already used in catalogue/a.json\n");
    EXPECT_NE(Pack({{"a.json", "{ \"c_note\": ["}}).find("catalogue/a.json: "), std::string::npos);
}

}  // namespace
