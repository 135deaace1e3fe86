// Credentials between runs: encrypted on the disk, and readable by nobody but the user who runs the game.
#pragma once

#include <array>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>

namespace stage {

class Stage;

// Several runs of the game may share it: each sees what the others have saved.
class ProtectedStorage {
public:
    explicit ProtectedStorage(Stage& stage);

    // Empty when nothing is stored under this name.
    std::string Load(std::string_view name);
    // The same for what an earlier version kept in the plain preferences: it moves here first.
    std::string LoadOrMove(std::string_view name);
    // Both are on the disk when they return true.
    bool Save(std::string_view name, std::string_view value);
    bool Delete(std::string_view name);

private:
    using Key = std::array<unsigned char, 32>;

    // Both with the lock held.
    void Reread();
    bool Write();

    const std::filesystem::path _path;
    const std::filesystem::path _keyPath;
    const bool _isDurable;
    Key _key{};
    bool _hasKey = false;
    std::map<std::string, std::string, std::less<>> _values;
};

}  // namespace stage
