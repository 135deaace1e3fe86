#pragma once

#include <string>

namespace Engine {

// The texts and the image that are shared with a link. Each may be empty.
struct ShareWords {
    std::string Title, Description, PhotoUrl;
};

}  // namespace Engine
