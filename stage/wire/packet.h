// Socket.IO as it travels in the messages of a WebSocket: packets of Engine.IO, and in them events with attachments.
// Client and server read and write with the same functions.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "stage/wire/transport.h"

namespace stage::wire {

// Of Engine.IO. Servers of Socket.IO 3 and 4 speak revision 4, those of Socket.IO 2 revision 3.
enum class Revision { Three = 3, Four = 4 };

enum class EngineType { Open, Close, Ping, Pong, Message, Upgrade, Noop };

struct EnginePacket {
    EngineType type = EngineType::Message;
    Frame content;
};

Frame Encode(EnginePacket packet, Revision revision);
// Nothing for a damaged one.
std::optional<EnginePacket> DecodeEngine(Frame frame, Revision revision);

// What a server tells whoever connects. Times are in seconds.
struct Handshake {
    std::string id;
    double pingInterval = 25;
    double pingTimeout = 20;
};

std::string Encode(const Handshake& handshake);
std::optional<Handshake> DecodeHandshake(std::string_view text);

enum class PacketType { Connect, Disconnect, Event, Acknowledge, Error, BinaryEvent, BinaryAcknowledge };

struct Packet {
    PacketType type = PacketType::Event;
    std::string space = "/";
    std::string event;  // name of an event
    std::string data;   // JSON; an event's holds its name first, then a placeholder for each attachment
    std::vector<std::string> attachments;
};

Packet MakeEvent(std::string_view name, std::string attachment);
// The id or message in the data of a connect or error packet; empty where there is none.
std::string ReadMember(const Packet& packet, const char* name);

// The packet's text, then its attachments.
std::vector<EnginePacket> Encode(Packet packet);

// Puts packets together from the messages that carry them.
class PacketReader {
public:
    // False for damaged or oversized input, after which the connection is of no more use.
    bool Read(Frame message, std::optional<Packet>& complete);

private:
    std::optional<Packet> _partial;
    std::size_t _missing = 0;
    std::size_t _size = 0;
};

}  // namespace stage::wire
