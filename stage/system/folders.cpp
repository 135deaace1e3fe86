/*
 * Chooses the game's folders once, in the constructor, from the options and the environment. A
 * given data folder wins; without one, a normal run uses the user's folders, and a run with driven
 * clocks gets a new temporary folder that the destructor deletes.
 */
#include "stage/system/folders.h"

#include <cerrno>
#include <cstdlib>
#include <system_error>

#include "stage/core/log.h"
#include "stage/core/stage.h"

namespace stage {

namespace {

constexpr const char* FolderName = "pellavo";

// Returns a folder by the rules for Linux desktops: the one that the environment variable names or, if the variable
// isn't set, one below the user's home.
std::filesystem::path UserFolder(const char* variable, const char* belowHome) {
    // Relative paths are skipped. If the variable isn't set and HOME is /home/me, the data folder
    // is /home/me/.local/share/pellavo.
    if (const char* place = std::getenv(variable); place && *place == '/')
        return std::filesystem::path(place) / FolderName;
    if (const char* home = std::getenv("HOME"); home && *home == '/')
        return std::filesystem::path(home) / belowHome / FolderName;
    return std::filesystem::current_path() / belowHome / FolderName;
}

std::filesystem::path FreshFolder() {
    std::string name = (std::filesystem::temp_directory_path() / (std::string(FolderName) + "-XXXXXX")).string();
    // mkdtemp writes the unique letters into the name itself.
    if (!::mkdtemp(name.data()))
        throw std::system_error(errno, std::generic_category(), "can't create the folder " + name);
    return name;
}

}  // namespace

Folders::Folders(Stage& stage) : _data(stage.Options().data), _shipped(stage.Options().assets) {
    if (_data.empty() && !stage.Options().drivenClocks) {
        _data = UserFolder("XDG_DATA_HOME", ".local/share");
        _keys = UserFolder("XDG_CONFIG_HOME", ".config");
        return;
    }
    _isTemporary = _data.empty();
    if (_isTemporary) _data = FreshFolder();
    _keys = _data / "Keys";
}

Folders::~Folders() {
    // Stays clear if nothing is deleted, so there is no warning then.
    std::error_code error;
    if (_isTemporary) std::filesystem::remove_all(_data, error);
    if (error) LogWarning("[Stage][Folders] " + _data.string() + " can't be deleted: " + error.message());
}

}  // namespace stage
