// Stores credentials between runs: encrypted, and readable only by the user who runs the game.
#pragma once

#include <array>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace stage {

class Stage;

// Encrypted values by name. Several runs of the game may share them, and see what the others have saved. There are two
// copies of each file. If one is damaged, it is restored from the other.
class ProtectedStorage {
public:
    explicit ProtectedStorage(Stage& stage);
    ~ProtectedStorage();

    // Returns the value of this name. Empty if there is none, or if nothing can be read.
    std::string Load(std::string_view name);
    // Whether the last call found files that it couldn't read, for example because of missing rights. Nothing is saved
    // then, so as not to overwrite them: they may be readable again tomorrow.
    bool IsUnreadable() const { return _isUnreadable; }
    // Returns the value of this name. If an earlier version has stored it in the preferences, unencrypted, moves it
    // here.
    std::string LoadOrMove(std::string_view name);
    // Saves a value, and returns whether it is on the disk. If it isn't, the disk keeps its old value. If it has none,
    // saving is tried again with the next change, and at the end.
    bool Save(std::string_view name, std::string_view value);
    bool Delete(std::string_view name);

private:
    using Twins = std::array<std::filesystem::path, 2>;
    using Values = std::map<std::string, std::string, std::less<>>;

    // Read and write the files. Call these only while the file is locked. Reread returns whether there was anything to
    // read.
    bool Reread();
    bool Write();

    std::vector<std::string> ReadBoth(const Twins& twins);
    bool WriteBoth(const Twins& twins, std::string_view content) const;

    const Twins _sealed, _keys;
    const bool _isDurable;
    // The key for the encryption. Empty until there is one.
    std::string _key;
    // All values. Includes those that couldn't be saved, unless another run has saved something under the same name.
    Values _values;
    bool _isSaved = true;
    bool _isUnreadable = false;
    // Whether both copies are damaged.
    bool _isDamaged = false;
};

}  // namespace stage
