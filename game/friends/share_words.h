#pragma once

#include <string>

namespace Engine {

// What stands beside a shared link. Each may be missing.
struct ShareWords {
    std::string Title, Description, PhotoUrl;
};

}  // namespace Engine
