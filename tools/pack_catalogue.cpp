// Merges the files that designers write, assets/catalogue/**.json, into the one that ships with the game.
//
// Each file is a part of GameContent and uses its field names. Some values have a short form:
//     "items": { "coins": 500, "chests": { "oak": 1 } }           for a bundle; [100, 200] are two entries
//     "data": ["#...#", ".#.#.", "..#..", ".#.#.", "#...#"]       for the squares of a pattern
//     "allPlatformsOpensAt": "2100-01-01"                         for a date in milliseconds
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <map>
#include <stdexcept>

#include <nlohmann/json.hpp>

#include "content/gcMain.pb.h"
#include "protocol/bundles/items.h"
#include "stage/system/files.h"

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using Json = nlohmann::ordered_json;
using Path = const std::string&;

// Ends the whole run: the exception passes through ReadFolder, which catches only JSON errors, and
// main prints it. As it never returns, callers need no value or branch after it.
[[noreturn]] void Fail(Path path, const std::string& problem) { throw std::runtime_error(path + ": " + problem); }

// Checks the kind of value before converting it, because the JSON library would quietly turn true
// into 1 or 1.5 into 1. The case for bool must come before the one for whole numbers, since bool
// counts as an integral type, too.
template <class T>
T Read(const Json& json, Path path) {
    if constexpr (std::is_same_v<T, std::string>) {
        if (!json.is_string()) Fail(path, "expected a text, not " + json.dump());
    } else if constexpr (std::is_same_v<T, bool>) {
        if (!json.is_boolean()) Fail(path, "expected true or false, not " + json.dump());
    } else if constexpr (std::is_integral_v<T>) {
        // Comparing with the 64-bit value finds numbers too large for T: 3000000000 changes when
        // it is read as 32 bits, so it is refused. A number written as 1.0 isn't a whole number
        // here either.
        const bool fits = json.is_number_integer() && json.get<std::int64_t>() == json.get<T>();
        if (!fits) Fail(path, "expected a whole number, not " + json.dump());
    } else if (!json.is_number()) {
        Fail(path, "expected a number, not " + json.dump());
    }
    return json.get<T>();
}

// Put uses this for every int64 field, so any of them may be written as a date. A plain number is
// taken as it is. A date means midnight UTC: "1970-01-02" becomes 86400000.
std::int64_t ReadDate(const Json& json, Path path) {
    using namespace std::chrono;
    if (!json.is_string()) return Read<std::int64_t>(json, path);
    int y = 0;
    unsigned m = 0, d = 0;
    const bool isRead = std::sscanf(json.get<std::string>().c_str(), "%4d-%2u-%2u", &y, &m, &d) == 3;
    const year_month_day date{year(y), month(m), day(d)};
    // The pattern accepts any digits, so ok() is needed to refuse days that don't exist, such as
    // 2100-02-30.
    if (!isRead || !date.ok()) Fail(path, "expected a date such as 2100-01-31, not " + json.dump());
    return duration_cast<milliseconds>(sys_days(date).time_since_epoch()).count();
}

void Merge(const Json& json, Message& message, Path path);

// Sets a field, or adds to a repeated one.
void Put(const Json& json, Message& message, const FieldDescriptor* field, Path path) {
    const auto& reflection = *message.GetReflection();
    // Takes both the setter and the adder for a type and calls the one that fits the field.
    // `value` is moved only in the branch that runs.
    const auto put = [&](auto set, auto add, auto value) {
        field->is_repeated() ? (reflection.*add)(&message, field, std::move(value))
                             : (reflection.*set)(&message, field, std::move(value));
    };
    using R = google::protobuf::Reflection;
    switch (field->cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT32: return put(&R::SetInt32, &R::AddInt32, Read<std::int32_t>(json, path));
        case FieldDescriptor::CPPTYPE_INT64: return put(&R::SetInt64, &R::AddInt64, ReadDate(json, path));
        case FieldDescriptor::CPPTYPE_FLOAT: return put(&R::SetFloat, &R::AddFloat, Read<float>(json, path));
        case FieldDescriptor::CPPTYPE_BOOL: return put(&R::SetBool, &R::AddBool, Read<bool>(json, path));
        case FieldDescriptor::CPPTYPE_STRING: return put(&R::SetString, &R::AddString, Read<std::string>(json, path));
        // A repeated field gets a new, empty message to fill. A single one is filled in place, so
        // Put and Merge call each other down through nested messages.
        case FieldDescriptor::CPPTYPE_MESSAGE:
            return Merge(json,
                *(field->is_repeated() ? reflection.AddMessage(&message, field)
                                       : reflection.MutableMessage(&message, field)),
                path);
        default: Fail(path, std::string("pack_catalogue can't write fields of the type ") + field->cpp_type_name());
    }
}

