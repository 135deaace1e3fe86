#include "practice/server.h"

#include <nlohmann/json.hpp>
#include <stdexcept>

#include "practice/accounts.pb.h"
#include "practice/handlers.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/trades.h"
#include "practice/whereabouts.h"
#include "protocol/cmdDataReload.pb.h"
#include "protocol/messages.pb.h"
#include "stage/core/log.h"
#include "stage/system/files.h"
#include "stage/wire/address.h"

namespace practice {

namespace {

using stage::wire::Session;

constexpr int FirstUserId = 1'000'000;
constexpr double SeatKept = 60;
constexpr int InternalError = 500;
constexpr long HighestSequence = 1'000'000'000;

// Answers that wait until all changes are stored. The file is written once for all commands that arrive together.
struct Unanswered {
    explicit Unanswered(Server&) {}

    struct Answer {
        std::function<void()> tell;
        // Called instead of `tell` if the command's changes can't be stored. Null if the command has changed nothing.
        std::function<void()> refuse;
    };
    std::vector<Answer> answers;
    int failures = 0;
    bool isFull = false;
};

// The connections whose players were asked to reload before a restart.
struct Asked {
    explicit Asked(Server&) {}

    std::vector<std::weak_ptr<stage::wire::Session>> sessions;
};

// Whether the client sends a command again after this error, under the same id. It must then be carried out, not
// answered from memory.
bool MeansSendAgain(int errorCode) { return errorCode == 666 || errorCode == 999; }

void SendAway(Session& session) {
    pellavo::Reload reload;
    reload.set_force(true);
    messages::CmdPush push;
    push.set_name(reload.GetDescriptor()->name());
    push.set_payload(Encode(reload));
    session.Emit("push", Encode(push));
}

std::string FindValue(const stage::wire::Query& query, std::string_view name) {
    for (const auto& [key, value] : query)
        if (key == name) return value;
    return {};
}

}  // namespace

std::string ToText(const Traffic& traffic) {
    static constexpr const char* Kinds[] = {"sends command", "gets answer", "gets push", "will get push", "misses push",
        "connects", "disconnects", "opens page", "note:"};
    std::string text = std::to_string(traffic.time) + ' ' + std::to_string(traffic.userId) + ' ' + Kinds[traffic.kind];
    for (const std::string& part : {traffic.name, traffic.msgId})
        if (!part.empty()) text += ' ' + part;
    if (traffic.errorCode) text += " error " + std::to_string(traffic.errorCode);
    if (traffic.sequence) text += " #" + std::to_string(traffic.sequence);
    return text + " (" + std::to_string(traffic.payload.size()) + " bytes)";
}

Server::Server(Options options)
    : _options(std::move(options)), _random(_options.seed.value_or(0)), _store(_options.file, _options.formerFile) {
    for (const std::string& given : _options.more) {
        const std::size_t space = given.find(' ');
        const Option* const option = Option::Find(given.substr(0, space));
        if (!option || option->TakesValue() != (space != std::string::npos))
            throw std::invalid_argument(
                "the practice server does not know this option, or its value is missing: " + given);
    }
    Load();
}

Server::~Server() = default;

UtcTime Server::UtcNow() const { return _options.start + std::chrono::milliseconds(std::llround(_now * 1000)); }

void Server::Poll(double now) {
    // Send answers before anything else: pushes must follow the answer that they belong to.
    Save();
    for (const auto& answer : std::exchange(Part<Unanswered>().answers, {})) answer.tell();
    while (!_due.empty() && _due.begin()->first <= now) {
        const auto next = _due.extract(_due.begin());
        _now = std::max(_now, next.key());
        next.mapped()();
    }
    _now = std::max(_now, now);
    for (const auto& session : std::vector(_sessions)) session->Poll(_now);
    Save();
    if (!_restartsAt) return;
    const bool haveAllGone =
        std::ranges::all_of(Part<Asked>().sessions, [](const auto& session) { return session.expired(); });
    // All players who were asked to reload have disconnected, but there are new connections, for example of players who
    // have already reloaded. Let them play on, without a restart.
    if (haveAllGone && !_sessions.empty()) return _restartsAt.reset();
    if (haveAllGone || _now >= *_restartsAt) OnRestart();
}

void Server::After(double seconds, std::function<void()> action) { _due.emplace(_now + seconds, std::move(action)); }

void Server::AnswerNext(const std::string& command, const google::protobuf::Message& answer) {
    Plan(command, {.answer = Encode(answer)});
}

void Server::Plan(const std::string& command, Mishap mishap) {
    if (!Handlers::FindCommand(command)) throw std::invalid_argument("no command is named " + command);
    _mishaps[command].push_back(std::move(mishap));
}

std::uint32_t Server::Random() {
    return _options.seed ? static_cast<std::uint32_t>(_random()) : std::random_device()();
}

std::string Server::MakeKey() {
    std::string key;
    for (int i = 0; i < 4; ++i) {
        char digits[9];
        std::snprintf(digits, sizeof digits, "%08x", Random());
        key += digits;
    }
    return key;
}

Player& Server::SignIn(const std::string& serverKey, int userId) {
    for (const auto& [id, player] : _players) {
        const bool isOwner = !serverKey.empty() && player->GetAccount().serverkey() == serverKey;
        if (isOwner || (_options.trustsUserId && id == userId)) return *player;
    }
    Player& player = AddPlayer(_players.empty() ? FirstUserId : _players.rbegin()->first + 1);
    Account& account = player.ChangeAccount();
    account.set_serverkey(MakeKey());
    account.set_jwt(MakeKey());
    account.set_longlivedtoken(MakeKey());
    account.set_createdat(UtcNow().time_since_epoch().count());
    return player;
}

Player& Server::AddPlayer(int id) { return *(_players[id] = std::make_unique<Player>(*this, id)); }

Player* Server::FindPlayer(int userId) {
    const auto found = _players.find(userId);
    return found == _players.end() ? nullptr : found->second.get();
}

Player* Server::FindPlayer(const std::function<bool(const Account&)>& isMeant) const {
    for (const auto& [id, player] : _players)
        if (isMeant(player->GetAccount())) return player.get();
    return nullptr;
}

std::vector<Player*> Server::Players() const {
    std::vector<Player*> players;
    for (const auto& [id, player] : _players) players.push_back(player.get());
    return players;
}

void Server::PushToAll(const google::protobuf::Message& push) {
    for (const auto& [id, player] : _players)
        if (player->IsConnected()) player->Push(push);
}

Player* Server::FindByJwt(const std::string& jwt) const {
    // Closed accounts have an empty token. An empty `jwt` must not find them.
    return jwt.empty() ? nullptr : FindPlayer([&](const Account& account) { return account.jwt() == jwt; });
}

void Server::Load() {
    _players.clear();
    for (const int id : _store.Players()) AddPlayer(id);
}

void Server::Save() {
    std::vector<PlayerStore::Row> rows;
    for (const auto& [id, player] : _players)
        for (const auto& place : player->_changed)
            rows.push_back({id, place.first->full_name(), place.second, Encode(player->Remembered(place))});
    if (rows.empty()) return;
    const bool isStored = _store.Write(rows);
    // If the changes can't be stored, undo them, as if the commands had never been sent.
    for (const auto& [id, player] : _players)
        if (isStored) player->_changed.clear();
        else if (!player->_changed.empty()) player->Restore();
    auto& unanswered = Part<Unanswered>();
    unanswered.failures += !isStored;
    for (auto& answer : unanswered.answers)
        if (const auto refuse = std::exchange(answer.refuse, nullptr); refuse && !isStored) answer.tell = refuse;
    if (std::exchange(unanswered.isFull, !isStored) == isStored)
        Note({.name = isStored
                          ? "Players can be saved again"
                          : "Players can't be saved: commands that change them are refused until this works again"});
}

void Server::OnRequest(stage::wire::Request request, std::function<void(stage::wire::Answer)> reply) {
    const std::string path = request.url.substr(0, request.url.find('?'));
    Note({.kind = Traffic::Page, .name = path, .payload = request.body});
    if (auto asset = FindAsset(path)) return reply({.status = 200, .body = std::move(*asset)});
    const PageHandler* const handler = Handlers::FindPage(path);
    if (!handler) return reply({.status = 404});
    Report(path);
    try {
        const int failures = Part<Unanswered>().failures;
        auto answer = (*handler)(*this, request);
        Save();
        if (Part<Unanswered>().failures != failures) throw Refusal{InternalError};
        reply(std::move(answer));
    } catch (const Refusal&) {
        reply({.status = 400});
    } catch (const std::exception&) {
        stage::LogCurrentException("[Practice] " + path);
        reply({.status = InternalError});
    }
}

// Returns a video, a profile picture or a published asset. Of the published assets, clients first request the version
// of the manifest, then the manifest, then the bundles that it lists.
std::optional<std::string> Server::FindAsset(const std::string& path) {
    if (path.starts_with("/videos/") && path.find("..") == path.npos) return stage::ReadFile("assets" + path);
    if (path.starts_with("/profile/") && path.find("..") == path.npos)
        return stage::ReadFile("practice/pictures" + path.substr(path.rfind('/')));
    const auto manifest = _assets.find("manifest.json");
    if (manifest == _assets.end() || !path.starts_with("/AssetBundles/")) return std::nullopt;
    const std::string name = path.substr(path.rfind('/') + 1);
    if (name.starts_with("BundleManifest_")) return manifest->second;
    if (name.starts_with("ManifestVersion-")) {
        const auto document = nlohmann::json::parse(manifest->second, nullptr, false);
        if (!document.is_object() || !document.contains("hash") || !document["hash"].is_string()) {
            Note({.name = "manifest.json has no valid hash, so " + path + " is not answered"});
            return std::nullopt;
        }
        return nlohmann::json{{"ManifestHash", document["hash"]}, {"BuildId", 2}}.dump();
    }
    const auto bundle = _assets.find(name);
    return bundle == _assets.end() ? std::nullopt : std::optional(bundle->second);
}

void Server::OnSocket(std::string url, std::shared_ptr<stage::wire::WebSocket> socket) {
    const auto query = stage::wire::ParseQuery(url.substr(std::min(url.find('?'), url.size())));
    Player* const player = FindByJwt(FindValue(query, "jwt"));
    if (!player) return Note({.name = "a connection was refused: its key belongs to no player"});

    std::optional<int> lastPlayed;
    if (FindValue(query, "reconnect") == "true")
        lastPlayed = static_cast<int>(
            std::clamp(std::strtol(FindValue(query, "sequence").c_str(), nullptr, 10), 0L, HighestSequence));

    const auto session = std::make_shared<Session>(std::move(socket), url, stage::wire::Handshake{MakeKey()});
    _sessions.push_back(session);
    const std::string game = FindValue(query, "access_token");
    session->onOpen = [this, player, lastPlayed, game, weak = std::weak_ptr(session)] {
        // If the player has since started another client, perhaps on another device, make this one reload: it doesn't
        // know what has happened there.
        if (lastPlayed && game < player->GetAccount().latestgame()) return SendAway(*weak.lock());
        player->ChangeAccount().set_latestgame(game);
        Note({.userId = player->Id(), .kind = Traffic::Connected, .sequence = lastPlayed.value_or(0)});
        // A client that has just started requests what the player owns. Finish the commands of the previous client
        // first, so that their results are included.
        while (!lastPlayed && !player->_running.empty()) Finish(*player, player->_running.begin()->first);
        player->Arrive(weak.lock(), lastPlayed);
    };
    // Ignore what an old connection still delivers after the player has connected again: the client repeats it over the
    // new one.
    session->onEvent = [this, player, weak = std::weak_ptr(session)](const stage::wire::Packet& event) {
        if (player->_session == weak.lock()) Receive(*player, event);
    };
    session->onEnd = [this, player, session = session.get()](auto, const std::string&) { Leave(*player, session); };
}

void Server::Leave(Player& player, const Session* session) {
    const auto place = std::find_if(
        _sessions.begin(), _sessions.end(), [&](const auto& candidate) { return candidate.get() == session; });
    if (place == _sessions.end()) return;
    const auto kept = *place;
    _sessions.erase(place);
    if (player._session != kept) return;

    player._session.reset();
    Part<Whereabouts>().Moved(player.Id());
    Note({.userId = player.Id(), .kind = Traffic::Disconnected});
    After(SeatKept, [&player, absence = ++player._absences] {
        if (!player._session && absence == player._absences) player.LeaveRoom();
    });
}

void Server::ClearRooms() {
    for (const auto& [id, player] : _players) player->LeaveRoom();
    Save();
}

void Server::AnnounceRestart() {
    // Seconds. This is enough for the longest round outside the tutorial, and for the player's car to drive past the
    // prizes after it.
    constexpr double Patience = 300;
    _restartsAt = _now + Patience;
    Part<Asked>().sessions.assign(_sessions.begin(), _sessions.end());
    for (const auto& [id, player] : _players)
        if (player->IsConnected()) player->Push(pellavo::Reload());
}

void Server::OnRestart() {
    ClearRooms();
    _restartsAt.reset();
    _sessions.clear();
    _due.clear();
    _mishaps.clear();
    _parts.clear();
    Load();
}

void Server::Receive(Player& player, const stage::wire::Packet& event) {
    messages::CmdRequest request;
    if (event.event != "request" || event.attachments.size() != 1 || !request.ParseFromString(event.attachments[0]))
        return Note({.userId = player.Id(), .name = "a damaged command was ignored"});
    Note({.userId = player.Id(),
        .kind = Traffic::Request,
        .name = request.name(),
        .msgId = request.msgid(),
        .payload = request.params()});

    // Seats are lost in a restart. Carry out a repeated join_room then, so that the player gets a new seat instead of
    // the old answer.
    const bool isSeatLost = request.name() == "join_room" && !player.IsInRoom();
    if (const std::string* answer = player.FindAnswer(request.msgid()); answer && !isSeatLost)
        return player.ReplyAgain(request.msgid(), *answer);
    if (player._running.contains(request.msgid())) return;

    Mishap mishap;
    if (const auto planned = _mishaps.find(request.name()); planned != _mishaps.end() && !planned->second.empty()) {
        mishap = planned->second.front();
        planned->second.pop_front();
    }
    player._running[request.msgid()] = [this, &player, request, mishap] { Run(player, request, mishap); };
    if (mishap.delay <= 0) return Finish(player, request.msgid());
    After(mishap.delay, [this, &player, id = request.msgid()] { Finish(player, id); });
}

void Server::Finish(Player& player, const std::string& msgId) {
    if (const auto command = player._running.extract(msgId)) command.mapped()();
}

void Server::Run(Player& player, const messages::CmdRequest& request, const Mishap& mishap) {
    messages::CmdResponse response;
    response.set_name(request.name());
    response.set_msgid(request.msgid());
    const auto changesBefore = _changes;
    // If a test drops the answer, don't remember the pushes that follow it: they are still sent, and must not be
    // repeated.
    if (!mishap.isAnswerDropped) player._answering = request.msgid();
    Part<Trades>().command = request.name();
    try {
        if (mishap.errorCode) throw Refusal{mishap.errorCode};
        if (mishap.answer) response.set_payload(*mishap.answer);
        else if (const CommandHandler* const handler = Handlers::FindCommand(request.name()))
            response.set_payload((*handler)(player, request.params()));
        else
            Note({.userId = player.Id(),
                .name = "no handler is registered for " + request.name() + "; its answer is empty"});
        response.set_success(true);
    } catch (const Refusal& refusal) {
        response.set_errorcode(refusal.errorCode);
    } catch (const std::exception&) {
        stage::LogCurrentException("[Practice] " + request.name());
        response.set_errorcode(InternalError);
    }
    player._answering.clear();
    Part<Trades>().command.clear();

    const std::string envelope = Encode(response);
    // The answer is stored together with everything that the command has changed, for any player.
    const bool hasChanged = _changes != changesBefore;
    if (!MeansSendAgain(response.errorcode())) player.Remember(request.msgid(), envelope, hasChanged);
    const auto reply = [&player, isAnswerDropped = mishap.isAnswerDropped](const std::string& answer) {
        if (!isAnswerDropped) player.Reply(answer);
    };
    if (!_options.file.empty()) {
        response.clear_payload();
        response.set_success(false);
        response.set_errorcode(InternalError);
        const auto refuse = [reply, refusal = Encode(response)] { reply(refusal); };
        return Part<Unanswered>().answers.push_back({.tell = [reply, envelope] { reply(envelope); },
            .refuse = hasChanged ? std::function<void()>(refuse) : nullptr});
    }
    Save();
    reply(envelope);
}

void Server::Note(Traffic traffic) {
    traffic.time = _now;
    if (traffic.kind == Traffic::Remark) stage::Log("[Practice] " + traffic.name);
    if (onTraffic) onTraffic(traffic);
}

}  // namespace practice
