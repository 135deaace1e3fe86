/*
 * Converts values to and from JSON through a type description and an untyped pointer, so that the
 * templates in the header stay thin. Encode and Decode catch exceptions, log them and return
 * false. Trim keeps the logged input short.
 */
#include "framework/core/engine_serializer.h"

#include "framework/logs/debugger.h"
#include "framework/logs/type_name.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/system/format.h"
#include "stage/system/text.h"

namespace Foundation {

namespace {

// Counted in characters, not bytes, because Trim measures that way. An input of 300 characters is
// logged with len=300 and its first 256 characters.
constexpr std::size_t PreviewLength = 256;

}  // namespace

// On failure `json` is left empty, so no text from an earlier call remains.
bool EngineSerializer::Encode(const stage::ValueType& type, const void* value, std::string& json) {
    json.clear();
    try {
        json = stage::JsonText(type, value);
        return true;
    } catch (...) {
        Debugger::LogError("[Service][EngineSerializer] TryEncodeJson failed", stage::DescribeCurrentException());
        return false;
    }
}

// May leave `value` half filled when it returns false. TryDecodeJson therefore passes a temporary
// object and moves it out only on success.
bool EngineSerializer::Decode(const stage::ValueType& type, std::string_view json, void* value) {
    if (json.empty()) {
        Debugger::LogError("[Service][EngineSerializer] TryDecodeJson: input is null/empty", FullName(type.Type));
        return false;
    }
    std::string problem;
    try {
        const stage::Json document = stage::Json::parse(json);
        stage::DataContext context;
        type.Read(document, value, context);
        // Reading can fail without an exception: the context collects the problems, and only the
        // first is logged.
        if (context.Problems().empty()) return true;
        problem = context.Problems().front().place + ": " + context.Problems().front().text;
    } catch (...) {
        problem = stage::DescribeCurrentException();
    }
    Debugger::LogError("[Service][EngineSerializer] TryDecodeJson failed",
        stage::Format("type={0}, len={1}, head='{2}', err={3}", SimpleName(type.Type), stage::TextLength(json),
            Trim(json, PreviewLength), problem));
    return false;
}

std::string EngineSerializer::Trim(std::string_view text, std::size_t max) {
    if (stage::TextLength(text) <= max) return std::string(text);
    return stage::TextPart(text, 0, max) + "…";
}

std::string EngineSerializer::AsciiPreview(std::string_view bytes, std::size_t max) {
    std::string preview;
    // The limit applies before escaping, so the preview can be longer than `max`: a tab counts as
    // one byte but adds two characters. Each byte of a non-ASCII character becomes its own dot.
    for (const char byte : bytes.substr(0, max)) {
        if (byte >= ' ' && byte <= '~') preview += byte;
        else if (byte == '\t') preview += "\\t";
        else if (byte == '\r') preview += "\\r";
        else if (byte == '\n') preview += "\\n";
        else preview += '.';
    }
    return preview;
}

std::string EngineArraySerializeHelper::ToJson(const stage::ValueType& type, const void* items, bool prettyPrint) {
    return stage::JsonText({{"Items", type.Write(items)}}, prettyPrint);
}

}  // namespace Foundation
