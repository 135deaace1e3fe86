// An asset with the unchanged content of a file, such as a .txt, .json or .bytes file.
#pragma once

#include "stage/assets/asset.h"

namespace stage {

class TextAsset final : public Asset {
public:
    TextAsset() = default;
    explicit TextAsset(std::string content) : _content(std::move(content)) {}

    // The content of the file. May also be binary data.
    const std::string& Text() const { return _content; }

private:
    std::string _content;
};

}  // namespace stage
