/*
 * Converts protobuf messages to bytes or JSON and back, without keeping state between calls. Byte
 * input first goes through TryPreparePayload, which strips gzip, and then to the parser, while
 * JSON goes straight to protobuf's own converter. A failed conversion is logged with the message
 * type and returns false.
 */
#include "framework/net/proto_serializer.h"

#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>
#include <google/protobuf/message.h>
#include <google/protobuf/util/json_util.h>

#include "framework/logs/debugger.h"
#include "framework/net/gzip_bridge_decompressor.h"
#include "stage/system/format.h"

namespace Foundation {

namespace {

using google::protobuf::Message;

constexpr int MaxLayers = 2;

// Removes up to two layers of gzip. `payload` then points to the content, which may be stored in `unpacked`.
bool TryPreparePayload(std::string_view& payload, std::string& unpacked) {
    // Data compressed twice takes both rounds. A third layer isn't removed, and the parser gets it
    // as it is.
    for (int layer = 1; layer <= MaxLayers; ++layer) {
        std::optional<std::string> content;
        if (!GzipBridgeDecompressor::TryMaybeDecompressGzip(payload, content)) return false;
        if (!content) return true;
        // `content` ends with this round, so its bytes move to `unpacked`. In the second round
        // that replaces what `payload` pointed to, so `payload` has to be set again right after.
        unpacked = std::move(*content);
        payload = unpacked;
    }
    return true;
}

// Returns the first line of the error message. The lines after it quote the text that was being parsed.
std::string Reason(const google::protobuf::util::Status& status) {
    const std::string text(status.message());
    // Without a line break, `find` returns npos, and `substr` keeps the whole text.
    return text.substr(0, text.find('\n'));
}

}  // namespace

std::string LogText(const Message& message) {
    std::string json;
    const auto status = google::protobuf::util::MessageToJsonString(message, &json);
    return status.ok() ? json : message.GetTypeName() + ": " + Reason(status);
}

bool ProtoSerializer::TryEncodeBytes(const Message& message, std::string& bytes) {
    bytes.clear();
    bytes.reserve(message.ByteSizeLong());
    google::protobuf::io::StringOutputStream stream(&bytes);
    google::protobuf::io::CodedOutputStream output(&stream);
    // Map fields have no fixed order otherwise, and equal messages could give different bytes.
    output.SetSerializationDeterministic(true);
    if (message.SerializeToCodedStream(&output)) return true;
    bytes.clear();
    Debugger::LogError("[Service][ProtoSerializer] TryEncodeBytes: encode failed", message.GetTypeName());
    return false;
}

bool ProtoSerializer::TryEncodeJson(const Message& message, std::string& json) {
    json.clear();
    const auto status = google::protobuf::util::MessageToJsonString(message, &json);
    if (status.ok()) return true;
    Debugger::LogError("[Service][ProtoSerializer] TryEncodeJson: encode failed",
        stage::Format("type={0}, err={1}", message.GetTypeName(), Reason(status)));
    return false;
}

bool ProtoSerializer::TryDecodeBytes(std::string_view bytes, Message& decoded) {
    if (bytes.empty()) return true;
    std::string unpacked;
    std::string_view payload = bytes;
    if (!TryPreparePayload(payload, unpacked)) {
        Debugger::LogError("[Service][ProtoSerializer] TryDecodeBytes: payload preparation failed (GZip/checks)",
            stage::Format("type={0}, len={1}", decoded.GetTypeName(), bytes.size()));
        decoded.Clear();
        return false;
    }
    google::protobuf::io::CodedInputStream stream(
        reinterpret_cast<const std::uint8_t*>(payload.data()), static_cast<int>(payload.size()));
    // Merging appends to repeated fields that already have entries, so pass an empty message to
    // get the input alone.
    const bool isMerged = decoded.MergeFromCodedStream(&stream);
    if (isMerged && stream.ConsumedEntireMessage()) return true;
    // The data contains the end of a group that never began, and the parser stops there. Keep the fields before it.
    if (isMerged && !stream.LastTagWas(0)) {
        Debugger::LogError("[Service][ProtoSerializer] TryDecodeBytes: trailing bytes after merge",
            stage::Format("type={0}, len={1}", decoded.GetTypeName(), payload.size()));
        return true;
    }
    Debugger::LogError("[Service][ProtoSerializer] TryDecodeBytes: protobuf parse failed",
        stage::Format("type={0}, len={1}", decoded.GetTypeName(), payload.size()));
    // The parser may have filled some fields before it failed. Clearing also removes what the
    // caller had stored there.
    decoded.Clear();
    return false;
}

bool ProtoSerializer::TryDecodeJson(std::string_view json, Message& decoded) {
    if (json.empty()) return true;
    google::protobuf::util::JsonParseOptions options;
    // Otherwise one field that this message type doesn't have would make the whole text fail.
    options.ignore_unknown_fields = true;
    const auto status = google::protobuf::util::JsonStringToMessage(
        google::protobuf::StringPiece(json.data(), json.size()), &decoded, options);
    if (status.ok()) return true;
    Debugger::LogError("[Service][ProtoSerializer] TryDecodeJson: decode failed",
        stage::Format("type={0}, len={1}, err={2}", decoded.GetTypeName(), json.size(), Reason(status)));
    decoded.Clear();
    return false;
}

}  // namespace Foundation
