// A small game server for one machine: tests run it inside their process, people play against the program around it.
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
    // Where players are kept. Without it they live as long as the server object, restarts included.
    std::filesystem::path file;
    // Where older versions keep them. They would take a database for a damaged file.
    std::filesystem::path formerFile;
    // The date at which the clock that Poll is given shows 0.
    UtcTime start{std::chrono::sys_days{std::chrono::January / 1 / 2025}};
    // How far the players' clocks are ahead of UTC.
    std::chrono::minutes zone{0};
    // Keys repeat from it. Without one nobody can guess them.
    std::optional<std::uint64_t> seed;
    // For development: opens an account to whoever names its number.
    bool trustsUserId = false;
    // That play along in each room.
    int bots = 0;
    // Whoever comes in has at least this one.
    int level = 1;
    // New players of level 1 are shown around, and play their first rounds in a room of their own.
    bool hasTutorial = false;
    // Everybody is one of the house's own people, and sees who is a bot.
    bool isSystem = false;
    // Nobody comes in with the game that he has.
    bool demandsUpdate = false;
    // Experiments that are on, besides those of all players.
    std::set<std::string> flags;
    // Those of features, as on the command line: "--race cup". See option.h.
    std::vector<std::string> more;
};

// What went over the wire, for those who want to look.
struct Traffic {
    enum Kind { Request, Response, Push, MissedPush, Connected, Disconnected, Page, Remark };
    double time = 0;
    int userId = 0;
    Kind kind = Remark;
    std::string name;  // of the command or push, path of the page, text of the remark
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
    // How clients reach it, without a final slash.
    const std::string& Address() const { return _address; }
    void SetAddress(std::string address) { _address = std::move(address); }
    double Now() const { return _now; }
    UtcTime UtcNow() const;
    // Carries out what is due. `now` in seconds, from any clock that never runs backwards.
    void Poll(double now);
    void After(double seconds, std::function<void()> action);
    // 32 bits that repeat from the seed, or cannot be guessed.
    std::uint32_t Random();

    // What a feature runs for all players, such as the rooms. Made when it is first asked for, and gone with a restart.
    template <class T>
    T& Part() {
        auto& part = _parts[typeid(T)];
        if (!part) part = std::make_shared<T>(*this);
        return *std::static_pointer_cast<T>(part);
    }

    // The owner of the key, or a new player.
    Player& SignIn(const std::string& serverKey, int userId);
    Player* FindPlayer(int userId);
    Player* FindByJwt(const std::string& jwt) const;
    Player* FindPlayer(const std::function<bool(const Account&)>& isHim) const;
    std::vector<Player*> Players() const;
    void PushToAll(const google::protobuf::Message& push);

    // Before it ends: nobody comes back to his seat, and what he has won there waits in his mail.
    void ClearRooms();
    // Asks everybody to finish and come back. It begins anew when the last one has gone, or after five minutes.
    void AnnounceRestart();

    // Newer assets than the game brought along: what tools/pack_assets wrote, by file name.
    void Publish(std::map<std::string, std::string> assets) { _assets = std::move(assets); }

    // For tests: what becomes of the next command of that name. A delayed or swallowed one is carried out.
    void RefuseNext(const std::string& command, int errorCode) {
        _mishaps[command].push_back({.errorCode = errorCode});
    }
    void DelayNext(const std::string& command, double seconds) { _mishaps[command].push_back({.delay = seconds}); }
    void SwallowNext(const std::string& command) { _mishaps[command].push_back({.isSwallowed = true}); }
    // In place of what a feature would say.
    void AnswerNext(const std::string& command, const google::protobuf::Message& answer);

    // For tests: the same, as another server may say it.
    struct Manner {
        // An answer, a push or the catalogue, on its way out.
        std::function<void(google::protobuf::Message& message)> change;
        // Of pushes that belong to an answer, in seconds after it. Below 0 they come before it.
        double pushDelay = 0;
    };
    Manner manner;

    std::function<void(const Traffic& traffic)> onTraffic;
    // What happens here, for the log of whoever runs it.
    std::function<void(const std::string& report)> onReport;
    void Report(const std::string& report) const {
        if (onReport) onReport(report);
    }

    void OnRequest(stage::wire::Request request, std::function<void(stage::wire::Answer)> reply) override;
    void OnSocket(std::string url, std::shared_ptr<stage::wire::WebSocket> socket) override;
    // Everybody is thrown out, and nothing is remembered but the accounts.
    void OnRestart() override;

private:
    friend class Player;

    struct Mishap {
        int errorCode = 0;
        double delay = 0;
        bool isSwallowed = false;
        std::optional<std::string> answer;
    };

    std::string MakeKey();
    Player& AddPlayer(int id);
    void Load();
    // What has changed of all players.
    void Save();
    // Carries out a command that is still waiting, and answers it.
    void Finish(Player& player, const std::string& msgId);
    void Run(Player& player, const messages::CmdRequest& request, const Mishap& mishap);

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
    // Of players, since the server began.
    std::int64_t _changes = 0;
    std::map<std::type_index, std::shared_ptr<void>> _parts;
    std::vector<std::shared_ptr<stage::wire::Session>> _sessions;
    std::multimap<double, std::function<void()>> _due;
    std::map<std::string, std::deque<Mishap>> _mishaps;
    std::map<std::string, std::string> _assets;
    std::optional<double> _restartsAt;
};

}  // namespace practice
