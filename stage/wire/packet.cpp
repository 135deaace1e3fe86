/*
 * Converts packets to and from the messages that carry them, in two layers. Outgoing, one Encode
 * turns a packet into a text followed by its attachments, and another adds the type of the outer
 * layer to each where the revision needs it. Incoming, DecodeEngine takes that type off, and
 * PacketReader collects a text and its attachments until the packet is complete. Damaged input
 * gives an empty result or false, and JSON is parsed with exceptions turned off.
 */
#include "stage/wire/packet.h"

#include <charconv>

#include <nlohmann/json.hpp>

namespace stage::wire {

namespace {

using Json = nlohmann::json;

// Limits for what the other end may send. A connection that exceeds them is broken or hostile.
constexpr std::size_t MaxAttachments = 64;
// Applies to all attachments of a packet together, and is also announced to clients in the
// handshake.
constexpr std::size_t MaxPacketSize = 64 << 20;
constexpr std::size_t MaxTextSize = 1 << 20;

// The type of a packet is its first byte: a digit in a text, or a number in a binary message of revision 3.
constexpr char FirstDigit = '0';

// The order of the enumerators is the numbering on the wire, so it must not change:
// EngineType::Message is 4 and is sent as '4' in a text.
constexpr int Number(auto type) { return static_cast<int>(type); }
constexpr char Digit(auto type) { return static_cast<char>(FirstDigit + Number(type)); }

bool IsBinary(PacketType type) { return type == PacketType::BinaryEvent || type == PacketType::BinaryAcknowledge; }
bool IsEvent(PacketType type) { return type == PacketType::Event || type == PacketType::BinaryEvent; }

// Returns the name of an event, which is the first of its arguments.
std::optional<std::string> ReadName(std::string_view data) {
    std::size_t begin = data.find_first_not_of(" \t\r\n", 1);
    if (!data.starts_with('[') || begin == data.npos || data[begin] != '"') return std::nullopt;
    // Looks for the closing quote and skips the character after each backslash, so an escaped
    // quote doesn't end the name. The skip may pass the end of the data. In ["chat",1], `begin` is
    // 1, `end` becomes 6, and the six characters from 1 are parsed.
    std::size_t end = begin + 1;
    while (end < data.size() && data[end] != '"') end += data[end] == '\\' ? 2 : 1;
    if (end >= data.size()) return std::nullopt;
    const Json name = Json::parse(data.substr(begin, end + 1 - begin), nullptr, false);
    return name.is_string() ? std::optional(name.get<std::string>()) : std::nullopt;
}

// Reads a packet's text: type, number of attachments, namespace, id of an acknowledgement, data.
std::optional<Packet> ReadText(std::string_view text, std::size_t& attachments) {
    if (text.empty() || text.size() > MaxTextSize) return std::nullopt;
    const int type = text[0] - FirstDigit;
    if (type < 0 || type > Number(PacketType::BinaryAcknowledge)) return std::nullopt;
    text.remove_prefix(1);

    Packet packet{.type = static_cast<PacketType>(type)};
    if (IsBinary(packet.type)) {
        // Only binary packets carry a count, as in "51-" for an event with one attachment. For
        // other types, `attachments` keeps the caller's 0.
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), attachments);
        text.remove_prefix(static_cast<std::size_t>(end - text.data()));
        if (error != std::errc() || attachments > MaxAttachments || !text.starts_with('-')) return std::nullopt;
        text.remove_prefix(1);
    }
    if (text.starts_with('/')) {
        // Without a comma, the rest of the text is the namespace: "0/admin" leaves no data.
        const std::size_t end = std::min(text.find(','), text.size());
        packet.space = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    // Skips the id of an acknowledgement, which Packet has no field for.
    text.remove_prefix(std::min(text.find_first_not_of("0123456789"), text.size()));

    packet.data = text;
    if (!text.empty() && !Json::accept(text)) return std::nullopt;
    if (!IsEvent(packet.type)) return packet;
    auto name = ReadName(text);
    if (!name) return std::nullopt;
    packet.event = std::move(*name);
    return packet;
}

}  // namespace

// In revision 4, a binary message has no type, so only the type Message may be binary there.
// Revision 3 puts the number itself in front, a byte of 4 and not the digit '4'.
Frame Encode(EnginePacket packet, Revision revision) {
    if (packet.content.isBinary) {
        if (revision == Revision::Three) packet.content.data.insert(0, 1, static_cast<char>(packet.type));
        return std::move(packet.content);
    }
    packet.content.data.insert(0, 1, Digit(packet.type));
    return std::move(packet.content);
}

