// Where the game's files live.
#pragma once

#include <filesystem>

namespace stage {

class Stage;

class Folders {
public:
    explicit Folders(Stage& stage);
    ~Folders();

    // What the game keeps between runs: preferences, caches.
    const std::filesystem::path& Data() const { return _data; }
    std::filesystem::path Logs() const { return _data / "Logs"; }
    // Apart from the data, so that a copy of those does not bring the keys along.
    const std::filesystem::path& Keys() const { return _keys; }
    // What came with the game. Read only.
    const std::filesystem::path& Shipped() const { return _shipped; }

private:
    std::filesystem::path _data;
    std::filesystem::path _keys;
    std::filesystem::path _shipped;
    // A driven run without a folder of its own leaves nothing behind.
    bool _isTemporary = false;
};

}  // namespace stage
