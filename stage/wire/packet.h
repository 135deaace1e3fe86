// Reads and writes Socket.IO packets, such as events with attachments. They are sent in Engine.IO packets, each of
// which is a message of a WebSocket. Client and server use the same functions.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "stage/wire/transport.h"

namespace stage::wire {

// The revision of Engine.IO. Servers of Socket.IO 3 and 4 speak revision 4, those of Socket.IO 2 speak revision 3.
enum class Revision { Three = 3, Four = 4 };

enum class EngineType { Open, Close, Ping, Pong, Message, Upgrade, Noop };

struct EnginePacket {
    EngineType type = EngineType::Message;
    Frame content;
};

Frame Encode(EnginePacket packet, Revision revision);
// Reads a packet. Nullopt if it is damaged.
std::optional<EnginePacket> DecodeEngine(Frame frame, Revision revision);

// The first message that a server sends to each client. Times are in seconds.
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
    std::string data;   // JSON; for an event, its name and a placeholder for each attachment
    std::vector<std::string> attachments;
};

Packet MakeEvent(std::string_view name, std::string attachment);
// Returns a text from the packet's data: "sid" is the id in a connect packet, and "message" is the reason in an error
// packet. Empty if there is no such text.
std::string ReadMember(const Packet& packet, const char* name);

// Returns the packet's text, followed by its attachments.
std::vector<EnginePacket> Encode(Packet packet);

// A reader that puts packets together from the messages that carry them.
class PacketReader {
public:
    // Adds a message. If this completes a packet, stores the packet in `complete`. Returns false if the input is
    // damaged or too large: the connection can't be used any more.
    bool Read(Frame message, std::optional<Packet>& complete);

private:
    std::optional<Packet> _partial;
    std::size_t _missing = 0;
    std::size_t _size = 0;
};

}  // namespace stage::wire
