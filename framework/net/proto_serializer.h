// Converts messages to and from bytes and JSON. Errors are logged without the message, because it may contain
// credentials. But if a JSON value has the wrong type, the log quotes this value.
#pragma once

#include <string>
#include <string_view>

#include "framework/core/base_service.h"

namespace google::protobuf {
class Message;
}

namespace Foundation {

class IProtoSerializer {
public:
    virtual ~IProtoSerializer() = default;

    // Encodes a message. Equal messages make equal bytes.
    virtual bool TryEncodeBytes(const google::protobuf::Message& message, std::string& bytes) = 0;
    // Encodes a message as JSON, without the fields that hold their defaults.
    virtual bool TryEncodeJson(const google::protobuf::Message& message, std::string& json) = 0;

    // Reads a message into `decoded`. Fields that aren't in the input keep their values, so an empty input is a
    // success. After a failure, `decoded` is empty. The bytes may be compressed with gzip, even twice.
    virtual bool TryDecodeBytes(std::string_view bytes, google::protobuf::Message& decoded) = 0;
    // Reads JSON into `decoded`. Unknown fields are ignored. An empty text is a success, and leaves `decoded` as it is.
    // After a failure, `decoded` is empty.
    virtual bool TryDecodeJson(std::string_view json, google::protobuf::Message& decoded) = 0;
};

// Returns the message as JSON for logs. In this form, the log redactor can hide its secret fields.
std::string LogText(const google::protobuf::Message& message);

class ProtoSerializer final : public BaseService<>, public IProtoSerializer {
public:
    bool TryEncodeBytes(const google::protobuf::Message& message, std::string& bytes) override;
    bool TryEncodeJson(const google::protobuf::Message& message, std::string& json) override;
    bool TryDecodeBytes(std::string_view bytes, google::protobuf::Message& decoded) override;
    bool TryDecodeJson(std::string_view json, google::protobuf::Message& decoded) override;
};

}  // namespace Foundation
