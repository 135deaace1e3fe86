// Stores players in an SQLite database, with a row for each message that is kept about a player.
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

    // Without a file, players are kept in memory. Throws if the file can't be used, for example because another server
    // has it open. If the database has no players yet, copies them from `former`, the file of older versions, which
    // stays in place.
    PlayerStore(const std::filesystem::path& file, const std::filesystem::path& former);
    ~PlayerStore();

    std::vector<int> Players() const;
    std::vector<Row> Read(int player) const;
    // Replaces the rows with the same player, type and place. Returns false if that fails, for example because the disk
    // is full. Then nothing has changed.
    bool Write(const std::vector<Row>& rows);

private:
    std::unique_ptr<SQLite::Database> _database;
};

}  // namespace practice
