// Credentials between runs: encrypted on the disk, and readable by nobody but the user who runs the game.
#pragma once

#include <array>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace stage {

class Stage;

// Several runs of the game may share it: each sees what the others have saved. Its files lie there twice, and a damaged
// one is mended from the other.
class ProtectedStorage {
public:
    explicit ProtectedStorage(Stage& stage);
    ~ProtectedStorage();

    // Empty when nothing is stored under this name, or nothing can be read.
    std::string Load(std::string_view name);
    // The last answer was empty because the disk or the user's rights stand in the way. Nothing is saved meanwhile:
    // what lies there may be readable tomorrow.
    bool IsOutOfReach() const { return _isOutOfReach; }
    // The same for what an earlier version kept in the plain preferences: it moves here first.
    std::string LoadOrMove(std::string_view name);
    // Both are on the disk when they return true. Otherwise the disk keeps what it has, and a name that it lacks is
    // tried again with the next one, and at the end.
    bool Save(std::string_view name, std::string_view value);
    bool Delete(std::string_view name);

private:
    using Twins = std::array<std::filesystem::path, 2>;
    using Values = std::map<std::string, std::string, std::less<>>;

    // All with the lock held. The first one says whether there was anything to read.
    bool Reread();
    bool Write();

    std::vector<std::string> ReadBoth(const Twins& twins);
    bool WriteBoth(const Twins& twins, std::string_view content) const;

    const Twins _sealed, _keys;
    const bool _isDurable;
    // Empty until there is one.
    std::string _key;
    // Also names that the disk has refused, unless another run has saved something under them.
    Values _values;
    bool _isSaved = true;
    bool _isOutOfReach = false;
    // Neither file makes sense.
    bool _isDamaged = false;
};

}  // namespace stage
