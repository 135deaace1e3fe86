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

    // Returns the value of this name. Empty if there is none. If the files can't be read, returns what this run has
    // read or saved before.
    std::string Load(std::string_view name);
    // Whether the last call couldn't read the files although they exist, for example because the user has no
    // permission. Nothing is saved in this case: it would overwrite files that may be readable again later.
    bool IsUnreadable() const { return _isUnreadable; }
    // Returns the value of this name. If an earlier version has stored it in the preferences, unencrypted, moves it
    // here.
    std::string LoadOrMove(std::string_view name);
    // Saves a value, and returns whether it is on the disk. If not, an older value of this name stays valid. If there
    // is none, the new value is kept in memory, and written with the next change or when the game ends.
    bool Save(std::string_view name, std::string_view value);
    bool Delete(std::string_view name);

private:
    using Twins = std::array<std::filesystem::path, 2>;
    using Values = std::map<std::string, std::string, std::less<>>;

    // Read and write the files. Call these only while the file is locked. Reread returns false if there are no values
    // that can be decrypted.
    bool Reread();
    bool Write();

    std::vector<std::string> ReadBoth(const Twins& twins);
    bool WriteBoth(const Twins& twins, std::string_view content) const;

    const Twins _sealed, _keys;
    const bool _isDurable;
    // The key for the encryption. Empty until there is one.
    std::string _key;
    // The values on the disk, and new ones that couldn't be saved yet. A new value is dropped if the disk has an older
    // one of the same name.
    Values _values;
    bool _isSaved = true;
    bool _isUnreadable = false;
    // Whether there are files that no key can decrypt.
    bool _isDamaged = false;
};

}  // namespace stage