// Reflection treats a map as a repeated field of entry messages, each with a key and a value. So
// every pair adds an entry, and Put fills its two fields like any others.
void PutMap(const Json& json, Message& message, const FieldDescriptor* field, Path path) {
    for (const auto& [key, value] : json.items()) {
        Message& entry = *message.GetReflection()->AddMessage(&message, field);
        const auto* const type = field->message_type();
        const bool isText = type->map_key()->cpp_type() == FieldDescriptor::CPPTYPE_STRING;
        // JSON keys are always text. For a map with number keys, "12" is parsed into the number
        // 12. Parsing is told not to throw, so a key such as "abc" becomes an invalid value that
        // Read refuses with its path.
        Put(isText ? Json(key) : Json::parse(key, nullptr, false), entry, type->map_key(), path + "." + key);
        Put(value, entry, type->map_value(), path + "." + key);
    }
}

// Reads the short form of a bundle: { "coins": 500, "chests": { "oak": 1 }, "timedBoosters": { "double_xp": 60 } }
void PutBundle(const Json& json, pellavo::Items& items, Path path) {
    // Starts from a fresh bundle, so whatever the message held before is replaced, not added to.
    items = pellavo::CreateItems();
    auto& container = *items.mutable_container();
    for (const auto& [kind, amount] : json.items()) {
        const std::string place = path + "." + kind;
        // The form of the amount decides where to look for the field: an object such as { "oak": 1
        // } means artifacts, and a plain number or list means currencies. Timed boosters are also
        // objects but belong to the container itself, so they are tested first.
        Message* side = container.mutable_artifacts();
        if (kind == "timedBoosters") side = &container;
        else if (!amount.is_object()) side = container.mutable_currencies();
        const auto* const field = side->GetDescriptor()->FindFieldByName(kind);
        if (!field) Fail(place, amount.is_object() ? "there is no such kind of item" : "there is no such currency");
        Json entries = Json::array();
        // Adds one entry for each amount, with a copy of the fields in `entry`. "coins": [100,
        // 200] gives { "amount": 100 } and { "amount": 200 }; "chests": { "oak": 1 } gives { "id":
        // "oak", "amount": 1 }.
        const auto add = [&](const Json& amounts, const Json& entry) {
            for (const Json& one : amounts.is_array() ? amounts : Json::array({amounts})) {
                entries.push_back(entry);
                entries.back()["amount"] = one;
            }
        };
        if (!amount.is_object()) add(amount, Json::object());
        else
            for (const auto& [id, count] : amount.items()) add(count, {{"id", id}});
        // Wraps the entries in the long form and sends them through Put, so amounts and ids get
        // the same checks as anywhere else.
        Put({{"data", entries}}, *side, field, place);
    }
}

// Reads a pattern that is written row by row. Returns the numbers of its squares, counted from 0.
Json ReadSquares(const Json& rows, Path path) {
    Json squares = Json::array();
    // Counts on from row to row: "#...#" followed by ".#.#." gives the squares 0, 4, 6 and 8.
    int place = 0;
    for (const auto& row : rows)
        for (const char sign : Read<std::string>(row, path)) {
            if (sign != '#' && sign != '.') Fail(path, "a pattern may only have # and ., not " + row.dump());
            if (sign == '#') squares.push_back(place);
            ++place;
        }
    if (place != 25)
        Fail(path, "a pattern must have five rows of five squares, not " + std::to_string(place) + " squares");
    return squares;
}

// Fills the message from an object whose names must all be fields of it; an unknown name is an
// error, so typing mistakes don't pass unnoticed. Fields that the JSON doesn't name are left
// alone, except in the short form of a bundle.
void Merge(const Json& json, Message& message, Path path) {
    if (!json.is_object()) Fail(path, "expected { … }, not " + json.dump());
    // A bundle without "container" is in the short form. This includes { }, which gives the bundle
    // that CreateItems makes.
    if (auto* const items = dynamic_cast<pellavo::Items*>(&message); items && !json.contains("container"))
        return PutBundle(json, *items, path);
    for (const auto& [name, value] : json.items()) {
        // The place for error messages, such as "rooms/01.json: c_continent_room[0].name".
        const std::string place = path + (path.ends_with(' ') ? "" : ".") + name;
        const auto* const field = message.GetDescriptor()->FindFieldByName(name);
        if (!field) Fail(place, "there is no such field");
        // Must come before the test for repeated fields, because protobuf counts a map as
        // repeated, too.
        if (field->is_map()) {
            PutMap(value, message, field, place);
        } else if (field->is_repeated()) {
            if (!value.is_array()) Fail(place, "expected a list [ … ], not " + value.dump());
            // A list for int32 numbers that starts with a text can only be a drawn pattern.
            // ReadSquares turns it into numbers, and these are then added like a plain list.
            const bool isDrawn =
                !value.empty() && value[0].is_string() && field->cpp_type() == FieldDescriptor::CPPTYPE_INT32;
            int index = 0;
            for (const auto& element : isDrawn ? ReadSquares(value, place) : value)
                Put(element, message, field, place + "[" + std::to_string(index++) + "]");
        } else {
            Put(value, message, field, place);
        }
    }
}

