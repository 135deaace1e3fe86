#pragma once

#include <filesystem>

namespace stage {

class Stage;

class Folders {
public:
    explicit Folders(Stage& stage);
    ~Folders();

    // The folder of what the game keeps between runs, such as preferences and caches. The encryption keys are in
    // Keys().
    const std::filesystem::path& Data() const { return _data; }
    std::filesystem::path Logs() const { return _data / "Logs"; }
    // The folder of the encryption keys. By default, it isn't in the user's data folder, so that a copy of that folder
    // doesn't contain the keys. If StageOptions::data or StageOptions::drivenClocks is set, it is inside the data
    // folder.
    const std::filesystem::path& Keys() const { return _keys; }
    // The folder of the files that are delivered with the game. Read only.
    const std::filesystem::path& Shipped() const { return _shipped; }

private:
    std::filesystem::path _data;
    std::filesystem::path _keys;
    std::filesystem::path _shipped;
    // Whether to delete the data folder at the end. True with StageOptions::drivenClocks if no folder was given.
    bool _isTemporary = false;
};

}  // namespace stage
