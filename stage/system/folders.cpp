#include "stage/system/folders.h"

#include <cstdlib>
#include <system_error>

#include "stage/core/log.h"
#include "stage/core/stage.h"

namespace stage {

namespace {

constexpr const char* FolderName = "pellavo";

std::filesystem::path UserFolder() {
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data == '/')
        return std::filesystem::path(data) / FolderName;
    if (const char* home = std::getenv("HOME"); home && *home == '/')
        return std::filesystem::path(home) / ".local" / "share" / FolderName;
    return std::filesystem::current_path() / (std::string(FolderName) + "-data");
}

std::filesystem::path FreshFolder() {
    std::string name = (std::filesystem::temp_directory_path() / (std::string(FolderName) + "-XXXXXX")).string();
    if (!::mkdtemp(name.data())) throw std::system_error(errno, std::generic_category(), "no folder " + name);
    return name;
}

}  // namespace

Folders::Folders(Stage& stage) : _data(stage.Options().data), _shipped(stage.Options().assets) {
    if (!_data.empty()) return;
    _isTemporary = stage.Options().drivenClocks;
    _data = _isTemporary ? FreshFolder() : UserFolder();
}

Folders::~Folders() {
    std::error_code error;
    if (_isTemporary) std::filesystem::remove_all(_data, error);
    if (error) LogWarning("[Stage][Folders] " + _data.string() + " stays behind: " + error.message());
}

}  // namespace stage
