// Where players are kept: an SQLite database with a row for each message about one of them.
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

namespace SQLite {
class Database;
}

namespace practice {

class PlayerStore {
public:
    struct Row {
        int player;
        std::string type;  // of the message
        int place;         // among the player's messages of that type
        std::string message;
    };

    // Without a file they are kept as long as this lives. Throws when nobody should write to the file now.
    // While it has no players, it takes them over from the former one, which stays as it is.
    PlayerStore(const std::filesystem::path& file, const std::filesystem::path& former);
    ~PlayerStore();

    std::vector<int> Players() const;
    std::vector<Row> Read(int player) const;
    // In place of what was there. False when there is no room: then nothing has changed.
    bool Write(const std::vector<Row>& rows);

private:
    std::unique_ptr<SQLite::Database> _database;
};

}  // namespace practice
