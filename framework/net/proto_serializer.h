// Messages as bytes and as text. What went wrong is in the log, without the message itself: it may hold credentials.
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

    // Equal messages make equal bytes.
    virtual bool TryEncodeBytes(const google::protobuf::Message& message, std::string& bytes) = 0;
    // Leaves out fields that hold their defaults.
    virtual bool TryEncodeJson(const google::protobuf::Message& message, std::string& json) = 0;

    // Both read into `decoded`, which keeps what it holds where the input says nothing: no input at all is a success.
    // After a failure it is empty. Bytes may be packed with gzip, also twice.
    virtual bool TryDecodeBytes(std::string_view bytes, google::protobuf::Message& decoded) = 0;
    // Passes over fields that nobody knows.
    virtual bool TryDecodeJson(std::string_view json, google::protobuf::Message& decoded) = 0;
};

// A message as logs show it, in the form that hides what is secret in it.
std::string LogText(const google::protobuf::Message& message);

class ProtoSerializer final : public BaseService<>, public IProtoSerializer {
public:
    bool TryEncodeBytes(const google::protobuf::Message& message, std::string& bytes) override;
    bool TryEncodeJson(const google::protobuf::Message& message, std::string& json) override;
    bool TryDecodeBytes(std::string_view bytes, google::protobuf::Message& decoded) override;
    bool TryDecodeJson(std::string_view json, google::protobuf::Message& decoded) override;
};

}  // namespace Foundation
