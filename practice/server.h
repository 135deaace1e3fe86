// A small game server for one machine. Tests run it in their own process. Players connect to the program
// practice_server, which runs it.
#pragma once

#include <chrono>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <random>
#include <set>
#include <string>
#include <typeindex>
#include <vector>

#include "practice/player_store.h"
#include "stage/wire/session.h"
#include "stage/wire/transport.h"

namespace google::protobuf {
class Message;
}
namespace messages {
class CmdRequest;
}

namespace practice {

class Account;
class Player;

using UtcTime = std::chrono::sys_time<std::chrono::milliseconds>;

struct Options {
    // The database of players. If empty, players are kept in memory for as long as the server object exists, even if it
    // restarts.
    std::filesystem::path file;
    // The file in which older versions keep players; an empty database copies them from there. The database needs a
    // name of its own: older versions would take it for a damaged file.
    std::filesystem::path formerFile;
    // The server's date and time when Poll's `now` is 0.
    UtcTime start{std::chrono::sys_days{std::chrono::January / 1 / 2025}};
    // How far the players' clocks are ahead of UTC.
    std::chrono::minutes zone{0};
    // Makes random numbers and players' keys repeatable. Without a seed, nobody can guess the keys.
    std::optional<std::uint64_t> seed;
    // For development: signs in anybody who knows an account's number, without its key.
    bool trustsUserId = false;
    // How many bots play in each room.
    int bots = 0;
    // Players below this level are lifted to it when they sign in.
    int level = 1;
    // Whether new players of level 1 get the tutorial, and play their first rounds in a room of their own.
    bool hasTutorial = false;
    // Whether all players count as staff, who can enter rooms and sagas that aren't open yet, and see which players are
    // bots.
    bool isSystem = false;
    // Whether everybody who signs in is asked to update the game first.
    bool demandsUpdate = false;
    // Experiments to switch on, besides those that are on by default.
    std::set<std::string> flags;
    // Options of single features, written as on the command line: "--race cup". See option.h.
    std::vector<std::string> more;
};

// An event on the network, such as a command, a push or a new connection, or else a remark by the server. For logs and
// tests.
struct Traffic {
    enum Kind { Request, Response, Push, DelayedPush, MissedPush, Connected, Disconnected, Page, Remark };
    double time = 0;
    int userId = 0;
    Kind kind = Remark;
    std::string name;  // the name of the command or push, the path of the page, or the text of the remark
    std::string msgId;
    int errorCode = 0;
    int sequence = 0;
    std::string payload;
};

std::string ToText(const Traffic& traffic);

class Server final : public stage::wire::Service {
public:
    explicit Server(Options options = {});
    ~Server() override;

    const Options& GetOptions() const { return _options; }
    // The address for clients, without a slash at the end.
    const std::string& Address() const { return _address; }
    void SetAddress(std::string address) { _address = std::move(address); }
    double Now() const { return _now; }
    UtcTime UtcNow() const;
    // Carries out everything that is due. `now` is in seconds, on any clock that never runs backwards.
    void Poll(double now);
    void After(double seconds, std::function<void()> action);
    // 32 random bits. They are repeatable with a seed, and unpredictable without one.
    std::uint32_t Random();

    // What a feature keeps for all players together, such as the rooms. It is created on first use and lost when the
    // server restarts.
    template <class T>
    T& Part() {
        auto& part = _parts[typeid(T)];
        if (!part) part = std::make_shared<T>(*this);
        return *std::static_pointer_cast<T>(part);
    }

    // Returns the player with this key, or a new one. `userId` counts only if Options::trustsUserId is set.
    Player& SignIn(const std::string& serverKey, int userId);
    Player* FindPlayer(int userId);
    Player* FindByJwt(const std::string& jwt) const;
    Player* FindPlayer(const std::function<bool(const Account&)>& isMeant) const;
    std::vector<Player*> Players() const;
    void PushToAll(const google::protobuf::Message& push);

    // Call this before the server ends. Players can't return to their seats afterwards, so what they have won there is
    // sent to them in a letter.
    void ClearRooms();
    // Asks all connected players to finish their round and reload. The server restarts when all of them have
    // disconnected, or after five minutes. It doesn't restart if there are already new connections when the last old
    // one ends.
    void AnnounceRestart();

    // Offers clients newer assets than they came with: the files that tools/pack_assets wrote, by name.
    void Publish(std::map<std::string, std::string> assets) { _assets = std::move(assets); }

    // For tests: refuses the next command of this name, carries it out later, or carries it out without sending the
    // answer.
    void RefuseNext(const std::string& command, int errorCode) { Plan(command, {.errorCode = errorCode}); }
    void DelayNext(const std::string& command, double seconds) { Plan(command, {.delay = seconds}); }
    void DropNextAnswer(const std::string& command) { Plan(command, {.isAnswerDropped = true}); }
    // Sends this answer to the next command of this name, and doesn't carry the command out.
    void AnswerNext(const std::string& command, const google::protobuf::Message& answer);

    // For tests: changes messages and their timing, to imitate other servers.
    struct Quirks {
        // Called with each answer, push and catalogue before it is sent, and may change it.
        std::function<void(google::protobuf::Message& message)> change;
        // Seconds from an answer to the pushes that belong to it. If negative, these pushes come before the answer.
        double pushDelay = 0;
    };
    Quirks quirks;

    std::function<void(const Traffic& traffic)> onTraffic;
    // Called with what happens on the server, for the log of the program that runs it.
    std::function<void(const std::string& report)> onReport;
    void Report(const std::string& report) const {
        if (onReport) onReport(report);
    }

    void OnRequest(stage::wire::Request request, std::function<void(stage::wire::Answer)> reply) override;
    void OnSocket(std::string url, std::shared_ptr<stage::wire::WebSocket> socket) override;
    // Disconnects all players and forgets everything except what is stored about them.
    void OnRestart() override;

private:
    friend class Player;

    struct Mishap {
        int errorCode = 0;
        double delay = 0;
        bool isAnswerDropped = false;
        std::optional<std::string> answer;
    };

    std::string MakeKey();
    Player& AddPlayer(int id);
    void Load();
    // Stores everything that has changed about any player.
    void Save();
    // Carries out a command that is still waiting, and answers it.
    void Finish(Player& player, const std::string& msgId);
    void Run(Player& player, const messages::CmdRequest& request, const Mishap& mishap);
    // Throws if there is no such command.
    void Plan(const std::string& command, Mishap mishap);

    void Receive(Player& player, const stage::wire::Packet& event);
    void Leave(Player& player, const stage::wire::Session* session);
    void Note(Traffic traffic);
    std::optional<std::string> FindAsset(const std::string& path);

    const Options _options;
    std::string _address = "http://practice";
    double _now = 0;
    std::mt19937_64 _random;
    PlayerStore _store;
    std::map<int, std::unique_ptr<Player>> _players;
    // How many changes there have been to players. It shows whether a command has changed anything.
    std::int64_t _changes = 0;
    std::map<std::type_index, std::shared_ptr<void>> _parts;
    std::vector<std::shared_ptr<stage::wire::Session>> _sessions;
    std::multimap<double, std::function<void()>> _due;
    std::map<std::string, std::deque<Mishap>> _mishaps;
    std::map<std::string, std::string> _assets;
    std::optional<double> _restartsAt;
};

}  // namespace practice
