/*
 * Keeps players as rows of one SQLite table, keyed by player, message type and place, with the
 * encoded message as a blob. The constructor opens and checks the database, starts a new one if
 * the old one is damaged, and copies the former players into a database that has none. After that,
 * Read gets a player's rows and Write replaces rows in one transaction.
 */
#include "practice/player_store.h"

#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

#include "practice/accounts.pb.h"
#include "practice/former_players.pb.h"
#include "practice/handlers.h"
#include "stage/core/log.h"
#include "stage/system/files.h"

namespace practice {

namespace {

using Rows = std::vector<PlayerStore::Row>;

std::unique_ptr<SQLite::Database> Open(const std::filesystem::path& file) {
    std::error_code ignored;
    std::filesystem::create_directories(file.parent_path(), ignored);
    auto database = std::make_unique<SQLite::Database>(
        file.empty() ? ":memory:" : file.string(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE);
    // Make the file private before anything is in it. SQLite gives the same permissions to the -wal file beside it.
    using std::filesystem::perms;
    std::filesystem::permissions(file, perms::owner_read | perms::owner_write, ignored);
    // Lock the database: two servers would overwrite each other's players.
    database->exec("PRAGMA locking_mode = EXCLUSIVE");
    // The exclusive lock is taken with the first access to the file, so from here on a statement
    // fails with SQLITE_BUSY if another server has it.
    database->exec("PRAGMA journal_mode = WAL");
    database->exec("PRAGMA synchronous = FULL");
    database->exec(
        "CREATE TABLE IF NOT EXISTS players (player INTEGER, type TEXT, place INTEGER, message BLOB, "
        "PRIMARY KEY (player, type, place)) WITHOUT ROWID");
    const std::string state = database->execAndGet("PRAGMA quick_check");
    if (state != "ok") throw SQLite::Exception(state, SQLITE_CORRUPT);
    return database;
}

bool AddRows(Rows& rows, const FormerPlayers::Player& player) {
    const auto add = [&](const std::string& type, int place, std::string message) {
        rows.push_back({player.userid(), type, place, std::move(message)});
    };
    // The type is what follows the last slash: "x/a.B" gives "a.B". Without a slash, rfind returns
    // npos, adding 1 gives 0, and the whole string stays.
    for (const auto& state : player.state())
        add(state.type_url().substr(state.type_url().rfind('/') + 1), 0, state.value());
    for (int i = 0; i < player.answers_size(); ++i) {
        KeptAnswer answer = player.answers(i);
        answer.set_number(i);
        add(answer.GetTypeName(), i, Encode(answer));
    }
    // The account is parsed from the player's own bytes, which works for fields that have the same
    // number in both types. Fields that Account doesn't know are dropped, so that they don't end
    // up in its row.
    Account account;
    const bool isWhole = account.ParseFromString(Encode(player));
    account.DiscardUnknownFields();
    add(account.GetTypeName(), 0, Encode(account));
    return isWhole;
}

Rows ReadFormer(const std::filesystem::path& file) {
    const auto content = stage::ReadFile(file);
    if (!content && stage::IsUnreadable(file))
        throw std::runtime_error("can't read the players in " + file.string() + "; check its permissions");
    FormerPlayers players;
    Rows rows;
    if (players.ParseFromString(content.value_or("")) &&
        std::ranges::all_of(players.players(), [&](const auto& player) { return AddRows(rows, player); }))
        return rows;
    // One player whose account can't be parsed is enough to get here. The rows collected so far
    // are then dropped, too.
    stage::SetAside(file);
    return {};
}

}  // namespace

PlayerStore::PlayerStore(const std::filesystem::path& file, const std::filesystem::path& former) {
    // Lock the file while opening it: two servers that start at the same time must not both move a damaged file away.
    std::optional<stage::FileLock> lock;
    if (!file.empty()) lock.emplace(file);
    try {
        _database = Open(file);
    } catch (const SQLite::Exception& error) {
        const int code = error.getErrorCode();
        if (code == SQLITE_BUSY)
            throw std::runtime_error("another practice server is using the players in " + file.string());
        if (code != SQLITE_NOTADB && code != SQLITE_CORRUPT)
            throw std::runtime_error("can't save players in " + file.string() + ": " + error.what());
        stage::SetAside(file);
        // The log belongs to the damaged database. If it stayed, SQLite would find it beside the
        // new file of the same name.
        if (std::filesystem::exists(file.string() + "-wal")) stage::SetAside(file.string() + "-wal");
        _database = Open(file);
    }
    // This is tried at each start until the database has a player. Write stores all rows or none,
    // so a copy that fails halfway is repeated in full next time.
    if (Players().empty() && !Write(ReadFormer(former)))
        throw std::runtime_error(
            "can't copy the players in " + former.string() + " to the new database; is the disk full?");
}

PlayerStore::~PlayerStore() = default;

std::vector<int> PlayerStore::Players() const {
    std::vector<int> players;
    SQLite::Statement read(*_database, "SELECT DISTINCT player FROM players");
    while (read.executeStep()) players.push_back(read.getColumn(0));
    return players;
}

Rows PlayerStore::Read(int player) const {
    Rows rows;
    SQLite::Statement read(*_database, "SELECT type, place, message FROM players WHERE player = ?");
    read.bind(1, player);
    while (read.executeStep()) rows.push_back({player, read.getColumn(0), read.getColumn(1), read.getColumn(2)});
    return rows;
}

// The try block spans the whole function, so the transaction is destroyed, and thereby rolled
// back, before the handler runs.
bool PlayerStore::Write(const std::vector<Row>& rows) try {
    SQLite::Transaction transaction(*_database);
    // Don't write rows that haven't changed.
    SQLite::Statement write(*_database,
        "INSERT INTO players VALUES (?, ?, ?, ?) ON CONFLICT DO "
        "UPDATE SET message = excluded.message WHERE message != excluded.message");
    for (const auto& [player, type, place, message] : rows) {
        write.bind(1, player);
        write.bind(2, type);
        write.bind(3, place);
        write.bindNoCopy(4, message.data(), static_cast<int>(message.size()));
        write.exec();
        // SQLite refuses to bind new values to a statement that has run until it is reset.
        write.reset();
    }
    transaction.commit();
    return true;
} catch (const SQLite::Exception& error) {
    stage::LogError("[Practice] could not save the players: " + std::string(error.what()));
    return false;
}

}  // namespace practice
