#pragma once

#include <memory>

#include <google/protobuf/message.h>

#include "framework/core/result.h"

namespace Foundation {

// A decoded message that can be converted to a Result<T>, created by code that doesn't know T.
class MessageResult final : public Result<> {
public:
    explicit MessageResult(std::shared_ptr<const google::protobuf::Message> message) {
        const auto& content = *message;
        _dataType = &typeid(content);
        _data = std::shared_ptr<const void>(std::move(message), dynamic_cast<const void*>(&content));
    }
};

}  // namespace Foundation
