// What stood in the link that opened the game: an invitation, a gift, a server to play on.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "framework/core/base_service.h"

namespace Foundation {

class IDeepLinkService {
public:
    virtual ~IDeepLinkService() = default;
    // By the parameter's name, in any case. An empty value counts as none.
    virtual std::optional<std::string> TryGetValue(const std::string& key) const = 0;
};

// Names in lower case.
using LinkParameters = std::map<std::string, std::string, std::less<>>;
// A value may be an address itself, encoded several times over: its parameters count as well, and the first one of a
// name stays.
LinkParameters ParseLink(std::string_view address);

class DeepLinkService final : public BaseService<>, public IDeepLinkService {
public:
    std::optional<std::string> TryGetValue(const std::string& key) const override;

private:
    void Initialize() override;

    LinkParameters _parameters;
};

}  // namespace Foundation