// Checks that no two rows of a table have the same key, even if they are in different files.
class Keys {
public:
    // Call this once for each file, before its piece is merged, while it is still known which file
    // the rows came from. It also finds a key used twice within one file.
    void Add(const pellavo::GameContent& piece, const std::string& file) {
        const auto& reflection = *piece.GetReflection();
        std::vector<const FieldDescriptor*> tables;
        reflection.ListFields(piece, &tables);
        for (const auto* table : tables) {
            const auto* const row = table->is_repeated() ? table->message_type() : nullptr;
            // Uses "id" if the row has such a field, otherwise "hri". Tables with neither aren't
            // checked, and neither are maps, whose entries have only a key and a value.
            const auto* const key = row ? row->FindFieldByName(row->FindFieldByName("id") ? "id" : "hri") : nullptr;
            if (!key) continue;
            for (int i = 0; i < reflection.FieldSize(piece, table); ++i) {
                const Message& message = reflection.GetRepeatedMessage(piece, table, i);
                // A key that isn't text must be an int32, because GetInt32 stops the program for a
                // field of another type.
                const std::string id = key->cpp_type() == FieldDescriptor::CPPTYPE_STRING
                                           ? message.GetReflection()->GetString(message, key)
                                           : std::to_string(message.GetReflection()->GetInt32(message, key));
                // emplace keeps an entry that is already there, so on a repeated key `known` still
                // names the file that used it first.
                const auto [known, isNew] = _files.emplace(table->name() + ": " + key->name() + " " + id, file);
                if (!isNew) Fail(file + ": " + known->first, "this key is already used in " + known->second);
            }
        }
    }

private:
    // Maps a text such as "c_continent_room: id 5" to the file that first used this key. The table
    // is part of the text, so different tables may use the same id.
    std::map<std::string, std::string> _files;
};

pellavo::GameContent ReadFolder(const std::filesystem::path& folder) {
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.path().extension() == ".json") files.push_back(entry.path());
    // A directory is listed in no particular order. Sorting makes the order of merged rows the
    // same on every machine.
    std::sort(files.begin(), files.end());

    pellavo::GameContent content;
    Keys keys;
    for (const auto& file : files) {
        pellavo::GameContent piece;
        try {
            // A file that can't be read becomes an empty text, which the parser refuses, so it
            // isn't skipped silently. The last argument allows comments in the JSON.
            Merge(Json::parse(stage::ReadFile(file).value_or(""), nullptr, true, true), piece, file.string() + ": ");
        } catch (const Json::exception& error) {
            // Errors from the JSON library don't name the file, so it is added here. Those from
            // Fail already have it and pass by.
            Fail(file.string(), error.what());
        }
        keys.Add(piece, file.string());
        // Rows of repeated fields are appended. If two files set the same single field, the later
        // file in the sorted order wins.
        content.MergeFrom(piece);
    }
    // Sort rooms by the level at which they open: the lobby shows them in this order.
    auto& rooms = *content.mutable_c_continent_room();
    // Sorts the pointers, so no messages are copied. Rooms with the same level keep the order of
    // their files.
    std::stable_sort(rooms.pointer_begin(), rooms.pointer_end(),
        [](const auto* a, const auto* b) { return a->unlock_level_id() < b->unlock_level_id(); });
    return content;
}

}  // namespace

// Returns 2 for a wrong command line, and 1 after any error in reading or writing. All content is
// read and checked before OUTPUT is opened, so a mistake in the content leaves the old file as it
// was.
int main(int count, char** texts) {
    if (count != 3) {
        std::fputs(
            "pack_catalogue FOLDER OUTPUT\n"
            "  Merges the content in FOLDER/**.json into the file OUTPUT, which the game reads.\n",
            stderr);
        return 2;
    }
    try {
        std::string bytes;
        google::protobuf::io::StringOutputStream stream(&bytes);
        google::protobuf::io::CodedOutputStream output(&stream);
        // Writes map entries in sorted order, so that the same content gives the same bytes in
        // each run.
        output.SetSerializationDeterministic(true);
        ReadFolder(texts[1]).SerializeToCodedStream(&output);
        // The coded stream takes space in `bytes` ahead of what it has written. Trim gives the
        // unused part back; without it, the file could end with bytes that aren't content.
        output.Trim();
        if (!stage::WriteFile(texts[2], bytes)) throw std::runtime_error(std::string("can't write ") + texts[2]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