std::optional<EnginePacket> DecodeEngine(Frame frame, Revision revision) {
    if (frame.isBinary && revision == Revision::Four) return EnginePacket{EngineType::Message, std::move(frame)};
    if (frame.data.empty()) return std::nullopt;
    const int type = frame.data[0] - (frame.isBinary ? 0 : FirstDigit);
    if (type < 0 || type > Number(EngineType::Noop)) return std::nullopt;
    frame.data.erase(0, 1);
    return EnginePacket{static_cast<EngineType>(type), std::move(frame)};
}

std::string Encode(const Handshake& handshake) {
    const auto milliseconds = [](double seconds) { return static_cast<std::int64_t>(seconds * 1000); };
    return Json{{"sid", handshake.id}, {"upgrades", Json::array()},
        {"pingInterval", milliseconds(handshake.pingInterval)}, {"pingTimeout", milliseconds(handshake.pingTimeout)},
        {"maxPayload", MaxPacketSize}}
        .dump(-1, ' ', false, Json::error_handler_t::replace);
}

std::optional<Handshake> DecodeHandshake(std::string_view text) {
    if (text.size() > MaxTextSize) return std::nullopt;
    const Json json = Json::parse(text, nullptr, false);
    // Text that isn't JSON gives a discarded value, which isn't an object either.
    if (!json.is_object()) return std::nullopt;
    const auto id = json.find("sid");
    const auto interval = json.find("pingInterval");
    const auto timeout = json.find("pingTimeout");
    const bool isComplete = id != json.end() && id->is_string() && interval != json.end() && interval->is_number() &&
                            timeout != json.end() && timeout->is_number();
    if (!isComplete) return std::nullopt;
    const Handshake handshake{id->get<std::string>(), interval->get<double>() / 1000, timeout->get<double>() / 1000};
    // Session plans its pings and its limit for silence with these times, so zero and negative
    // ones are refused.
    if (!(handshake.pingInterval > 0) || !(handshake.pingTimeout > 0)) return std::nullopt;
    return handshake;
}

Packet MakeEvent(std::string_view name, std::string attachment) {
    Packet packet{.type = PacketType::BinaryEvent, .event = std::string(name)};
    const std::string quoted = Json(name).dump(-1, ' ', false, Json::error_handler_t::replace);
    packet.data = '[' + quoted + R"(,{"_placeholder":true,"num":0}])";
    packet.attachments.push_back(std::move(attachment));
    return packet;
}

std::string ReadMember(const Packet& packet, const char* name) {
    const Json json = Json::parse(packet.data, nullptr, false);
    // In revision 3, an error consists of its message only.
    if (json.is_string()) return json.get<std::string>();
    if (!json.is_object()) return {};
    const auto member = json.find(name);
    return member != json.end() && member->is_string() ? member->get<std::string>() : std::string();
}

// Writes `data` as it is and ignores `event`, so the name must already be in `data`. An event
// "chat" with one attachment starts with 51-["chat", where 5 is the type and 1 the count.
std::vector<EnginePacket> Encode(Packet packet) {
    std::string text(1, Digit(packet.type));
    if (IsBinary(packet.type)) text += std::to_string(packet.attachments.size()) + '-';
    if (packet.space != "/") text += packet.space + ',';
    text += packet.data;

    std::vector<EnginePacket> messages;
    messages.push_back({EngineType::Message, {std::move(text)}});
    for (std::string& attachment : packet.attachments)
        messages.push_back({EngineType::Message, {std::move(attachment), true}});
    return messages;
}

bool PacketReader::Read(Frame message, std::optional<Packet>& complete) {
    // After a text that announces attachments, only these attachments may follow. All other messages must be texts.
    if (message.isBinary != (_missing > 0)) return false;

    if (!message.isBinary) {
        _partial = ReadText(message.data, _missing);
        _size = 0;
        if (!_partial) return false;
    } else {
        _size += message.data.size();
        if (_size > MaxPacketSize) return false;
        _partial->attachments.push_back(std::move(message.data));
        --_missing;
    }
    // Leaves `complete` alone while attachments are missing. The exchange empties the reader for
    // the next packet.
    if (_missing == 0) complete = std::exchange(_partial, std::nullopt);
    return true;
}

}  // namespace stage::wire
